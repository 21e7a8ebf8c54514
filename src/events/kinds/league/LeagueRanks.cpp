/*
 * Draws league rank badges, lines them up in a scrollable ladder and animates a climb from one
 * rank to another. The popup builds a model and gives it to the ladder, which makes one badge for
 * each rank, waits for the layout, scrolls, and then fills the progress bar. Rank ids count from
 * one, while scroll targets and bar progress count from zero, so the code adds or subtracts one
 * wherever they meet.
 */
#include "events/kinds/league/LeagueRanks.h"

#include "engine/render/Material.h"
#include "engine/render/Sprite.h"
#include "engine/text/RichText.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "events/hub/EventManager.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "shared/skins/LeagueAssets.h"
#include "shared/ui/timers/TimerAsync.h"

namespace game::events::league {

using skins::LeagueRankSpecifics;

// --- the badge

void LeaguesRankLevelGroup::Describe(Fields& f) {
    STORED(m_animation, m_newRankHighlightAnimation, m_rankIcon, m_background, m_backgroundMiddle, m_backgroundBack,
           m_bannerIcon, m_crown, m_jewel, m_badgeShine, m_rankShine, m_rankStateStateSwitcher,
           m_rankPlacementStateSwitcher, m_rankSpecificStateSwitcher, m_rankText, m_roundedShine,
           m_autoSetupOfflineMode);
}

void LeaguesRankLevelGroup::OnAwake() {
    // In this mode the badge fills itself from the last seen rank, without waiting for an owner to
    // give it a model.
    if (m_autoSetupOfflineMode) ForceUpdateRankIcon(/*rankUp=*/false);
}

void LeaguesRankLevelGroup::Show(int rankId, LeagueRankState state, LeagueRankPlacement placement) {
    // An unknown rank id leaves the badge as it was.
    if (auto rank = m_provider->GetRankByRankId(rankId))
        SetModel(New<LeagueRankLevelGroupModel>(LeagueRankLevelGroupModel{rank, state, placement}));
}

void LeaguesRankLevelGroup::ForceUpdateRankIcon(bool rankUp, std::optional<int> rankId) {
    Show(rankId.value_or(m_container->GetLastSeenRank()), LeagueRankState::Unlocked, LeagueRankPlacement::LeaguesTab);
    if (rankUp && m_newRankHighlightAnimation) m_newRankHighlightAnimation->Play();
}

// Each picture is hidden when the rank has no sprite for it, so a badge that gets a new model
// keeps nothing of the former rank. Images and switchers that a badge lacks are skipped.
void LeaguesRankLevelGroup::OnModelUpdate(const Ref<LeagueRankLevelGroupModel>& model) {
    auto& rank = *model->Rank;
    auto show = [](const Ref<Image>& image, const Ref<Sprite>& sprite) {
        runtime::Show(image, bool(sprite));
        if (image && sprite) image->SetSprite(sprite);
    };
    show(m_rankIcon, rank.RankIcon);
    show(m_background, rank.RankBackground);
    show(m_backgroundMiddle, rank.RankBackgroundMiddle);
    show(m_backgroundBack, rank.RankBackgroundBack);
    show(m_bannerIcon, rank.RankBannerIcon);
    show(m_crown, rank.CrownIcon);
    show(m_jewel, rank.CrownIcon ? rank.JewelIcon : nullptr);  // The jewel sits on the crown.
    for (auto& [shine, material] :
         {std::pair{m_badgeShine, rank.BadgeShineMaterial}, std::pair{m_rankShine, rank.RankShineMaterial}}) {
        runtime::Show(shine, bool(material));
        if (shine && material) shine->SetMaterial(material);
    }
    PlayClip(*model);
    // A badge that sets itself up keeps its own scale and its state and placement switchers,
    // whatever the model says.
    if (!m_autoSetupOfflineMode) ChangeRankState(model->State, model->Placement);
    if (m_rankSpecificStateSwitcher) m_rankSpecificStateSwitcher->ChangeState(ToString(rank.RankSpecifics));
    if (m_rankText) m_rankText->SetText(m_provider->GetRankNameLocalized(rank.RankId));
}

// Standing alone, a badge has scale 1 even if another is passed. Elsewhere a given scale wins, and
// a selected badge without one gets 1.3. For other states without a scale, the present size stays,
// so a badge that stops being selected must be given 1 to shrink again.
void LeaguesRankLevelGroup::ChangeRankState(LeagueRankState state, LeagueRankPlacement placement,
                                            std::optional<float> scale) {
    constexpr float SELECTED_SCALE = 1.3f;
    bool standsAlone = placement == LeagueRankPlacement::EndPopup || placement == LeagueRankPlacement::LeaguesTab;
    if (standsAlone)
        Owner()->SetLocalScale(1);
    else if (scale || state == LeagueRankState::Selected)
        Owner()->SetLocalScale(scale.value_or(SELECTED_SCALE));
    if (m_rankStateStateSwitcher) m_rankStateStateSwitcher->ChangeState(ToString(state));
    if (m_rankPlacementStateSwitcher) m_rankPlacementStateSwitcher->ChangeState(ToString(placement));
    if (placement == LeagueRankPlacement::LeaguesTab) runtime::Show(m_roundedShine, false);
}

void LeaguesRankLevelGroup::PlayClip(const LeagueRankLevelGroupModel& model) {
    if (!m_animation) return;
    // Stopped before the checks below, so a badge that no longer qualifies for a clip doesn't go
    // on playing the old one.
    m_animation->Stop();
    bool isCelebrated = model.Placement == LeagueRankPlacement::TutorialPopup;
    // In the ranks bar even a selected badge stays still.
    bool isIdle = model.State == LeagueRankState::Selected && model.Placement != LeagueRankPlacement::LeaguesRankBar;
    if (!isCelebrated && !isIdle) return;
    auto name = ToString(model.Rank->RankSpecifics);  // Such as "Rank1" or "RankLegendary".
    // The prefix is cut off and replaced: "Rank1" gives "RankBadge1_idle", and "RankLegendary" in
    // the tutorial gives "RankBadgeLegendary_spawn". The spawn clip wins if both conditions hold.
    m_animation->Play("RankBadge" + name.substr(std::string_view("Rank").size()) + (isCelebrated ? "_spawn" : "_idle"));
}

// --- the ladder

static ProgressionBarAnimatorData FillOf(const LeaguesRankBarModel& bar) {
    // Progress is measured in steps between badges, so ten ranks give a cap of 9. A climb from
    // index 3 to 4 has CurrentRankId 4 and RankToScroll 4, and the bar runs from 3 to 4.
    return {.TierPricesToAnimate = {1},
            .InitialProgress = static_cast<float>(bar.CurrentRankId - 1),
            .TiersCap = static_cast<float>(bar.Ranks.size()) - 1,
            .ProgressTo = static_cast<float>(bar.RankToScroll)};
}

// The completion callback is copied into this model. On the animated path that is the only way it
// travels on, as the scroll gets a callback of its own.
LeaguesProgressionBarModel::LeaguesProgressionBarModel(const LeaguesRankBarModel& bar)
    : MilestoneProgressionBarModel(FillOf(bar), /*previousReward=*/{}, bar.Animated, /*rewardFactory=*/{},
                                   /*preAnimationDelaySec=*/0),
      m_lastIndex(static_cast<int>(bar.Ranks.size()) - 1),
      m_onFinished(bar.OnScrollComplete) {}

void LeagueRanksScrollableBar::Describe(Fields& f) {
    ScrollableBarControl::Describe(f);
    STORED(m_milestoneProgressionBarControl, m_levelGroupContainer, m_badgeTemplate);
}

// Takes the one-based rank id, not the index in the list. It returns null when that rank isn't on
// the ladder, so callers have to check.
Ref<LeaguesRankLevelGroup> LeagueRanksScrollableBar::BadgeOf(int rankId) const {
    auto found = std::ranges::find_if(
        m_badges, [&](auto& badge) { return badge && badge->Model() && badge->Model()->Rank->RankId == rankId; });
    return found == m_badges.end() ? nullptr : *found;
}

void LeagueRanksScrollableBar::OnModelUpdate(const Ref<LeaguesRankBarModel>& model) {
    // The list is emptied before its cells are destroyed, so it doesn't refer to them while they
    // go. The badges are components of those cells and are dropped with them.
    for (auto& cell : std::exchange(LevelGroups, {})) Destroy(cell);
    m_badges.clear();
    // Both lists are filled in the order of Ranks, so an index means the same rank in each of
    // them.
    for (auto& rank : model->Ranks) {
        auto badge = Instantiate(m_badgeTemplate, m_levelGroupContainer, m_diContainer);
        badge->SetModel(New<LeagueRankLevelGroupModel>(LeagueRankLevelGroupModel{
            rank, m_provider->GetRankState(rank->RankId, model->CurrentRankId), LeagueRankPlacement::RanksPopup}));
        m_badges.push_back(badge);
        LevelGroups.push_back(badge->Owner());
    }
    ShowProgressAsync(model, OnModelTokenSource.Token()).Forget();
}

// The model is taken by value, which keeps it alive across the waits even if the ladder gets
// another one.
Task<> LeagueRanksScrollableBar::ShowProgressAsync(Ref<LeaguesRankBarModel> model, CancelToken ct) {
    for (int i = 0; i < 3; ++i) co_await NextFrame(ct);  // Until the layout has settled.
    auto fill = New<LeaguesProgressionBarModel>(*model);
    if (!model->Animated) {
        m_milestoneProgressionBarControl->SetModel(fill);
        co_return ScrollToLevelGroup(model->RankToScroll, model->OnScrollComplete);
    }
    // The bar starts to fill only once the scroll reports back. By then the ladder may be gone or
    // the token cancelled, and the callback does nothing.
    auto onScrolled = [self = Ref(this), fill, ct] {
        if (self && !ct.IsCancelled()) self->m_milestoneProgressionBarControl->SetModel(fill);
    };
    ScrollToLevelGroupSmooth(model->RankToScroll, onScrolled, /*duration=*/0);
}

// --- the popup

void LeagueRanksPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_leagueRanksScrollableBar, m_timerAsync, m_blockRaycastObject, m_closeObject, m_leagueRanksContent,
           m_scrollRect);
}

