// A request to the game server, with its outcome and its decoded answer.
//   auto request = New<RequestTemplate<Ref<TeamList>>>();
//   request->Get("teams/search", {{"name", text}});
//   request->Run(m_requestHandler, {this, &TeamSearch::OnTeams});
#pragma once
#include "engine/core/Fields.h"
#include "shared/contracts/Parameters.h"

namespace game::server {

class ServerRequestHandler;

ENUM(HttpRequestType, GET, POST, DELETE)
// Mandatory and Wallet requests are repeated after a failure. The wallet kinds ask for what the store has credited.
ENUM(RequestType, Optional, Mandatory, Wallet, WalletOptional)
ENUM(GameRequestError, NoError, OsprinError, TimeoutError, ServerError, NotInitError, NoServerUrl, LimitingExecution,
     NoConnectivity)

// The part of a request that does not depend on the type of its answer.
class Request : public Object {
public:
    std::string OverrideServerUrl;  // If set, the request goes there and its outcome does not reach the limiters.
    std::string Url;                // It is relative to the server's address, and includes the query.
    std::string PostData;
    HttpRequestType Type = HttpRequestType::GET;
    GameRequestError ErrorCode = GameRequestError::NoError;
    std::string ErrorMessage;

    virtual void SetErrorCode(GameRequestError errCode, const std::string& message);

    // Called before each attempt of a POST, for a request that builds its body late.
    virtual void PreparePostData(const std::string& /*nickname*/) {}

    virtual void DecodeResponse(const std::string& responseData) = 0;  // Throws if the text does not fit the answer.

protected:
    static std::string WithQuery(const std::string& url, const contracts::Parameters& parameters);
    void RunOptional(const Ref<ServerRequestHandler>& handler, Action<GameRequestError> onDone);
};

template <class T> class RequestBase : public Request {
public:
    using Answer = T;

    T Response{};

    virtual void SetResponseData(T data) { Response = std::move(data); }

    void DecodeResponse(const std::string& responseData) override { SetResponseData(FromJson<T>(responseData)); }
};

template <class T> class RequestTemplate : public RequestBase<T> {
public:
    void Post(const std::string& url, const std::string& data) {
        this->Url = url;
        this->PostData = data;
        this->Type = HttpRequestType::POST;
    }

    void Get(const std::string& url, const contracts::Parameters& parameters = {}) {
        this->Url = Request::WithQuery(url, parameters);
        this->Type = HttpRequestType::GET;
    }

    void Get(const std::string& serverUrl, const std::string& url, const contracts::Parameters& parameters) {
        this->OverrideServerUrl = serverUrl;
        Get(url, parameters);
    }

    // Makes one attempt. The callback is called exactly once, with whether it succeeded.
    void Run(const Ref<ServerRequestHandler>& handler, Action<bool, T> callback) {
        this->RunOptional(handler, [self = Ref<RequestTemplate>(this), callback](GameRequestError error) {
            if (callback) callback(error == GameRequestError::NoError, self->Response);
        });
    }
};

}  // namespace game::server
