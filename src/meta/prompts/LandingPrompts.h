// Three steps of the landing screen that ask the player for something at chosen levels: a rating, a visit to the game's
// page, and a sign-in. They remember their answers in the user data, so no device asks again.
#pragma once
#include "engine/scene/Component.h"
#include "framework/runtime/Initializable.h"
#include "shared/Forward.h"
#include "shared/contracts/ILandingScreen.h"

namespace game::server {
class ClientOperationManager;
}

namespace game::prompts {

// A player who declines is asked again at the next configured level. One who rates is never asked again.
class RatingPrompt : public Object,
                     public contracts::ILandingScreenEventSource,
                     public runtime::IInitializableWithInit {
public:
    static constexpr const char *RatingPromptLevel = "RPLevel", *RatingPromptShown = "RPShown",
                                *RatingPromptVersion = "RPVersion", *RatingPromptTime = "RPTime";

    void Init() override { m_isInit = true; }

    void BeforeReset() override {}

    void Reset() override { m_isInit = false; }

    bool IsInit() const override { return m_isInit; }

    bool WantsToRun(contracts::LandingScreenEventTypes) override { return true; }

    void StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) override;
    void ResetShownInfo();

private:
    bool IsTimeForRating();
    void OnAnswer(bool rates, const Ref<contracts::LandingScreenEvent>& evt);
    void SetRatingPromptShown(bool rated);

    bool m_isInit = false;
    Inject<bases::UserDataBase> m_userData;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<parameters::GameParametersBase> m_gameParameters;
};

// Offers a reward, once, for a visit to the game's page.
class FacebookPrompt : public Component, public contracts::ILandingScreenEventSource {
public:
    ENUM_MEMBER(State, None, Shown, Liked, Rewarded, Declined)  // Liked means that the reward is still owed.
    static constexpr const char *FACEBOOK_DATA = "FacebookData", *LAST_ASKED_LEVEL = "Facebook_LAST_ASKED_LEVEL",
                                *SHOWN_COUNT = "Facebook_SHOWN_COUNT";

    void OnStart() override;
    void OnApplicationFocus(bool focused) override;
    void OnApplicationPause(bool paused) override;

    bool WantsToRun(contracts::LandingScreenEventTypes) override { return true; }

    void StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) override;
    void ResetShownInfo();

private:
    using Done = Action<bool>;  // It is told whether a popup was shown.

    void Prompt(const Done& done);
    bool IsDue();
    void ShowPopup(const Done& done);
    void Like(const Done& done);
    Routine OpenPageAndClaim(Done done);
    void ClaimReward(const Done& done);
    void Store(State state);

    State m_state = State::None;
    bool m_openingPage = false;
    Inject<bases::UserDataBase> m_userData;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::IRewardManager> m_rewardManager;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<server::ClientOperationManager> m_clientOperationManager;
};

// Suggests a sign-in once for each configured level, as long as no network is linked.
class SignInPrompt : public Object, public contracts::ILandingScreenEventSource {
public:
    static constexpr const char* PromptLastShownAfterLevel = "SignInPromptLastShownAfterLevel";

    bool WantsToRun(contracts::LandingScreenEventTypes type) override;
    void StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) override;
    void ResetShownInfo();

private:
    Inject<bases::UserDataBase> m_userData;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::ISocialConnectManagerBase> m_socialConnectManager;
};

}  // namespace game::prompts
