// The players who were reported today. The list is stored in one of the player's preferences on this device.
#pragma once
#include <string>

#include "shared/Forward.h"

namespace game::safety {

class DailyReports {
public:
    DailyReports(contracts::IUserPrefs& prefs, const char* key) : m_prefs(prefs), m_key(key) {}

    bool Contains(const std::string& tag) const;
    void Add(const std::string& tag) const;
    void RemoveExpiredReports() const;

private:
    struct ReportedUsers;
    ReportedUsers ReadTodays() const;  // It also drops those of other days from the stored list.

    contracts::IUserPrefs& m_prefs;
    const char* m_key;
};

}  // namespace game::safety
