#include "platform/social/FBNetwork.h"

#include "platform/PhoneFakes.h"

namespace game::social {
namespace {

class FBNetworkTest : public PhoneTest {
protected:
    void SetUp() override {
        PhoneTest::SetUp();
        m_client = Give<FakeFacebook, IFacebookClient>();
        m_network = Make<FBNetwork>();
        Scenes::Services()->Start();
    }

    void FinishInitialisation() {
        m_client->isInitialized = true;
        m_client->onInitialized();
    }

    Ref<FakeFacebook> m_client;
    Ref<FBNetwork> m_network;
};

TEST_F(FBNetworkTest, ALoginWaitsForTheLibraryAndForAnEarlierLogin) {
    auto first = StartRoutine(m_network->Login("")), second = StartRoutine(m_network->Login(""));
    RunFrames(3);
    EXPECT_EQ(m_client->Take(), Lines());
    FinishInitialisation();
    RunFrames(3);
    EXPECT_EQ(m_client->Take(), (Lines{"activate", "login public_profile"}));
    first.Stop();
    m_client->isLoggedIn = true;
    m_client->onLogin();
    RunFrames(2);
    EXPECT_FALSE(second) << "A stopped login must not block the next one.";
    EXPECT_EQ(m_client->Take(), Lines());
}

TEST_F(FBNetworkTest, OnlyALongPauseCountsAsAnActivation) {
    FinishInitialisation();
    m_client->Take();
    for (auto [seconds, activations] : {std::pair{90, 0u}, {180, 1u}}) {
        m_hardware->pause.Invoke(true);
        LetSecondsPass(seconds);
        m_hardware->pause.Invoke(false);
        EXPECT_EQ(m_client->Take().size(), activations) << seconds;
    }
}

TEST_F(FBNetworkTest, FriendsAreReadWithOrWithoutAPicture) {
    m_client->isLoggedIn = true;
    m_client->graph.Body = Json::Parse(R"({"data":[{"id":"1","name":"Ada","picture":{"data":{"url":"a.png"}}},
                                                   {"id":"2","name":"Bo"}]})");
    StartRoutine(m_network->UpdateFriends());
    ASSERT_EQ(m_network->Friends().size(), 2u);
    EXPECT_EQ(m_network->Friends().at("1").avatarUrl, "a.png");
    EXPECT_EQ(m_network->Friends().at("2").name, "Bo");
    EXPECT_EQ(m_network->Friends().at("2").avatarUrl, "");
}

}  // namespace
}  // namespace game::social
