// Zip archives and gzip, from memory to memory.
//   Zip zip(bytes);
//   if (!zip) LogError(path + ": " + zip.Problem());
//   if (auto text = zip.Read("levels/12.json")) ...
#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace game {

class Zip {
public:
    struct File {
        std::string name;  // Includes the folders, as in "levels/12.json".
        std::string bytes;
    };

    static constexpr int64_t MOST_BYTES = int64_t(512) << 20;

    // Refuses a damaged archive, one that would unpack to more than the limit, and names that lead out of a folder.
    explicit Zip(std::string archive, int64_t mostBytes = MOST_BYTES);
    ~Zip();
    Zip(Zip&&) noexcept;

    explicit operator bool() const { return m_archive != nullptr; }

    const std::string& Problem() const { return m_problem; }  // Says why opening or the last read failed.

    const std::vector<std::string>& Names() const { return m_names; }  // Lists files only, in the archive's order.

    std::optional<std::string> Read(std::string_view name);  // Returns nothing if the file is missing or damaged.
    std::optional<std::vector<File>> ReadAll();              // Returns nothing if any file is damaged.

    static std::string Pack(const std::vector<File>& files);  // Equal files give equal bytes.

private:
    std::string Open(int64_t mostBytes);  // Returns the problem, or "" on success.
    struct Archive;
    std::unique_ptr<Archive> m_archive;
    std::vector<std::string> m_names;
    std::string m_problem;
};

class Gzip {
public:
    static std::string Pack(std::string_view bytes);
    // Returns nothing for damaged or truncated data, and for data that would unpack to more than the limit.
    static std::optional<std::string> Unpack(std::string_view packed, int64_t mostBytes = Zip::MOST_BYTES);
};

}  // namespace game
