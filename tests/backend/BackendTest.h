// A backend in memory with a clock that the test moves, and players who talk to it over the wire.
#pragma once
#include "Support.h"
#include "backend/core/Backend.h"

namespace game::backend {

// Requests go straight to Backend::Handle with m_now as the time, so time passes only when a test
// changes m_now. Get and Post expect success; a test that wants a refusal calls Send and reads the
// answer itself.
class BackendTest : public GameTest {
protected:
    static constexpr int64_t MONDAY = 1'799'020'800'000;  // 4 January 2027.

    struct Device {  // A copy is another device.
        Device() = default;

        // Copies nothing, so the initializer of id runs and draws a new number.
        Device(const Device&) {}

        Device& operator=(const Device&) { return *this = Device(); }

        // Move assignment keeps the id. There is no move constructor, so building a Device from
        // std::move(other) uses the copy constructor and gets a new id.
        Device& operator=(Device&&) = default;

        static inline int s_last = 0;
        std::string id = "device" + std::to_string(++s_last);
    };

    // A copy has the same tokens, and so is the same player, but on another device. It also goes
    // on from the same operation number.
    struct Client {
        std::string token{}, refreshToken{}, tag{};
        int lastOperationId = 0;
        int64_t stateTime = 0;  // The server's time in its last answer.
        Device device{};
    };

    Answer Send(const Client& from, HttpMethod method, std::string target, std::string body = "") {
        return m_backend->Handle({method, std::move(target), {{"Corvane-Access-Token", from.token}}, body, m_now});
    }

    Json Get(const Client& from, std::string target) { return Taken(Send(from, HttpMethod::Get, std::move(target))); }

    Json Post(const Client& from, std::string target, std::string body = "") {
        return Taken(Send(from, HttpMethod::Post, std::move(target), std::move(body)));
    }

    Client Register() {
        auto session = Post({}, "identity/register");
        // Fills the first three members in their order of declaration, the customer id going into
        // tag.
        return {std::string(session["accessToken"].AsText()), std::string(session["refreshToken"].AsText()),
                std::string(session["customerId"].AsText())};
    }

    void Renew(Client& client) {
        auto session = Post({}, "identity/restore", R"({"refreshToken":")" + client.refreshToken + "\"}");
        client.token = session["accessToken"].AsText();
    }

    // Numbers the operations, which are JSON texts, stamps those without a time, and returns the player's state.
    Json Apply(Client& from, const std::vector<std::string>& operations = {}) {
        Json body;
        auto& list = body.Set("operations", Json().MakeArray());
        for (auto& text : operations) {
            auto& operation = list.Add(Json::Parse(text));
            // Numbers run on across calls: two operations get 1 and 2, and the next call starts at
            // 3.
            operation.Set("id", ++from.lastOperationId);
            if (!operation["timestamp"]) operation.Set("timestamp", m_now);
        }
        body.Set("deviceId", from.device.id);
        body.Set("stateTime", from.stateTime);
        auto state = Post(from, "operation/apply", body.Write());
        // Sent along with the next Apply, so the server learns which state this client last saw.
        // The first call sends 0.
        from.stateTime = state["serverTime"].AsInt();
        return state;
    }

    Json Win(Client& from, int level) {
        return Apply(from, {R"({"type":"SagaLevel","level":)" + std::to_string(level) + "}"});
    }

    Json ClaimBundle(Client& from, const std::string& id) {
        // The id is pasted into the JSON as it is, so it must not contain quotes or backslashes.
        return Apply(from, {R"({"type":"ClaimBundle","bundleId":")" + id + "\"}"});
    }

    std::string Command(const std::vector<std::string>& words) { return m_backend->Command(words, m_now); }

    static int64_t Count(const Json& state, std::string_view itemId) {
        // Returns the first match, so an item in both lists is counted from items alone.
        for (auto list : {"items", "timedItems"})
            for (auto& item : state["inventory"][list].Items())
                if (item["id"].AsText() == itemId) return item["amount"].AsInt();
        return 0;
    }

    static Json BundleIn(const Json& state, std::string_view id) {
        for (auto& bundle : state["inventory"]["itemBundles"].Items())
            if (bundle["Id"].AsText() == id) return bundle;
        return {};
    }

    std::unique_ptr<Backend> m_backend = std::make_unique<Backend>("");
    // Milliseconds since 1970: 15 January 2027, 08:00 UTC, eleven days and eight hours after
    // MONDAY.
    int64_t m_now = 1'800'000'000'000;

private:
    static Json Taken(const Answer& answer) {
        // EXPECT rather than ASSERT, which cannot be used in a function that returns a value.
        // After a failure the body is still parsed.
        EXPECT_EQ(answer.status, 200) << answer.body;
        return Json::Parse(answer.body);
    }
};

}  // namespace game::backend
