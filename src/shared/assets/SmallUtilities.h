// Small helpers for stored documents, compressed bytes and the keyboard.
#pragma once
#include "engine/files/Zip.h"
#include "framework/data/InputBridge.h"
#include "framework/data/JsonHelper.h"
#include "shared/contracts/IUserPrefs.h"

namespace game::assets {

class UserPrefsExtensions {
public:
    // Returns nothing when the key is missing. An unreadable document is logged, with the context as its place.
    template <class T>
    static std::optional<T> Deserialize(contracts::IUserPrefs& userPrefs, const std::string& context,
                                        const std::string& key) {
        if (!userPrefs.HasString(key)) return std::nullopt;
        std::string json = userPrefs.GetString(key);
        try {
            return data::JsonHelper::Deserialize<T>(json);
        } catch (const Error& e) {
            LogError("Deserialization error in " + context + ", error: " + e.what() + ", json: " + json);
            return std::nullopt;
        }
    }
};

class GZipStreamUtil {
public:
    static std::string Compress(std::string_view bytes) { return Gzip::Pack(bytes); }

    // Returns nothing for a damaged stream.
    static std::optional<std::string> Decompress(std::string_view bytes) { return Gzip::Unpack(bytes); }
};

class InputKeyDownInterceptor {
public:
    static constexpr bool isConsoleOpen = false;

    static bool GetKeyDown(const std::string& key) { return data::InputBridge::KeyPressedThisFrame(key); }
};

}  // namespace game::assets
