// DailyRewardsPopup shows the week as one tile for each day, and celebrates today's tile.
#pragma once
#include "engine/core/Curve.h"
#include "engine/scene/Assets.h"
#include "foundation/records/Items.h"
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"

namespace game::economy {
class ShopSpriteMapping;
}

namespace game::rewards {

class DailyRewardsController;
class RewardManager;

class DailyRewardsContent : public ConfigAsset {
public:
    void Describe(Fields& f) override;

    Ref<Entity> ItemTemplate;
    Ref<Sprite> BackgroundCurrent, BackgroundCollected, BackgroundUpcoming;
    Curve ItemCurve;  // The scale of today's items while they pop.
};

struct DailyRewardsAudio {
    static void PlayGuskCelebrationAudio();
    static void PlayRewardAnimationAudio();
    static void PlayClosing();
};

class DailyRewardsItem : public runtime::SceneBehaviour {  // The tile of one day.
public:
    using Items = std::vector<records::InventoryItemStacked>;

    void Describe(Fields& f) override;
    void OnUpdate() override;

    virtual void InitWithInventoryItems(int todayIndex, int index, const Items& items);  // Both indexes count from 0.

    virtual void SetCheck(bool value) { m_check->SetActive(value); }

    Routine UnveilItemAnimation();
    Routine AnimateItems();
    Routine ChangeTitleTomorrow();
    void OnClose();  // Sends the items flying to where they are kept.

private:
    struct Flier {
        Ref<ui::RewardObjectFloaterTargeting> targeting;
        records::InventoryItemStacked item;
    };

    void SetBackground(int todayIndex);
    void AddItem(const records::InventoryItemStacked& item);
    void ArrangeItems();

    Ref<Entity> m_today, m_tomorrow, m_day, m_check, m_container, m_rewardContainer, m_particleRT;
    Ref<Image> m_wrapping;
    std::vector<Ref<Entity>> m_beams;
    Curve m_dayCurve;
    float m_unveilPeriod = 1;
    float m_speed = 50;  // The beams turn by this many degrees per second.
    Inject<DailyRewardsContent> m_content;
    Inject<economy::ShopSpriteMapping> m_shopSpriteMapping;
    Inject<DailyRewardsController> m_controller;

    std::vector<Flier> m_fliers;
    int m_currentIndex = 0;
};

class DailyRewardsPopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    void Close() override;

    void InitDailyRewards(int currentDay);  // The day counts from 1.
    void SetButtons(bool value);

private:
    Ref<DailyRewardsItem> TileAt(int index) const;
    Routine ShowReward(Ref<DailyRewardsItem> tomorrow);
    void AllowClosing();

    Ref<Entity> m_buttonSection;
    Ref<Button> m_closeBtn;
    Ref<Puppet> m_character;
    std::vector<Ref<DailyRewardsItem>> m_days;
    Inject<RewardManager> m_rewardManager;
    Inject<DailyRewardsController> m_controller;

    Ref<DailyRewardsItem> m_currentDri;  // Today's tile.
};

}  // namespace game::rewards
