// The platform's sheet for sharing a link, a text or a file with other applications.
#pragma once
#include <string>

namespace game::contracts {

// Empty members are left out.
struct ShareContent {
    std::string title{}, subject{}, text{}, url{}, filePath{}, mimeType{};
};

class IShareSheet {
public:
    virtual ~IShareSheet() = default;
    virtual void Share(const ShareContent& content) = 0;
};

}  // namespace game::contracts
