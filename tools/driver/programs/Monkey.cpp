// tools/monkey lets monkeys loose on the real game, one for each seed, and reports what they find.
#include "driver/Monkey.h"

#include <fmt/format.h>

#include <filesystem>

#include "driver/ContactSheet.h"
#include "driver/SlowFrames.h"
#include "driver/Workers.h"
#include "engine/app/CommandLine.h"
#include "engine/files/Files.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Content.h"
#include "engine/ui/InputField.h"
#include "framework/ui/popups/Popup.h"
#include "framework/ui/widgets/ToolTip.h"

using namespace game;
using namespace game::driver;

namespace {

struct Request {
    std::vector<int> seeds;
    double minutes = 10;
    int level = 0, jobs = 0;
    Options options;
    std::string pictures, situation;
};

// The first character of a line that a job sends says what the line holds.
constexpr char STEP = 'S', FINDING = 'F', POPUP = 'P', FIELD = 'T', SLOW_FRAME = 'M';
constexpr char KNOWN_POPUP = 'p', KNOWN_FIELD = 't';

// A seed spends half of its time in an ordinary game, and the rest in some situations.
constexpr std::size_t SITUATIONS_PER_SEED = 3;

void RunSeed(const Request& request, int seed) {
    Driver game(request.options);
    game.Settings().mixesSound = false;
    game.Settings().seed = static_cast<uint64_t>(seed);
    if (!request.pictures.empty())
        game.onScreenAtRest.Add([&](const std::string& screen) {
            if (auto file = request.pictures + "/" + screen + ".png"; !Files::Exists(file)) game.TakePicture(file);
        });
    Monkey monkey(game);
    monkey.onStep.Add([](const std::string& step) { SendLine(STEP + step); });
    monkey.onFinding.Add([](const std::string& finding) { SendLine(FINDING + finding); });
    double seconds = request.minutes * 60;
    auto situations = Monkey::Situations();
    if (!request.situation.empty()) {
        std::erase_if(situations, [&](const std::filesystem::path& file) {
            return !file.filename().string().starts_with(request.situation);
        });
    } else {
        monkey.Begin(request.level);
        if (request.level > 0) situations.clear();
        if (!situations.empty()) seconds /= 2;
        monkey.Play(seconds);
    }
    for (std::size_t visit = 0; visit < SITUATIONS_PER_SEED && !situations.empty(); ++visit) {
        monkey.Enter(situations[(static_cast<std::size_t>(seed) * SITUATIONS_PER_SEED + visit) % situations.size()]);
        monkey.Play(seconds / SITUATIONS_PER_SEED);
    }
    monkey.Finish();
    game.End();
    for (auto& finding : game.TakeFindings()) SendLine(FINDING + finding);
    for (auto& popup : game.PopupsMet()) SendLine(POPUP + popup);
    for (auto& field : monkey.FieldsTypedInto()) SendLine(FIELD + field);
    for (auto& frame : game.SlowestFrames()) SendLine(SLOW_FRAME + ToJson(frame));
}

// Returns whether other templates start from this one, and nothing else in the content names it. Those in ui/popups are
// shown by the name of their class.
bool IsOnlyBase(const std::string& path, std::string_view content) {
    bool isBase = false;
    for (std::size_t at = 0; (at = content.find('"' + path + '"', at)) != content.npos; ++at) {
        if (!content.substr(0, at).ends_with("\"use\": ")) return false;
        isBase = true;
    }
    return isBase && !path.starts_with("ui/popups/");
}

// Sends the popups of all templates, and their text fields as "template:path below its root". The building blocks in
// ui/kit and ui/frame are seen only as parts of other templates.
void ListTemplates() {
    Driver game;
    game.Begin();
    auto files = Content::List(".json");
    std::string content;
    for (auto& path : files) content += Content::Read(path + ".json").value_or("");
    for (auto& path : files) {
        bool isBlock = path.starts_with("ui/kit/") || path.starts_with("ui/frame/");
        if (isBlock || !(path.starts_with("ui/") || path.starts_with("events/"))) continue;
        // Schedules, texts and what a kind adds to a shared configuration are no assets.
        auto isIn = [&](const char* folder) { return path.find(folder) != path.npos; };
        if (isIn(".") || isIn("/texts/") || isIn("/config/") || isIn("/backend/")) continue;
        auto root = Assets::TryGet<Entity>(path);
        if (!root) continue;
        auto name = path.substr(path.rfind('/') + 1);
        bool isPopup = root->Find<ui::Popup>() || (root->Find<ui::ToolTip>() && name.ends_with("Popup"));
        if (isPopup && !IsOnlyBase(path, content)) SendLine(KNOWN_POPUP + name);
        for (auto& field : root->FindAllInChildren<InputField>(Include::Inactive))
            SendLine(KNOWN_FIELD + name + ":" + field->Owner()->Path().substr(root->Path().size()));
    }
}

class Report {
public:
    // Prints the seed's steps up to its last new finding, and keeps them as a file for tools/drive.
    void Add(int seed, JobResult result) {
        if (!result.failure.empty()) result.lines.push_back(FINDING + result.failure);
        auto file = fmt::format("{}/monkey/seed-{}.txt", Content::BuildFolder(), seed);
        std::string script;
        std::size_t needed = 0;
        for (auto& line : result.lines) {
            auto text = line.substr(1);
            if (line[0] == STEP) script += text + "\n";
            if (line[0] == POPUP) m_popupsMet.insert(text);
            if (line[0] == FIELD) m_fieldsTypedInto.insert(text);
            if (line[0] == SLOW_FRAME) m_slowFrames.Add(FromJson<SlowFrame>(text), fmt::format("seed {}", seed));
            if (line[0] == KNOWN_POPUP) m_popups.insert(text);
            if (line[0] == KNOWN_FIELD) m_fields.insert(text);
            if (line[0] != FINDING || !m_findings.emplace(text.substr(0, text.find('\n')), file).second) continue;
            script += fmt::format("# Finding: {}\n", fmt::join(Split(text, '\n'), "\n# "));
            needed = script.size();
        }
        if (needed == 0) return;
        script.resize(needed);
        if (auto written = Files::Write(file, script); !written) throw Error(written.message);
        fmt::print("# These steps of seed {} led to a finding.\n{}\n", seed, script);
    }

