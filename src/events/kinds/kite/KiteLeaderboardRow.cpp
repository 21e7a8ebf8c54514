/*
 * Fills a leaderboard row for one player, and resizes the panel that holds the list. Setup clears
 * what the previous player left behind and then hands over to the base class, while
 * CreateChestItem records the chest that the tooltip and the flying rewards start from. With no
 * chest recorded, the rewards take the base class's path. The panel's animator remembers its size
 * on waking and tweens the height between that and the enlarged one, so it must be awake before it
 * is resized.
 */
#include "events/kinds/kite/KiteLeaderboardRow.h"

#include "engine/text/RichText.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/popups/rewards/RewardPreviewToolTip.h"
#include "shared/ui/floaters/RewardObjectFloaterTargeting.h"

namespace game::events::kite {

using runtime::Show;

void KiteFestivalLeaderboardRow::Describe(Fields& f) {
    EventLeaderboardRow::Describe(f);
    STORED(m_bounceAnimator, m_arrowAnimator);
}

void KiteFestivalLeaderboardRow::Setup(const records::Player& player, int positionOneBased, bool localPlayer,
                                       const Items& rewardItems, bool showPositionMedals, bool eventEnded,
                                       bool showChestForReward) {
    // A count still running would go on writing the former player's score into the text. The
    // member is emptied first, so it no longer refers to the killed tween.
    if (auto counting = std::exchange(m_counting, nullptr)) counting->Kill();
    for (auto& moving : {m_bounceAnimator, m_arrowAnimator})  // The row may belong to another player now.
        if (moving && moving->IsPlaying()) moving->SetTime(moving->Length());
    // Cleared before the base Setup, so that a chest made during that call stays recorded and a
    // row without one keeps null.
    m_rewardChest = nullptr;
    // Four rewards ask for a chest whatever the caller wants, since 4 > 3. With three or fewer,
    // showChestForReward decides.
    EventLeaderboardRow::Setup(player, positionOneBased, localPlayer, rewardItems, showPositionMedals, eventEnded,
                               showChestForReward || rewardItems.size() > MaxVisibleRewards);
}

void KiteFestivalLeaderboardRow::SetObjectVisibility(int position, bool showPositionMedals, bool eventEnded) {
    EventLeaderboardRow::SetObjectVisibility(position, showPositionMedals, eventEnded);
    // The score gives way to an active placeholder. This comes after the base call, so a change
    // made there to the placeholder is taken into account.
    Show(Score, !Placeholder || !Placeholder->IsActiveSelf());
}

// The requested type is ignored and a small chest is made for each position. A chest without an
// image is returned but not recorded, so it gets no tooltip.
Ref<Entity> KiteFestivalLeaderboardRow::CreateChestItem(records::ChestType, int position) {
    constexpr float SCALE = 1.5f, OFFSET = -15;
    auto chest = EventLeaderboardRow::CreateChestItem(records::ChestType::SmallChest, position);
    auto image = chest ? chest->FindInChildren<Image>() : nullptr;
    if (!image) return chest;
    auto picture = image->Owner();
    picture->SetLocalScale(SCALE);
    // The offset is added to the present position, so it must be applied just once to each new
    // chest.
    picture->Rect().SetAnchoredPosition(picture->Rect().AnchoredPosition() + Vec2(0, OFFSET));
    image->SetTouchable(true);
    auto button = picture->FindOrAdd<Button>();
    // FindOrAdd may return a button that already has listeners. Without clearing them, one tap
    // could do more than open the tooltip.
    button->OnClick().Clear();
    button->OnClick().Add(this, &KiteFestivalLeaderboardRow::ShowRewardsTooltip);
    return m_rewardChest = chest;
}

void KiteFestivalLeaderboardRow::ShowRewardsTooltip() {
    auto name = "KiteFestivalLeaderboardRow_" + std::to_string(PlayerPosition());
    auto toolTip = ui::PopupHost::ShowToolTip<popups::RewardPreviewToolTip>(name);
    if (!toolTip || !m_rewardChest) return;
    toolTip->Setup(m_rewardItems);
    toolTip->Owner()->SetPosition(m_rewardChest->ToWorld({0, 40}));
}

// What is in the chest flies out of it.
void KiteFestivalLeaderboardRow::FloatRewards(const Ref<Entity>& parentTo) {
    if (!m_localPlayer || !m_rewardChest) return EventLeaderboardRow::FloatRewards(parentTo);
    // Each reward starts at the chest's place, although the chest itself is hidden from here on.
    Vec2 from = m_rewardChest->Position();
    Show(m_rewardChest, false);
    for (auto& item : m_rewardItems) {
        auto object = CreateItem(item);
        if (!object) continue;
        object->SetPosition(from);
        ui::RewardObjectFloaterTargeting::InitAndRun(object, records::RewardItem(item),
                                                     parentTo ? parentTo : Owner()->Parent());
    }
}

void KiteFestivalLeaderboardRow::SubmitAnimation() {
    if (m_arrowAnimator) m_arrowAnimator->Play("LeaderBoardPlayerRowSubmit");
    if (m_bounceAnimator) m_bounceAnimator->Play("Bounce");
}

void KiteFestivalLeaderboardRow::AnimateScore(int start, int end, float seconds) {
    // The cast drops the fraction, so a count from 0 to 10 shows 9 until it reaches 10 itself.
    m_counting = TweenFloat(
        static_cast<float>(start), static_cast<float>(end), seconds,
        [this](float score) { Score->SetText(std::to_string(static_cast<int>(score))); }, Owner());
    m_counting->SetEase(Ease::Linear);
}

COMPONENT(KiteFestivalLeaderboardRow);

// --- the panel

void KiteLeaderboardExpandAnimator::Describe(Fields& f) { STORED(m_expandableRect, m_expandAmount, m_duration); }

void KiteLeaderboardExpandAnimator::OnAwake() { m_initialSize = m_expandableRect->Rect().SizeDelta(); }

// Shifts the panel and takes the same height off the enlarged size: after MakeRoomBelow(100), 1400
// becomes 1300. Repeated calls add up, and the collapsed height stays as it was.
void KiteLeaderboardExpandAnimator::MakeRoomBelow(float height) {
    auto& rect = m_expandableRect->Rect();
    rect.SetAnchoredPosition(rect.AnchoredPosition() + Vec2(0, height));
    m_expandAmount -= height;
}

// The flag changes at once, before the tween ends. The tween starts from the height at the time of
// the call, so a panel caught halfway doesn't jump.
void KiteLeaderboardExpandAnimator::Resize(bool isExpanded) {
    m_isExpanded = isExpanded;
    float from = m_expandableRect->Rect().SizeDelta().y, to = isExpanded ? m_expandAmount : m_initialSize.y;
    auto resize = [panel = m_expandableRect, width = m_initialSize.x](float height) {
        panel->Rect().SetSizeDelta({width, height});
    };
    GetSequence()->Append(TweenFloat(from, to, m_duration, resize, Owner())->SetEase(Ease::OutQuad));
}

COMPONENT(KiteLeaderboardExpandAnimator);

}  // namespace game::events::kite
