/*
 * Reads page files on background threads while the game itself asks the same pages for their
 * pixels, and checks that both ways end with the same bytes.
 */
#include "engine/render/PageFiles.h"

#include "Support.h"
#include "engine/files/Files.h"
#include "engine/files/ScratchFolder.h"
#include "engine/render/ImageFile.h"

namespace game {
namespace {

using PageFilesTest = GameTest;

TEST_F(PageFilesTest, OtherThreadsReadPagesThatTheGameUsesMeanwhile) {
    constexpr int SIDE = 64;
    ScratchFolder folder;
    std::vector<Ref<Texture>> pages;
    std::vector<Task<Texture::Bytes>> reading;
    for (uint8_t i = 1; i <= 8; ++i) {
        auto file = folder.Path() + "/" + std::to_string(i) + ".png";
        // Each file is filled with its own byte value, from 254 down to 247, so no two pages look
        // alike.
        ASSERT_TRUE(Files::Write(file, WritePng(Texture(SIDE, SIDE, Texture::Bytes(SIDE * SIDE * 4, 255 - i)))));
        pages.push_back(PageFiles::Open(file));
        reading.push_back(InBackground([path = pages.back()->file] { return PageFiles::Read(path); }));
    }
    // This comes before the first wait, so it can overlap with the background reads.
    auto used = pages.front()->Pixels();
    for (std::size_t i = 0; i < pages.size(); ++i) {
        auto pixels = WaitFor(reading[i]);
        EXPECT_EQ(pixels.size(), std::size_t(SIDE * SIDE * 4));
        pages[i]->GivePixels(pixels);
        EXPECT_EQ(pages[i]->Pixels(), pixels);
    }
    EXPECT_EQ(pages.front()->Pixels(), used);
}

}  // namespace
}  // namespace game
