#include "driver/ContactSheet.h"

#include <span>

#include "engine/core/Game.h"
#include "engine/files/Files.h"
#include "engine/render/ImageFile.h"

namespace game::driver {
namespace {

constexpr int COLUMNS = 10, ROWS = 3, GAP = 4;

// Draws a smaller copy of the picture. Each of its pixels is the mean of those that it covers.
void DrawCell(Texture& sheet, const Texture& picture, int left, int top, int cellWidth, int height) {
    auto& pixels = picture.Pixels();
    Texture::Bytes cell;
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < cellWidth; ++x) {
            int x0 = x * picture.Width() / cellWidth, x1 = std::max(x0 + 1, (x + 1) * picture.Width() / cellWidth);
            int y0 = y * picture.Height() / height, y1 = std::max(y0 + 1, (y + 1) * picture.Height() / height);
            for (int channel = 0; channel < 4; ++channel) {
                int sum = 0;
                for (int row = y0; row < y1; ++row)
                    for (int column = x0; column < x1; ++column)
                        sum += pixels[(row * picture.Width() + column) * 4 + channel];
                cell.push_back(static_cast<uint8_t>(sum / ((x1 - x0) * (y1 - y0))));
            }
        }
    }
    sheet.Write(left, top, cellWidth, height, cell.data());
}

std::string DrawSheet(std::span<const Ref<Texture>> pictures, int cellWidth) {
    int count = static_cast<int>(pictures.size());
    int cellHeight = cellWidth * pictures.front()->Height() / pictures.front()->Width();
    int width = std::min(count, COLUMNS) * (cellWidth + GAP), height = ((count - 1) / COLUMNS + 1) * (cellHeight + GAP);
    auto sheet = New<Texture>(width, height, Texture::Bytes(static_cast<std::size_t>(width * height * 4), 255));
    for (int i = 0; i < count; ++i)
        DrawCell(*sheet, *pictures[i], i % COLUMNS * (cellWidth + GAP), i / COLUMNS * (cellHeight + GAP), cellWidth,
                 cellHeight);
    return WritePng(*sheet);
}

}  // namespace

void WriteContactSheets(const std::string& folder, int cellWidth) {
    std::vector<Ref<Texture>> pictures;
    for (auto& file : Files::List(folder).files)
        if ((file.name.ends_with(".png") || file.name.ends_with(".jpg")) && !file.name.starts_with("sheet-"))
            if (auto picture = ReadImage(Files::Read(folder + "/" + file.name).text)) pictures.push_back(picture);
    constexpr std::size_t PER_SHEET = COLUMNS * ROWS;
    for (std::size_t first = 0; first < pictures.size(); first += PER_SHEET) {
        auto sheet =
            DrawSheet(std::span(pictures).subspan(first, std::min(PER_SHEET, pictures.size() - first)), cellWidth);
        auto written = Files::Write(folder + "/sheet-" + std::to_string(first / PER_SHEET + 1) + ".png", sheet);
        if (!written) throw Error(written.message);
    }
}

}  // namespace game::driver
