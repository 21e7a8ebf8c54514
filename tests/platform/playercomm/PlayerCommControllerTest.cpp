#include "platform/playercomm/PlayerCommController.h"

#include "engine/net/Transport.h"
#include "engine/render/ImageFile.h"
#include "engine/render/Sprite.h"
#include "platform/PhoneFakes.h"
#include "platform/playercomm/SeamlessSurveys.h"

namespace game::playercomm {
namespace {

using Sdk = osprin::PlayerComm;

template <class Kind>
Ref<Kind> Add(const Ref<Message>& message, const std::string& name, osprin::Properties properties = {}) {
    auto element = New<Kind>();
    element->Name = name;
    element->Properties = std::move(properties);
    message->ContentElements.push_back(element);
    return element;
}

void AddReward(const Ref<Message>& message, const std::string& product, int amount, bool isClaimed = false) {
    auto reward = Add<Sdk::RewardContentElement>(message, "reward");
    reward->ProductName = product;
    reward->ProductQuantity = amount;
    reward->IsClaimed = isClaimed;
}

void AddSeamlessSurvey(const Ref<Message>& message) {
    Add<Sdk::TextContentElement>(message, "SurveyData")->Value =
        R"({"SurveyQuestions":[{"QuestionText":"first"},{"QuestionText":"second"}]})";
    Add<Sdk::CustomContentElement>(message, "SurveyPlacement", {{"place", "RewardClaim"}});
}

// It is the landing screen, the repository and the message popup in one.
struct Surroundings : Component, IPlayerCommModel, IPlayerCommMessageRepository, IPlayerCommPopup {
    std::vector<std::pair<Ref<Message>, std::string>> feed;
    bool hasAssets = true, hasPopup = true;
    Lines calls;

    Ref<Message> Post(const std::string& id, bool isForced = false) {
        Ref<Message> message = feed.emplace_back(New<Sdk::FeedMessage>(), "news").first;
        message->Id = id;
        message->Properties["Forced"] = isForced ? "True" : "no";
        return message;
    }

    std::vector<std::pair<Ref<Message>, std::string>> FeedMessagesNames() override { return feed; }

    std::vector<Ref<Message>> DirectMessages() override { return {}; }

    Ref<Sdk> PlayerComm() override { return nullptr; }

    void MarkMessageAsRead(const Ref<Message>&, Action<>, Action<>) override {}

    void ReportViewEvent(const Ref<Message>&, Action<>, Action<>) override {}

    bool IsOpen() const override { return true; }

    void SetupComm(const Ref<MessageData>& data, const Ref<IPlayerCommModel>&, Action<> onComplete) override {
        calls.push_back("show " + data->message->Id);
        onComplete();
    }

    void Close() override {}

    Ref<Component> Behaviour() override { return this; }

    Ref<Entity> SceneObject() override { return Owner(); }

    Ref<osprin::Session> Session() override { return nullptr; }

    Ref<Sprite> GetRewardIcon(const std::string&) override { return nullptr; }

    void UpdatePlayerState(Action<>) override {}

    void ClaimReward() override {}

    Ref<IPlayerCommRewardPopup> CreateRewardPopup() override { return nullptr; }

    void AnimateReward(const Rewards&, Action<>) override {}

    Routine AnimateRewardSequence(Rewards) override { co_return; }

    void StartSupport() override {}

    void SetUI(bool) override {}

    Ref<IPlayerCommPopup> CreateMessagePopup(bool) override { return hasPopup ? this : nullptr; }

    Ref<IPlayerCommErrorPopup> CreateErrorPopup() override { return nullptr; }

    void SetBadge(bool visible, bool mark) override {
        calls.push_back(!visible ? "no badge" : mark ? "marked" : "badge");
    }

    bool HasAssets() override { return hasAssets; }

    bool HasOsprinAndConnection() override { return true; }
};

class PlayerCommTest : public PhoneTest {
protected:
    void SetUp() override {
        PhoneTest::SetUp();
        m_game = Entity::Make("Home")->Add<Surroundings>();
    }

    Lines Land(const std::string& seenSurvey = "") {
        m_controller->Init(m_game, m_game);
        StartRoutine(m_controller->LandingSequence(
            seenSurvey, [this](bool shown) { m_game->calls.push_back(shown ? "true" : "false"); }));
        return std::exchange(m_game->calls, {});
    }

    static Ref<MessageData> Read(const Ref<Message>& message) { return New<MessageData>(message, "news", nullptr); }

