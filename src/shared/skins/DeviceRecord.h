// DeviceRecord: a small record that is kept with the device, whoever plays, under its class's Key.
//   struct SeasonalSkinData : DeviceRecord<SeasonalSkinData> { static constexpr auto Key = "SeasonalSkinData"; ... };
#pragma once
#include "engine/files/DeviceSettings.h"
#include "framework/data/JsonHelper.h"

namespace game::skins {

template <class T> struct DeviceRecord {
    static T Get() {  // The default is an empty one.
        return data::JsonHelper::DeserializeNoThrow<T>(DeviceSettings::GetText(T::Key));
    }

    static void Set(const T& data) {
        DeviceSettings::SetText(T::Key, data::JsonHelper::Serialize(data));
        DeviceSettings::Save();
    }

    static void Reset() {
        DeviceSettings::Delete(T::Key);
        DeviceSettings::Save();
    }
};

}  // namespace game::skins
