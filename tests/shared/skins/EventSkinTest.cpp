/*
 * Tests what the skins of events show: token sprites, league ranks and avatar frames, titles of
 * passes and albums, and the levels of partner campaigns. Several assets are built from JSON by
 * Authored and then asked directly; for titles a whole screen is instantiated and its texts are
 * read back with TextsBelow. Much of it is about fallbacks, that is, what comes back when the
 * wanted sprite, rank, frame or title is missing.
 */
#include "shared/skins/EventSkin.h"

#include "Support.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Assets.h"
#include "engine/text/RichText.h"
#include "shared/contracts/INimbraAlbum.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/skins/AvatarFrames.h"
#include "shared/skins/BrandedSpell.h"
#include "shared/skins/LeagueAssets.h"
#include "shared/skins/NimbraAlbumContent.h"
#include "shared/skins/NimbraPassContent.h"

namespace game::skins {
namespace {

// The new asset reads its fields from json through its own Describe, so a test can fill members
// such as m_ranks by their serialized names.
template <class T> Ref<T> Authored(const char* json) {
    auto asset = New<T>();
    auto authored = Json::Parse(json);
    Fields fields(authored);
    asset->Describe(fields);
    return asset;
}

class EventSkinTest : public GameTest {};

TEST_F(EventSkinTest, TokensLookAsTheFlierUnlessTheEventSaysOtherwise) {
    auto skin = New<EventSkin>();
    EXPECT_FALSE(skin->LossAversionTokenSprite());
    auto first = New<Sprite>(), second = New<Sprite>();
    skin->TrophyFlier.Sprites = {{"Icon", first}};
    EXPECT_EQ(skin->TokenIconSprite(), first);
    // Without a FirstTry entry there is no first-try icon; the usual one does not stand in for it.
    EXPECT_FALSE(skin->TokenIconFirstTrySprite());
    EXPECT_EQ(skin->LossAversionTokenSprite(), first);
    skin->TrophyFlier.Sprites.push_back({"FirstTry", second});
    EXPECT_EQ(skin->TokenIconFirstTrySprite(), second);
}

TEST_F(EventSkinTest, LeaguesShowTheirLastRanks) {
    auto ranks = Authored<LeagueRanksConfig>(R"({ "m_ranks": [ { "RankId": 1 }, { "RankId": 2 }, { "RankId": 3 },
        { "RankId": 4 }, { "RankId": 5 }, { "RankId": 9 } ] })");

    // 3 of the six ranks leaves 4, 5 and 9; 0 or too many gives the whole list; -2 gives just the
    // last. Asking for 3 twice and then for other numbers shows that a call does not cut the list
    // for the next one.
    struct {
        int asked;
        std::size_t count;
        int first;
    } cases[] = {{0, 6, 1}, {3, 3, 4}, {3, 3, 4}, {2, 2, 5}, {12, 6, 1}, {-2, 1, 9}, {6, 6, 1}};

    for (auto& c : cases) {
        auto& shown = ranks->GetRanks(c.asked);
        EXPECT_EQ(shown.size(), c.count) << c.asked;
        EXPECT_EQ(shown.front()->RankId, c.first) << c.asked;
    }
    // Unknown ids fall back: 0 gives the first rank, 99 gives rank 4 when 4 comes with it and the
    // last rank when 0 does. Without ranks the result is null.
    EXPECT_EQ(ranks->GetRankByRankId(0, 0)->RankId, 1);
    EXPECT_EQ(ranks->GetRankByRankId(99, 4)->RankId, 4);
    EXPECT_EQ(ranks->GetRankByRankId(99, 0)->RankId, 9);
    ExpectError("Error while getting rank: 99 ");
    EXPECT_FALSE(New<LeagueRanksConfig>()->GetRankByRankId(1, 0));
    ExpectError("Error while getting rank: 1 ");

    auto icons = Authored<LeagueScoreIconsConfig>(R"({ "m_leagueScoreIcons": [ {}, {} ] })");
    EXPECT_THROW(icons->GetLeagueScoreIcons(), ArgumentError);
}

struct Frames : Object, records::IBadgeSpriteMapping {
    int GetRandomPlayerBadgeId() override { return 0; }

    Ref<records::BadgeData> GetPlayerBadge(const std::string&) override { return nullptr; }

    Ref<records::BadgeData> GetPlayerBadge(int) override { return nullptr; }

    Ref<records::BadgeFrame> GetFrame(int id) override {
        // Ids above 5 fail on purpose; negative ids would still get a frame.
        if (id > 5) throw Error("no such frame");
        return usual;
    }

    Ref<records::BadgeFrame> usual = New<records::BadgeFrame>();
};

