/*
 * Keeps named values in memory and stores them as one JSON object in the user's folder. The first
 * access of any kind reads the file, or its good copy if the file is broken or gone. Getters and
 * setters then touch only the memory. Saving turns all values into text on the calling thread and
 * hands FileWriter a function that writes it.
 */
#include "engine/files/DeviceSettings.h"

#include <limits>
#include <utility>

#include "engine/core/Json.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Statics.h"
#include "engine/files/FileWriter.h"

namespace game {
namespace {

// isBroken means that the file on the disk could not be read and must be put aside before a new
// one takes its name.
struct Settings {
    OrderedMap<std::string, Json> values;
    bool isRead = false, isBroken = false;
};

Settings s_settings;

std::string Path() { return Files::UserFolder() + "/device.json"; }

// Returns false when the file is there but cannot be read.
bool ReadFile(const std::string& path, Settings& settings) {
    // A missing file is no failure: on a first run the settings just start empty.
    auto file = Files::Read(path);
    if (file.problem == FileProblem::Missing) return true;
    try {
        if (!file) throw Error(file.message);
        auto json = Json::Parse(file.text);
        if (json.GetKind() != Json::Object) throw Error("it holds no settings");
        // Values are set only after the whole text has parsed as an object, so text that does not
        // parse adds nothing.
        for (auto& m : json.Members()) settings.values.Set(m.name, m.value);
        return true;
    } catch (const Error& e) {
        LogError(path + " is broken: " + e.what());
        return false;
    }
}

void Read(Settings& settings) {
    // isBroken stays true even if the copy below is read, because the unreadable file still lies
    // at the path.
    settings.isBroken = !ReadFile(Path(), settings);
    auto copy = Files::GoodCopyOf(Path());
    if ((settings.isBroken || !Files::Exists(Path())) && Files::Exists(copy) && ReadFile(copy, settings))
        LogWarning("The device's settings were restored from " + copy + ".");
}

Settings& Current() {
    // The mark is set before reading, so a failed read is not repeated at each access.
    if (!std::exchange(s_settings.isRead, true)) Read(s_settings);
    return s_settings;
}

const Json& Find(const std::string& key) {
    // It is static because the caller gets a reference, which must outlive this call.
    static const Json s_none;
    const Json* value = Current().values.Find(key);
    return value ? *value : s_none;
}

// The returned function runs on the writer's thread. It owns its path and text, so later changes
// to the settings neither race with it nor get into this save.
FileWriter::Write WriteOfAll() {
    auto& settings = Current();
    if (settings.isBroken) {
        // If the file cannot be put aside, the write only reports that failure. isBroken stays
        // true, so the next save tries again and nothing overwrites the file.
        if (auto aside = Files::PutAside(Path()); !aside) return [aside] { return aside; };
        settings.isBroken = false;
    }
    Json json;
    json.MakeObject();
    for (auto& [key, value] : settings.values) json.Append(key, value);
    return [path = Path(), text = json.Write(/*indented=*/true)] {
        auto saved = Files::WriteDurably(path, text);
        // The good copy is renewed only after a successful write, so a failed one leaves the
        // former copy for the next read.
        if (saved) Files::KeepGoodCopy(path);
        return saved;
    };
}

}  // namespace

// This clears isRead too, so the next access reads the file again.
STATIC_RESET(ForgetSettings) { s_settings = {}; }

int DeviceSettings::GetInt(const std::string& key, int otherwise) {
    auto& value = Find(key);
    int64_t number = value.AsInt();
    // A stored 3000000000 does not fit a 32-bit int and gives the default, not a wrapped number.
    bool fits = number >= std::numeric_limits<int>::min() && number <= std::numeric_limits<int>::max();
    return value.GetKind() == Json::Int && fits ? static_cast<int>(number) : otherwise;
}

float DeviceSettings::GetFloat(const std::string& key, float otherwise) {
    auto& value = Find(key);
    return value.GetKind() == Json::Number ? static_cast<float>(value.AsNumber()) : otherwise;
}

std::string DeviceSettings::GetText(const std::string& key, const std::string& otherwise) {
    auto& value = Find(key);
    return value.GetKind() == Json::Text ? std::string(value.AsText()) : otherwise;
}

void DeviceSettings::SetInt(const std::string& key, int value) { Current().values.Set(key, value); }

void DeviceSettings::SetFloat(const std::string& key, float value) { Current().values.Set(key, double(value)); }

void DeviceSettings::SetText(const std::string& key, const std::string& value) { Current().values.Set(key, value); }

bool DeviceSettings::Has(const std::string& key) { return Current().values.Contains(key); }

void DeviceSettings::Delete(const std::string& key) { Current().values.Remove(key); }

void DeviceSettings::DeleteAll() { Current().values.Clear(); }

void DeviceSettings::Save() { FileWriter::Start(WriteOfAll()); }

FileResult DeviceSettings::SaveNow() {
    FileResult result;
    // Capturing the local result by reference works because Finish returns only after this
    // callback has run. It also delivers the results of earlier writes.
    FileWriter::Start(WriteOfAll(), [&](const FileResult& written) { result = written; });
    FileWriter::Finish();
    return result;
}

}  // namespace game
