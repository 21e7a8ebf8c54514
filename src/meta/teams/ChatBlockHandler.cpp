#include "meta/teams/ChatBlockHandler.h"

#include "engine/core/Game.h"
#include "framework/data/JsonHelper.h"
#include "meta/safety/DailyReports.h"
#include "meta/teams/TeamManager.h"
#include "meta/teams/chat/ChatSignals.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/bases/UserDataBase.h"
#include "shared/contracts/IUserPrefs.h"

namespace game::teams {
namespace {

using data::JsonHelper;
using ServerAnswer = server::ClientOperationManager::OperationQueueSuccessEvent;

constexpr const char* BLOCK_LIST_KEY = "Blocked";
constexpr const char* REPORTED_USERS_KEY = "ReportedUsers";

}  // namespace

ChatBlockHandler::ChatBlockHandler(Ref<TeamManager> manager, Ref<bases::UserDataBase> userData,
                                   Ref<contracts::IUserPrefs> userPrefs)
    : m_manager(std::move(manager)), m_userData(std::move(userData)), m_userPrefs(std::move(userPrefs)) {
    if (m_userData->IsInit()) ReadBlockList();
    Signals::Connect<bases::UserDataBase::UserDataUpdated>(this, &ChatBlockHandler::OnUserData);
    Signals::Connect<ServerAnswer>(this, &ChatBlockHandler::OnServerAnswer);
}

void ChatBlockHandler::Dispose() {
    Signals::Disconnect<bases::UserDataBase::UserDataUpdated>(this, &ChatBlockHandler::OnUserData);
    Signals::Disconnect<ServerAnswer>(this, &ChatBlockHandler::OnServerAnswer);
}

// During an answer, the user data lacks what the player has just blocked.
void ChatBlockHandler::OnUserData() {
    if (!m_isRead) ReadBlockList();
}

// Only now are both the team and the user data up to date.
void ChatBlockHandler::OnServerAnswer() {
    ReadBlockList();
    if (m_manager->HasTeam() && m_manager->OwnTeam->teamId != m_blockedUsers.TeamId) ResetBlockList();
}

void ChatBlockHandler::ReadBlockList() {
    m_isRead = true;
    auto stored = m_userData->GetString(BLOCK_LIST_KEY);
    m_blockedUsers = stored.empty() ? BlockedUsers() : JsonHelper::DeserializeNoThrow<BlockedUsers>(stored);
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
    if (m_blockedUsers.TeamId.empty() || m_blockedUsers.Users.empty())
        ResetBlockList();
    else
        m_userData->Set(BLOCK_LIST_KEY, ToJson(m_blockedUsers));
    Signals::Send<BlockListChanged>();
}

void ChatBlockHandler::ResetBlockList() {
    if (m_userData->HasKey(BLOCK_LIST_KEY)) m_userData->Delete(BLOCK_LIST_KEY);
}

bool ChatBlockHandler::IsReportAllowed(const std::string& tag) {
    return !safety::DailyReports(*m_userPrefs, REPORTED_USERS_KEY).Contains(tag);
}

void ChatBlockHandler::SetReported(const std::string& tag) {
    safety::DailyReports(*m_userPrefs, REPORTED_USERS_KEY).Add(tag);
}

}  // namespace game::teams
