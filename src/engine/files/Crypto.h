// Ciphers, digests and random bytes. All bytes are plain strings; Encoding.h writes them as text.
#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace game {

class Crypto {
public:
    // Uses CBC with PKCS7 padding. The key has 16 or 32 bytes; start is the initialisation vector of 16 bytes.
    static std::string EncryptAes(std::string_view key, std::string_view start, std::string_view clear);
    // Returns nothing for damaged data. A wrong key may give nonsense instead; use HmacSha256 to detect that.
    static std::optional<std::string> DecryptAes(std::string_view key, std::string_view start, std::string_view secret);

    static std::string KeyFromPassword(std::string_view password, std::string_view salt, int rounds,
                                       int bytes);  // Uses PBKDF2 with HMAC-SHA1.
    static std::string HmacSha256(std::string_view key, std::string_view message);
    static std::string Sha256(std::string_view message);
    static std::string Md5(std::string_view message);  // Use it only where a peer expects it. It is not secure.

    static std::string RandomBytes(int count);                  // The bytes are cryptographically secure.
    static bool Equal(std::string_view a, std::string_view b);  // Compares in constant time.
};

}  // namespace game
