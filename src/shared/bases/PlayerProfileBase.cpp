/*
 * Keeps unlocks in a list searched by type and id, and calls the matching save hook after each
 * change to unlocks or medals.
 */
#include "shared/bases/PlayerProfileBase.h"

#include <charconv>

#include "engine/core/Game.h"

namespace game::bases {

PlayerProfileBase::UnlockState* PlayerProfileBase::FindState(UnlockType unlockType, int id) {
    for (auto& state : m_unlockData.UnlockStates)
        if (state.type == unlockType && state.id == id) return &state;
    return nullptr;
}

bool PlayerProfileBase::IsUnlocked(UnlockType unlockType, int id) {
    auto* state = FindState(unlockType, id);
    return state && state->unlocked;
}

bool PlayerProfileBase::IsUnlocked(UnlockType unlockType, const std::string& stringId) {
    auto digits = Trim(stringId);
    int id = 0;
    // The whole trimmed text must be one number: "12" passes, while "12a", an empty text or a
    // number too big for an int gives false.
    auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), id);
    return error == std::errc() && end == digits.data() + digits.size() && IsUnlocked(unlockType, id);
}

void PlayerProfileBase::Unlock(UnlockType unlockType, int id) {
    // An entry that exists is changed in place, so a pair of type and id gets no second entry
    // here.
    if (auto* state = FindState(unlockType, id))
        state->Unlock();
    else
        m_unlockData.UnlockStates.push_back({unlockType, id, true});
    SaveUnlockData();
}

void PlayerProfileBase::AddEventMedal(records::MedalTypes type, int amount) {
    m_playerMedalContainer.AddMedal(type, amount);
    SaveMedalsData();
}

}  // namespace game::bases
