// DeviceSettings holds what belongs to the device, not to a player: the language, the volume, the last player.
//   DeviceSettings::SetInt("Music", 0);
//   DeviceSettings::Save();
// Use it on the main thread. Unsaved changes are lost at the end of the run.
#pragma once
#include <string>

#include "engine/files/Files.h"

namespace game {

class DeviceSettings {
public:
    // A value of another kind reads as the default, as a missing one does.
    static int GetInt(const std::string& key, int otherwise = 0);
    static float GetFloat(const std::string& key, float otherwise = 0);
    static std::string GetText(const std::string& key, const std::string& otherwise = "");
    static void SetInt(const std::string& key, int value);
    static void SetFloat(const std::string& key, float value);
    static void SetText(const std::string& key, const std::string& value);
    static bool Has(const std::string& key);
    static void Delete(const std::string& key);
    static void DeleteAll();

    // Writes in the background, and logs a failure. A file that cannot be read is put aside first.
    static void Save();
    [[nodiscard]] static FileResult SaveNow();  // Waits until the settings are written.
};

}  // namespace game
