// The popups that open a level on a streak: one throws booster birds onto the board, and one lets hatchlings attack it.
#include "core/boosters/prelevel/PreLevelBoosters.h"
#include "core/boosters/prelevel/PreLevelHatchlings.h"
#include "core/hud/popups/IWinStreakPreLevelPopup.h"
#include "core/hud/widgets/RadialSettingsContainer.h"
#include "engine/core/Random.h"
#include "engine/puppet/Puppet.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Image.h"
#include "events/kinds/winstreak/WinStreakRefreshedEventManager.h"
#include "foundation/records/RewardDisplay.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/layout/RadialLayout.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/assets/EventExtensions.h"
#include "shared/contracts/IBoosters.h"
#include "shared/contracts/IRewardScreens.h"
#include "shared/skins/EventSkin.h"
#include "shared/skins/EventTemplates.h"
#include "shared/ui/animators/SkeletalGraphicAnimator.h"

namespace game::events::winstreak {

using records::BoosterType;

// Returns false if the time ran out first.
static Task<bool> WaitAtMost(float seconds, Func<bool> isReady, CancelToken ct) {
    // The limit is fixed once as a point in time, so the length of the frames does not stretch the
    // wait.
    double deadline = Time::Now() + seconds;
    co_await WaitUntil([&] { return isReady() || Time::Now() >= deadline; }, ct);
    // The condition is asked again instead of looking at the clock, so one that comes true in the
    // very frame of the deadline still counts as success.
    co_return isReady();
}

// Setup works out the boosters and makes an icon for each, OnLateFrame keeps the icons on the
// animated bones, and ApplyWinStreakBonuses throws them and closes the popup. Setup has to run
// first, because it provides m_preLevelBoosters and the number of boosters that the delivery waits
// for. Subclasses replace AddBoostersToPopup and DeliverAsync, while the closing and the handling
// of cancellation stay here.
class WinStreakEventPreLevelPopup : public ui::Popup, public hud::IWinStreakPreLevelPopup {
public:
    void Describe(Fields& f) override;
    void OnLateFrame() override;

    void BackButtonPress() override {}  // Closing it would cost the boosters.

    void Setup(const Ref<boosters::PreLevelBoosters>& preLevelBoosters) override;
    Task<> ApplyWinStreakBonuses(CancelToken ct) override;

protected:
    virtual void AddBoostersToPopup(const BoosterList& boosters);
    virtual Task<bool> DeliverAsync(CancelToken ct);  // Returns false if the popup has to go at once.
    void FadePopupAndShade();

    Ref<boosters::PreLevelBoosters> m_preLevelBoosters;

private:
    struct Passenger {
        Ref<Image> icon;
        BoosterType type;
    };

    void CloseWithError(const std::string& message);
    void CollectPositionBones();
    void SetArc();
    std::vector<Ref<Sprite>> IconsOf(BoosterType type);
    Task<> WaitForAnimationEventAsync(CancelToken ct);
    Task<> ThrowAsync(Passenger passenger, CancelToken ct);
    Task<> AddBoosterToLevel(Vec2 target, int flag, CancelToken ct);

    Ref<ui::LocalizedRichText> m_eventTitle;
    Ref<Entity> m_titleBackDrop, m_titleFrontDrop, m_boostersContainer, m_templateBooster;
    Ref<ui::RadialLayout> m_radialLayout;
    Ref<hud::RadialSettingsContainer> m_radialLayoutElementSettings;
    Ref<Puppet> m_winStreakAnimator;
    // If this is empty, the throwing does not wait for the animation.
    std::string m_eventToWaitForBeforeSpawning;

    Inject<WinStreakRefreshedEventManager> m_winStreakEventManager;
    Inject<contracts::IFlyingTrophiesSpawner> m_flyingTrophiesSpawner;
    Inject<contracts::IBoosterSkinHandler> m_boosterSkinHandler;

    // One entry for each bird, in the order of throwing.
    std::vector<Passenger> m_boosterDataRefs;
    std::vector<std::string> m_positionBones;
    // The delivery is complete when the second number reaches the first.
    int m_boostersToSpawn = 0, m_boostersSpawned = 0;
    // Once m_throwStarted is set, OnLateFrame no longer moves the icons.
    bool m_waitForSkeletalAnimation = false, m_throwStarted = false;
};

void WinStreakEventPreLevelPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_eventTitle, m_titleBackDrop, m_titleFrontDrop, m_boostersContainer, m_templateBooster, m_radialLayout,
           m_radialLayoutElementSettings, m_winStreakAnimator, m_eventToWaitForBeforeSpawning);
}

// --- Setting it up.

