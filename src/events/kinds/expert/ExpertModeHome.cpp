// What the expert mode shows outside its own popups: a banner beside its badge, and the warning before a run is lost.
#include "core/hud/lossaversion/LossAversionStates.h"
#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/tween/ClipPlayer.h"
#include "events/badges/EventBadge.h"
#include "events/hub/EventPopupService.h"
#include "events/kinds/expert/ExpertModeChest.h"
#include "events/kinds/expert/ExpertModeDataProvider.h"
#include "events/kinds/expert/ExpertModeEvent.h"
#include "events/kinds/expert/ExpertModeStartPopup.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/bases/UserDataBase.h"
#include "shared/contracts/ILossAversionPanel.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/skins/EventTemplates.h"
#include "shared/ui/controls/MetaNavigationState.h"
#include "shared/ui/popups/NoticePopups.h"
#include "shared/ui/popups/SpinnerPopup.h"

namespace game::events::expert {
namespace {

using records::LossAversionState;

// --- the banner beside the badge. That a challenge is available is said once in each session.

class ExpertModeBadgeAvailableBanner : public runtime::SceneBehaviour, public IEventBadgeDecorator {
public:
    void Describe(Fields& f) override { STORED(m_banner, m_text, m_autoCloseTime); }

    void OnEnabled() override {
        Signals::Connect<contracts::LandingSequenceExit>(this, &ExpertModeBadgeAvailableBanner::OnLandingExit);
        ui::PopupHost::Instance()->OnPopupOpened().Add(this, &ExpertModeBadgeAvailableBanner::OnPopupOpened);
    }

    void OnDisabled() override {
        Signals::Disconnect<contracts::LandingSequenceExit>(this, &ExpertModeBadgeAvailableBanner::OnLandingExit);
        if (auto host = ui::PopupHost::Instance())
            host->OnPopupOpened().Remove(this, &ExpertModeBadgeAvailableBanner::OnPopupOpened);
        m_banner->Owner()->SetActive(false);
    }

    void Setup(const Ref<Event>& ev) override { Refresh(ev); }

    void Refresh(const Ref<Event>& ev) override {
        m_event = ev.As<ExpertModeEvent>();
        if (m_shownKey.empty() || m_shownKey == ResolveKey()) return;
        m_shownKey = "";
        m_slide.Stop();
        m_banner->Owner()->SetActive(false);
    }

private:
    std::string ResolveKey() const {
        auto& manager = *m_expertModeEventManager;
        if (!m_event || manager.StatusMatches(m_event->Id(), records::EventStatus::Ended)) return "";
        bool isSeen = manager.StatusMatches(m_event->Id(), records::EventStatus::StartSeen);
        if (manager.IsOffline()) return isSeen || manager.HasJoined(*m_event) ? "" : "EVENTS/EXPERT_MODE/BadgeGoOnline";
        bool isWaiting = manager.HasFailed(*m_event) && !manager.IsRetryCooldownOver(*m_event);
        return isSeen && !isWaiting && !manager.IsChallengeCompleted(*m_event) ? "EVENTS/EXPERT_MODE/BadgeAvailable"
                                                                               : "";
    }

    void OnPopupOpened(const Ref<ui::Popup>& popup) {
        if (popup.As<ui::InputBlockerPopup>() || popup.As<ui::SpinnerPopup>()) return;
        m_popupShownThisVisit = true;
        if (popup.As<ExpertModeStartPopup>()) m_userData->Set(SESSION_KEY, Session());
    }

    std::string Session() const { return std::to_string(m_osprinServices->SessionCount()); }

    void OnLandingExit() {
        bool isQuiet = !std::exchange(m_popupShownThisVisit, false) && !ui::PopupHost::AnyPopupVisible() &&
                       ui::MetaNavigationState::IsOnPlayScreen();
        auto key = isQuiet && m_shownKey.empty() ? ResolveKey() : "";
        if (key.empty()) return;
        if (key == "EVENTS/EXPERT_MODE/BadgeAvailable") {
            if (m_userData->GetString(SESSION_KEY) == Session()) return;
            m_userData->Set(SESSION_KEY, Session());
        }
        m_shownKey = key;
        m_text->SetText(key);
        m_slide = StartRoutine(Slide());
    }

    Routine Slide() {
        m_banner->Owner()->SetActive(true);
        m_banner->Play("Appear");
        co_await Seconds(m_autoCloseTime);
        m_banner->Play("Disappear");
    }

    static constexpr const char* SESSION_KEY = "ExpertModeAvailableSliderSession";

    Ref<ClipPlayer> m_banner;
    Ref<ui::LocalizedRichText> m_text;
    float m_autoCloseTime = 4;  // In seconds.

