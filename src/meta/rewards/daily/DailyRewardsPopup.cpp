#include "meta/rewards/daily/DailyRewardsPopup.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/economy/ShopSpriteMapping.h"
#include "meta/rewards/RewardManager.h"
#include "meta/rewards/daily/DailyRewardsController.h"
#include "shared/contracts/signals/TutorialSignals.h"
#include "shared/ui/floaters/RewardObjectFloater.h"
#include "shared/ui/floaters/RewardObjectFloaterTargeting.h"

namespace game::rewards {

void DailyRewardsContent::Describe(Fields& f) {
    STORED(ItemTemplate, BackgroundCurrent, BackgroundCollected, BackgroundUpcoming, ItemCurve);
}

void DailyRewardsAudio::PlayGuskCelebrationAudio() { audio::Core::PostEvent("character/gusk/gusk_reward"); }

void DailyRewardsAudio::PlayRewardAnimationAudio() { audio::Core::PostEvent("ui/ui_reward_daily_combined"); }

void DailyRewardsAudio::PlayClosing() {
    audio::Core::PostEvent("ui/ui_reward_claim");
    audio::Core::PostEvent("ui/ui_select");
}

// --- A day's tile

void DailyRewardsItem::Describe(Fields& f) {
    STORED(m_today, m_tomorrow, m_day, m_dayCurve, m_check, m_container, m_rewardContainer, m_wrapping, m_particleRT,
           m_unveilPeriod, m_beams, m_speed);
}

void DailyRewardsItem::InitWithInventoryItems(int todayIndex, int index, const Items& items) {
    m_currentIndex = index;
    bool isToday = index == todayIndex;
    m_today->SetActive(isToday);
    m_day->SetActive(!isToday);
    m_day->Find<ui::LocalizedRichText>()->SetArgument("n", index + 1);
    SetBackground(todayIndex);
    for (auto& item : items) AddItem(item);
    ArrangeItems();

    auto shape = m_wrapping->Shape();
    shape.mode = SpriteMode::Filled;
    m_wrapping->SetShape(shape);
    m_wrapping->Owner()->SetActive(!m_controller->ShowItems() && index >= todayIndex);
    SetCheck(index < todayIndex);
    for (auto& beam : m_beams) beam->SetActive(isToday);
    if (isToday) RegisterUpdate();
}

void DailyRewardsItem::SetBackground(int todayIndex) {
    if (m_currentIndex > todayIndex) return;
    auto& open = m_currentIndex == todayIndex ? m_content->BackgroundCurrent : m_content->BackgroundCollected;
    Find<Image>()->SetSprite(m_controller->ShowItems() ? open : m_content->BackgroundUpcoming);
}

void DailyRewardsItem::AddItem(const records::InventoryItemStacked& item) {
    auto reward = New<records::RewardItem>(item);
    auto sprite = m_shopSpriteMapping->GetItemSprite(Ref<records::IRewardItem>(reward));
    if (!sprite) return;
    auto icon = Instantiate(m_content->ItemTemplate, m_rewardContainer);
    icon->SetActive(true);
    icon->Find<ui::RewardObjectFloater>()->Setup({sprite, reward->amount, reward->itemType, reward->itemID},
                                                 /*showGoldenFrame=*/false, /*showAvatarText=*/false);
    if (auto targeting = icon->Find<ui::RewardObjectFloaterTargeting>()) m_fliers.push_back({targeting, item});
}

// The icons form a centred row, which shrinks if it is wider than the tile.
void DailyRewardsItem::ArrangeItems() {
    constexpr float STEP = 144;  // In design pixels.
    float width = STEP * static_cast<float>(m_rewardContainer->ChildCount()), x = (STEP - width) / 2;
    for (auto& icon : m_rewardContainer->Children()) icon->SetLocalPosition({std::exchange(x, x + STEP), 0});
    m_rewardContainer->SetLocalScale(std::min(1.0f, m_rewardContainer->Rect().Size().x / std::max(width, STEP)));
}

void DailyRewardsItem::OnUpdate() {
    float turn = m_speed * Time::Delta();
    for (auto& beam : m_beams) beam->SetLocalAngle(beam->LocalAngle() + std::exchange(turn, -turn));
}

Routine DailyRewardsItem::UnveilItemAnimation() {
    if (m_controller->ShowItems()) {
        co_await Seconds(1);
        co_return;
    }
    m_particleRT->SetActive(true);
    for (float t = 0; t < 1;) {
        t = m_unveilPeriod > 0 ? std::min(t + 5 * Time::Delta() / m_unveilPeriod, 1.0f) : 1;
        m_wrapping->SetFillAmount(1 - t);
        m_particleRT->Rect().SetAnchors({0, t}, {1, t});
        co_await Frames();
    }
    co_await Seconds(0.5f);
}

Routine DailyRewardsItem::AnimateItems() {
    constexpr float SPEED = 1.4f;  // The curve is played this many times per second.
    Owner()->SetLastSibling();
    for (float t = 0; t < 1;) {
        t += SPEED * Time::Delta();
        m_container->SetLocalScale(m_content->ItemCurve.Evaluate(t));
        co_await Frames();
    }
}

Routine DailyRewardsItem::ChangeTitleTomorrow() {
    constexpr float SHRINK_SECONDS = 0.25f, GROW_SECONDS = 0.375f;
    for (float t = 0; t < 1;) {
        t += Time::Delta() / SHRINK_SECONDS;
        m_day->SetLocalScale(1 - Clamp01(t));
        co_await Frames();
    }
    m_day->SetActive(false);
    m_tomorrow->SetActive(true);
    // The buttons wait for this, so it also ends with a curve that never reaches 1.
    for (float u = 0, scale = 0; scale < 1;) {
        u += Time::Delta() / GROW_SECONDS;
        scale = u < m_dayCurve.Length() ? Clamp01(m_dayCurve.Evaluate(u)) : 1;
        m_tomorrow->SetLocalScale(scale);
        co_await Frames();
    }
}

void DailyRewardsItem::OnClose() {
    for (auto& [targeting, item] : std::exchange(m_fliers, {}))
        ui::RewardObjectFloaterTargeting::InitAndRun(targeting->Owner(), records::RewardItem(item),
                                                     ui::PopupHost::Instance()->RewardContainer());
}

// --- The popup

void DailyRewardsPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_buttonSection, m_closeBtn, m_days, m_character);
}

