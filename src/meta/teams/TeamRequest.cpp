#include "meta/teams/TeamRequest.h"

#include "engine/core/Game.h"
#include "engine/net/UrlText.h"
#include "framework/runtime/Routines.h"
#include "server/http/ServerRequestHandler.h"

namespace game::teams {
namespace {

constexpr const char* NO_DATA = "{}";

std::string PathOf(const std::string& teamId) { return "teams/" + EscapeUrl(teamId); }

std::string PathOf(const Team& team, const std::string& playerTag, const char* action) {
    return PathOf(team.teamId) + "/players/" + EscapeUrl(playerTag) + "/" + action;
}

Routine SucceedLater(Action<bool> onDone) {
    co_await Seconds(0.2f);
    onDone(true);
}

}  // namespace

contracts::Parameters AdvancedSearchParameters::GetServerRequestHashable() const {
    return {{"country", RegionCode},
            {"minSize", std::to_string(MinSize)},
            {"maxSize", std::to_string(MaxSize)},
            {"showFull", ShowFull ? "true" : "false"},
            {"showClosed", ShowClosed ? "true" : "false"}};
}

void TeamRequest::Run(const Ref<server::Request>& request, Action<bool> onDone) {
    auto onAnswer = [self = Ref(this), onDone](server::GameRequestError error) {
        self->WasLastRequestSuccessful = error == server::GameRequestError::NoError;
        onDone(self->WasLastRequestSuccessful);
    };
    runtime::Routines::Run(m_serverRequestHandler->RunRequest(request, onAnswer, server::RequestType::Optional));
}

template <class T>
void TeamRequest::Send(const std::string& url, const std::optional<std::string>& body,
                       const contracts::Parameters& query, Action<const T&> callback) {
    auto request = New<server::RequestTemplate<T>>();
    if (body)
        request->Post(url, *body);
    else
        request->Get(url, query);
    Run(request, [request, callback](bool succeeded) {
        if (callback) callback(succeeded ? request->Response : T());
    });
}

void TeamRequest::Get(const std::string& url, Callback callback) { Send(url, {}, {}, std::move(callback)); }

void TeamRequest::Post(const std::string& url, const std::string& data, Callback callback) {
    Send(url, data.empty() ? NO_DATA : data, {}, std::move(callback));
}

void TeamRequest::Create(const Team& team, Callback callback) { Post("teams", ToJson(team), callback); }

void TeamRequest::Update(const Team& team, Callback callback) { Post(PathOf(team.teamId), ToJson(team), callback); }

void TeamRequest::Leave(const Team& team, Callback callback) {
    Post(PathOf(team.teamId) + "/leave", NO_DATA, callback);
}

void TeamRequest::Join(const Team& team, Callback callback) { Post(PathOf(team.teamId) + "/join", NO_DATA, callback); }

void TeamRequest::RequestLives(const Team& team, Callback callback) {
    Post(PathOf(team.teamId) + "/lives", NO_DATA, callback);
}

void TeamRequest::AcceptJoin(const Team& team, const std::string& playerTag, Callback callback) {
    Post(PathOf(team, playerTag, "accept"), NO_DATA, callback);
}

void TeamRequest::RejectJoin(const Team& team, const std::string& playerTag, Callback callback) {
    Post(PathOf(team, playerTag, "reject"), NO_DATA, callback);
}

void TeamRequest::Promote(const Team& team, const std::string& playerTag, Callback callback) {
    Post(PathOf(team, playerTag, "promote"), NO_DATA, callback);
}

void TeamRequest::Kick(const Team& team, const std::string& playerTag, Callback callback) {
    Post(PathOf(team, playerTag, "kick"), NO_DATA, callback);
}

void TeamRequest::SendLives(const Team& team, const std::string& requestId, Callback callback) {
    Post(PathOf(team.teamId) + "/lives/" + EscapeUrl(requestId), NO_DATA, callback);
}

void TeamRequest::Recommend(Action<const SearchResponse&> callback) { Send("teams/recommend", {}, {}, callback); }

void TeamRequest::Search(const std::string& keyword, const std::optional<AdvancedSearchParameters>& advanced,
                         Action<const SearchResponse&> callback) {
    auto query = advanced ? advanced->GetServerRequestHashable() : contracts::Parameters();
    query.Set("keyword", keyword);
    Send("teams/search", {}, query, callback);
}

void TeamRequest::GetTeam(const std::string& teamId, Action<const Ref<Team>&> callback) {
    Send(PathOf(teamId), {}, {}, callback);
}

void TeamRequest::ReportMessage(const std::string& data, Action<const ReportResponse&> callback) {
    Send("report", data, {}, callback);
}

void TeamRequestMock::Run(const Ref<server::Request>& request, Action<bool> onDone) {
    auto typed = request.As<server::RequestBase<Response>>();
    auto& asked = *request;
    if (!typed) throw Error("Cannot handle callback type: " + TypeName(typeid(asked)));
    typed->Response = {Status::Success, m_responseTeam};
    runtime::Routines::Run(SucceedLater(std::move(onDone)));
}

}  // namespace game::teams
