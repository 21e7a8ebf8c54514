#include "meta/teams/ChatBlockHandler.h"

#include "engine/core/Game.h"
#include "framework/data/DateTime.h"
#include "framework/data/JsonHelper.h"
#include "meta/teams/TeamManager.h"
#include "shared/bases/UserDataBase.h"
#include "shared/contracts/IUserPrefs.h"

namespace game::teams {
namespace {

using data::JsonHelper;

constexpr const char* BLOCK_LIST_KEY = "Blocked";
constexpr const char* REPORTED_USERS_KEY = "ReportedUsers";

int DayOfMonth() {
    std::string date = data::DateTime::Now().Date();
    return std::stoi(date.substr(date.rfind('-') + 1));
}

}  // namespace

ChatBlockHandler::ChatBlockHandler(Ref<TeamManager> manager, Ref<bases::UserDataBase> userData,
                                   Ref<contracts::IUserPrefs> userPrefs)
    : m_manager(std::move(manager)), m_userData(std::move(userData)), m_userPrefs(std::move(userPrefs)) {
    if (m_userData->IsInit()) UserDataUpdated();
    Signals::Connect<bases::UserDataBase::UserDataUpdated>(this, &ChatBlockHandler::UserDataUpdated);
}

void ChatBlockHandler::Dispose() {
    Signals::Disconnect<bases::UserDataBase::UserDataUpdated>(this, &ChatBlockHandler::UserDataUpdated);
}

void ChatBlockHandler::UserDataUpdated() {
    m_blockedUsers = JsonHelper::DeserializeNoThrow<BlockedUsers>(m_userData->GetString(BLOCK_LIST_KEY));
    if (m_manager->IsInit() && m_manager->HasTeam() && m_manager->OwnTeam->teamId != m_blockedUsers.TeamId)
        ResetBlockList();
}

bool ChatBlockHandler::IsBlocked(const std::string& playerTag) const {
    return std::ranges::count(m_blockedUsers.Users, playerTag) > 0;
}

void ChatBlockHandler::BlockMember(const records::Member& member) {
    if (!m_manager->HasTeam() || IsBlocked(member)) return;
    m_blockedUsers.TeamId = m_manager->OwnTeam->teamId;
    m_blockedUsers.Users.push_back(member.playerTag);
    m_manager->ChatActionAnalytics(member.playerTag, "player_blocked", TeamManager::ReportType::Unknown);
    Save();
}

void ChatBlockHandler::UnBlockMember(const records::Member& member) {
    if (std::erase(m_blockedUsers.Users, member.playerTag) > 0) Save();
}

void ChatBlockHandler::Save() {
    if (m_blockedUsers.TeamId.empty() || m_blockedUsers.Users.empty()) return ResetBlockList();
    m_userData->Set(BLOCK_LIST_KEY, ToJson(m_blockedUsers));
}

void ChatBlockHandler::ResetBlockList() {
    if (m_userData->HasKey(BLOCK_LIST_KEY)) m_userData->Delete(BLOCK_LIST_KEY);
}

// The list is read each time, because reports from outside the chat are stored under the same key.
ChatBlockHandler::ReportedUsers ChatBlockHandler::TodaysReports() {
    auto reports = JsonHelper::DeserializeNoThrow<ReportedUsers>(m_userPrefs->GetString(REPORTED_USERS_KEY));
    if (std::erase_if(reports.Users, [today = DayOfMonth()](auto& user) { return user.Day != today; }) > 0)
        m_userPrefs->SetString(REPORTED_USERS_KEY, ToJson(reports));
    return reports;
}

bool ChatBlockHandler::IsReportAllowed(const std::string& tag) {
    return std::ranges::count(TodaysReports().Users, tag, &ReportedUser::Tag) == 0;
}

void ChatBlockHandler::SetReported(const std::string& tag) {
    auto reports = TodaysReports();
    reports.Users.push_back({tag, DayOfMonth()});
    m_userPrefs->SetString(REPORTED_USERS_KEY, ToJson(reports));
}

}  // namespace game::teams