Ref<DailyRewardsItem> DailyRewardsPopup::TileAt(int index) const {
    return index >= 0 && index < std::ssize(m_days) ? m_days[static_cast<std::size_t>(index)] : nullptr;
}

void DailyRewardsPopup::InitDailyRewards(int currentDay) {
    if (!m_controller || !m_controller->DailyRewards) {
        LogError("Missing Config");
        return Close();
    }
    Signals::Send(contracts::TutorialStepEvent{"MetaFeature", "DailyGift", 0});
    auto& weeks = m_rewardManager->RewardConfig()->Data().DailyRewardConfig;
    int days = weeks.empty() ? 0 : static_cast<int>(std::min(weeks.front().days.size(), m_days.size()));
    int today = currentDay - 1;
    for (int index = 0; index < days; ++index)
        if (auto items = m_controller->GetRewardByDay(index); items && !items->empty())
            TileAt(index)->InitWithInventoryItems(today, index, *items);

    m_buttonSection->FindInChildren<Button>(Include::Inactive)->OnClick().Add(this, &DailyRewardsPopup::Close);
    m_currentDri = TileAt(today);
    if (!m_currentDri) return AllowClosing();
    SetButtons(false);
    StartRoutine(ShowReward(TileAt(today + 1)));
}

Routine DailyRewardsPopup::ShowReward(Ref<DailyRewardsItem> tomorrow) {
    co_await m_currentDri->UnveilItemAnimation();
    DailyRewardsAudio::PlayRewardAnimationAudio();
    co_await m_currentDri->AnimateItems();
    DailyRewardsAudio::PlayGuskCelebrationAudio();
    m_character->Set("Celebration");
    m_character->Queue("IdleLoop", /*loop=*/true);
    m_currentDri->SetCheck(true);
    if (tomorrow) co_await tomorrow->ChangeTitleTomorrow();
    AllowClosing();
}

void DailyRewardsPopup::AllowClosing() {
    SetButtons(true);
    SetOutsideTapClose(true);
}

void DailyRewardsPopup::SetButtons(bool value) {
    m_buttonSection->SetActive(value);
    m_closeBtn->Owner()->SetActive(value);
}

void DailyRewardsPopup::Close() {
    if (IsDissappearing() || IsClosed()) return;
    if (m_currentDri) m_currentDri->OnClose();
    DailyRewardsAudio::PlayClosing();
    Popup::Close();
}

static void InstallDailyRewardsContent(Container& c) {
    c.TransientFrom<DailyRewardsContent>(
        [](Container&) { return Assets::Get<DailyRewardsContent>("config/DailyRewardsContent"); });
}

INSTALLER("App", InstallDailyRewardsContent);
CONFIG_ASSET(DailyRewardsContent);
COMPONENT(DailyRewardsItem);
COMPONENT(DailyRewardsPopup);

}  // namespace game::rewards
