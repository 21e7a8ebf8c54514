/*
 * Builds the document of the remote configuration, signs its text and holds the table of section
 * readers. BuildAppConfig asks recordOf for the record of each entry in APP_CONFIG_SECTIONS, in
 * list order. It does not look at the entry's kind, so the caller decides what a missing record
 * means.
 */
#include "foundation/records/AppConfig.h"

#include "engine/files/Crypto.h"
#include "engine/files/Encoding.h"

namespace game::records {

Json BuildAppConfig(const std::function<Json(const AppConfigSection&)>& recordOf) {
    Json document;
    auto& sections = document.Set("GameConfigs", {});
    for (auto& section : APP_CONFIG_SECTIONS) sections.Set(section.wireName, recordOf(section));
    document.Set("nimbraPeakGroup", {});
    return document;
}

std::map<std::string, void (*)(const Json&)>& AppConfigReaders() {
    // A static inside the function is made at the first call, so code that adds readers during
    // static initialisation finds the map already built.
    static std::map<std::string, void (*)(const Json&)> s_readers;
    return s_readers;
}

std::string SignAppConfig(std::string_view json, std::string secret) {
    constexpr std::size_t KEY_LENGTH = 32;
    // A secret of 3 characters gets 29 '=' signs, and one of 32 or more stays as it is. Whoever
    // checks the signature has to pad in the same way.
    if (secret.size() < KEY_LENGTH) secret.resize(KEY_LENGTH, '=');
    // The HMAC covers the Base64 text of the JSON and not a parsed form, so one more space in the
    // JSON gives another signature.
    return ToBase64Url(Crypto::HmacSha256(secret, ToBase64(json, Padding::No)));
}

}  // namespace game::records