    Ref<ExpertModeEvent> m_event;
    std::string m_shownKey;  // It stays set after the banner has gone, so that this badge shows no second one.
    bool m_popupShownThisVisit = false;
    RoutineHandle m_slide;
    Inject<ExpertModeEventManager> m_expertModeEventManager;
    Inject<bases::UserDataBase> m_userData;
    Inject<contracts::IOsprinServices> m_osprinServices;
};

// --- a lost run has a popup of its own while it waits for the retry

class ExpertModeOnGoingPopupTemplateProvider : public Object, public IOnGoingPopupTemplateProvider {
public:
    Ref<Entity> GetOnGoingPopupTemplate(const Ref<Event>& ev) override {
        auto challenge = ev.As<ExpertModeEvent>();
        bool isWaiting = challenge && m_expertModeEventManager->HasFailed(*challenge) &&
                         !m_expertModeEventManager->IsRetryCooldownOver(*challenge) &&
                         m_expertModeEventManager->GetEventState(*challenge)->FailureShown;
        auto content = isWaiting ? m_dataProvider->ContentOf(challenge) : nullptr;
        return content ? content->ChallengeUnbeatenPopup : nullptr;
    }

private:
    Inject<ExpertModeEventManager> m_expertModeEventManager;
    Inject<ExpertModeDataProvider> m_dataProvider;
};

// --- the warning in a level

class LossAversionStateExpertMode : public hud::LossAversionStateBase {
public:
    LossAversionStateExpertMode() : LossAversionStateBase(LossAversionState::ExpertMode, "events/expert/LossPanel") {}

    bool CanBeShown() override { return m_lossAversionChecker->CheckForExpertModeLossAversion().has_value(); }

    std::optional<contracts::Parameters> GetAnalyticsData() override {
        return ScoreAnalytics(m_lossAversionChecker->CheckForExpertModeLossAversion().value_or(0));
    }
};

class ExpertModeLossAversionStep : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override {
        STORED(m_completed, m_failing, m_upcoming, m_levelNumber, m_popDuration, m_pulseScale, m_pulseDuration);
    }

    void Show(int index, int levelsCompleted, float delay) {
        m_completed->SetActive(index < levelsCompleted);
        m_failing->SetActive(index == levelsCompleted);
        m_upcoming->SetActive(index > levelsCompleted);
        m_levelNumber->SetText(std::to_string(index + 1));
        auto pop = ScaleTo(Owner(), 1, m_popDuration);
        pop->SetFrom({})->SetEase(Ease::OutBack)->SetDelay(delay)->SetUnscaled();
        auto pulse = ScaleTo(m_failing, m_pulseScale, m_pulseDuration);
        pulse->SetEase(Ease::InOutSine)->SetDelay(delay + m_popDuration)->SetLoops(-1, Loop::BackAndForth);
        pulse->SetUnscaled();
    }

private:
    Ref<Entity> m_completed, m_failing, m_upcoming;
    Ref<RichText> m_levelNumber;
    float m_popDuration = 0.35f, m_pulseScale = 1.15f, m_pulseDuration = 0.5f;
};

class ExpertModeLossAversionPanel : public runtime::SceneBehaviour, public contracts::ILossAversionPanel {
public:
    void Describe(Fields& f) override { STORED(m_stepTemplate, m_introDelay, m_stepStagger, m_chestButton); }

    void Setup(const Flow&) override {
        m_stepTemplate->Owner()->SetActive(false);
        auto ev = m_dataProvider->CurrentEvent();
        if (!ev) return;
        m_chestButton->SetRewards(ev->ChestRewards());
        for (int i = 0; i < m_expertModeEventManager->GetTotalLevels(*ev); ++i) {
            auto step = Instantiate(m_stepTemplate, m_stepTemplate->Owner()->Parent());
            step->Owner()->SetActive(true);
            step->Show(i, m_expertModeEventManager->GetLevelsCompleted(*ev),
                       m_introDelay + m_stepStagger * static_cast<float>(i));
        }
    }

private:
    Ref<ExpertModeLossAversionStep> m_stepTemplate;
    float m_introDelay = 0.25f, m_stepStagger = 0.12f;
    Ref<ExpertModeChestButton> m_chestButton;
    Inject<ExpertModeDataProvider> m_dataProvider;
    Inject<ExpertModeEventManager> m_expertModeEventManager;
};

void InstallExpertModeHome(Container& c) {
    c.Single<ExpertModeOnGoingPopupTemplateProvider, IOnGoingPopupTemplateProvider>();
    hud::BindLossAversionState<LossAversionStateExpertMode>(c, LossAversionState::ExpertMode);
}

COMPONENT(ExpertModeBadgeAvailableBanner);
COMPONENT(ExpertModeLossAversionStep);
COMPONENT(ExpertModeLossAversionPanel);
INSTALLER("App", InstallExpertModeHome, 1042);

}  // namespace
}  // namespace game::events::expert
