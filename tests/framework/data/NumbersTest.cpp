/*
 * Pins down the exact results of random sequences, hashes, times, versions and text filters, so
 * that a change in their arithmetic shows up as a different number. The random generators carry
 * state, so the order of the draws is part of what is checked. The time and emoji tests also
 * change settings outside their own objects, namely the clock, the time zone and the table of
 * emojis, and there the order of the lines matters.
 */
#include "Support.h"
#include "engine/text/Emoji.h"
#include "engine/text/Font.h"
#include "framework/data/DateTimeProvider.h"
#include "framework/data/FNVHash32.h"
#include "framework/data/GameRandom.h"
#include "framework/data/SeededRandom.h"
#include "framework/data/StringSanitizer.h"
#include "framework/data/StringUtils.h"
#include "framework/data/VersionHelper.h"

namespace game::data {
namespace {

class NumbersTest : public GameTest {};

TEST_F(NumbersTest, SharedSequencesAreTheSameOnEveryDevice) {
    GameRandom one(1), same(1);
    for (int expected : {2113929215, 2139084799, 2095044605}) EXPECT_EQ(one.NextInt(), expected);
    EXPECT_EQ(same.NextInt(0), 0);  // This takes no step.
    EXPECT_EQ(same.NextLong(), 9223372036821221375);
    // The answer is certain, yet a step is taken. NextLong and NextInt(1) use up two steps
    // together, so the next draw works on the third number of the list above, 2095044605, and
    // gives 5.
    EXPECT_EQ(same.NextInt(1), 0);
    EXPECT_EQ(same.NextInt(100), 2095044605 % 100);
    EXPECT_THROW(GameRandom(0), ArgumentError);
    EXPECT_THROW(one.NextLong(-1), ArgumentError);

    // The hash runs on from one input to the next. The lower half has to be copied before
    // InputInt(1), which changes Value and so yields the upper half of the 64-bit seed used below.
    FNVHash32 hash;
    hash.InputString("abc");
    hash.InputString("u1");
    hash.InputInt(0);
    hash.InputInt(0);
    uint64_t low = hash.Value;
    hash.InputInt(1);
    EXPECT_EQ(static_cast<uint64_t>(hash.Value) << 32 | low, 0x848E4190170E4891u);
    GameRandom seeded(static_cast<int64_t>(0x848E4190170E4891u));
    for (int expected : {1991386903, 37213639, 124890308}) EXPECT_EQ(seeded.NextInt(), expected);
    // A long goes into the hash as eight bytes with the lowest first: -2 is FE followed by seven
    // times FF.
    FNVHash32 bytes, number;
    bytes.InputBytes(std::string_view("\xFE\xFF\xFF\xFF\xFF\xFF\xFF\xFF", 8));
    number.InputLong(-2);
    EXPECT_EQ(number.Value, bytes.Value);
}

TEST_F(NumbersTest, WhatEventsBuildFromATextIsTheSameOnEveryDevice) {
    auto fiveBelow100 = [](SeededRandom random) {
        std::vector<int> numbers(5);
        // The lambda draws from the one generator by reference, so the five numbers are successive
        // draws and not the first draw five times.
        std::ranges::generate(numbers, [&] { return random.Next(100); });
        return numbers;
    };
    EXPECT_EQ(fiveBelow100(SeededRandom(0)), (std::vector{72, 81, 76, 55, 20}));
    EXPECT_EQ(fiveBelow100(SeededRandom(1)), (std::vector{24, 11, 46, 77, 65}));
    EXPECT_EQ(SeededRandom::HashOf(""), 371857150);
    EXPECT_EQ(SeededRandom::HashOf("abc"), 1099313834);
    EXPECT_EQ(SeededRandom::HashOf("event1user"), -1248741438);
    // INT32_MIN has no positive counterpart in an int, yet it has to work as a seed. The upper end
    // of a range is excluded, so 7 to 8 leaves just 7.
    SeededRandom random(INT32_MIN);
    EXPECT_EQ(random.Next(7, 8), 7);
    EXPECT_THROW(random.Next(1, 0), ArgumentError);
}

TEST_F(NumbersTest, TimesCountFromTheEpoch) {
    auto at = [](double seconds) { return DateTimeUtils::EPOCH + seconds; };

    struct {
        double seconds;
        int64_t rounded;
    } cases[] = {{0.5, 0}, {1.5, 2}, {2.5001, 3}, {-0.5, 0}, {-1.5, -2}, {-1.2, -1}};

    for (auto& c : cases) {
        EXPECT_EQ(DateTimeUtils::ToSecondsSinceEpoch(at(c.seconds)), c.rounded) << c.seconds;
        EXPECT_EQ(DateTimeUtils::ToMillisSinceEpoch(at(c.seconds / 1000)), c.rounded) << c.seconds;
    }
    EXPECT_EQ(DateTimeUtils::FromMillisSinceEpoch(1'800'000'000'500).Text(), "2027-01-15T08:00:00.5Z");
    // Counts beyond the calendar end at its last or first day instead of overflowing.
    EXPECT_EQ(DateTimeUtils::FromMillisSinceEpoch(INT64_MAX).Date(), "9999-12-31");
    EXPECT_EQ(DateTimeUtils::FromSecondsSinceEpoch(INT64_MIN).Date(), "0001-01-01");
    // The current time is cut off and not rounded: 1.9 gives 1, where the conversions above would
    // give 2.
    Time::UseGivenClock(1.9);
    EXPECT_EQ(DateTimeUtils::EpochTime(), 1);

    CustomDateTimeProvider clock(DateTimeUtils::FromSecondsSinceEpoch(951'782'400));
    EXPECT_EQ(clock.CurrentDateTime().Date(), "2000-02-29");
    clock.AdvanceTime(86'400);
    EXPECT_EQ(clock.CurrentDateTime().Date(), "2000-03-01");
}

TEST_F(NumbersTest, TimesSurviveTheWayThroughText) {
    // In this notation the sign counts westwards, so a minus means ahead of UTC. The C library
    // takes over the changed variable with tzset.
    setenv("TZ", "XYZ-5:30", 1);  // It is five and a half hours ahead.
    tzset();
    auto utc = DateTimeUtils::FromSecondsSinceEpoch(1'800'000'000);
    EXPECT_EQ(utc.ToLocal().Text(), "2027-01-15T13:30:00+05:30");
    DateTime never;
    // A time that is neither UTC nor local is written without a Z or an offset, and that is how
    // its kind survives the way back.
    EXPECT_EQ(ToJson(never), "\"0001-01-01T00:00:00\"");
    for (auto time : {utc + 0.1234567, utc.ToLocal(), never}) {
        auto back = FromJson<DateTime>(ToJson(time));
        EXPECT_EQ(back, time);
        EXPECT_EQ(back.kind, time.kind);
    }
    // Six o'clock at two hours behind UTC is eight o'clock UTC, the same moment as above.
    EXPECT_EQ(FromJson<DateTime>("\"2027-01-15T06:00:00-02:00\"").ToUtc(), utc);
    // In turn: a day that does not exist, a month of one digit, hour 24, a point without digits, a
    // letter too many and no text.
    for (auto text : {"2027-02-29", "2027-1-15", "2027-01-15T24:00:00Z", "2027-01-15T08:00:00.Z", "2027-01-15x", ""})
        EXPECT_THROW(FromJson<DateTime>(Json(text).Write()), JsonError) << text;
    // The zone belongs to the whole process, so later tests would run in it if it stayed.
    unsetenv("TZ");
    tzset();
}

TEST_F(NumbersTest, VersionsCompareByTheirCommonParts) {
    struct {
        const char *v1, *v2;
        // Parts compare as numbers, so 10 is above 9. Parts that one side lacks are ignored, which
        // makes 1.2 equal to 1.2.1, and a part that is no number counts as 0.
        int result;
    } cases[] = {{"1.10", "1.9", 1}, {"2", "10", -1}, {"1.2", "1.2.1", 0}, {"1.b.3", "1.0.3", 0}, {"", "1", -1}};

    for (auto& c : cases) EXPECT_EQ(VersionHelper::CompareVersionString(c.v1, c.v2), c.result) << c.v1 << " " << c.v2;
}

TEST_F(NumbersTest, TextsAreCleaned) {
    struct {
        // ValidateString trims the ends, turns the line break into a space and drops the
        // zero-width space, but keeps tags and emojis. Sanitize takes out ordinary spaces, tags,
        // filled braces and emojis. Empty pairs and an unclosed bracket are no tags and stay. In
        // the fourth row the brace before the joiner goes along with it, while the one after the y
        // stays.
        std::string text, valid, sanitized;
    } cases[] = {
        {" \u3000Zo\u200B\u00EB\nB \t", "Zo\u00EB B", "\u3000Zo\u00EBB"},
        {"<color=#fff>Hi</color> {name}!", "<color=#fff>Hi</color> {name}!", "Hi!"},
        {"a<>b{}c<d", "a<>b{}c<d", "a<>b{}c<d"},
        {"\u2600\uFE0Fx\U0001F388{\u200Dy{\u2600", "\u2600\uFE0Fx\U0001F388{\u200Dy{\u2600", "xy{"},
        {"", "", ""},
    };

    for (auto& c : cases) {
        EXPECT_EQ(StringUtils::ValidateString(c.text), c.valid);
        EXPECT_EQ(StringSanitizer::Sanitize(c.text), c.sanitized);
    }
    EXPECT_EQ(StringUtils::CountLines("a\n\nb"), 3);
}

TEST_F(NumbersTest, NamesKeepWhatCanBeShown) {
    auto font = Font::Main();
    // The last two are a balloon and a character that does not exist.
    std::string name = "Zo\u00EB \U0001F388\uFE0F\u0378";
    EXPECT_EQ(StringUtils::FilterString(name, font), "Zo\u00EB ");
    // The balloon and its variation selector are replaced as one, hence two question marks for
    // three code points.
    EXPECT_EQ(StringUtils::FilterString(name, font, "?"), "Zo\u00EB ??");
    // Without a font nothing is filtered.
    EXPECT_EQ(StringUtils::FilterString(name, nullptr, "?"), name);
    EXPECT_EQ(StringUtils::FilterString("똠양꿍", font), "똠양꿍");  // Only a font of the system has these letters.
    // This has to follow the checks above, because from here on the balloon can be shown. The
    // selector behind it is still dropped.
    Emoji::Add("1f388", [] { return New<Sprite>(); });
    EXPECT_EQ(StringUtils::FilterString(name, font), "Zo\u00EB \U0001F388");
}

TEST_F(NumbersTest, DigestsOfTextsAndFiles) {
    auto path = Files::CacheFolder() + "/letters";
    ASSERT_TRUE(Files::Write(path, "abc"));
    EXPECT_EQ(StringUtils::MD5("abc"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(StringUtils::MD5FromFile(path), StringUtils::MD5("abc"));
    // A file that cannot be read gives an empty text and no exception.
    EXPECT_EQ(StringUtils::MD5FromFile(path + "x"), "");
}

}  // namespace
}  // namespace game::data