    bool Finish(std::size_t seeds) const {
        auto neverMet = m_popups, neverTypedInto = m_fields;
        std::erase_if(neverMet, [&](auto& popup) { return m_popupsMet.contains(popup); });
        std::erase_if(neverTypedInto, [&](auto& field) {
            auto path = field.substr(field.find(':') + 1);
            return std::ranges::any_of(m_fieldsTypedInto, [&](auto& typed) { return typed.ends_with(path); });
        });
        for (auto& [finding, file] : m_findings) fmt::print("Finding: {}\n  tools/drive {}\n", finding, file);
        fmt::print("{}", m_slowFrames.Text());
        if (!neverMet.empty()) fmt::print("Never met: {}\n", fmt::join(neverMet, ", "));
        if (!neverTypedInto.empty()) fmt::print("Never typed into: {}\n", fmt::join(neverTypedInto, ", "));
        fmt::print("{} seeds, {} findings, {} of {} popups met, {} of {} fields typed into\n", seeds, m_findings.size(),
                   m_popups.size() - neverMet.size(), m_popups.size(), m_fields.size() - neverTypedInto.size(),
                   m_fields.size());
        return m_findings.empty();
    }

private:
    std::map<std::string, std::string> m_findings;  // The first line of each, and the script that leads to it.
    std::set<std::string> m_popups, m_popupsMet, m_fields, m_fieldsTypedInto;
    SlowFrames m_slowFrames;
};

bool Run(const Request& request) {
    Report report;
    RunJobs(
        static_cast<int>(request.seeds.size()), request.jobs, [&](int job) { RunSeed(request, request.seeds[job]); },
        [&](int job, const JobResult& result) { report.Add(request.seeds[job], result); });
    RunJobs(1, 1, [](int) { ListTemplates(); }, [&](int, const JobResult& result) { report.Add(/*seed=*/0, result); });
    if (!request.pictures.empty()) WriteContactSheets(request.pictures);
    return report.Finish(request.seeds.size());
}

std::string CheckSituation(const std::string& start) {
    for (const std::filesystem::path file : Monkey::Situations())
        if (file.filename().string().starts_with(start)) return "";
    return "No file in tools/driver/situations starts with " + start + ".";
}

}  // namespace

int main(int argc, char** argv) {
    game::CommandLine line("tools/monkey",
                           "Uses the real game at random. A finding is a crash, an error in the log, a missing text or "
                           "sound, a failed screen check, or 20 s in which the player can do nothing.");
    Request request;
    std::string seeds = "1";
    std::pair<int, int> size{540, 960};
    const game::CommandLine::Details POSITIVE{.check = game::CommandLine::AtLeastOne()};
    line.Add("--seeds", &seeds, "A number or a range, such as 1-20.");
    line.Add("--minutes", &request.minutes, "The game time for each seed.",
             {.check = game::CommandLine::Within(0.01, 1e6)});
    line.Add("--situation", &request.situation, "Visit only the situations whose names start with this.",
             {.check = CheckSituation});
    line.Add("--level", &request.level, "Begin as a player of this level instead of a random one.", POSITIVE);
    line.Add("--size", &size, "The screen in pixels, such as 540x960.",
             {.check = game::CommandLine::Within(100, 8000), .shownAs = "WIDTHxHEIGHT"});
    line.Add("--language", &request.options.language, "A language, such as de or pt-BR.");
    line.Add("--pictures", &request.pictures, "Write each screen once, and contact sheets, to this folder.");
    line.Add("--jobs", &request.jobs, "The number of cores to use instead of all.", POSITIVE);
    if (auto end = line.Read(argc, argv)) return *end;
    try {
        request.seeds = ParseNumbers(seeds);
        if (request.level > game::driver::Driver::LastLevel())
            throw game::Error(fmt::format("The last level is {}.", game::driver::Driver::LastLevel()));
        request.options.size = {static_cast<float>(size.first), static_cast<float>(size.second)};
        return Run(request) ? 0 : 1;
    } catch (const std::exception& e) {
        fmt::print(stderr, "tools/monkey: {}\n", e.what());
        return 1;
    }
}
