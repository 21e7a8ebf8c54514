#include "Support.h"
#include "engine/files/Crypto.h"
#include "engine/files/Encoding.h"
#include "engine/files/Zip.h"

namespace game {
namespace {

class PackingTest : public GameTest {};

std::string Replace(std::string in, const std::string& what, const std::string& with) {
    for (std::size_t at; (at = in.find(what)) != in.npos;) in.replace(at, what.size(), with);
    return in;
}

TEST_F(PackingTest, AZipHoldsWhatWasPacked) {
    std::string large(100000, 'x');
    auto packed = Zip::Pack({{"levels/1.json", "{}"}, {"levels/2.json", large}, {"empty", ""}});
    EXPECT_LT(packed.size(), 2000u);
    EXPECT_EQ(packed, Zip::Pack({{"levels/1.json", "{}"}, {"levels/2.json", large}, {"empty", ""}}));
    Zip zip(packed);
    ASSERT_TRUE(zip) << zip.Problem();
    EXPECT_EQ(zip.Names(), (std::vector<std::string>{"levels/1.json", "levels/2.json", "empty"}));
    EXPECT_EQ(zip.Read("levels/2.json"), large);
    EXPECT_EQ(zip.Read("2.json"), std::nullopt);
    EXPECT_EQ(zip.ReadAll()->at(0).bytes, "{}");
}

TEST_F(PackingTest, DamagedAndHostileArchivesAreRefused) {
    auto good = Zip::Pack({{"a/bb.txt", std::string(5000, 'y')}, {"c.txt", "plain"}});
    EXPECT_TRUE(Zip(good, 5005));

    struct Case {
        std::string archive, problem;
    };

    for (auto& [archive, problem] : {Case{good.substr(0, good.size() - 30), "cannot be read"},
                                     {"", "cannot be read"},
                                     {"<html>404</html>", "cannot be read"},
                                     {Replace(good, "a/bb.txt", "../b.txt"), "outside of its folder: ../b.txt"},
                                     {Replace(good, "a/bb.txt", "/bbb.txt"), "outside of its folder"},
                                     {Replace(good, "a/bb.txt", "..\\b.txt"), "outside of its folder"}}) {
        Zip zip(archive);
        EXPECT_FALSE(zip);
        EXPECT_NE(zip.Problem().find(problem), std::string::npos) << zip.Problem();
        EXPECT_EQ(zip.Read("c.txt"), std::nullopt);
    }
    EXPECT_NE(Zip(good, 5004).Problem().find("more than 5004 bytes"), std::string::npos);

    Zip changed(Replace(good, "plain", "plane"));
    EXPECT_EQ(changed.Read("c.txt"), std::nullopt);
    EXPECT_NE(changed.Problem().find("c.txt: "), std::string::npos);
    EXPECT_FALSE(changed.ReadAll());
    EXPECT_TRUE(changed.Read("a/bb.txt"));
}

TEST_F(PackingTest, GzipBothWays) {
    std::string text(100000, 'z'), packed = Gzip::Pack(text);
    EXPECT_EQ(Gzip::Unpack(packed), text);
    EXPECT_EQ(Gzip::Unpack(packed + Gzip::Pack("end") + std::string(4, '\0')), text + "end");
    EXPECT_EQ(Gzip::Unpack(packed, 99999), std::nullopt);
    EXPECT_EQ(Gzip::Unpack(packed.substr(0, packed.size() - 1)), std::nullopt);
    EXPECT_EQ(Gzip::Unpack("plain text"), std::nullopt);
    EXPECT_EQ(Gzip::Unpack(""), std::nullopt);
    EXPECT_EQ(Gzip::Unpack(Gzip::Pack("")), "");
}

// Published examples of each method.
TEST_F(PackingTest, CryptoAgreesWithTheStandards) {
    EXPECT_EQ(ToUpperHex(Crypto::Md5("abc")), "900150983CD24FB0D6963F7D28E17F72");
    EXPECT_EQ(ToHex(Crypto::Sha256("abc")), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    EXPECT_EQ(ToHex(Crypto::HmacSha256("Jefe", "what do ya want for nothing?")),
              "5bdcc146bf60754e6a042426089575c75a003f089d2739839dec58b964ec3843");
    EXPECT_EQ(ToHex(Crypto::HmacSha256("", "")), "b613679a0814d9ec772f95d778c35fc5ff1697c493715653c6c712144292c5ad");
    EXPECT_EQ(ToHex(Crypto::KeyFromPassword("password", "salt", 4096, 20)), "4b007901b765489abead49d926f721d065a429c1");

    std::string start;
    for (char c = 0; c < 16; ++c) start += c;
    auto hex = [](std::string text) {
        std::string bytes;
        for (std::size_t i = 0; i < text.size(); i += 2)
            bytes += static_cast<char>(std::stoi(text.substr(i, 2), nullptr, 16));
        return bytes;
    };
    auto clear = hex("6bc1bee22e409f96e93d7e117393172a");

    struct Case {
        std::string key, secret;
    };

    for (auto& [key, secret] :
         {Case{"2b7e151628aed2a6abf7158809cf4f3c", "7649abac8119b246cee98e9b12e9197d"},
          {"603deb1015ca71be2b73aef0857d77811f352c073b6108d72d9810a30914dff4", "f58c4c04d6e5f1ba779eabfb5f7bfbd6"}}) {
        auto packed = Crypto::EncryptAes(hex(key), start, clear);
        EXPECT_EQ(packed.size(), 32u);
        EXPECT_EQ(ToHex(packed.substr(0, 16)), secret);
        EXPECT_EQ(Crypto::DecryptAes(hex(key), start, packed), clear);
        EXPECT_EQ(Crypto::DecryptAes(hex(key), start, packed.substr(0, 31)), std::nullopt);
        EXPECT_EQ(Crypto::DecryptAes(hex(key), start, ""), std::nullopt);
    }
    EXPECT_THROW(Crypto::EncryptAes("short", start, ""), ArgumentError);
    EXPECT_NE(Crypto::RandomBytes(16), Crypto::RandomBytes(16));
    EXPECT_TRUE(Crypto::Equal("same", "same"));
    EXPECT_FALSE(Crypto::Equal("same", "sane"));
}

TEST_F(PackingTest, TextsAreReadWhateverTheirBytes) {
    struct Case {
        std::string bytes, text;
    };

    for (auto& [bytes, text] : {Case{"\xEF\xBB\xBF{}", "{}"},
                                {"\xEF\xBB", "\xEF\xBF\xBD"},
                                {"", ""},
                                {"a\xFFz\xC3\xA9\xF0\x9F\x90\xA6", "a\xEF\xBF\xBDz\xC3\xA9\xF0\x9F\x90\xA6"},
                                {"\xED\xA0\x80", "\xEF\xBF\xBD"},             // This is half of a pair.
                                {"\xC0\xAF/", "\xEF\xBF\xBD\xEF\xBF\xBD/"}})  // This is a slash in disguise.
        EXPECT_EQ(TextOf(bytes), text);
}

TEST_F(PackingTest, Base64InAllItsForms) {
    struct Case {
        std::string bytes, standard, url;
    };

    for (auto& [bytes, standard, url] : {Case{"", "", ""},
                                         {"f", "Zg==", "Zg"},
                                         {"fo", "Zm8=", "Zm8"},
                                         {"foo", "Zm9v", "Zm9v"},
                                         {"\xFB\xFF", "+/8=", "-_8"}}) {
        EXPECT_EQ(ToBase64(bytes), standard);
        EXPECT_EQ(ToBase64Url(bytes), url);
        EXPECT_EQ(FromBase64(standard), bytes);
        EXPECT_EQ(FromBase64(url), bytes);
    }
    EXPECT_EQ(ToBase64Url("f", Padding::Yes), "Zg==");
    for (auto broken : {"Z", "Zm9vZ", "Zm 9", "Zg=", "===="}) EXPECT_EQ(FromBase64(broken), std::nullopt) << broken;
}

}  // namespace
}  // namespace game
