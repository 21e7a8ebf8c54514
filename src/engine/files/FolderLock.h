// FolderLock keeps a second process from using a folder. The system releases it when the process ends, however it ends.
#pragma once
#include <string>

namespace game {

class FolderLock {
public:
    explicit FolderLock(const std::string& folder);  // Makes the folder. Throws when it is locked or cannot be made.
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;

private:
    int m_file;
};

}  // namespace game
