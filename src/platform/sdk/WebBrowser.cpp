// Links in the game's texts open in the SDK's browser, which accepts only web addresses.
#include "engine/core/Game.h"
#include "platform/osprin/Consents.h"
#include "shared/contracts/IBrowser.h"

namespace game::sdk {
namespace {

class WebBrowser : public Object, public contracts::IBrowser {
public:
    void Open(const std::string& url) override { osprin::Browser::Open(url); }
};

void InstallWebBrowser(Container& c) { c.Single<WebBrowser, contracts::IBrowser>(); }

INSTALLER("App", InstallWebBrowser);

}  // namespace
}  // namespace game::sdk
