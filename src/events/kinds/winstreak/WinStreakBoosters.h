// The small token that shows one booster of the streak, and the rules for how many tokens a step becomes.
#pragma once
#include "events/kinds/winstreak/WinStreakEvents.h"
#include "foundation/records/enums/BoosterEnums.h"
#include "framework/ui/controls/ControlBase.h"
#include "shared/Forward.h"

namespace game::events::winstreak {

class WinStreakRefreshedEventManager;

struct BoosterControlModel {
    records::BoosterType BoosterType = records::BoosterType::Rusk;
    std::string BoosterCountText;  // If it is empty, the label is hidden.
    Ref<Sprite> OverlaySprite;     // If it is set, it replaces the skin's icon.
};

class WinStreakBoosterControl : public ui::ModelControlBase<BoosterControlModel> {
public:
    // Returns null without a template.
    static Ref<WinStreakBoosterControl> Create(const Ref<Entity>& tokenTemplate, const Ref<Entity>& parent,
                                               const BoosterControlModel& model);

    void Describe(Fields& f) override;

protected:
    void OnModelUpdate(const Ref<BoosterControlModel>& model) override;

private:
    void SetupImage(records::BoosterType boosterType);
    void SetupBoosterCount(const std::string& count);

    Ref<Image> m_boosterIcon;
    Ref<RichText> m_boosterCount;
    Ref<Entity> m_counterHolder;
    Inject<WinStreakRefreshedEventManager> m_winStreakEventManager;
    Inject<contracts::IBoosterSkinHandler> m_boosterSkinHandler;
};

class BoosterSpawnStrategyBase {
public:
    virtual ~BoosterSpawnStrategyBase() = default;
    // Returns the tokens in display order. The count is that of the tokens which the row shows for other reasons.
    virtual std::vector<BoosterControlModel> CreateBoosters(const BoosterList& boosterData,
                                                            int tokensActiveCount) const = 0;
};

// A few birds of one kind get a token each. Otherwise each kind gets one token with its amount.
class DefaultBoosterSpawnStrategy : public BoosterSpawnStrategyBase {
public:
    static constexpr int MaxSeparateByCountAmount = 5;

    std::vector<BoosterControlModel> CreateBoosters(const BoosterList& boosterData, int) const override;
};

// A flock gets up to five tokens, and the last one shows how many more there are.
class HatchlingsSpawnStrategy : public BoosterSpawnStrategyBase {
public:
    explicit HatchlingsSpawnStrategy(std::vector<Ref<Sprite>> sprites) : m_sprites(std::move(sprites)) {}

    std::vector<BoosterControlModel> CreateBoosters(const BoosterList& boosterData,
                                                    int tokensActiveCount) const override;

private:
    std::vector<Ref<Sprite>> m_sprites;  // The last one is not used for tokens.
};

}  // namespace game::events::winstreak
