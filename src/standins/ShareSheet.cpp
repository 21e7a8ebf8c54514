// A desktop has no share sheet, so the file or the link opens in the program that the system has for it.
#include "engine/app/Machine.h"
#include "shared/contracts/IShareSheet.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

class DesktopShareSheet : public Object, public contracts::IShareSheet {
public:
    void Share(const contracts::ShareContent& content) override {
        auto address = content.filePath.empty() ? content.url : "file://" + content.filePath;
        if (!address.empty()) Machine::OpenUrl(address);
    }
};

void InstallShareSheet(Container& c) { c.Single<DesktopShareSheet, contracts::IShareSheet>(); }

STAND_IN(InstallShareSheet);

}  // namespace
}  // namespace game::standins
