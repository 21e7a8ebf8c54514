#include "meta/prompts/LandingPrompts.h"

#include "engine/app/Machine.h"
#include "engine/net/Network.h"
#include "framework/data/BuildSettings.h"
#include "framework/runtime/StartUp.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/prompts/PromptPopups.h"
#include "meta/signin/SignInPopups.h"
#include "server/operations/Operations.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/bases/UserDataBase.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/ISocial.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/landing/LandingScreenRules.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/popups/GenericGiftPopup.h"
#include "shared/ui/popups/MessagePopups.h"

namespace game::prompts {

using namespace contracts;
using ui::PopupHost;

static Parameters PromptAnalytics(const std::string& trigger) {
    return analytics::AnalyticsUtils::GeneratePopupAnalytics("main_screen", "Meta", "", /*autoTriggered=*/true,
                                                             trigger);
}

static std::vector<int> ParseLevels(const std::string& text, const std::string& errorMessage) {
    try {
        return text.empty() ? std::vector<int>() : FromJson<std::vector<int>>(text);
    } catch (const std::exception&) {
        LogError(errorMessage);
        return {};
    }
}

// --- the rating

bool RatingPrompt::IsTimeForRating() {
    if (m_userData->GetInt(RatingPromptShown) == 1) return false;
    auto levels = ParseLevels(m_gameParameters->Data()->RatingPromptSagaLevel,
                              "[RatingPrompt] Failed to parse GameParameters.Data.RatingPromptSagaLevel");
    int answeredAt = m_userData->GetInt(RatingPromptLevel), completed = m_coreProgress->CurrentSagaLevel() - 1;
    return std::ranges::any_of(levels, [&](int level) { return answeredAt < level && level <= completed; });
}

void RatingPrompt::StartLandingScreenEvent(const Ref<LandingScreenEvent>& evt) {
    if (!IsTimeForRating() || PopupHost::AnyPopupVisible()) return evt->Complete(/*popupOpened=*/false);
    if (Machine::System() == "iOS") {  // That system does not allow a question of our own.
        SetRatingPromptShown(/*rated=*/true);
        return evt->Complete(/*popupOpened=*/false);
    }
    auto popup = PopupHost::Show<RatingPromptPopup>(ui::PopupContent(), PromptAnalytics("ask_rating"));
    popup->RateAction.Add([self = Ref(this), evt](bool rates) { self->OnAnswer(rates, evt); });
}

void RatingPrompt::OnAnswer(bool rates, const Ref<LandingScreenEvent>& evt) {
    SetRatingPromptShown(rates);
    if (rates && Machine::System() == "Android") {
        Machine::OpenUrl(m_gameParameters->Data()->StoreUrlForActivePlatform());
    } else if (rates) {
        auto thanks = PopupHost::Show<ui::MessagePopup>("QVMR_POPUPS/ratingTitle", "DEBUG/ratingBodyEditor");
        return thanks->OnCloseActions().push_back([evt] { evt->Complete(/*popupOpened=*/true); });
    }
    evt->Complete(/*popupOpened=*/true);
}

void RatingPrompt::SetRatingPromptShown(bool rated) {
    m_userData->Set(RatingPromptLevel, m_coreProgress->CurrentSagaLevel() - 1);
    m_userData->Set(RatingPromptShown, rated ? 1 : 0);
    m_userData->Set(RatingPromptVersion, data::BuildSettings::Current().version);
    m_userData->Set(RatingPromptTime, static_cast<int64_t>(Time::Utc()));
}

void RatingPrompt::ResetShownInfo() {
    for (auto key : {RatingPromptLevel, RatingPromptShown, RatingPromptVersion, RatingPromptTime})
        m_userData->Delete(key);
}

// --- the game's page

void FacebookPrompt::OnStart() {
    if (m_userData) m_state = static_cast<State>(m_userData->GetInt(FACEBOOK_DATA));
}

void FacebookPrompt::OnApplicationFocus(bool focused) {
    if (focused) m_openingPage = false;
}

void FacebookPrompt::OnApplicationPause(bool paused) { OnApplicationFocus(!paused); }

void FacebookPrompt::Store(State state) {
    if (std::exchange(m_state, state) != state) m_userData->Set(FACEBOOK_DATA, Bits(state));
}

void FacebookPrompt::ResetShownInfo() {
    m_state = State::None;
    for (auto key : {FACEBOOK_DATA, LAST_ASKED_LEVEL, SHOWN_COUNT}) m_userData->Delete(key);
}

bool FacebookPrompt::IsDue() {
    auto& parameters = *m_gameParameters->Data();
    int lastAsked = m_userData->GetInt(LAST_ASKED_LEVEL);
    int next =
        lastAsked == 0 ? parameters.FacebookPromptFirstLevel : lastAsked + parameters.FacebookPromptLevelCooldown;
    return m_coreProgress->CurrentLevelNumber() >= next;
}

void FacebookPrompt::StartLandingScreenEvent(const Ref<LandingScreenEvent>& evt) {
    m_openingPage = false;
    OnStart();  // The server may have sent a newer state, and a run can begin before the first frame.
    try {
        Prompt([evt](bool shown) { evt->Complete(shown); });
    } catch (...) {
        LogException("FacebookPrompt", std::current_exception());
        evt->Complete(/*popupOpened=*/false);
    }
}

void FacebookPrompt::Prompt(const Done& done) {
    if (m_state == State::Liked) {
        m_state = State::Shown;
        return ClaimReward(done);
    }
    int timesAsked = m_userData->GetInt(SHOWN_COUNT);
    if (timesAsked >= m_gameParameters->Data()->FacebookPromptMaxTimes) return done(false);
    if (m_state == State::Declined) {
        Store(State::None);
        return done(false);
    }
    if (m_state != State::None || !IsDue()) return done(false);
    m_state = State::Shown;
    ShowPopup([userData = Ref(m_userData), level = m_coreProgress->CurrentLevelNumber(), timesAsked, done](bool shown) {
        userData->Set(SHOWN_COUNT, timesAsked + 1);
        userData->Set(LAST_ASKED_LEVEL, level);
        done(shown);
    });
}

void FacebookPrompt::ShowPopup(const Done& done) {
    auto reward = m_rewardManager->GetFacebookRewardFromRewardConfig();
    if (m_osprinServices->InternetReachability() == Reachability::None || reward.empty()) return done(false);
    auto like = [self = Ref(this), done] {
        if (self) self->Like(done);
    };
    auto decline = [self = Ref(this), done] {
        if (self) self->Store(State::Declined);
        done(true);
    };
    PopupHost::Show<FacebookPagePopup>(ui::PopupContent(), PromptAnalytics("facebook"))->Setup(reward, like, decline);
}

void FacebookPrompt::Like(const Done& done) {
    if (m_openingPage || m_state == State::Liked) return;
    Store(State::Liked);
    PopupHost::CloseIfVisible<FacebookPagePopup>();
    StartRoutine(OpenPageAndClaim(done));
}

Routine FacebookPrompt::OpenPageAndClaim(Done done) {
    constexpr double APP_TIME_LIMIT = 1;  // Real seconds in which the network's own app may take over.
    auto parameters = m_gameParameters->Data();
    m_openingPage = true;
    if (!parameters->FacebookUrlAndroid.empty()) {
        Machine::OpenUrl(parameters->FacebookUrlAndroid);
        for (double end = Time::Real() + APP_TIME_LIMIT; m_openingPage && Time::Real() < end;) co_await Frames();
    }
    if (m_openingPage) {
        Machine::OpenUrl(parameters->FacebookUrlBrowser + parameters->FacebookUrl);
        co_await Frames();
    }
    ClaimReward(done);
}

void FacebookPrompt::ClaimReward(const Done& done) {
    m_clientOperationManager->ApplyOperation(New<server::FacebookLikeReward>());
    auto bundle = m_rewardManager->GetExistingRewardBundle(records::InventoryItemBundleSourceType::OneTimeReward);
    if (!bundle || bundle->Items.empty()) return done(true);
    PopupHost::Show<ui::GenericGiftPopup>()->Setup(bundle, [self = Ref(this), id = bundle->Id, done](bool) {
        if (self) {
            self->Store(State::Rewarded);
            self->m_rewardManager->ClaimReward(id, /*flagEventClaimed=*/false);
        }
        done(true);
    });
}

COMPONENT(FacebookPrompt);

// --- the sign-in

bool SignInPrompt::WantsToRun(LandingScreenEventTypes) {
    return !m_gameParameters->Data()->EnableChinaMode && !m_socialConnectManager->IsAnyNetworkConnected();
}

void SignInPrompt::StartLandingScreenEvent(const Ref<LandingScreenEvent>& evt) {
    auto thresholds = ParseLevels(m_gameParameters->Data()->SignInPromptSagaLevel,
                                  "[SignInPrompt] Failed to parse GameParameters.Data.SignInPromptSagaLevel");
    int lastShown = m_userData->GetInt(PromptLastShownAfterLevel), completed = m_coreProgress->CurrentSagaLevel() - 1;
    auto next = std::ranges::find_if(thresholds, [&](int level) { return level > lastShown; });
    if (next == thresholds.end() || completed < *next) return evt->Complete(/*popupOpened=*/false);

    m_userData->Set(PromptLastShownAfterLevel, completed);
    auto popup =
        PopupHost::GetOpenedPopup<signin::SignInConnectPopup>(/*showIfNotOpen=*/true, PromptAnalytics("sign_in"));
    popup->StartedFromSettings = false;
    popup->OnCloseActions().push_back([evt] { evt->Complete(/*popupOpened=*/true); });
}

void SignInPrompt::ResetShownInfo() { m_userData->Delete(PromptLastShownAfterLevel); }

static void InstallLandingPrompts(Container& c) {
    c.Single<RatingPrompt>();
    c.Single<SignInPrompt>();
    landing::BindDirectRule<RatingPrompt>(c, LandingScreenEventTypes::RatingPromptCheck);
    landing::BindDirectRule<SignInPrompt>(c, LandingScreenEventTypes::SignInPromptCheck);
    landing::BindSceneLocatorRule<FacebookPrompt>(c, LandingScreenEventTypes::FacebookPromptCheck);
}

INSTALLER("App", InstallLandingPrompts);
START_UP(33, RatingPrompt);

}  // namespace game::prompts
