#include "engine/scene/ReadAhead.h"

#include <set>

#include "engine/core/Game.h"
#include "engine/core/GivenClock.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Content.h"
#include "engine/scene/LoadedAssets.h"

namespace game {
namespace {

constexpr double SECONDS_A_FRAME = 0.002;
constexpr int FILES_A_FRAME = 8;  // With a given clock, so that a run repeats exactly.

// Loads the files that a file names before the file itself. Each step then builds only one tree.
class Walk {
public:
    explicit Walk(const std::vector<std::string>& paths) { m_open.push_back({"", paths}); }

    bool IsDone() const { return m_open.empty(); }

    void Step() {
        if (auto& names = m_open.back().names; !names.empty()) {
            auto path = std::move(names.back());
            names.pop_back();
            if (!m_seen.insert(path).second || IsAssetLoaded(path)) return;
            if (auto file = Read(path)) m_open.push_back({path, NamesIn(*file)});
            return;
        }
        auto path = std::move(m_open.back().path);
        m_open.pop_back();
        // A content bundle loads its own files. What they name outside it is read before.
        if (!path.empty() && !path.starts_with("bundles/"))
            Guarded("reading ahead", [&] { Assets::TryGet<Object>(path); });
    }

private:
    struct File {
        std::string path;
        std::vector<std::string> names;
    };

    static std::optional<Json> Read(const std::string& path) {
        try {
            return Content::ReadJson(path);
        } catch (const JsonError&) { return {}; }  // It is reported once the asset is needed.
    }

    static std::vector<std::string> NamesIn(const Json& json) {
        std::vector<std::string> names;
        Collect(json, names);
        return names;
    }

    static void Collect(const Json& json, std::vector<std::string>& names) {
        if (json.GetKind() == Json::Text && json.AsText().find('/') != std::string_view::npos)
            names.emplace_back(json.AsText());
        for (auto& member : json.Members()) Collect(member.value, names);
        for (auto& item : json.Items()) Collect(item, names);
    }

    std::vector<File> m_open;  // Each is named by the one before it.
    std::set<std::string> m_seen;
};

}  // namespace

Task<> ReadAhead(std::vector<std::string> paths, CancelToken ct) {
    std::erase_if(paths, &IsAssetLoaded);
    for (Walk walk(paths); !walk.IsDone();) {
        double started = Time::Real();
        for (int files = 0; !walk.IsDone(); ++files) {
            if (GivenClock::IsOn() ? files == FILES_A_FRAME : Time::Real() - started > SECONDS_A_FRAME) break;
            walk.Step();
        }
        if (!walk.IsDone()) co_await NextFrame(ct);
    }
}

}  // namespace game
