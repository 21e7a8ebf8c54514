#include "meta/safety/DailyReports.h"

#include "engine/core/Game.h"
#include "framework/data/DateTime.h"
#include "framework/data/JsonHelper.h"
#include "shared/contracts/IUserPrefs.h"

namespace game::safety {

static int DayOfMonth() {
    std::string date = data::DateTime::Now().Date();
    return std::stoi(date.substr(date.rfind('-') + 1));
}

struct DailyReports::ReportedUsers {
    struct ReportedUser {
        std::string Tag;
        int Day = 0;  // The day of the month, by the device's local date.

        void Describe(Fields& f) { f("Tag", Tag)("Day", Day); }
    };

    std::vector<ReportedUser> Users;

    void Describe(Fields& f) { f("Users", Users); }
};

DailyReports::ReportedUsers DailyReports::ReadTodays() const {
    auto reports = data::JsonHelper::DeserializeNoThrow<ReportedUsers>(m_prefs.GetString(m_key, "{}"));
    if (std::erase_if(reports.Users, [today = DayOfMonth()](auto& user) { return user.Day != today; }) > 0)
        m_prefs.SetString(m_key, ToJson(reports));
    return reports;
}

void DailyReports::RemoveExpiredReports() const { ReadTodays(); }

bool DailyReports::Contains(const std::string& tag) const {
    return std::ranges::count(ReadTodays().Users, tag, &ReportedUsers::ReportedUser::Tag) > 0;
}

void DailyReports::Add(const std::string& tag) const {
    auto reports = ReadTodays();
    reports.Users.push_back({tag, DayOfMonth()});
    m_prefs.SetString(m_key, ToJson(reports));
}

}  // namespace game::safety
