#include "engine/files/SecretStore.h"

#include <map>
#include <utility>

#include "engine/core/Json.h"
#include "engine/core/Statics.h"
#include "engine/files/Crypto.h"
#include "engine/files/Encoding.h"

namespace game {
namespace {

struct Secrets {
    std::map<std::string, std::string> values;
    bool isRead = false, isBroken = false;
};

Secrets s_secrets;

std::string Path() { return Files::UserFolder() + "/secrets"; }

// One half lies beside the secrets, the other half is the machine itself.
FileText DeviceKey() {
    constexpr int LENGTH = 32;
    auto path = Path() + ".key";
    auto key = Files::Read(path);
    if (key.problem == FileProblem::Missing || (key && key.text.size() != LENGTH)) {
        key.text = Crypto::RandomBytes(LENGTH);
        static_cast<FileResult&>(key) = Files::WriteDurably(path, key.text, Readers::OwnerOnly);
    }
    key.text = Crypto::HmacSha256(key.text, Files::Read("/etc/machine-id").text);
    return key;
}

// The file: the cipher's start, a seal over all the rest, the encrypted text.
constexpr std::size_t START = 16, SEAL = 32;

std::string SealOf(const std::string& key, const std::string& start, const std::string& secret) {
    return Crypto::HmacSha256(Crypto::HmacSha256(key, "seal"), start + secret);
}

std::string Lock(const std::string& key, const std::string& clear) {
    auto start = Crypto::RandomBytes(START);
    auto secret = Crypto::EncryptAes(Crypto::HmacSha256(key, "cipher"), start, clear);
    return start + SealOf(key, start, secret) + secret;
}

std::string Unlock(const std::string& key, const std::string& file) {
    if (file.size() < START + SEAL) throw Error("it is cut off");
    auto start = file.substr(0, START), seal = file.substr(START, SEAL), secret = file.substr(START + SEAL);
    if (!Crypto::Equal(seal, SealOf(key, start, secret))) throw Error("it was changed or comes from another device");
    return Crypto::DecryptAes(Crypto::HmacSha256(key, "cipher"), start, secret).value();
}

void Read(Secrets& secrets) {
    auto file = Files::Read(Path());
    if (file.problem == FileProblem::Missing) return;
    try {
        if (!file) throw Error(file.message);
        auto key = DeviceKey();
        if (!key) throw Error(key.message);
        auto json = Json::Parse(Unlock(key.text, file.text));
        for (auto& m : json.Members()) secrets.values[m.name] = FromBase64(m.value.AsText()).value_or("");
    } catch (const Error& e) {
        LogError("the secrets start anew, " + Path() + " is broken: " + e.what());
        secrets.isBroken = true;
    }
}

Secrets& Current() {
    if (!std::exchange(s_secrets.isRead, true)) Read(s_secrets);
    return s_secrets;
}

FileResult Save(Secrets& secrets) {
    if (secrets.isBroken) {
        if (auto aside = Files::PutAside(Path()); !aside) return aside;
        secrets.isBroken = false;
    }
    auto key = DeviceKey();
    if (!key) return key;
    Json json;
    json.MakeObject();
    for (auto& [name, secret] : secrets.values) json.Append(name, ToBase64(secret));
    return Files::WriteDurably(Path(), Lock(key.text, json.Write()), Readers::OwnerOnly);
}

}  // namespace

STATIC_RESET(ForgetSecrets) { s_secrets = {}; }

std::optional<std::string> SecretStore::Get(const std::string& name) {
    auto& values = Current().values;
    auto it = values.find(name);
    return it == values.end() ? std::nullopt : std::optional(it->second);
}

FileResult SecretStore::Set(const std::string& name, const std::string& secret) {
    Current().values[name] = secret;
    return Save(Current());
}

FileResult SecretStore::Delete(const std::string& name) {
    return Current().values.erase(name) ? Save(Current()) : FileResult();
}

}  // namespace game
