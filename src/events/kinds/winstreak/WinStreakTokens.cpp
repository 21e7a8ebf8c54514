// WinStreakTokens is the row at the play button that shows what the next level starts with: the streak's boosters,
// unlimited boosters, free power-ups and a sponsored booster.
#include <set>

#include "engine/tween/Fade.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "events/kinds/winstreak/WinStreakBoosters.h"
#include "events/kinds/winstreak/WinStreakRefreshedEventManager.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/assets/EventExtensions.h"
#include "shared/bases/ShopSpriteMappingBase.h"
#include "shared/contracts/IBoosters.h"
#include "shared/contracts/ILevelServices.h"
#include "shared/contracts/IXDayOffer.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/skins/EventTemplates.h"
#include "shared/sound/sessions/WinstreakRadioSession.h"
#include "shared/ui/controls/MetaNavigationState.h"
#include "shared/ui/controls/SceneObjectList.h"
#include "shared/ui/floaters/RewardObjectTargets.h"

namespace game::events::winstreak {

using TimedItemID = records::InventoryEnums::TimedItemID;
using Sounds = sound::WinstreakRadioSession;

class WinStreakTokens : public ui::ControlBase {
public:
    // Show draws the prepared tokens even without an event.
    ENUM_MEMBER(TokenState, Default, Show, LossAversion, Hide)

    struct StatusChangeParticles {
        Ref<Entity> DisappearParticles, AppearParticles;

        void Describe(Fields& f) { STORED(DisappearParticles, AppearParticles); }
    };

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnEnabled() override;

    void ShowTokens(TokenState show);
    bool UpdateTokenStates();  // Returns false if nothing is shown.

    void SetCurrentStreakIcons() { SetTokenStates(m_winStreakEventManager->CurrentStep()); }

private:
    Task<> WaitForStreakEventAsync(CancelToken ct);
    void UpdateStreak();
    int LastShownStep();
    void SetTokenStates(int streak);
    void ShowPreparedTokens(int streak);
    void DisableAllTokens();
    BoosterList GetLastAvailableBoosterData(int currentStreak);
    void SpawnWinStreakRefreshedTokens(int streak);
    Routine RefreshedTokenAppear();
    Routine RefreshedTokensDisappear(int remaining);

    int GetActiveTokensCount() const;
    void UpdateTokensSpacing();
    void UpdateFreePowerUps();
    void UpdateBrandedBooster(bool activated);
    const StatusChangeParticles& Particles();
    void PlayParticles(const Ref<Entity>& effect, const Ref<Entity>& token);

    std::set<TimedItemID> ValidUnlimitedBoosters();
    Ref<Entity> TokenOf(TimedItemID item) const;
    void CheckUnlimitedOnEnable();
    void OnInventoryTimedChangedEvent();
    void PollUnlimitedBoosters();
    Routine UnlimitedSequence();
    Routine CheckForUnlimitedTokenCreationSequence(Ref<Entity> token, bool active);
    bool VisualConditionForULPB() const;

    bool WaitForUpdateCallbacks = false;  // If true, a streak that has grown is shown one step lower for now.
    StatusChangeParticles WinStreakParticlesBasic, WinStreakParticlesTovin;
    float DisappearDelay = 0.3f;
    std::vector<ui::SceneObjectList> m_enabledInState;  // The prepared objects for each streak.
    std::vector<Ref<Image>> m_streakHighlights;
    bool m_isInfoPopup = false;  // If true, only the prepared objects are used.
    Ref<Entity> m_tokensHolder, m_brandedBooster, m_powerUpTokenTemplate;
    std::vector<Ref<Entity>> m_boosterTokens;  // One for each of the three unlimited boosters.
    int m_spacingShort = 52, m_spacingLong = 65;

    Inject<WinStreakRefreshedEventManager> m_winStreakEventManager;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<ui::RewardObjectTargets> m_rewardObjectTarget;
    Inject<contracts::IXDayOfferDataProvider> m_xDayOfferEventDataProvider;
    Inject<contracts::IBrandedSpellManager> m_brandedSpellManager;
    Inject<bases::ShopSpriteMappingBase> m_shopSpriteMapping;

