/*
 * Packs a log and a picture into one stream of bytes, cuts it into packets, and writes each packet
 * as the body of a web form. Of builds the packets, after which Form can be called for each index.
 * ScaledToHeight resizes the picture beforehand, while it is still raw pixels.
 */
#include "devtools/cheats/log/LogUpload.h"

#include <fmt/format.h>

#include "engine/core/Game.h"
#include "engine/files/Encoding.h"
#include "engine/net/UrlText.h"
#include "engine/render/Texture.h"
#include "shared/assets/SmallUtilities.h"
#include "shared/parameters/BuildConfig.h"

namespace game::devtools {

static std::string LittleEndian(uint32_t number) {
    std::string bytes;
    for (int i = 0; i < 4; ++i, number >>= 8) bytes += static_cast<char>(number & 0xFF);
    return bytes;
}

LogUpload LogUpload::Of(uint32_t id, const std::string& log, const std::string& screenshot) {
    auto packed = assets::GZipStreamUtil::Compress(log);
    // A head of 17 bytes: five of signature, then the id and the two sizes with four each. The
    // sizes tell a reader where the packed log ends and the picture begins.
    std::string stream = "SLOG\1" + LittleEndian(id) + LittleEndian(static_cast<uint32_t>(packed.size())) +
                         LittleEndian(static_cast<uint32_t>(screenshot.size())) + packed + screenshot;
    LogUpload upload{.id = id};
    // A stream of 12,017 bytes gives packets of 5000, 5000 and 2017. Because of the head there is
    // at least one.
    for (std::size_t at = 0; at < stream.size(); at += PACKET_BYTES)
        upload.packets.push_back(stream.substr(at, PACKET_BYTES));
    return upload;
}

// Shows the bytes in the order of the stream, so the number 0x1A2B3C4D reads 4D3C2B1A.
std::string LogUpload::HexId() const { return ToUpperHex(LittleEndian(id)); }

std::string LogUpload::Form(std::size_t packet) const {
    const std::pair<const char*, std::string> FIELDS[] = {
        {"entry.1634507942", fmt::format("{}/{}", packet + 1, packets.size())},
        {"entry.1788253832", HexId()},
        {"entry.156834351", parameters::BuildConfig::BuildVersion()},
        {"entry.1238749279", ToBase64(packets.at(packet))}};
    std::string form;
    // Base64 can contain "+", "/" and "=", which have meanings of their own in a form, so values
    // are encoded too.
    for (auto& [name, value] : FIELDS) form += (form.empty() ? "" : "&") + EncodeForm(name) + "=" + EncodeForm(value);
    return form;
}

Ref<Texture> ScaledToHeight(const Texture& picture, int height) {
    int width = std::max(1, static_cast<int>(std::nearbyint(static_cast<double>(picture.Width()) * height /
                                                            std::max(picture.Height(), 1))));
    auto& from = picture.Pixels();
    Texture::Bytes to;
    to.reserve(static_cast<std::size_t>(width) * static_cast<std::size_t>(height) * 4);
    // Clamping repeats the border pixels, since the blend below asks for left + 1 and top + 1 even
    // at the last column and row.
    auto at = [&](int x, int y, int channel) {
        x = std::clamp(x, 0, picture.Width() - 1);
        y = std::clamp(y, 0, picture.Height() - 1);
        return static_cast<float>(from[static_cast<std::size_t>((y * picture.Width() + x) * 4 + channel)]);
    };
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            float sourceX = static_cast<float>(x * picture.Width()) / static_cast<float>(width);
            float sourceY = static_cast<float>(y * picture.Height()) / static_cast<float>(height);
            int left = static_cast<int>(sourceX), top = static_cast<int>(sourceY);
            float right = sourceX - static_cast<float>(left), bottom = sourceY - static_cast<float>(top);
            for (int channel = 0; channel < 4; ++channel) {
                float upper = Lerp(at(left, top, channel), at(left + 1, top, channel), right);
                float lower = Lerp(at(left, top + 1, channel), at(left + 1, top + 1, channel), right);
                // The cast cuts off decimals, so adding 0.5 rounds: 127.6 becomes 128.
                to.push_back(static_cast<uint8_t>(Lerp(upper, lower, bottom) + 0.5f));
            }
        }
    return New<Texture>(width, height, std::move(to));
}

}  // namespace game::devtools
