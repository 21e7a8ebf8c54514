// ContentListing remembers which files a content folder holds, because listing one reads the disk. The folder may be
// named as in Content::List, such as "events/*/popups" for those of all kinds of live events.
#pragma once
#include <string>
#include <vector>

namespace game::data {

class ContentListing {
public:
    static const std::vector<std::string>& In(const std::string& folder);  // Sorted paths, without the extension.
    // Returns the path of the file with this name, or "" if none of the folders has it.
    static std::string Find(const std::string& name, const std::vector<std::string>& folders);
};

}  // namespace game::data