    TokenState m_showTokens = TokenState::Default;
    std::set<TimedItemID> m_enabledBoosters;
    RoutineHandle m_boosterSequence, m_disappearing;
    std::vector<Ref<Entity>> m_boosterControls, m_powerUpTokens;
    int m_tokenAudioQueue = 0;  // The tokens whose sound has not played yet.
};

constexpr float FIRST_APPEARANCE = 0.5f, BETWEEN_APPEARANCES = 0.2f;  // Seconds.

static void PopIn(const Ref<Entity>& token, float delay) {
    ScaleTo(token, 1, 0.35f)->SetFrom({})->SetEase(Ease::OutBack)->SetDelay(delay);
}

void WinStreakTokens::Describe(Fields& f) {
    STORED(WaitForUpdateCallbacks, WinStreakParticlesBasic, WinStreakParticlesTovin, DisappearDelay, m_enabledInState,
           m_streakHighlights, m_isInfoPopup, m_tokensHolder, m_boosterTokens, m_brandedBooster, m_powerUpTokenTemplate,
           m_spacingShort, m_spacingLong);
}

void WinStreakTokens::OnAwake() {
    auto& offer = m_xDayOfferEventDataProvider;
    OnDestroyDisposables.Add(offer->OnPowerUpStatusChange()->Subscribe([this](bool) { UpdateFreePowerUps(); }));
    OnDestroyDisposables.Add(
        offer->CreateStateUpdateObservable()->Subscribe([this](contracts::XDayEventStates) { UpdateFreePowerUps(); }));
    UpdateBrandedBooster(m_brandedSpellManager->IsActive());
    OnDestroyDisposables.Add(
        m_brandedSpellManager->OnStateActivated()->Subscribe({this, &WinStreakTokens::UpdateBrandedBooster}));
    UpdateFreePowerUps();
}

void WinStreakTokens::OnEnabled() {
    DisableAllTokens();
    CheckUnlimitedOnEnable();
    WaitForStreakEventAsync(OnDisableTokenSource.Token()).Forget();
    OnDisableDisposables.Add(
        Signals::Connect<contracts::InventoryTimedChangedEvent>(this, &WinStreakTokens::OnInventoryTimedChangedEvent));
}

// --- The streak's tokens.

Task<> WinStreakTokens::WaitForStreakEventAsync(CancelToken ct) {
    while (!m_winStreakEventManager->WinStreakEventRefreshed()) co_await Delay(0.1f, ct);
    UpdateStreak();
    UpdateTokenStates();
}

// One step of the streak may bring several birds, and the stored number is that of the birds.
void WinStreakTokens::UpdateStreak() {
    int streak = m_winStreakEventManager->CurrentStep();
    int count = streak > 0 ? TotalAmount(GetLastAvailableBoosterData(streak)) : 0;
    if (count < m_winStreakEventManager->LastShownTokensPlayButtonCount()) {
        SpawnWinStreakRefreshedTokens(LastShownStep());
        m_disappearing = StartRoutine(RefreshedTokensDisappear(count));
    } else {
        SetTokenStates(count);
    }
    m_winStreakEventManager->SetLastShownTokensPlayButtonCount(count);
}

int WinStreakTokens::LastShownStep() {
    int count = m_winStreakEventManager->LastShownTokensPlayButtonCount(), step = std::min(count, 1);
    auto streak = m_winStreakEventManager->WinStreakEventRefreshed();
    while (streak && step < std::ssize(streak->BoostersData) && TotalAmount(GetLastAvailableBoosterData(step)) < count)
        ++step;
    return step;
}

void WinStreakTokens::ShowTokens(TokenState show) {
    m_showTokens = show;
    UpdateTokenStates();
}

bool WinStreakTokens::UpdateTokenStates() {
    DisableAllTokens();
    bool hasEvent = static_cast<bool>(m_winStreakEventManager->WinStreakEventRefreshed());
    if (m_showTokens == TokenState::Hide || (!hasEvent && m_showTokens != TokenState::Show)) return false;
    int streak = m_winStreakEventManager->CurrentStep();
    int shown = LastShownStep();
    if (shown < streak && WaitForUpdateCallbacks)
        --streak;
    else if (streak < shown && m_showTokens != TokenState::LossAversion)
        streak = shown;
    SetTokenStates(streak);
    UpdateTokensSpacing();
    return true;
}

void WinStreakTokens::SetTokenStates(int streak) {
    if (m_isInfoPopup || !m_winStreakEventManager->WinStreakEventRefreshed()) return ShowPreparedTokens(streak);
    SpawnWinStreakRefreshedTokens(m_winStreakEventManager->CurrentStep());
    if (!m_disappearing) StartRoutine(RefreshedTokenAppear());  // Tokens that are being lost are not celebrated.
}

void WinStreakTokens::DisableAllTokens() {
    for (auto& state : m_enabledInState)
        for (auto& object : state.Objects) object->SetActive(false);
}

// A streak longer than the list uses the last entry.
void WinStreakTokens::ShowPreparedTokens(int streak) {
    DisableAllTokens();
    auto index = static_cast<std::size_t>(std::max(streak, 0));
    if (!m_enabledInState.empty())
        for (auto& object : m_enabledInState[std::min(index, m_enabledInState.size() - 1)].Objects)
            object->SetActive(true);
    bool isAtRisk = streak > 0 && m_showTokens == TokenState::LossAversion;
    if (isAtRisk && index < m_streakHighlights.size() && m_streakHighlights[index])
        AlphaTo(m_streakHighlights[index]->Owner(), 0, 1)->SetLoops(-1, Loop::BackAndForth);
}

BoosterList WinStreakTokens::GetLastAvailableBoosterData(int currentStreak) {
    auto tiers = m_winStreakEventManager->WinStreakEventRefreshed()->BoostersData;
    tiers.resize(std::min(tiers.size(), static_cast<std::size_t>(currentStreak)));
    while (tiers.size() > 1 && TotalAmount(tiers.back()) <= 0) tiers.pop_back();
    return tiers.empty() ? BoosterList() : tiers.back();
}

// The row makes these tokens once in its life.
void WinStreakTokens::SpawnWinStreakRefreshedTokens(int streak) {
    auto templates = m_winStreakEventManager->Templates();
    if (streak < 1 || !templates || !m_boosterControls.empty()) return;
    auto boosters = GetLastAvailableBoosterData(streak);
    bool isFlock = std::ranges::all_of(boosters, [](auto& entry) {
        return assets::EventFrameworkExtensions::GetBoosterType(entry) == records::BoosterType::Hatchling;
    });
    int others = GetActiveTokensCount();
    auto models = isFlock ? HatchlingsSpawnStrategy(templates->HatchlingSprites).CreateBoosters(boosters, others)
                          : DefaultBoosterSpawnStrategy().CreateBoosters(boosters, others);
    for (auto& model : models) {
        auto token =
            WinStreakBoosterControl::Create(templates->WinStreakBoosterTemplateForPlayButton, m_tokensHolder, model);
        if (!token) continue;
        m_boosterControls.push_back(token->Owner());
        ++m_tokenAudioQueue;
    }
}

Routine WinStreakTokens::RefreshedTokenAppear() {
    auto first = static_cast<std::size_t>(std::max(m_winStreakEventManager->LastShownTokensPlayButtonCount(), 0));
    if (!Particles().AppearParticles || first >= m_boosterControls.size()) co_return;
    m_winStreakEventManager->SetLastShownTokensPlayButtonCount(static_cast<int>(m_boosterControls.size()));
    // The tween outlives this routine, so no token stays hidden if the row is disabled meanwhile.
    for (std::size_t i = first; i < m_boosterControls.size(); ++i)
        PopIn(m_boosterControls[i], FIRST_APPEARANCE + BETWEEN_APPEARANCES * static_cast<float>(i - first));
    co_await Seconds(FIRST_APPEARANCE);
    for (std::size_t i = first; i < m_boosterControls.size(); ++i) {
        if (m_tokenAudioQueue > 0) {
            --m_tokenAudioQueue;
            audio::RadioChannel<Sounds::OnTokenGain>::Send();
        }
        PlayParticles(Particles().AppearParticles, m_boosterControls[i]);
        co_await Seconds(BETWEEN_APPEARANCES);
    }
}

Routine WinStreakTokens::RefreshedTokensDisappear(int remaining) {
    co_await Seconds(1);
    for (auto i = m_boosterControls.size(); i > static_cast<std::size_t>(remaining); --i) {
        auto token = m_boosterControls[i - 1];
        if (!token->IsActiveSelf()) continue;
        audio::RadioChannel<Sounds::OnTokenRemove>::Send();
        PlayParticles(Particles().DisappearParticles, token);
        token->SetActive(false);
        co_await Seconds(DisappearDelay);
    }
    m_winStreakEventManager->SetLastShownTokensPlayButtonCount(remaining);
}

// --- The row.

const WinStreakTokens::StatusChangeParticles& WinStreakTokens::Particles() {
    return m_winStreakEventManager->UseTovinWinStreak() ? WinStreakParticlesTovin : WinStreakParticlesBasic;
}

// The effect is no child of the token, which may be tiny or hidden at that moment.
void WinStreakTokens::PlayParticles(const Ref<Entity>& effect, const Ref<Entity>& token) {
    constexpr float LONGEST_EFFECT = 2;
    if (!effect) return;
    auto copy = Instantiate(effect, Owner());
    copy->SetLayer(Owner()->Layer(), /*children=*/true);
    copy->SetPositionAndAngle(token->Position(), 0);
    Destroy(copy, LONGEST_EFFECT);
}

int WinStreakTokens::GetActiveTokensCount() const {
    return static_cast<int>(
        std::ranges::count_if(m_tokensHolder->Children(), [](auto& one) { return one->IsActiveSelf(); }));
}

void WinStreakTokens::UpdateTokensSpacing() {
    if (auto row = m_tokensHolder ? m_tokensHolder->Find<HorizontalLayout>() : nullptr)
        row->SetSpacing(static_cast<float>(GetActiveTokensCount() > 5 ? m_spacingShort : m_spacingLong));
}

void WinStreakTokens::UpdateFreePowerUps() {
    for (auto& token : std::exchange(m_powerUpTokens, {})) DestroyNow(token);
    for (auto id : m_xDayOfferEventDataProvider->GetAvailableFreePowerUps()) {
        if (!m_powerUpTokenTemplate) break;
        auto token = m_powerUpTokens.emplace_back(Instantiate(m_powerUpTokenTemplate, m_tokensHolder));
        token->SetActive(true);
        token->Find<contracts::IPowerUpGoalControl>()->Initialize(ToString(id));
    }
    UpdateTokensSpacing();
}

void WinStreakTokens::UpdateBrandedBooster(bool activated) {
    if (!m_brandedBooster) return;
    auto image = activated ? m_brandedBooster->FindInChildren<Image>(Include::Inactive) : nullptr;
    if (image) m_brandedSpellManager->SetBoosterSprite(image);
    m_brandedBooster->SetActive(static_cast<bool>(image));
}

// --- Unlimited boosters.

std::set<TimedItemID> WinStreakTokens::ValidUnlimitedBoosters() {
    auto items = m_inventory->GetValidUnlimitedPreLevelBoosterItems();
    return {items.begin(), items.end()};
}

// The last digit of the item's name is the number of its token.
Ref<Entity> WinStreakTokens::TokenOf(TimedItemID item) const {
    int index = std::string(ToString(item)).back() - '1';
    return index >= 0 && index < std::ssize(m_boosterTokens) ? m_boosterTokens[static_cast<std::size_t>(index)]
                                                             : nullptr;
}

void WinStreakTokens::CheckUnlimitedOnEnable() {
    for (auto& token : m_boosterTokens) token->SetActive(false);
    m_enabledBoosters = ValidUnlimitedBoosters();
    for (auto item : m_enabledBoosters) {
        auto token = TokenOf(item);
        if (!token) continue;
        token->SetActive(true);
        if (item != TimedItemID::UnlimitedBooster3) continue;
        if (auto sprite = m_shopSpriteMapping->GetShopSprite(records::ItemType::Timed, ToString(item), 1,
                                                             /*checkSuperBomb=*/true))
            token->FindInChildren<Image>()->SetSprite(sprite);
    }
    PollUnlimitedBoosters();
    UpdateTokensSpacing();
}

void WinStreakTokens::OnInventoryTimedChangedEvent() {
    auto before = std::exchange(m_enabledBoosters, ValidUnlimitedBoosters());
    for (auto item : m_enabledBoosters)
        if (!before.erase(item)) StartRoutine(CheckForUnlimitedTokenCreationSequence(TokenOf(item), /*active=*/true));
    for (auto item : before) StartRoutine(CheckForUnlimitedTokenCreationSequence(TokenOf(item), /*active=*/false));
    PollUnlimitedBoosters();
}

// No signal is sent when a booster's time runs out.
void WinStreakTokens::PollUnlimitedBoosters() {
    if (!m_enabledBoosters.empty() && !m_boosterSequence) m_boosterSequence = StartRoutine(UnlimitedSequence());
}

Routine WinStreakTokens::UnlimitedSequence() {
    while (!m_enabledBoosters.empty()) {
        co_await Seconds(2);
        OnInventoryTimedChangedEvent();
    }
}

bool WinStreakTokens::VisualConditionForULPB() const {
    return ui::MetaNavigationState::IsOnPlayScreen() && !ui::PopupHost::AnyPopupVisible() &&
           !m_rewardObjectTarget->AnyFloatingTarget();
}

Routine WinStreakTokens::CheckForUnlimitedTokenCreationSequence(Ref<Entity> token, bool active) {
    if (!token) co_return;
    co_await Until([this] { return VisualConditionForULPB(); });
    token->SetActive(active);
    UpdateTokensSpacing();
    Layout::Update();
    if (active) {
        PopIn(token, 0);
        audio::RadioChannel<Sounds::OnTokenGain>::Send();
    } else {
        audio::RadioChannel<Sounds::OnTokenRemove>::Send();
    }
    PlayParticles(active ? Particles().AppearParticles : Particles().DisappearParticles, token);
}

COMPONENT(WinStreakTokens);

}  // namespace game::events::winstreak