void WinStreakEventPreLevelPopup::CloseWithError(const std::string& message) {
    LogError(message);
    Close();
}

void WinStreakEventPreLevelPopup::Setup(const Ref<boosters::PreLevelBoosters>& preLevelBoosters) {
    m_preLevelBoosters = preLevelBoosters;
    auto ev = m_winStreakEventManager->WinStreakEventRefreshed();
    if (!ev) return CloseWithError("win streak event is null, closing popup");
    auto skin = m_winStreakEventManager->Skin();
    if (!skin) return CloseWithError("WinStreakEventPreLevelPopup: Win streak event skin is null, closing popup");
    m_eventTitle->SetKey(skin->EventNameLocalizationKey.Value);

    auto boosters = ev->GetHighestWinStreakBoosters(m_winStreakEventManager->CurrentStep());
    // Tops the streak's boosters up to the minimum of the level. If the minimum is 3 and the
    // streak gives 1, two of "Rusk" are added.
    if (int missing = preLevelBoosters->GetMinimumBoosters() - TotalAmount(boosters); missing > 0)
        boosters.push_back({"Rusk", missing});
    // Having nothing to throw is no error, so the popup closes without a log entry.
    if (boosters.empty()) return Close();
    // This includes the top-up and must be set before AddBoostersToPopup, since SetArc reads it to
    // choose the arc.
    m_boostersToSpawn = TotalAmount(boosters);
    CollectPositionBones();
    AddBoostersToPopup(boosters);
}

void WinStreakEventPreLevelPopup::CollectPositionBones() {
    m_positionBones.clear();
    // Without an animator the list stays empty, OnLateFrame does nothing, and the radial layout
    // alone places the birds.
    if (!m_winStreakAnimator) return;
    for (auto& bone : m_winStreakAnimator->Data()->Bones())
        if (bone.name.find("StartPoseBot") != std::string::npos) m_positionBones.push_back(bone.name);
    // The order is that of text, not of numbers: a bone ending in 10 would come before one ending
    // in 2. It decides which bird rides on which bone.
    std::ranges::sort(m_positionBones);
}

void WinStreakEventPreLevelPopup::SetArc() {
    if (!m_radialLayout) return;
    if (m_radialLayoutElementSettings) {
        // The settings hold an arc to suit the number of birds.
        auto arc = m_radialLayoutElementSettings->GetRadialData(m_boostersToSpawn);
        m_radialLayout->SetStartAngle(static_cast<float>(arc.startAngle));
        m_radialLayout->SetMaxAngle(static_cast<float>(arc.maxAngle));
        m_radialLayout->SetMinAngle(static_cast<float>(arc.minAngle));
    } else if (m_boostersToSpawn > 1) {
        // Without settings only the start angle is changed, and a single bird keeps the angle of
        // the layout.
        m_radialLayout->SetStartAngle(0);
    }
}

std::vector<Ref<Sprite>> WinStreakEventPreLevelPopup::IconsOf(BoosterType type) {
    // In the Tovin edition Gusk keeps its pictures from the templates. Elsewhere the icon of the
    // super bomb skin wins, and if there is none the search goes on below.
    if (type == BoosterType::Gusk && !m_winStreakEventManager->UseTovinWinStreak())
        if (auto superBomb = m_boosterSkinHandler->GetSuperBombFlyerIcon()) return {superBomb};
    std::vector<Ref<Sprite>> icons;
    for (auto& entry : m_winStreakEventManager->Templates()->BoosterGameSprites)
        if (entry.BoosterType == type && entry.Icon) icons.push_back(entry.Icon);
    return icons;
}

void WinStreakEventPreLevelPopup::AddBoostersToPopup(const BoosterList& boosters) {
    m_boosterDataRefs.clear();
    SetArc();
    // The template itself is never one of the birds. Each copy is switched on or off explicitly
    // below.
    m_templateBooster->SetActive(false);
    for (auto& entry : boosters) {
        auto type = assets::EventFrameworkExtensions::GetBoosterType(entry);
        auto icons = IconsOf(type);
        for (int i = 0; i < entry.amount; ++i) {
            auto icon = Instantiate(m_templateBooster, m_boostersContainer, m_diContainer)->Find<Image>();
            // The pictures take turns: with two icons, five birds get 0, 1, 0, 1, 0. The empty
            // case is tested first because the remainder by zero is undefined.
            icon->SetSprite(icons.empty() ? nullptr : icons[static_cast<std::size_t>(i) % icons.size()]);
            icon->Owner()->SetActive(!icons.empty());
            // A hidden bird is listed too, so that ThrowAsync still places its booster.
            m_boosterDataRefs.push_back({icon, type});
        }
    }
}

