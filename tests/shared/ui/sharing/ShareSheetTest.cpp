#include "engine/render/ImageFile.h"
#include "engine/render/Texture.h"
#include "shared/contracts/IShareSheet.h"
#include "shared/ui/popups/PopupFixture.h"
#include "shared/ui/sharing/ShareSheetImagePrototypePopup.h"

namespace game::ui {
namespace {

struct RecordingShareSheet : Object, contracts::IShareSheet {
    std::vector<contracts::ShareContent> shared;

    void Share(const contracts::ShareContent& content) override { shared.push_back(content); }
};

class ShareSheetTest : public PopupFixture {
protected:
    void BindFakes(Container& c) override { c.Instance<RecordingShareSheet, contracts::IShareSheet>(sheet); }

    Ref<RecordingShareSheet> sheet = New<RecordingShareSheet>();
};

TEST_F(ShareSheetTest, TheButtonSharesAPictureOfTheCard) {
    PopupHost::Show<ShareSheetImagePrototypePopup>();
    Click("Share");
    ASSERT_EQ(sheet->shared.size(), 1u);
    auto png = Files::Read(sheet->shared.front().filePath);
    ASSERT_TRUE(png);
    Texture black(1024, 1024, Texture::Bytes(4 * 1024 * 1024));
    EXPECT_GT(png.text.size(), WritePng(black).size() * 3 / 2) << "An empty picture would compress better.";
}

}  // namespace
}  // namespace game::ui
