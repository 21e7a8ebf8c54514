/*
 * Wraps OpenSSL's ciphers, digests, key derivation and random source in functions that take and
 * return plain strings. Both directions of AES share one helper, and both plain digests share
 * another. Where Need checks a library call, a failure becomes an Error, while input that does not
 * decrypt comes back as an empty optional. No state is kept between calls.
 */
#include "engine/files/Crypto.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>

#include <memory>

#include "engine/core/Log.h"

namespace game {
namespace {

const unsigned char* Bytes(std::string_view s) { return reinterpret_cast<const unsigned char*>(s.data()); }

unsigned char* Bytes(std::string& s) { return reinterpret_cast<unsigned char*>(s.data()); }

int Length(std::string_view s) { return static_cast<int>(s.size()); }

void Need(bool done, const char* what) {
    if (!done) throw Error(std::string(what) + " is not to be had from the crypto library");
}

// Sizes are checked first, because the library reads as many bytes as the cipher needs and is not
// told how many there are. A wrong size throws; a failure while processing the data returns
// nothing.
std::optional<std::string> Aes(bool encrypt, std::string_view key, std::string_view start, std::string_view in) {
    if ((key.size() != 16 && key.size() != 32) || start.size() != 16)
        throw ArgumentError("AES takes a key of 16 or 32 bytes and a start of 16");
    std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> aes(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    auto* cipher = key.size() == 16 ? EVP_aes_128_cbc() : EVP_aes_256_cbc();
    Need(EVP_CipherInit_ex(aes.get(), cipher, nullptr, Bytes(key), Bytes(start), encrypt), "AES");
    // Padding adds 1 to 16 bytes, so 16 bytes of clear text become 32. The spare room covers this,
    // and the resize below cuts the rest.
    std::string out(in.size() + 32, '\0');
    int count = 0, last = 0;
    if (!EVP_CipherUpdate(aes.get(), Bytes(out), &count, Bytes(in), Length(in))) return std::nullopt;
    // The last block goes behind the bytes already written. When decrypting, this step also checks
    // the padding and fails if it is malformed.
    if (!EVP_CipherFinal_ex(aes.get(), Bytes(out) + count, &last)) return std::nullopt;
    out.resize(static_cast<std::size_t>(count + last));
    return out;
}

std::string Digest(const EVP_MD* kind, std::string_view message) {
    std::string out(EVP_MAX_MD_SIZE, '\0');
    // The buffer fits the longest digest; the library reports the real length, such as 32 for
    // SHA-256 or 16 for MD5.
    unsigned length = 0;
    Need(EVP_Digest(message.data(), message.size(), Bytes(out), &length, kind, nullptr), "a digest");
    out.resize(length);
    return out;
}

}  // namespace

std::string Crypto::EncryptAes(std::string_view key, std::string_view start, std::string_view clear) {
    // If the library fails here, value() throws std::bad_optional_access and not an Error.
    return Aes(/*encrypt=*/true, key, start, clear).value();
}

std::optional<std::string> Crypto::DecryptAes(std::string_view key, std::string_view start, std::string_view secret) {
    return Aes(/*encrypt=*/false, key, start, secret);
}

std::string Crypto::KeyFromPassword(std::string_view password, std::string_view salt, int rounds, int bytes) {
    std::string key(static_cast<std::size_t>(bytes), '\0');
    Need(
        PKCS5_PBKDF2_HMAC_SHA1(password.data(), Length(password), Bytes(salt), Length(salt), rounds, bytes, Bytes(key)),
        "a key from a password");
    return key;
}

std::string Crypto::HmacSha256(std::string_view key, std::string_view message) {
    std::string out(32, '\0');
    if (key.empty()) key = "";  // For the library, a null address means the last call's key.
    Need(HMAC(EVP_sha256(), key.data(), Length(key), Bytes(message), message.size(), Bytes(out), nullptr), "HMAC");
    return out;
}

std::string Crypto::Sha256(std::string_view message) { return Digest(EVP_sha256(), message); }

std::string Crypto::Md5(std::string_view message) { return Digest(EVP_md5(), message); }

std::string Crypto::RandomBytes(int count) {
    std::string out(static_cast<std::size_t>(count), '\0');
    // RAND_bytes can also return -1, which would count as true, so the result is compared with 1.
    Need(RAND_bytes(Bytes(out), count) == 1, "random bytes");
    return out;
}

bool Crypto::Equal(std::string_view a, std::string_view b) {
    // The sizes must match first, since CRYPTO_memcmp reads the same count from both. Only the
    // contents are compared in constant time; a different length returns at once.
    return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}

}  // namespace game
