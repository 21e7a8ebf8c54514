// LocalBackend runs the backend inside the game. While it exists, it serves the address Transport::LOCAL.
#pragma once
#include <future>

#include "backend/core/Backend.h"
#include "engine/net/Transport.h"

namespace game::backend {

class LocalBackend : public IHttpTransport {
public:
    // The database is opened on another thread. With an empty folder everything is kept in memory.
    explicit LocalBackend(std::string folder);
    ~LocalBackend() override;

    static LocalBackend* Current();  // Returns null if there is none.

    Task<HttpAnswer> Send(HttpRequest request, CancelToken ct) override;

    Backend& Get() { return *m_backend.get(); }  // Waits until it is open, and throws if it cannot be opened.

    std::string Command(const std::vector<std::string>& words);  // Runs an operator's command on the game's clock.

private:
    std::shared_future<std::shared_ptr<Backend>> m_backend;
};

}  // namespace game::backend
