// The backend as a program of its own. Run it with --help for its options and the operator's commands.
#include <CLI/CLI.hpp>
#include <csignal>
#include <cstdio>

#include "backend/core/Backend.h"
#include "engine/files/Files.h"
#include "serving/SocketServer.h"

using namespace game;

static void Serve(backend::Backend& backend, int port, int socketPort, const serving::HttpServer::Clock& clock) {
    sigset_t ends;
    sigemptyset(&ends);
    sigaddset(&ends, SIGINT);
    sigaddset(&ends, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);  // The server's threads inherit the mask.
    serving::SocketServer sockets(backend, socketPort, clock);
    serving::HttpServer server(backend, port, clock);
    std::printf("Serving. Join with: ./play --server %s\n", server.Url().c_str());
    std::printf("The chat is at %s\n", sockets.Url().c_str());
    std::printf("Letters with pass codes arrive in %s\n", backend.Mailbox().c_str());
    std::fflush(stdout);
    int signal = 0;
    sigwait(&ends, &signal);
    pthread_sigmask(SIG_UNBLOCK, &ends, nullptr);  // Requests are finished now. A second signal ends them at once.
}

int main(int argc, char** argv) {
    std::string folder = Files::UserFolder() + "/server";
    int port = 8460;
    std::optional<int> socketPort;
    int64_t clockOffset = 0;
    std::vector<std::string> words;
    CLI::App command("Plimvale's server, for games on this machine.", "tools/server");
    command.add_option("command", words, "An operator's command. It also works while the server runs.");
    command.add_option("--port", port, "Listen on this port; 0 takes a free one.")->check(CLI::Range(0, 65535));
    command.add_option("--socket-port", socketPort, "Serve the chat on this port, by default the one after --port.")
        ->check(CLI::Range(0, 65535));
    command.add_option("--clock-offset", clockOffset, "Add these milliseconds to the system's clock, for tests.");
    command.add_option("--data-dir", folder, "Keep the database in this folder.")->option_text("FOLDER");
    command.footer("Commands:\n" + backend::Backend::CommandHelp());
    try {
        command.parse(argc, argv);
        backend::Backend backend(std::filesystem::absolute(folder));
        auto clock = [clockOffset] { return serving::HttpServer::SystemClock() + clockOffset; };
        if (words.empty())
            Serve(backend, port, socketPort.value_or(port == 0 ? 0 : port + 1), clock);
        else
            std::puts(backend.Command(words, clock()).c_str());
        return 0;
    } catch (const CLI::ParseError& e) { return command.exit(e); } catch (const std::exception& e) {
        std::fprintf(stderr, "server: %s\n", e.what());
        return 1;
    }
}
