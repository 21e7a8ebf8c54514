// The map path: each won level is a step, and Rusk walks from spot to spot of a small map. Each spot has a prize.
#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"
#include "engine/tween/Fade.h"
#include "engine/ui/Image.h"
#include "events/framework/LadderManager.h"
#include "events/hub/EventRules.h"
#include "events/ui/ImageReveal.h"
#include "events/ui/SinglePlayerTierEventPopup.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/popups/unlocks/UnlockPopup.h"
#include "shared/bases/UserDataBase.h"

namespace game::events::path {
namespace {

using records::EventType;

constexpr const char* CONFIGURATION = "SagaPath";

class SagaPathEventManager : public LadderManager {
public:
    SagaPathEventManager() : LadderManager("SagaPathEventManager", EventType::Level, CONFIGURATION) {}

    int MilestoneRewardsTotal(const Event& evt) override {
        std::size_t items = 0;
        for (auto& tier : Typed(evt).Rewards()) items += tier.items.size();
        return static_cast<int>(items);
    }
};

class SagaPathRules : public EventRules {
public:
    SagaPathRules() : EventRules(EventType::Level, CONFIGURATION) {}
};

class EasterTier : public ImageReveal {  // One spot of the map, and the bush beside it.
public:
    void Describe(Fields& f) override {
        ImageReveal::Describe(f);
        STORED(m_bunnySpot, m_revealCurve);
    }

    // Both places are in the map's space, as the spots lie directly in it.
    Vec2 Place() const { return Owner()->LocalPosition() + InitialPosition(); }

    Vec2 BunnyPosition() const { return Owner()->LocalPosition() + m_bunnySpot->LocalPosition(); }

    // The bud shrinks, and the flower grows in its place.
    Routine RevealSequence(std::string) override {
        constexpr float PHASE = 0.5f;
        for (float time = 0; time < PHASE;) {
            co_await Frames();
            time += Time::Delta();
            m_initialObj->SetLocalScale(1 - Clamp01(time / PHASE));
        }
        Reveal();
        m_revealedObj->SetLocalScale(0);
        for (float time = 0; time < PHASE;) {
            co_await Frames();
            time += Time::Delta();
            m_revealedObj->SetLocalScale(Clamp01(m_revealCurve.Evaluate(time / PHASE)));
        }
    }

private:
    Ref<Entity> m_bunnySpot;
    Curve m_revealCurve;
};

class EasterFinalAnimation : public Component {  // Two photographs of the walk appear, one after the other.
public:
    void Describe(Fields& f) override { STORED(m_polaroid1, m_polaroid2, m_waitTime); }

    void OnEnabled() override {
        Show(m_polaroid1, 0);
        Show(m_polaroid2, 0);
        StartRoutine(Play());
    }

private:
    static void Show(const Ref<Entity>& photograph, float share) {
        SetAlpha(*photograph, share);
        photograph->SetLocalScale(0.7f + 0.3f * share);
    }

    Routine Play() {
        co_await Frames();
        co_await FadeIn(m_polaroid1);
        co_await Seconds(m_waitTime);
        co_await FadeIn(m_polaroid2);
    }

    Routine FadeIn(Ref<Entity> photograph) {
        constexpr float DURATION = 0.5f;
        for (float elapsed = 0; elapsed < DURATION;) {
            co_await Frames();
            elapsed += Time::Delta();
            Show(photograph, Clamp01(elapsed / DURATION));
        }
    }

    Ref<Entity> m_polaroid1, m_polaroid2;
    float m_waitTime = 4;
};

class Easter2020InfoAnim : public Component {  // The puppet of the info screen plays its clips in a fixed order.
public:
    void Describe(Fields& f) override { STORED(m_defaultAnimation, m_animationOrder); }

    void OnStart() override {
        auto puppet = Owner()->Find<Puppet>();
        puppet->Set(m_defaultAnimation);
        for (auto& name : m_animationOrder) puppet->Queue(name, /*loop=*/&name == &m_animationOrder.back());
    }

private:
    std::string m_defaultAnimation;
    std::vector<std::string> m_animationOrder;
};

class SinglePlayerMapProgressPopup : public SinglePlayerTierEventPopup {
public:
    void Describe(Fields& f) override {
        SinglePlayerTierEventPopup::Describe(f);
        STORED(m_rusk, m_bunny, m_movementCurve, m_removalOnComplete, m_period);
    }

    // A new avatar is shown first, but only once for each event.
    void SetCompletedState() override {
        if (m_userData->GetInt(EASTER_COMPLETION) > 0) return MakeInactive();
        StartRoutine(WaitForAvatar());
    }

    void SetEndedState() override {
        SinglePlayerTierEventPopup::SetEndedState();
        if (m_bunny) m_bunny->SetActive(false);
        SetClosable(true);
    }

protected:
    std::string ProgressKey() const override { return "SinglePlayerMapEventProgressShown"; }