TEST_F(EventSkinTest, FramesOfLeaguesComeBeforeTheBadgesOwn) {
    auto mapping = New<Frames>();
    Scenes::Services()->Instance<records::IBadgeSpriteMapping>(mapping);
    auto config = Authored<LeagueAvatarFramesConfig>(R"({ "m_frames": [ { "RankID": 7 } ] })");
    auto frame = [&](int rank, int own) {
        auto badge = New<records::BadgeData>();
        badge->frame = own;
        return config->GetFrame(records::BadgeDataExtra(1, rank, badge));
    };
    EXPECT_TRUE(frame(7, 2));
    EXPECT_NE(frame(7, 2), mapping->usual);
    EXPECT_EQ(frame(8, 2), mapping->usual);
    // An own frame of -1 gives null though the mapping would have answered with the usual one.
    // With 6 the mapping throws, which ends as a logged error and null.
    EXPECT_FALSE(frame(8, -1));
    EXPECT_FALSE(frame(8, 6));
    ExpectError("no such frame");
}

// Labels show the keys that they are given.
std::string TextsBelow(const Ref<Entity>& root) {
    std::string all;
    // Inactive labels are included and a space follows each text, so an empty label shows as two
    // spaces in a row.
    for (auto& label : root->FindAllInChildren<RichText>(Include::Inactive)) all += label->Text() + ' ';
    return all;
}

TEST_F(EventSkinTest, PassesAndAlbumsFillTheTagsOfAnyScreen) {
    auto screen =
        Instantiate(Assets::Template("Screen", Json::Parse(R"({ "LabelTag": { "m_tag": "title" }, "RichText": {},
        "children": [ { "name": "Banner", "RichText": {}, "LabelTag": { "m_tag": "title_banner" } },
                      { "name": "Hidden", "active": false, "RichText": {}, "LabelTag": { "m_tag": "title" } },
                      { "name": "Other", "RichText": { "text": "other" }, "LabelTag": { "m_tag": "name" } } ] })")));
    Ref<Component> target = screen->Find<RichText>();
    auto pass = Authored<NimbraPassContent>(R"({ "Title": "own", "TitlePartnership": "partner" })");
    pass->Apply(nullptr, nullptr);
    pass->Apply(target, nullptr);
    // The pass fills the root and Banner; the hidden label stays empty, and Other keeps its text
    // because its tag is no title.
    EXPECT_EQ(TextsBelow(screen), "own own  other ");
    auto parameters = New<parameters::GameParametersBase>();
    auto data = New<parameters::GameParameterData>();
    data->NimbraPassBannerUsePartnershipTitle = true;
    parameters->SetData(data);
    pass->Apply(target, parameters);
    // The partnership title replaces only the text tagged title_banner.
    EXPECT_EQ(TextsBelow(screen), "own partner  other ");

    auto album = Authored<NimbraAlbumContent>(R"({ "Title": "plain", "GrandTitle": "grand" })");
    album->ApplyContent(target, "", 1, nullptr);
    // The album writes its grand title to the tag title, on the hidden label too, and leaves
    // title_banner as the pass left it.
    EXPECT_EQ(TextsBelow(screen), "grand partner grand other ");
    EXPECT_EQ(album->GetTitle(5).Value, "plain") << "there is no superior one";
    album->SuperiorTitle.Value = "superior";
    EXPECT_EQ(album->GetTitle(5).Value, "superior");
}

TEST_F(EventSkinTest, CampaignsOfPartnersKeepToTheirLevels) {
    struct {
        const char* url;
        std::vector<int> range;
        int level;
        bool allowed, loads;
    } cases[] = {{"url", {20, 30}, 18, false, false},     {"url", {20, 30}, 19, false, true},
                 {"url", {20, 30}, 30, true, true},       {"url", {20, 30}, 31, false, true},
                 {"url", {20, 25, 30}, 25, false, false}, {"", {}, 1, true, true}};

    BrandedSpellData campaign;
    EXPECT_FALSE(campaign.RequirementsMeet(0, 20, 100));
    EXPECT_EQ(campaign.StartPopupKey(), "BrandedSpellStart");
    campaign.SpellData = New<records::SpellData>();
    EXPECT_EQ(campaign.TutorialKey(), "BrandedSpell");
    campaign.SpellData->campaignName = "";
    // The key is the campaign name followed by Start, so an empty name leaves Start alone.
    EXPECT_EQ(campaign.StartPopupKey(), "Start");
    campaign.SpellData->difficultiesNotAllowed = {2};
    campaign.SpellData->requiredLevelsBeforeImpression = 10;
    // The upper end of a range is included, and loading already starts at 19, one level before 20.
    // Level 31 is refused but still loads. Three numbers make no range, so 25 is refused in that
    // row.
    for (auto& c : cases) {
        campaign.SpellData->brandUrl = c.url;
        campaign.SpellData->levelsRange = c.range;
        EXPECT_EQ(campaign.IsAllowedLevel(c.level), c.allowed) << c.level;
        EXPECT_EQ(campaign.ShouldStartLoading(c.level), c.loads) << c.level;
        EXPECT_EQ(campaign.RequirementsMeet(1, c.level, 10), c.allowed) << c.level;
        // Both other conditions are tried alone: 9 is one below the 10 required levels, and 2 is
        // the difficulty that is not allowed.
        EXPECT_FALSE(campaign.RequirementsMeet(1, c.level, 9) || campaign.RequirementsMeet(2, c.level, 10));
    }
}

}  // namespace
}  // namespace game::skins