// The birds ride on the animation until they are thrown. If there are fewer birds than places, they are centred.
void WinStreakEventPreLevelPopup::OnLateFrame() {
    // The first two checks also protect the division in middle and the remainder below from a zero
    // count.
    if (m_positionBones.empty() || m_boosterDataRefs.empty() || m_throwStarted) return;
    std::vector<Vec2> places;
    // The bones are read anew in each frame because the animation moves them.
    for (auto& bone : m_positionBones) places.push_back(m_winStreakAnimator->BoneInWorld(bone).at);
    auto middle = [&](std::size_t count) {
        float sum = 0;
        for (std::size_t i = 0; i < count; ++i) sum += places[i].x;
        return sum / static_cast<float>(count);
    };
    // The shift moves the middle of the occupied places onto the middle of all places. With places
    // at x = 0, 10, 20 and 30 and two birds, it is 15 - 5 = 10, so the birds sit at 10 and 20.
    // With more birds than places it is 0, and the extra birds start again from the first place.
    float shift = middle(places.size()) - middle(std::min(places.size(), m_boosterDataRefs.size()));
    for (std::size_t i = 0; i < m_boosterDataRefs.size(); ++i)
        m_boosterDataRefs[i].icon->Owner()->SetPosition(places[i % places.size()] + Vec2(shift, 0));
}

// --- Throwing.

Task<> WinStreakEventPreLevelPopup::ApplyWinStreakBonuses(CancelToken ct) {
    // Destroying the popup cancels the delivery just as the caller's token does.
    auto run = CancelSource::Linked({ct, DestroyToken()});
    auto delivery = DeliverAsync(run.Token());
    // Settled waits for the end without raising a failure, so the clean-up below runs however the
    // delivery ended.
    co_await Settled(delivery);
    bool isCancelled = delivery.Status() == TaskStatus::Cancelled;
    bool isDelivered = delivery.Status() == TaskStatus::Succeeded && delivery.Result();
    // After a delivery that was cut short, birds still in the air are removed.
    if (!isDelivered && m_flyingTrophiesSpawner) m_flyingTrophiesSpawner->ClearSpawnedFliers();
    // The owner may already be gone if the popup was destroyed during the delivery.
    if (Owner()) isDelivered ? Close() : CloseImmediate();
    if (!isCancelled) co_await delivery;  // This passes a failure on.
}

Task<bool> WinStreakEventPreLevelPopup::DeliverAsync(CancelToken ct) {
    constexpr float LONGEST_WAIT_FOR_ROOM = 1.5f, BETWEEN_THROWS = 0.05f, ClosePopupTimeout = 7;
    co_await WaitForAnimationEventAsync(ct);
    auto hasRoom = [this] {
        return m_preLevelBoosters->HasEnoughConvenientMatchablesForSpawningBoosters(m_boostersToSpawn);
    };
    // No bird has been thrown yet at this point, so a board without room ends the popup with
    // nothing placed by it.
    if (!co_await WaitAtMost(LONGEST_WAIT_FOR_ROOM, hasRoom, ct)) co_return false;
    // Set before the first throw, so that the icons stand still while flights start from their
    // positions.
    m_throwStarted = true;
    ui::PopupHost::Instance()->FadeOutShade();  // The player should see where the birds land.
    for (auto& passenger : m_boosterDataRefs) {
        co_await ThrowAsync(passenger, ct);
        co_await Delay(BETWEEN_THROWS, ct);
    }
    // A landing bird places its booster in a task that nobody awaits, so the counter is the sign
    // that all are down. The result is ignored: after the timeout the popup closes in the normal
    // way.
    co_await WaitAtMost(ClosePopupTimeout, [this] { return m_boostersSpawned >= m_boostersToSpawn; }, ct);
    co_return true;
}

Task<> WinStreakEventPreLevelPopup::WaitForAnimationEventAsync(CancelToken ct) {
    constexpr float SkeletalAnimWaitTimeout = 4;
    auto playing = m_winStreakAnimator ? m_winStreakAnimator->Current() : nullptr;
    if (m_eventToWaitForBeforeSpawning.empty() || !playing) co_return;
    // The flag is raised before the handler is attached, so that the event cannot be overwritten
    // by it.
    m_waitForSkeletalAnimation = true;
    playing->OnEvent(m_eventToWaitForBeforeSpawning, [this] { m_waitForSkeletalAnimation = false; });
    // The timeout keeps an animation that never sends the event from holding up the level. The
    // throwing starts either way.
    co_await WaitAtMost(SkeletalAnimWaitTimeout, [this] { return !m_waitForSkeletalAnimation; }, ct);
}

