#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstring>

#include "engine/core/Game.h"
#include "engine/files/Files.h"
#include "engine/net/Http.h"

namespace game {
namespace {

// What has arrived of a file, and beside it the version that it belongs to.
class PartFile : public IHttpSink {
public:
    explicit PartFile(const std::string& path) : m_path(path + ".part") {
        m_version = Files::Read(VersionPath()).text;
        m_size = m_version.empty() ? 0 : Files::Info(m_path).size;
    }

    ~PartFile() override { Close(); }

    void AskForTheRest(HttpRequest& request) const {
        if (m_size == 0) return;
        request.headers.push_back({"Range", "bytes=" + std::to_string(m_size) + "-"});
        request.headers.push_back({"If-Range", m_version});  // If the version differs, the server sends all of it.
    }

    bool IsBegun() const { return m_size > 0; }

    std::string Begin(const HttpAnswer& head) override {
        bool goesOn = head.status == 206;
        if (goesOn && !head.Header("Content-Range").starts_with("bytes " + std::to_string(m_size) + "-"))
            return "the server sends another part of the file than the one it was asked for";
        if (auto folder = Files::MakeFolder(m_path.substr(0, m_path.rfind('/'))); !folder) return folder.message;
        m_file = std::fopen(m_path.c_str(), goesOn ? "ab" : "wb");
        // A request that was cancelled may have gone on writing after the size was read.
        if (!m_file || (goesOn && ftruncate(fileno(m_file), m_size) != 0)) return Problem();
        if (goesOn) return "";
        auto version = head.Header("ETag");
        if (version.empty() || version.starts_with("W/")) version = head.Header("Last-Modified");
        return Files::Write(VersionPath(), version).message;
    }

    std::string Write(std::string_view bytes) override {
        return std::fwrite(bytes.data(), 1, bytes.size(), m_file) == bytes.size() ? "" : Problem();
    }

    // Blocks for the time of a flush.
    FileResult PutInPlace(const std::string& path) {
        if (!Close()) return {FileProblem::Other, Problem()};
        auto result = Files::Rename(m_path, path);
        if (result) Files::Delete(VersionPath());
        return result;
    }

    void Delete() {
        Close();
        Files::Delete(VersionPath());
        Files::Delete(m_path);
    }

    bool Close() {
        auto* file = std::exchange(m_file, nullptr);
        return !file || std::fclose(file) == 0;
    }

private:
    std::string VersionPath() const { return m_path + "-version"; }

    std::string Problem() const { return "cannot write " + m_path + ": " + std::strerror(errno); }

    std::string m_path, m_version;
    int64_t m_size = 0;
    std::FILE* m_file = nullptr;
};

}  // namespace

Task<HttpAnswer> Http::Download(HttpRequest request, std::string path, CancelToken ct,
                                Action<HttpProgress> onProgress) {
    auto part = std::make_shared<PartFile>(path);
    auto rest = request;
    part->AskForTheRest(rest);
    rest.sink = part;
    auto answer = co_await Send(rest, ct, onProgress);
    if (!answer) part->Close();  // The next call goes on from the file's size, so all that came must be in it.
    constexpr int NOTHING_LEFT = 416;
    if (answer.status == NOTHING_LEFT && part->IsBegun()) {  // The last run ended before it renamed the file.
        part->Delete();
        co_return co_await Download(request, path, ct, onProgress);
    }
    if (answer.outcome == HttpOutcome::BadData) part->Delete();  // The next call must not continue with it.
    if (answer) {
        auto saved = co_await InBackground([part, path] { return part->PutInPlace(path); });
        if (!saved) {
            answer.outcome = HttpOutcome::BadData;
            answer.problem = saved.message;
        }
    }
    co_return answer;
}

}  // namespace game