void LeagueRanksPopup::OnAwake() {
    Popup::OnAwake();
    runtime::Show(m_blockRaycastObject, false);
    auto evt = m_provider->GetLeaguesEvent();
    runtime::Show(m_timerAsync, bool(evt));
    // The subscription is kept because OnDestroyed has to dispose of it. Without a leagues event
    // there is none, and the timer stays hidden.
    if (evt)
        m_countdown = m_timerAsync->UpdateTimerSubscription(m_eventManager->GetTimeLeft(evt), /*showFinished=*/true);
}

void LeagueRanksPopup::OnDestroyed() {
    Popup::OnDestroyed();
    if (m_countdown) m_countdown->Dispose();
}

void LeagueRanksPopup::BackButtonPress() {
    if (!m_closingIsBlocked) Popup::BackButtonPress();
}

void LeagueRanksPopup::BlockScrolling(bool block) { m_scrollRect->SetEnabled(!block); }

// A starting rank is an index, so 3 becomes CurrentRankId 4, and without one the provider's
// current rank is used. If no target is named, the ladder scrolls to the current rank, here index
// 3.
Ref<LeaguesRankBarModel> LeagueRanksPopup::MakeModel(std::optional<int> rank, std::optional<int> startingRank,
                                                     Action<> onComplete) {
    auto model = New<LeaguesRankBarModel>();
    model->Ranks = m_provider->GetRankConfig()->GetRanks(m_provider->GetMaxRankToShow());
    model->CurrentRankId = startingRank ? *startingRank + 1 : m_provider->GetCurrentRankId();
    model->RankToScroll = rank.value_or(model->CurrentRankId - 1);
    model->OnScrollComplete = std::move(onComplete);
    return model;
}

