#include "engine/files/ScratchFolder.h"

#include <cstdlib>
#include <filesystem>

#include "engine/files/FileWriter.h"
#include "engine/files/Files.h"

namespace game {

ScratchFolder::ScratchFolder() : m_path(std::filesystem::temp_directory_path() / "plimvale-XXXXXX") {
    if (!mkdtemp(m_path.data())) throw Error("the folder " + m_path + " cannot be made");
    Files::SetRoot(m_path);
}

ScratchFolder::~ScratchFolder() {
    FileWriter::Finish();  // What still waits would find no folder.
    std::error_code ignored;
    std::filesystem::remove_all(m_path, ignored);
}

}  // namespace game
