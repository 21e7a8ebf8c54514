/*
 * Gives the image readers hand-built broken files, which they must refuse, and freshly written
 * pictures, whose pixels must come back. The two helpers build just enough of a file for a reader
 * to judge it.
 */
#include "engine/render/ImageFile.h"

#include "Support.h"

namespace game {
namespace {

using ImageFileTest = GameTest;

// A JPEG file whose table of Huffman codes has more codes than the format allows.
std::string JpegWithTooManyCodes() {
    // Ten counts of 0 and six of 200 make 1200 codes. The size, 2 + 1 + 16 + 1200 = 1219, is
    // written as 0x04 0xc3 and fits the content, so the counts alone break the format.
    constexpr int LENGTHS_WITH_CODES = 6, CODES_EACH = 200, CODES = LENGTHS_WITH_CODES * CODES_EACH;
    constexpr int SEGMENT = 2 + 1 + 16 + CODES;
    std::string file = "\xff\xd8\xff\xc4";
    file += {static_cast<char>(SEGMENT >> 8), static_cast<char>(SEGMENT & 0xff), 0};
    return file + std::string(16 - LENGTHS_WITH_CODES, 0) +
           std::string(LENGTHS_WITH_CODES, static_cast<char>(CODES_EACH)) + std::string(CODES, 1) + "\xff\xd9";
}

// The start of a PNG file that claims a size.
std::string PngOfSize(int width, int height) {
    // The length is given because the text holds zero bytes, and it would otherwise end at the
    // first.
    std::string file{"\x89PNG\r\n\x1a\n\0\0\0\rIHDR", 16};
    for (int side : {width, height})
        for (int shift : {24, 16, 8, 0}) file += static_cast<char>(side >> shift);
    return file;
}

TEST_F(ImageFileTest, BrokenAndHugePicturesAreRefused) {
    for (auto& file : {std::string(), std::string("\x89PNG"), std::string("\xff\xd8"), JpegWithTooManyCodes()})
        EXPECT_FALSE(ReadImage(file));
    std::string good = WriteJpeg(Texture(8, 8)), scans;
    for (int scan = 0; scan < 500; ++scan) scans += "\xff\xda";
    // Extra bytes after the picture are accepted, but not 500 more scan markers.
    EXPECT_TRUE(ReadImage(good + "padding"));
    EXPECT_FALSE(ReadImage(good + scans));
    int width, height;
    EXPECT_TRUE(ReadImageSize(PngOfSize(2048, 8192), width, height));
    // A strip of 60000 by 9 has few pixels, so a side has a limit of its own. The product of the
    // last pair would wrap to 0 in 32 bits.
    for (auto [wide, high] : {std::pair{16384, 16384}, {60000, 9}, {-1, -1}, {0, 5}, {1 << 30, 1 << 30}})
        EXPECT_FALSE(ReadImageSize(PngOfSize(wide, high), width, height)) << wide;
}

TEST_F(ImageFileTest, APictureSurvivesBothFormats) {
    constexpr int WIDTH = 40, HEIGHT = 24;
    Texture::Bytes pixels;
    for (int y = 0; y < HEIGHT; ++y)
        for (int x = 0; x < WIDTH; ++x)
            for (int value : {x * 6, y * 10, 128, 255}) pixels.push_back(static_cast<uint8_t>(value));
    Texture picture(WIDTH, HEIGHT, pixels);
    EXPECT_EQ(ReadImage(WritePng(picture))->Pixels(), pixels);

    auto photo = ReadImage(WriteJpeg(picture, /*quality=*/100));
    ASSERT_TRUE(photo);
    EXPECT_EQ(photo->Width(), WIDTH);
    // JPEG loses a little even at full quality, while PNG has to match exactly.
    for (std::size_t i = 0; i < pixels.size(); ++i) ASSERT_NEAR(photo->Pixels()[i], pixels[i], 4) << i;
    EXPECT_LT(WriteJpeg(picture, 30).size(), WriteJpeg(picture, 90).size());
}

}  // namespace
}  // namespace game