void LeagueRanksPopup::ScrollToRank(Action<> onComplete, std::optional<int> rank) {
    m_leagueRanksScrollableBar->SetModel(MakeModel(rank, {}, std::move(onComplete)));
}

void LeagueRanksPopup::ScrollToRankAnimated(Action<> onComplete, std::optional<int> rank,
                                            std::optional<int> startingRank) {
    auto model = MakeModel(rank, startingRank, std::move(onComplete));
    model->Animated = true;
    m_leagueRanksScrollableBar->SetModel(model);
}

Task<> LeagueRanksPopup::OpenAndScrollToRank(int startingRank, int rankToScroll, CancelToken ct, bool blockInputs) {
    runtime::Show(m_blockRaycastObject, blockInputs);
    runtime::Show(m_closeObject, !blockInputs);
    // Going back is blocked during the climb whatever blockInputs says. That argument only decides
    // which of the two objects is shown.
    m_closingIsBlocked = true;
    auto climbing = ClimbAsync(startingRank, rankToScroll, ct);
    // The wait and the result are separate so that the flag is cleared even if the climb fails or
    // is cancelled. Result() then passes the failure on to the caller.
    co_await Settled(climbing);
    m_closingIsBlocked = false;
    climbing.Result();
}

Task<> LeagueRanksPopup::ClimbAsync(int startingRank, int rankToScroll, CancelToken ct) {
    constexpr float MOST_SECONDS = 6;
    // The answer that brings the next league may arrive meanwhile, so the old rank is named each time.
    m_leagueRanksScrollableBar->SetModel(MakeModel(startingRank, startingRank, {}));
    co_await Delay(1, ct);
    // Shared with the callback, which may still run after the loop has timed out and this
    // coroutine has ended. A plain local would be gone by then.
    auto isDone = std::make_shared<bool>(false);
    ScrollToRankAnimated([isDone] { *isDone = true; }, rankToScroll, startingRank);
    // Ends when the ladder reports completion or after six seconds, so a callback that never comes
    // can't keep the popup blocked.
    for (float left = MOST_SECONDS; left > 0 && !*isDone; left -= Time::Delta()) co_await NextFrame(ct);
    // Indexes become ids by adding one. The old badge is given scale 1 because Unlocked alone
    // would leave it enlarged. If start and target are the same rank, this is skipped, since that
    // badge is to stay selected.
    if (auto old = m_leagueRanksScrollableBar->BadgeOf(startingRank + 1); old && startingRank != rankToScroll)
        old->ChangeRankState(LeagueRankState::Unlocked, LeagueRankPlacement::RanksPopup, 1.0f);
    if (auto reached = m_leagueRanksScrollableBar->BadgeOf(rankToScroll + 1))
        reached->ChangeRankState(LeagueRankState::Selected, LeagueRankPlacement::RanksPopup);
    // Leaves the reached badge on view for another second before going back is allowed again.
    co_await Delay(1, ct);
}

bool LeagueRanksPopup::ShowPopupPreview(int state) {
    // There is a single preview, which scrolls to the current rank without animation.
    if (state != 0) return false;
    ScrollToRank();
    return true;
}

COMPONENT(LeaguesRankLevelGroup);
COMPONENT(LeagueRanksScrollableBar);
COMPONENT(LeagueRanksPopup);

}  // namespace game::events::league
