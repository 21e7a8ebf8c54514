/*
 * Runs a lock that opens either by collecting bubbles of its colour or by the touch of a key.
 * Loading picks one of two sets of art and switches the key trigger on or off. Match, blast and
 * power-up signals all go through Collect, which uses BubblesOf to pick what counts and passes it
 * to the base class. A key lock ignores those signals and opens from OnTriggerEnter instead. A
 * rainbow lock has the index -1 and takes every colour.
 */
#include "core/mechanics/locks/Lock.h"

#include "core/level/root/LevelDataKinds.h"
#include "core/level/root/TevikLevel.h"
#include "core/mechanics/locks/Collecting.h"
#include "core/mechanics/locks/Key.h"
#include "engine/core/Game.h"
#include "engine/physics/Collider.h"
#include "engine/text/RichText.h"
#include "shared/skins/SeasonalSkin.h"

namespace game::mechanics {

using level::LockData;

void Lock::Describe(Fields& f) {
    LockBase::Describe(f);
    f("matchIndex", m_goal.TargetId)("RequiresKey", m_requiresKey)("m_rainbow", m_rainbow);
    f("matchIndexSkinNames", m_matchIndexSkinNames)("matchIndexTextColors", m_matchIndexTextColors);
    f("m_applyTextColor", m_applyTextColor)("m_keyTrigger", m_keyTrigger);
    f("m_oldAnimator", m_oldAnimator)("m_oldNumber", m_oldNumber);
}

void Lock::Apply(const LockData& data) {
    SetMatchIndex(data.MatchIndex);
    SetRequiredAmount(data.RequiredAmount);
    m_requiresKey = data.RequiresKey;
    m_capSpawns = data.CapSpawns;
    m_includePreplaced = data.IncludePreplaced;
    m_spawnLeeway = data.SpawnLeeway;
}

void Lock::SaveTo(LockData& data) const {
    // A rainbow lock is saved as -1, whatever index it holds at that moment.
    data.MatchIndex = m_rainbow ? -1 : MatchIndex();
    data.RequiredAmount = m_requiredAmount;
    data.RequiresKey = m_requiresKey;
    data.CapSpawns = m_capSpawns;
    data.IncludePreplaced = m_includePreplaced;
    data.SpawnLeeway = m_spawnLeeway;
}

void Lock::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    ChooseVisuals(*level);
    // This overrides the colour from the level data, so the text and skin lookups find no entry
    // for a rainbow lock.
    if (m_rainbow) SetMatchIndex(-1);
    OnLockLoaded(level);
    if (m_keyTrigger) m_keyTrigger->SetActive(m_requiresKey);
}

// Keeps one set of art and destroys the other. The old set is used when the lock is not rainbow
// and the level has no colour-blindness locks. Afterwards m_oldAnimator is null, so a second call
// does nothing.
void Lock::ChooseVisuals(const level::TevikLevel& level) {
    if (!m_oldAnimator) return;
    if (!m_rainbow && !level.ColorBlindnessLocksEnabled()) {
        // After the swap m_oldAnimator holds the set that is not wanted, so the line that destroys
        // it serves both cases.
        std::swap(m_animation, m_oldAnimator);
        m_text = m_oldNumber;
        // The number may belong to a lock that is already covered, so it follows the active state.
        m_text->Owner()->SetActive(IsLockActive());
        m_idle.loopClips = {{"IdleActivity1"}};
    }
    Destroy(std::exchange(m_oldAnimator, nullptr)->Owner());
    m_animation->Owner()->SetActive(true);
}

void Lock::OnStart() {
    LockBase::OnStart();
    if (m_animation) m_animation->SetAnimation(m_idle, 0, /*clearTracks=*/false);
}

void Lock::AddRemainingWork(level::ProgressCount& count) {
    // An opened lock adds nothing to the remaining work.
    if (m_destroyed) return;
    if (m_requiresKey)
        count.AddKeyLock();
    else
        count.AddColorLock(MatchIndex(), AmountToCollect());
}

std::string Lock::Validate() {
    if (!Level()) return "TevikLevel instance not found for validation";
    // An empty text means that the lock is valid. A key lock passes without a look at the items
    // that the level provides.
    return m_requiresKey || CanLevelProvideItems() ? "" : "Couldn't find matchables to open lock";
}

