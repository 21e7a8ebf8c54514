// The backend as a program of its own. Run it with --help for its options and the operator's commands.
#include <CLI/CLI.hpp>
#include <csignal>
#include <cstdio>

#include "backend/core/Backend.h"
#include "engine/files/Files.h"
#include "serving/HttpServer.h"

using namespace game;

static void Serve(backend::Backend& backend, int port) {
    sigset_t ends;
    sigemptyset(&ends);
    sigaddset(&ends, SIGINT);
    sigaddset(&ends, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);  // The server's threads inherit the mask.
    serving::HttpServer server(backend, port);
    std::printf("Serving. Join with: ./play --server %s\n", server.Url().c_str());
    std::fflush(stdout);
    int signal = 0;
    sigwait(&ends, &signal);
}

int main(int argc, char** argv) {
    std::string folder = Files::UserFolder() + "/server";
    int port = 8460;
    std::vector<std::string> words;
    CLI::App command("Plimvale's server, for games on this machine.", "tools/server");
    command.add_option("command", words, "An operator's command. It also works while the server runs.");
    command.add_option("--port", port, "Listen on this port; 0 takes a free one.")->check(CLI::Range(0, 65535));
    command.add_option("--data-dir", folder, "Keep the database in this folder.")->option_text("FOLDER");
    command.footer("Commands:\n" + backend::Backend::CommandHelp());
    try {
        command.parse(argc, argv);
        backend::Backend backend(std::filesystem::absolute(folder));
        if (words.empty())
            Serve(backend, port);
        else
            std::puts(backend.Command(words, serving::HttpServer::SystemClock()).c_str());
        return 0;
    } catch (const CLI::ParseError& e) { return command.exit(e); } catch (const std::exception& e) {
        std::fprintf(stderr, "server: %s\n", e.what());
        return 1;
    }
}
