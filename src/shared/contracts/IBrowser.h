// The platform's web browser.
#pragma once
#include <string>

namespace game::contracts {

class IBrowser {
public:
    virtual ~IBrowser() = default;
    virtual void Open(const std::string& url) = 0;
};

}  // namespace game::contracts
