// The client of the game server's team paths. Each operation makes one attempt, and calls back exactly once. After any
// failure the answer is empty: its result is Failed, it has no list, or it is a null team.
#pragma once
#include "foundation/records/TeamStatus.h"
#include "foundation/records/Teams.h"
#include "shared/contracts/Parameters.h"

namespace game::server {
class Request;
class ServerRequestHandler;
}  // namespace game::server

namespace game::teams {

using records::Team;
using TeamList = std::optional<std::vector<Ref<Team>>>;

struct AdvancedSearchParameters {
    std::string RegionCode;  // An empty code means any region.
    int MinSize = 1, MaxSize = 50;
    bool ShowFull = true, ShowClosed = true;

    contracts::Parameters GetServerRequestHashable() const;
};

class TeamRequest : public Object {
public:
    using Status = records::TeamStatus;

    struct Response {
        Status result = Status::Failed;
        Ref<Team> team;

        void Describe(Fields& f) { f("result", result)("team", team); }

        bool Success() const { return result == Status::Success; }
    };

    struct SearchResponse {
        TeamList teams;

        void Describe(Fields& f) { f("teams", teams); }
    };

    struct ReportResponse {
        Status status = Status::Failed;

        void Describe(Fields& f) { f("status", status); }
    };

    using Callback = Action<const Response&>;

    explicit TeamRequest(Ref<server::ServerRequestHandler> handler) : m_serverRequestHandler(std::move(handler)) {}

    bool WasLastRequestSuccessful = true;

    void Refresh(Callback callback) { Get("teams/my", std::move(callback)); }

    void Create(const Team& team, Callback callback);
    void Update(const Team& team, Callback callback);
    void Leave(const Team& team, Callback callback);
    void Join(const Team& team, Callback callback);
    void RequestLives(const Team& team, Callback callback);
    void AcceptJoin(const Team& team, const std::string& playerTag, Callback callback);
    void RejectJoin(const Team& team, const std::string& playerTag, Callback callback);
    void Promote(const Team& team, const std::string& playerTag, Callback callback);
    void Kick(const Team& team, const std::string& playerTag, Callback callback);
    void SendLives(const Team& team, const std::string& requestId, Callback callback);
    void Recommend(Action<const SearchResponse&> callback);
    void Search(const std::string& keyword, const std::optional<AdvancedSearchParameters>& advanced,
                Action<const SearchResponse&> callback);
    void GetTeam(const std::string& teamId, Action<const Ref<Team>&> callback);
    void ReportMessage(const std::string& data, Action<const ReportResponse&> callback);
    void Get(const std::string& url, Callback callback);
    void Post(const std::string& url, const std::string& data, Callback callback);

protected:
    // Fills the request's answer, and calls back with whether that succeeded.
    virtual void Run(const Ref<server::Request>& request, Action<bool> onDone);

private:
    template <class T>
    void Send(const std::string& url, const std::optional<std::string>& body, const contracts::Parameters& query,
              Action<const T&> callback);

    Ref<server::ServerRequestHandler> m_serverRequestHandler;
};

// Answers every operation on a team with success and one fixed team, without a server. It throws for all others.
class TeamRequestMock : public TeamRequest {
public:
    explicit TeamRequestMock(Ref<Team> team) : TeamRequest(nullptr), m_responseTeam(std::move(team)) {}

protected:
    void Run(const Ref<server::Request>& request, Action<bool> onDone) override;

private:
    Ref<Team> m_responseTeam;
};

}  // namespace game::teams
