#include "engine/app/CommandLine.h"

#include <fmt/format.h>

#include <CLI/CLI.hpp>
#include <filesystem>

namespace game {

struct CommandLine::Parser : CLI::App {
    using CLI::App::App;
};

CommandLine::CommandLine(const std::string& program, const std::string& description)
    : m_parser(std::make_unique<Parser>(description, program)) {}

CommandLine::~CommandLine() = default;

CommandLine::Check CommandLine::Within(double least, double most) {
    return [=](const std::string& word) -> std::string {
        char* end = nullptr;
        double number = std::strtod(word.c_str(), &end);
        if (end != word.c_str() && *end == 0 && number >= least && number <= most) return "";
        return fmt::format("{} is not a number from {} to {}", word, least, most);
    };
}

std::string CommandLine::ExistingFile(const std::string& path) {
    std::error_code error;
    return std::filesystem::is_regular_file(path, error) ? "" : "There is no file " + path;
}

void CommandLine::Add(const std::string& names, Target target, const std::string& help, const Details& details) {
    auto* option = std::visit(
        [&](auto* value) -> CLI::Option* {
            using T = std::remove_pointer_t<decltype(value)>;
            if constexpr (std::is_same_v<T, bool>) {
                return m_parser->add_flag(names, *value, help);
            } else {
                auto* added = m_parser->add_option(names, *value, help);
                if constexpr (std::is_arithmetic_v<T>)
                    if (*value != 0) added->capture_default_str();
                if constexpr (std::is_same_v<T, std::pair<int, int>>) added->delimiter('x');
                return added;
            }
        },
        target);
    if (details.check) option->check(details.check);
    if (!details.shownAs.empty()) option->option_text(details.shownAs);
    if (details.isRequired) option->required();
    if (details.isValueOptional) option->expected(0, 1);
    if (!details.excludes.empty()) option->excludes(m_parser->get_option(details.excludes));
}

void CommandLine::SetFooter(const std::string& text) { m_parser->footer(text); }

void CommandLine::SetVersion(std::function<std::string()> version) {
    m_parser->set_version_flag("--version", std::move(version));
}

std::optional<int> CommandLine::Read(int argc, char** argv) {
    try {
        m_parser->parse(argc, argv);
        return {};
    } catch (const CLI::ParseError& e) { return m_parser->exit(e); }
}

}  // namespace game
