#include "platform/support/HelpshiftManager.h"

#include "platform/PhoneFakes.h"
#include "shared/contracts/IPlayerProfile.h"
#include "shared/contracts/signals/MetaSignals.h"

namespace game::support {
namespace {

using namespace contracts;

TEST_F(PhoneTest, TheSupportDeskWorksFromALoginUntilTheReset) {
    Installer::Run("App", *Scenes::Services());
    Give<parameters::GameParametersBase>()->SetData(m_parameters);
    Give<MemoryPrefs, IUserPrefs>();
    auto platform = Give<FakeOsprinServices, IOsprinServices>();
    auto desk = Give<FakeSupportDesk, ISupportDesk>();
    auto manager = Scenes::Services()->Resolve<HelpshiftManager>();
    std::vector<int> unread;
    Signals::Connect<UnreadMessageCountUpdated>(
        [&](UnreadMessageCountUpdated& e) { unread.push_back(e.UnreadMessageCount); });

    manager->Init();
    manager->ShowFAQSection("7");
    ExpectError("Helpshift has not been initialized.");
    platform->onLogin();
    auto calls = desk->Take();
    ASSERT_EQ(calls.size(), 2u);
    EXPECT_TRUE(calls[1].ends_with(R"("userId":"player"})")) << calls[1];

    m_parameters->HelpshiftBigSpender = true;
    m_parameters->HelpshiftEnableContactUs = "always";
    manager->ShowFAQs();
    manager->ShowFAQSection("7");
    desk->listener->HandleHelpshiftEvent("helpshiftSessionEnded", {});
    EXPECT_EQ(desk->Take(), (Lines{R"(faq {"customMetadata":{"VIP_NewPlayer":"false","VIP_EarlySpender":"false",)"
                                   R"("VIP_BigSpender":"true"},"enableContactUs":"always"})",
                                   "section 7", "count"}));
    desk->listener->HandleHelpshiftEvent("receivedUnreadMessageCount", Json::Parse(R"({"count":2})"));
    desk->listener->HandleHelpshiftEvent("receivedUnreadMessageCount", {});
    EXPECT_EQ(unread, (std::vector{0, 0, 0, 2, 0}));

    manager->Reset();
    platform->onLogin();
    Signals::Send<RequestUnreadMessageCount>();
    EXPECT_EQ(desk->Take(), Lines());
}

}  // namespace
}  // namespace game::support