    Ref<Surroundings> m_game;
    Ref<PlayerCommController> m_controller = New<PlayerCommController>();
};

TEST_F(PlayerCommTest, AMessageKeepsThreeOpenRewardsAndNeedsOne) {
    auto message = m_game->Post("gift");
    EXPECT_TRUE(Read(message)->IsValid());
    AddReward(message, "claimed", 1, /*isClaimed=*/true);
    EXPECT_FALSE(Read(message)->IsValid());
    for (auto product : {"a", "b", "c", ""}) AddReward(message, product, 1);
    EXPECT_TRUE(Read(message)->IsValid());
    EXPECT_EQ(Read(message)->rewards->back().type, "c");
    AddReward(m_game->Post("empty"), "a", 0);
    EXPECT_FALSE(Read(m_game->feed.back().first)->IsValid());
}

TEST_F(PlayerCommTest, TextsFallBackToEnglishAndOnlyCustomNamesIgnoreTheCase) {
    auto message = m_game->Post("news");
    Add<Sdk::CustomContentElement>(message, "Body", {{"en-EN", R"(a\nb)"}, {"de-DE", ""}});
    Add<Sdk::CustomContentElement>(message, "WEBLINK", {{"android_link", "https://a.example"}});
    Add<Sdk::TextContentElement>(message, "TitleText")->Value = "Hello";
    auto data = Read(message);
    EXPECT_EQ(data->GetLocalizedBody("de-DE"), "a\nb");
    EXPECT_EQ(data->GetLocalizedTitle("de-DE"), "");
    EXPECT_EQ(data->url, "https://a.example");
    EXPECT_EQ(data->titleText, "");
}

TEST_F(PlayerCommTest, TheLandingScreenShowsTheLastForcedMessageAndAlwaysGetsAnAnswer) {
    m_game->Post("A", /*isForced=*/true);
    Add<Sdk::SurveyContentElement>(m_game->Post("B", /*isForced=*/true), "survey");
    m_game->Post("C");
    AddSeamlessSurvey(m_game->Post("D", /*isForced=*/true));
    EXPECT_EQ(Land(), (Lines{"marked", "show A", "true", "no badge"}));
    m_controller->ShowMessage();
    EXPECT_EQ(std::exchange(m_game->calls, {}).at(0), "show C");
    m_game->hasPopup = false;
    EXPECT_EQ(Land(/*seenSurvey=*/"C"), (Lines{"badge", "false"}));
    m_game->hasPopup = true;
    m_game->hasAssets = false;
    EXPECT_EQ(Land(), (Lines{"marked", "false"}));
}

TEST_F(PlayerCommTest, OnlyAnImageThatArrivesWholeIsAnnounced) {
    Transport::SetFilter([](HttpRequest request, CancelToken) {
        return FromResult(HttpAnswer{.outcome = HttpOutcome::Success,
                                     .body = request.url.ends_with("good") ? WritePng(Texture(4, 2)) : "no picture"});
    });
    for (std::string id : {"good", "bad"})
        Add<Sdk::AssetContentElement>(m_game->Post(id), "image")->CdnUrl = "https://images.example/" + id;
    Lines ready;
    PlayerCommControllerLogic::RaiseTextureReady.Add([&](const Ref<MessageData>& data) {
        ready.push_back(data->message->Id + " " + std::to_string(data->assetImage->texture->Width()));
    });
    Land();
    RunFrames(5);
    EXPECT_EQ(ready, Lines{"good 4"});
}

TEST_F(PlayerCommTest, ASurveyIsOfferedAtItsPlaceUntilAllQuestionsAreAnswered) {
    auto surveys = Make<PlayerCommSeamlessSurveyDataProvider>();
    Ref<Message> direct = New<Sdk::DirectMessage>(), inFeed = m_game->Post("7");
    AddSeamlessSurvey(direct);
    AddSeamlessSurvey(inFeed);
    EXPECT_FALSE(surveys->IsSurveyAvailableForPlacement({direct, inFeed}, "SplashScreen"));
    for (auto question : {"first", "second"}) {
        auto survey = surveys->IsSurveyAvailableForPlacement({direct, inFeed}, "RewardClaim");
        ASSERT_TRUE(survey);
        EXPECT_EQ(surveys->GetNextSurveyQuestion(*survey)->QuestionText, question);
        surveys->IncrementSurveyProgress(*survey);
    }
    EXPECT_FALSE(surveys->IsSurveyAvailableForPlacement({direct, inFeed}, "RewardClaim"));
    EXPECT_EQ(m_prefs->values["PlayerSurveyProgress_7"], "2");

    inFeed->ContentElements.pop_back();
    EXPECT_EQ(surveys->TryDeserializeSurveyFromMessage(inFeed)->Placement, "SplashScreen");
    ExpectError("Failed to fetch survey placement from message 7");
}

}  // namespace
}  // namespace game::playercomm
