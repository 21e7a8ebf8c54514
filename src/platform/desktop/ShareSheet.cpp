// A desktop has no share sheet, so the file or the link opens in the program that the system has for it.
#include "engine/app/Machine.h"
#include "engine/core/Game.h"
#include "shared/contracts/IShareSheet.h"

namespace game::desktop {
namespace {

class DesktopShareSheet : public Object, public contracts::IShareSheet {
public:
    void Share(const contracts::ShareContent& content) override {
        auto address = content.filePath.empty() ? content.url : "file://" + content.filePath;
        if (!address.empty()) Machine::OpenUrl(address);
    }
};

void InstallShareSheet(Container& c) { c.Single<DesktopShareSheet, contracts::IShareSheet>(); }

INSTALLER("App", InstallShareSheet);

}  // namespace
}  // namespace game::desktop
