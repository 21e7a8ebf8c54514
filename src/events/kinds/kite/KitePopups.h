// The small popups of the kite festival: the launch, a chest, and the help.
#pragma once
#include "framework/ui/controls/PopupControlBase.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "meta/popups/rewards/ChestReceivedPopup.h"
#include "shared/Forward.h"

namespace game::contracts {
class IKiteFestivalCoreEvent;
}  // namespace game::contracts

namespace game::events {
class EventManager;
}

namespace game::records {
struct TrophiesSpawnerData;
}

namespace game::events::kite {

struct KiteFlyingPopupModel {
    int Score = 0;       // That was launched.
    int KitesCount = 0;  // The wins in a row that it took.
};

// One trophy, with its points on it. The caller adds the parent.
Ref<records::TrophiesSpawnerData> TrophyFlight(const Ref<skins::EventSkin>& skin, const Ref<Entity>& from,
                                               const Ref<Entity>& to, int score);

class KiteFlyingPopup : public ui::PopupModelControlBase<KiteFlyingPopupModel> {
public:
    void Describe(Fields& f) override;
    bool ShowPopupPreview(int state) override;
    void ClosePopup();  // It does nothing while the kite is still rising.

    void BackButtonPress() override { ClosePopup(); }

protected:
    void OnModelUpdate(const Ref<KiteFlyingPopupModel>& model) override;

private:
    Task<> SendTrophyAsync(CancelToken ct);

    Ref<ui::LocalizedRichText> m_titleText;
    Ref<RichText> m_scoreAddedText;
    Ref<ClipPlayer> m_animator;
    std::vector<ui::LocalizationKey> m_lowStreakTitles, m_highStreakTitles;
    std::vector<Ref<Puppet>> m_kiteAnimations;
    Ref<Entity> m_flyingTrophyTarget;
    Inject<contracts::IFlyingTrophiesSpawner> m_flyingTrophiesSpawner;
    Inject<EventManager> m_eventManager;
};

class KiteFestivalChestPopup : public popups::ChestReceivedPopup {
public:
    void Describe(Fields& f) override;
    // The chest that opens the leaderboard also says that it is open now.
    void SetupChest(records::ChestType chestType, const Ref<records::Reward>& reward, bool leaderboardUnlocked,
                    const Ref<Entity>& chestSourcePosition);

private:
    Task<> ShowUnlockAsync();

    Ref<Entity> m_leaderboardUnlockedText;
    std::vector<Ref<ClipPlayer>> m_textAnimations;
};

class KiteFestivalInfoPopup : public ui::Popup {
public:
    void OnStart() override;

private:
    Inject<contracts::IKiteFestivalCoreEvent> m_kiteFestivalCoreEvent;
};

}  // namespace game::events::kite