// A booster without an icon is placed without a flight.
Task<> WinStreakEventPreLevelPopup::ThrowAsync(Passenger passenger, CancelToken ct) {
    Vec2 target = m_preLevelBoosters->GetNextSpawnLocation();
    int flag = m_winStreakEventManager->GetFlagIndex(passenger.type);
    if (!passenger.icon->GetSprite()) co_return co_await AddBoosterToLevel(target, flag, ct);

    auto flight = New<records::TrophiesSpawnerData>();
    flight->FloaterImage = passenger.icon->GetSprite();
    flight->Count = 1;
    flight->Parent = Owner();
    flight->StartPos = passenger.icon->Owner()->Position();
    // The flight uses popup coordinates, while the callback keeps the level coordinates for
    // placing the booster.
    flight->TargetPos = boosters::LevelToPopup(target);
    // Everything is captured by value, so the callback does not depend on the locals of this
    // coroutine. It checks self before using the popup.
    flight->OnTrophyReachedTarget = [self = Ref(this), target, flag, ct] {
        if (self) self->AddBoosterToLevel(target, flag, ct).Forget();
    };
    // The icon is hidden only after its sprite and position have been copied, and the flier takes
    // its place.
    passenger.icon->SetEnabled(false);
    co_await m_flyingTrophiesSpawner->SpawnFliersAsync(flight, ct, /*clearPrevious=*/true);
}

Task<> WinStreakEventPreLevelPopup::AddBoosterToLevel(Vec2 target, int flag, CancelToken ct) {
    // A bird that lands after cancellation places nothing.
    if (ct.IsCancelled()) co_return;
    // The fraction is dropped before halving: 3.7 gives a wait of 1.5 seconds, and 0.9 gives none.
    if (float delay = std::trunc(m_preLevelBoosters->BoosterDelay()) / 2; delay > 0) co_await Delay(delay, ct);
    m_preLevelBoosters->SpawnSingleStreakBoosterAtLocation(target, flag);
    // Counted after the placing, because DeliverAsync lets the popup close once the count is full.
    ++m_boostersSpawned;
}

void WinStreakEventPreLevelPopup::FadePopupAndShade() {
    ui::PopupHost::Instance()->FadeOutShade();
    // The backdrops are optional, but the title must be set, since its owner is asked for before
    // the check.
    for (auto& part : {m_eventTitle->Owner(), m_titleBackDrop, m_titleFrontDrop})
        if (part) ScaleTo(part, 0, 0.2f)->SetEase(Ease::InBack);
}

// --- The edition with hatchlings.

class WinStreakEventHatchlingsPreLevelPopup : public WinStreakEventPreLevelPopup {
public:
    void Describe(Fields& f) override {
        WinStreakEventPreLevelPopup::Describe(f);
        STORED(m_hatchlingAnimator, m_hatchlingTopCenterPosition);
    }

    void OnAwake() override {
        WinStreakEventPreLevelPopup::OnAwake();
        auto& skins = boosters::PreLevelHatchlings::HATCHLING_SKINS;
        // The remainder keeps the random number within the table, whatever its length.
        m_hatchlingAnimator->SetSkin(skins[Random::Shared().Next() % std::size(skins)]);
    }

protected:
    // Setup still counts the boosters and closes on an empty list, but no icons are made, so
    // OnLateFrame returns at once.
    void AddBoostersToPopup(const BoosterList&) override {}

    Task<bool> DeliverAsync(CancelToken ct) override {
        constexpr float LONGEST_WAIT_FOR_BLASTS = 5;
        // The title and shade fade when the spawning calls back, not when it is started.
        co_await m_preLevelBoosters->SpawnPreLevelHatchlings(m_hatchlingTopCenterPosition->Position(), ct,
                                                             [this] { FadePopupAndShade(); });
        // If the spawning returns normally after a cancellation, this still ends the task as
        // cancelled, which is what ApplyWinStreakBonuses checks for.
        ct.ThrowIfCancelled();
        // The result is ignored, so blasts that take longer than the limit do not keep the popup
        // open.
        co_await WaitAtMost(
            LONGEST_WAIT_FOR_BLASTS, [this] { return !m_preLevelBoosters->WaitingOnLevelStartBlasts(); }, ct);
        co_return true;
    }

private:
    Ref<ui::SkeletalGraphicAnimator> m_hatchlingAnimator;
    Ref<Entity> m_hatchlingTopCenterPosition;
};

COMPONENT(WinStreakEventPreLevelPopup);
COMPONENT(WinStreakEventHatchlingsPreLevelPopup);

}  // namespace game::events::winstreak
