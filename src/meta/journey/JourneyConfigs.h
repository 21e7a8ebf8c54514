// The journey's configuration assets: the rules of its chapters, and the icons of their rewards.
#pragma once
#include "engine/Forward.h"
#include "foundation/records/Chapters.h"
#include "foundation/records/RewardItem.h"
#include "framework/runtime/Initializable.h"

namespace game::journey {

using records::ChapterData;
using records::WorldData;

class ChaptersConfig : public runtime::ConfigContainerBase<records::ChapterRewardConfigData> {
public:
    runtime::IConfigurable& Configurable() override { return m_data; }

    void CopyFrom(const runtime::IConfigurable* fromData);
};

class JourneySpriteMapping : public ConfigAsset, public runtime::IInitializableWithInit {
public:
    void Describe(Fields& f) override;
    void Init() override;

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override {}

    void Reset() override {}

    Ref<Sprite> GetRewardIcon(int id) const;
    Ref<Sprite> GetMechanicIcon(const std::string& id) const;  // Returns null for an unknown id.
    static std::string GetChestType(int rewardId);
    static records::ChestType GetChestTypeForReward(std::string_view chestType);

private:
    std::vector<Ref<Sprite>> m_rewardIcons;  // The index is the chest's id, so the first entry is never shown.
    OrderedMap<std::string, Ref<Sprite>> m_mechanicIcons;  // The key is the mechanic's id.
    bool m_isInit = false;
};

}  // namespace game::journey
