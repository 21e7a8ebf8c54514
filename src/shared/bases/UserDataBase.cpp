/*
 * Holds the player's texts by key and reads them as text or whole numbers.
 */
#include "shared/bases/UserDataBase.h"

#include <charconv>

#include "engine/core/Game.h"

namespace game::bases {

void UserDataBase::SetData(std::map<std::string, std::string> data) {
    m_data = std::move(data);
    // Sent after the move, so listeners read the new data.
    Signals::Send<UserDataUpdated>();
}

std::string UserDataBase::GetString(const std::string& key) {
    auto found = m_data.find(key);
    return found == m_data.end() ? "" : found->second;
}

int64_t UserDataBase::GetLong(const std::string& key) {
    auto text = GetString(key);
    auto digits = Trim(text);
    int64_t value = 0;
    auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
    // " 12 " gives 12, while "12.5" gives 0.
    return error == std::errc() && end == digits.data() + digits.size() ? value : 0;
}

}  // namespace game::bases
