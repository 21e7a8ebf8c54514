/*
 * Tests the JSON value class for escaping, for copies that stay independent, and for calls whose
 * argument lies inside the very object being changed.
 */
#include "engine/core/Json.h"

#include "Support.h"

namespace game {

TEST(JsonTest, EveryCharacterAtEveryPlaceSurvivesWritingAndReading) {
    // Each character from 1 to 127 is tried at each of the 18 places, so an escape is met at the
    // start, in the middle and at the end of a text.
    for (std::size_t place = 0; place < 18; ++place)
        for (int character = 1; character < 128; ++character) {
            std::string text(18, 'a');
            text[place] = static_cast<char>(character);
            EXPECT_EQ(Json::Parse(Json(text).Write()).AsText(), text);
        }
}

TEST(JsonTest, ACopyDoesNotChangeWhileTheOriginalGrows) {
    Json list, object;
    for (int i = 0; i < 20; ++i) {
        Json listBefore = list, objectBefore = object;
        list.Add("item " + std::to_string(i));
        object.Set("member " + std::to_string(i), list);
        EXPECT_EQ(listBefore.Size(), i);
        EXPECT_EQ(objectBefore.Size(), i);
    }
    // Member 4 was set when the list held five items, and later additions to the list must not
    // have reached it.
    object = object["member 4"];  // The object owns the value that replaces it.
    EXPECT_EQ(object, Json::Parse(R"(["item 0","item 1","item 2","item 3","item 4"])"));
}

TEST(JsonTest, AnEmptyTextIsNoJson) {
    for (auto& text : {Json(""), Json(" \n"), Json()}) EXPECT_THROW(Json::Parse(text.AsText()), JsonError);
}

TEST(JsonTest, AMemberMayBeNamedAfterAPartOfAnotherOne) {
    Json object;
    object.Set("abcdefgh", 0);
    // The new name is a view into the object's own first member, whose storage may move as the
    // object grows, so the name has to be copied in time. Each one is also a prefix of the others
    // and must still count as a different member.
    for (std::size_t i = 7; i > 0; --i) object.Set(std::string_view(object.Members()[0].name).substr(0, i), 0);
    EXPECT_EQ(object.Write(), R"({"abcdefgh":0,"abcdefg":0,"abcdef":0,"abcde":0,"abcd":0,"abc":0,"ab":0,"a":0})");
}

}  // namespace game