    void SetTierProgress(int index) override {
        SinglePlayerTierEventPopup::SetTierProgress(index);
        auto spot = Spot(index);
        if (!spot) return;
        m_rusk->SetLocalPosition(spot->Place());
        if (m_bunny) m_bunny->SetLocalPosition(spot->BunnyPosition());
        Turn(m_rusk, m_rusk->LocalPosition().x, spot->Place().x);
        TurnBunny();
    }

    Routine Advance(int index) override {
        constexpr int MAX_BUNNY_MOVE = 7;
        auto spot = Spot(index);
        if (!spot) co_return;
        audio::Core::PostEvent("event/easter/spot");
        m_userData->Set(EASTER_COMPLETION, 0);
        co_await spot->RevealSequence("");
        audio::Core::PostEvent("event/easter/rusk");
        auto hasArrived = std::make_shared<bool>();
        StartRoutine(AnimateRusk(spot->Place(), hasArrived));
        co_await Seconds(m_period * 0.5f);
        if (index < MAX_BUNNY_MOVE && m_bunny) co_await AnimateBunny(spot->BunnyPosition());
        while (!*hasArrived) co_await Frames();
        co_await Seconds(0.33f);
    }

private:
    static constexpr const char* EASTER_COMPLETION = "Easter_Completion";

    Ref<EasterTier> Spot(int index) const {
        return index >= 0 && index < std::ssize(m_tiers) ? m_tiers[index].As<EasterTier>() : nullptr;
    }

    static void Turn(const Ref<Entity>& walker, float from, float to) {
        auto scale = walker->LocalScale();
        walker->SetLocalScale({from > to ? -std::abs(scale.x) : std::abs(scale.x), scale.y});
    }

    void TurnBunny() {
        if (m_bunny) Turn(m_bunny, m_rusk->LocalPosition().x, m_bunny->LocalPosition().x);
    }

    static Routine PlayOnce(Ref<Puppet> puppet, std::string animation) {
        auto entry = puppet->Set(animation);
        while (entry->IsPlaying()) co_await Frames();
    }

    Routine AnimateRusk(Vec2 target, std::shared_ptr<bool> hasArrived) {
        auto puppet = m_rusk->FindInChildren<Puppet>();
        auto start = m_rusk->LocalPosition();
        Turn(m_rusk, start.x, target.x);
        co_await PlayOnce(puppet, "Transition_1");
        puppet->Set("Walk_Front3", /*loop=*/true);
        float time = 0, share = 0;
        while (share < 1 && time < m_period) {
            co_await Frames();
            time += 2 * Time::Delta();
            share = m_movementCurve.Evaluate(time / m_period);
            m_rusk->SetLocalPosition(Lerp(start, target, Clamp01(share)));
        }
        m_rusk->SetLocalPosition(target);
        co_await PlayOnce(puppet, "Transition_2");
        puppet->Set("Idle", /*loop=*/true);
        *hasArrived = true;
    }

    Routine AnimateBunny(Vec2 target) {
        auto puppet = m_bunny->FindInChildren<Puppet>();
        audio::Core::PostEvent("event/easter/bush");
        co_await PlayOnce(puppet, "OUT");
        m_bunny->SetActive(false);
        co_await Seconds(0.5f);
        m_bunny->SetLocalPosition(target);
        TurnBunny();
        m_bunny->SetActive(true);
        audio::Core::PostEvent("event/easter/bush");
        audio::Core::PostEvent("event/easter/bunny");
        co_await PlayOnce(puppet, "IN");
        puppet->Set("IDLE", /*loop=*/true);
    }

    Routine WaitForAvatar() {
        constexpr float PATIENCE = 2;
        auto isOpen = [] { return ui::PopupHost::IsPopupOpen<popups::UnlockPopup>(); };
        for (float waited = 0; waited < PATIENCE && !isOpen(); waited += Time::Delta()) co_await Frames();
        if (isOpen()) {
            while (isOpen()) co_await Frames();
            co_await Seconds(0.5f);
        }
        MakeInactive();
        m_userData->Set(EASTER_COMPLETION, 1);
    }

    void MakeInactive() {
        SinglePlayerTierEventPopup::SetCompletedState();
        audio::Core::PostEvent("event/seasonal_advance");
        for (auto& object : m_removalOnComplete) object->SetActive(false);
    }

    Ref<Entity> m_rusk, m_bunny;
    Curve m_movementCurve;
    std::vector<Ref<Entity>> m_removalOnComplete;
    float m_period = 2;
};

void InstallSagaPath(Container& c) {
    c.Single<SagaPathEventManager, EventKindManager>();
    c.Single<SagaPathRules, EventRules>();
}

COMPONENT(EasterTier);
COMPONENT(EasterFinalAnimation);
COMPONENT(Easter2020InfoAnim);
COMPONENT(SinglePlayerMapProgressPopup);
INSTALLER("App", InstallSagaPath, 1027);

}  // namespace
}  // namespace game::events::path
