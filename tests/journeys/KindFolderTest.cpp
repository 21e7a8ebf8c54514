// What a kind of live event adds to other screens and to the shop lies in its folder. This one is made up, and its
// folder is there only while the test runs.
#include <filesystem>
#include <fstream>

#include "engine/scene/Content.h"
#include "framework/ui/popups/PopupHost.h"
#include "journeys/Journey.h"
#include "platform/payments/OsprinPayments.h"
#include "shared/contracts/ICheckout.h"
#include "shared/inventory/InventoryHelper.h"

namespace game {
namespace {

class KioskPopup : public ui::Popup {};

COMPONENT(KioskPopup);

const std::map<std::string, std::string> FILES{
    {"home/passBanner/KioskBanner", R"({ "rect": { "to": "fill" } })"},
    {"hud/KioskCounter", R"({ "rect": { "size": [ 90, 90 ] } })"},
    {"popups/KioskPopup", R"({ "use": "ui/kit/PopupFrame", "KioskPopup": {} })"},
    {"backend/Store", R"({ "products": { "kiosk": { "cents": 299 } } })"},
    {"config/ShopConfig", R"({ "m_data": { "Products": [ { "productId": "kiosk", "name": "SHOP/COIN_PACK/bundle_1",
        "bundleItems": [ { "type": "EventItem", "itemID": "KioskTicket", "amount": 3 } ] } ] } })"},
    {"config/ShopSpriteMapping", R"({ "m_itemSprites": [ { "type": "EventItem", "id": "KioskTicket",
        "sprite": "art/rewards/token_tower", "analytics": "kiosk_ticket", "category": "kiosk" } ] })"}};

class KindFolder : public Journey {
protected:
    void SetUp() override {
        for (auto& [name, text] : FILES) {
            auto path = std::filesystem::path(m_folder) / "events/kiosk" / (name + ".json");
            std::filesystem::create_directories(path.parent_path());
            std::ofstream(path) << text;
        }
        auto folders = m_before;
        folders.push_back(m_folder);
        Content::SetFolders(folders);
    }

    void TearDown() override {
        Journey::TearDown();
        Content::SetFolders(m_before);
        std::filesystem::remove_all(m_folder);
    }

private:
    const std::string m_folder = testing::TempDir() + "plimvale-kiosk-" + std::to_string(getpid());
    const std::vector<std::string> m_before = Content::Folders();
};

TEST_F(KindFolder, BringsPiecesOfScreensAPopupAProductAndAnItem) {
    Begin({.level = 5, .atHome = true});
    GoHome();
    EXPECT_EQ(View::Named("PassBanner/KioskBanner").size(), 1u);

    ui::PopupHost::Show<KioskPopup>();
    EXPECT_TRUE(IsOpen("KioskPopup"));
    ui::PopupHost::CloseAllIfVisible<KioskPopup>(/*immediate=*/true);

    Service<contracts::ICheckout>()->Buy({.product = Service<payments::OsprinPayments>()->GetProduct("kiosk")});
    Tap("ShopIAPBoughtPopup/Continue");
    Tap("ShopIAPBoughtPopup/Claim");
    WaitForNoPopup();
    EXPECT_EQ(ItemCount("KioskTicket"), 3);
    using inventory::InventoryHelper;
    EXPECT_EQ(InventoryHelper::GetItemAnalyticName(records::ItemType::EventItem, "KioskTicket"), "kiosk_ticket");
    EXPECT_EQ(InventoryHelper::GetItemCategoryName(records::ItemType::EventItem, "KioskTicket"), "kiosk");
    Audit();

    EnterLevel();
    EXPECT_EQ(View::Named("Events/KioskCounter").size(), 1u);
}

}  // namespace
}  // namespace game
