/*
 * Sends a reward icon to the place registered for its item and spreads the news when it lands.
 * Init stores the item and finds the floater on the same object, so it must succeed before Run.
 * Run looks up a definition, works out a world point, counts the flight in FliersActive and gives
 * the floater a callback that does the arrival work. Without a definition, the icon drops to the
 * bottom of the screen or is returned to the pool at once.
 */
#include "shared/ui/floaters/RewardObjectFloaterTargeting.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/scene/Pool.h"
#include "engine/text/RichText.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "framework/runtime/RoutineRunner.h"
#include "framework/runtime/SceneObjectExtensions.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/inventory/ItemRow.h"
#include "shared/ui/controls/MetaNavigationState.h"
#include "shared/ui/floaters/RewardObjectFloater.h"
#include "shared/ui/floaters/RewardObjectTargets.h"

namespace game::ui {
namespace {

using records::ItemType;

constexpr float HIGHLIGHT_TIME_LIMIT = 2.5f;  // Seconds.

// The sound of the item's own row wins. A PowerUp whose row has an empty sound still gets the one
// of its type. An empty result means silence.
std::string HitSound(ItemType type, const std::string& itemId) {
    if (auto* row = inventory::ItemRow::Find(ToString(type), itemId); row && !row->sound.empty()) return row->sound;
    switch (type) {
        case ItemType::Currency: return "ui/ui_item_gain_coin";
        case ItemType::PowerUp:
        case ItemType::PreLevelBooster:
        case ItemType::Timed: return "ui/ui_item_gain_powerup";
        case ItemType::Progress:
        case ItemType::Avatar: return "ui/ui_item_gain_heart";
        default: return "";
    }
}

void PostHitSound(ItemType type, const std::string& itemId) {
    if (auto sound = HitSound(type, itemId); !sound.empty()) audio::Core::PostEvent(sound);
}

Ref<Camera> CameraOf(const Entity& object) {
    auto canvas = Canvas::RootOf(object);
    return canvas ? canvas->GetCamera() : nullptr;
}

}  // namespace

void RewardObjectFloaterTargeting::Describe(Fields& f) {
    f("HighlightsTarget", HighlightsTarget)("FliesToScreenBottomWithoutTarget", FliesToScreenBottomWithoutTarget);
}

// The canvas check in Init sees the parent that the object has on entry, not parentTo. Keep::World
// then leaves the icon where it was on the screen.
void RewardObjectFloaterTargeting::InitAndRun(const Ref<Entity>& object, const records::IRewardItem& rewardItem,
                                              const Ref<Entity>& parentTo, Action<> callback) {
    auto targeting = object->Find<RewardObjectFloaterTargeting>();
    if (!targeting) return;
    if (!targeting->Init(rewardItem)) return Destroy(object);
    object->SetParent(parentTo, Keep::World);
    targeting->Run(std::move(callback));
}

// The values are stored even on failure. The signal then stands in for an arrival that will not
// come.
bool RewardObjectFloaterTargeting::Init(records::ItemType itemType, const std::string& itemID, int count) {
    m_itemType = itemType;
    m_itemId = itemID;
    m_count = count;
    m_floater = Find<RewardObjectFloater>();
    if (Owner()->FindInParents<Canvas>()) return true;
    Signals::Send<TargetReached>();
    return false;
}

bool RewardObjectFloaterTargeting::Init(const records::IRewardItem& item) {
    return Init(item.ItemType(), item.ItemID(), item.Amount());
}

bool RewardObjectFloaterTargeting::Init(const records::RewardForm& form) {
    return Init(form.itemType, form.itemId, form.amount);
}

bool RewardObjectFloaterTargeting::Init(const RewardObjectFloaterTargeting& other) {
    FliesToScreenBottomWithoutTarget = other.FliesToScreenBottomWithoutTarget;
    return Init(other.m_itemType, other.m_itemId, other.m_count);
}

// If Init fails, onCompletion is dropped and only the signal is sent.
void RewardObjectFloaterTargeting::InitToRun(records::ItemType itemType, const std::string& itemID, int count,
                                             Action<> onCompletion) {
    if (Init(itemType, itemID, count)) Run(std::move(onCompletion));
}

// The count only goes into the label; m_count stays as it was. Inactive children are searched too,
// since the object may just have been switched off.
void RewardObjectFloaterTargeting::SetInitialState(bool active, const Ref<Entity>& parent, const Ref<Sprite>& sprite,
                                                   int count) {
    Owner()->SetActive(active);
    Owner()->SetParent(parent, Keep::Local);
    if (auto image = Find<Image>()) image->SetSprite(sprite);
    if (auto label = Owner()->FindInChildren<RichText>(Include::Inactive)) label->SetText(std::to_string(count));
}

Ref<records::RewardObjectTargetDefinition> RewardObjectFloaterTargeting::GetFlightDefinition() {
    using Condition = Definition::TargetingCondition;
    // A missing popup service counts as no open popup.
    bool atHome =
        MetaNavigationState::IsOnPlayScreen() && !(m_eventPopupService && m_eventPopupService->IsAnyEventPopupOpen());
    auto condition = atHome ? Condition::HomeTab : Condition::NotOnHomeTab;
    auto target = m_targets ? m_targets->FindTarget(m_itemType, m_itemId, condition) : nullptr;
    if (!target || (!target->Position && !target->TargetTransform && !target->ScreenPosition)) return nullptr;

    auto camera = CameraOf(*Owner());
    if (target->ScreenPosition) {
        m_targetPoint = *target->ScreenPosition;
    } else if (target->TargetTransform) {
        // The target may be seen through another camera than the floater.
        auto itsCamera = CameraOf(*target->TargetTransform);
        m_targetPoint = target->TargetTransform->Position();
        // Goes through screen space: if the target's camera shows it at (300, 900), the icon heads
        // for the point that its own camera shows at (300, 900). With either camera missing, the
        // world position is used as it is.
        if (camera && itsCamera) m_targetPoint = camera->ToWorld(itsCamera->ToScreen(m_targetPoint));
    } else if (camera) {
        m_targetPoint = camera->ToWorld(*target->Position);
    } else {
        LogError("Couldn't define a proper target position for reward object floater.");
    }
    return target;
}

void RewardObjectFloaterTargeting::Run(Action<> callback) {
    auto target = GetFlightDefinition();
    if (!target) {
        if (FliesToScreenBottomWithoutTarget && TryFlyToScreenBottom(callback)) return;
        if (callback) callback();
        return Pool::Return(Owner());
    }
    // Callbacks of OnStart run before the count goes up, so they do not see this flight in
    // FliersActive yet.
    m_targets->OnStart(m_itemType, m_itemId, m_count);
    ++target->FliersActive;
    m_countedAt = target;

    // This is a copy, so the object raised here is also the one restored, even if AddTarget
    // changes the definition during the flight.
    auto highlight = HighlightsTarget ? target->HighlightInfo : Definition::TargetHighlightInfo();
    highlight.Highlight();
    // The arrival also runs while the object is being destroyed, so it has its own copies of the values.
    Fly([self = Ref(this), targets = Ref(m_targets), type = m_itemType, id = m_itemId, count = m_count, highlight,
         callback] {
        // The count goes down first, so that the listeners below no longer see this flight as
        // active. If the component is already gone, OnDestroyed has done it.
        if (self) self->EndFlight();
        if (targets) targets->OnReachTarget(type, id, count);
        highlight.Restore();
        Signals::Send<TargetReached>();
        if (callback) callback();
        PostHitSound(type, id);
    });
    // The timer runs on the shared runner because the icon may be gone before the limit. Restore
    // can thus run twice for one flight.
    if (highlight.HighlightSceneObject)
        runtime::SceneBehaviourExt::DoAfterDelay(runtime::RoutineRunner::Instance(), HIGHLIGHT_TIME_LIMIT,
                                                 [highlight] { highlight.Restore(); });
}

// The item is read after the wait, so a SetCount in the meantime still takes effect.
Task<> RewardObjectFloaterTargeting::RunDelayed(float delay, Action<> callback) {
    co_await Delay(delay, DestroyToken());
    Run(std::move(callback));
}

// Aims at the middle of the bottom edge: a screen 1080 wide gives (540, 0). Such a flight is not
// counted in FliersActive, notifies no definition and plays no hit sound. The callback is copied,
// so that Run can still call it when this returns false.
bool RewardObjectFloaterTargeting::TryFlyToScreenBottom(const Action<>& callback) {
    auto camera = CameraOf(*Owner());
    if (m_itemType == records::ItemType::Envelope || !camera || !Owner()->HasRect()) return false;
    m_targetPoint = camera->ToWorld({Screen::Size().x / 2, 0});
    Fly([callback] {
        Signals::Send<TargetReached>();
        if (callback) callback();
    });
    return true;
}

// The floater reads its present scale here, so a caller has to set the scale before Run.
void RewardObjectFloaterTargeting::Fly(Action<> onArrival) {
    m_floater->KeepStartScale();
    m_floater->Init(m_targetPoint, std::move(onArrival), UseRealtimeClock, DestroyOnReachingTarget);
}

// Emptying m_countedAt makes a second call harmless: with two flights active, arrival lowers the
// count to 1, and the later OnDestroyed leaves it there.
void RewardObjectFloaterTargeting::EndFlight() {
    if (auto target = std::exchange(m_countedAt, nullptr)) --target->FliersActive;
}

// A flight that ends with its scene never arrives, but screens that wait for all flights must not wait for it.
void RewardObjectFloaterTargeting::OnDestroyed() { EndFlight(); }

COMPONENT(RewardObjectFloaterTargeting);

}  // namespace game::ui