// --- Collecting

template <class Event> void Lock::Collect(const Event& e) {
    // Bubbles popped while the lock is inactive are lost to it, not counted later.
    if (!IsLockActive() || m_destroyed || m_requiresKey) return;
    // An empty colour makes BubblesOf accept every bubble.
    AddCollectedAmount(BubblesOf(e, m_rainbow ? std::nullopt : std::optional(MatchIndex())));
}

void Lock::MatchablesMatched(contracts::MatchablesMatchedEvent& e) { Collect(e); }

void Lock::MatchablesBlasted(contracts::MatchablesBlastedEvent& e) { Collect(e); }

void Lock::MatchablesRemoved(contracts::MatchablesRemovedByPowerUpEvent& e) { Collect(e); }

void Lock::OnTriggerEnter(const Ref<Collider>& other) {
    if (!m_requiresKey || m_destroyed || !other || !other->IsActiveAndEnabled()) return;
    // The collider may sit on a child of the key, so the parents are searched too.
    auto key = other->Owner()->FindInParents<Key>();
    if (!key || key->Owner()->IsDestroying()) return;  // A key that touches two locks opens only one.
    Destroy(key->Owner());
    DestroySelf();
}

// --- Looks and sounds

template <class T> static const T* EntryFor(const std::vector<T>& list, int index) {
    // The index wraps around, so index 7 in a list of 5 gives entry 2. A negative index or an
    // empty list gives null.
    return index < 0 || list.empty() ? nullptr : &list[static_cast<std::size_t>(index) % list.size()];
}

void Lock::UpdateVisuals() {
    SetNumber(m_requiredAmount, /*soundEffect=*/false);
    // This must follow SetNumber, which has just written the amount that a key lock does not show.
    if (m_text && m_requiresKey) m_text->SetText("");
    if (auto* color = EntryFor(m_matchIndexTextColors, MatchIndex()); color && m_text && m_applyTextColor)
        m_text->SetTint(*color);
    SetSkins();
}

void Lock::SetSkins() {
    if (m_matchIndexSkinNames.empty() || !m_animation) return;
    auto* ofColor = EntryFor(m_matchIndexSkinNames, MatchIndex());
    // The key skin wins over rainbow, and rainbow over the colour.
    std::string skin = m_requiresKey ? "Key" : m_rainbow ? "Rainbow" : ofColor ? *ofColor : "";
    m_animation->SetSkin(skin);  // It stays if the art has no seasonal variant.
    m_animation->SetSkin(skins::SeasonalSkinHelper::PigLockSkinPrefix() + skin);
}

void Lock::OnLockActiveStateChange(bool state) {
    LockBase::OnLockActiveStateChange(state);
    if (m_oldNumber) m_oldNumber->Owner()->SetActive(state);
}

void Lock::PlayCollectAnimation() {
    if (!m_animation) return;
    // Idle goes on the cleared stack before Collect starts, so there is something to return to.
    // Quick hits do not pile up animations.
    m_animation->ClearStack();
    m_animation->PushAnimation(m_idle, 0, /*clearTracks=*/false);
    m_animation->SetAnimation({"Collect"}, 0, /*clearTracks=*/false);
}

void Lock::PlayDestroyAnimation() {
    if (!m_animation) return;
    // No idle is pushed this time, because the lock does not go back to it after opening.
    m_animation->ClearStack();
    m_animation->SetAnimation({m_requiresKey ? "KeyUnlock" : "Unlock"}, 0, /*clearTracks=*/false);
}

void Lock::PlayNumberUpdateAudio(bool soundEffect) {
    // UpdateVisuals passes false, so showing the first number makes no sound.
    if (soundEffect) PostWithVoice(m_rainbow ? "gameplay/lock_counter_rainbow" : "gameplay/lock_counter");
}

void Lock::PlayLockOpenAudio() { PostWithVoice(m_rainbow ? "gameplay/lock_break_rainbow" : "gameplay/lock_break"); }

COMPONENT(Lock);
LEVEL_DATA_KIND(Lock, LockData, LockDatas, 2, 2, 2);
LEVEL_OBJECT_PART(Lock, objects::ComponentType::Lock);

}  // namespace game::mechanics
