// What the log console sends to the developers' log collection: one stream of bytes, cut into posts of a web form.
#pragma once
#include <string>
#include <vector>

#include "engine/Forward.h"
#include "engine/core/Ref.h"

namespace game::devtools {

struct LogUpload {
    static constexpr std::size_t PACKET_BYTES = 5000;

    uint32_t id = 0;
    std::vector<std::string> packets;

    static LogUpload Of(uint32_t id, const std::string& log, const std::string& screenshot);
    std::string HexId() const;
    std::string Form(std::size_t packet) const;  // The packets count from 0.
};

Ref<Texture> ScaledToHeight(const Texture& picture, int height);

}  // namespace game::devtools
