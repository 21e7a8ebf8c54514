// Ciphers, digests and random bytes. All bytes are plain strings; Encoding.h writes them as text.
#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace game {

class Crypto {
public:
    // CBC with PKCS7 padding; a key of 16 bytes (AES-128) or 32 (AES-256), a start of 16.
    static std::string EncryptAes(std::string_view key, std::string_view start, std::string_view clear);
    // Nothing for damaged data. A wrong key may also give nonsense: who must know authenticates with HmacSha256.
    static std::optional<std::string> DecryptAes(std::string_view key, std::string_view start, std::string_view secret);

    static std::string KeyFromPassword(std::string_view password, std::string_view salt, int rounds,
                                       int bytes);  // PBKDF2 with HMAC-SHA1
    static std::string HmacSha256(std::string_view key, std::string_view message);
    static std::string Sha256(std::string_view message);
    static std::string Md5(std::string_view message);  // for what peers compare, not for safety

    static std::string RandomBytes(int count);                  // not to be guessed
    static bool Equal(std::string_view a, std::string_view b);  // takes as long for any two of one length
};

}  // namespace game
