/*
 * Checks how separate JSON documents, keyed by name, are combined. Texts of several features are
 * merged into one document per language, and element entries are tested beside an entry that is
 * already valid. Parse builds the input in memory from pairs of name and text.
 */
#include "gather/Gather.h"

#include "Support.h"

namespace game {
namespace {

gather::Documents Parse(std::initializer_list<std::pair<const char*, const char*>> files) {
    gather::Documents documents;
    for (auto& [name, text] : files) documents[name] = Json::Parse(text);
    return documents;
}

TEST(GatherTest, FeaturesShareAGroupOfTextsButNoKey) {
    auto files =
        Parse({{"texts/shop/en-EN", R"({"UI": {"buy": "Buy"}})"}, {"texts/team/en-EN", R"({"UI": {"join": "Join"}})"}});
    EXPECT_EQ(gather::Texts(files)["texts/en-EN"]["strings"].Write(), R"({"UI":{"buy":"Buy","join":"Join"}})");
    // Sharing the group UI was accepted above. Here buy comes from both shop and zoo, so the merge
    // would have to drop one of two texts.
    files["texts/zoo/en-EN"] = Json::Parse(R"({"UI": {"buy": "Get"}})");
    EXPECT_THROW(gather::Texts(files), Error);
}

TEST(GatherTest, MistakesInElementEntriesAreRefused) {
    // The second entry repeats the guid of Rock. The later ones have a full-length guid of their
    // own, so that their other field is what causes the throw.
    for (auto entry : {R"({"guid": "short"})", R"({"guid": "11111111111111111111111111111111"})",
                       R"({"guid": "22222222222222222222222222222222", "goals": [{}]})",
                       R"({"guid": "22222222222222222222222222222222", "sameAs": "Nothing"})",
                       R"({"guid": "22222222222222222222222222222222", "lists": ["things"]})",
                       R"({"guid": "22222222222222222222222222222222", "goal": []})"}) {
        auto files =
            Parse({{"Rock.element", R"({"guid": "11111111111111111111111111111111"})"}, {"New.element", entry}});
        EXPECT_THROW(gather::Elements(files), Error) << entry;
    }
}

}  // namespace
}  // namespace game
