// While a ScratchFolder exists, the user's files are kept in a temporary folder, so that no real save is touched.
#pragma once
#include <string>

namespace game {

class ScratchFolder {
public:
    ScratchFolder();
    ~ScratchFolder();  // Deletes the folder.
    ScratchFolder(const ScratchFolder&) = delete;

    const std::string& Path() const { return m_path; }

private:
    std::string m_path;
};

}  // namespace game
