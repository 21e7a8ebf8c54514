// FNV-1a in 32 bits, for seeds and short names. Each input goes on from the value so far.
//   FNVHash32 hash;   hash.InputString(eventId);   hash.InputInt(counter);   uint32_t seed = hash.Value;
#pragma once
#include <cstdint>
#include <string_view>

namespace game::data {

class FNVHash32 {
public:
    static constexpr uint32_t FnvPrime = 16777619, OffsetBasis = 2166136261;
    uint32_t Value = OffsetBasis;

    void ResetState() { Value = OffsetBasis; }

    void InputBytes(std::string_view bytes) {
        for (char b : bytes) Value = (Value ^ static_cast<uint8_t>(b)) * FnvPrime;
    }

    void InputString(std::string_view str) { InputBytes(str); }

    void InputInt(int32_t input) { InputNumber(static_cast<uint32_t>(input), 4); }

    void InputLong(int64_t input) { InputNumber(static_cast<uint64_t>(input), 8); }

private:
    void InputNumber(uint64_t number, int bytes) {  // The lowest byte comes first on every device.
        for (int i = 0; i < bytes; ++i, number >>= 8) Value = (Value ^ static_cast<uint8_t>(number)) * FnvPrime;
    }
};

}  // namespace game::data
