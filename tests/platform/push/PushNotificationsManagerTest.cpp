#include "platform/push/PushNotificationsManager.h"

#include "platform/PhoneFakes.h"
#include "platform/osprin/Script.h"
#include "platform/osprin/Session.h"
#include "platform/push/IPushAdapter.h"
#include "platform/sdk/FeatureEligibilityHelper.h"
#include "shared/contracts/IPlatformServices.h"

namespace game::push {
namespace {

struct FakeAdapter : CallLog, IPushAdapter {
    std::shared_ptr<IPushListener> listener;

    bool IsAvailable() override { return true; }

    void Initialize(std::shared_ptr<IPushListener> given) override {
        calls.push_back("initialize");
        listener = given;
    }

    void ProcessActivityExtras() override { calls.push_back("extras"); }

    void Dispose() override { calls.push_back("dispose"); }
};

struct Platform : FakeOsprinServices {
    Ref<osprin::Session> session = New<osprin::Session>(osprin::IdentitySessionParameters());

    Ref<osprin::Session> Session() override { return session; }
};

struct Permission : Object, contracts::IGameNotificationsManager {
    bool isAllowed = true;

    bool NotificationsAllowed() override { return isAllowed; }

    bool NeedsPermissionAsking() override { return false; }

    void CommitPermissionAskedTimestamp() override {}

    void ShowNotificationsPermissionPopup(Action<bool>) override {}

    void SetNotificationsPermission(bool, Action<>) override {}
};

struct Desk : bases::HelpshiftManagerBase {
    Lines calls;

    bool IsInit() const override { return true; }

    void Init() override {}

    void BeforeReset() override {}

    void Reset() override {}

    void ShowFAQs() override {}

    void ShowFAQSection(const std::string&) override {}

    void RegisterPushToken(const std::string& token) override { calls.push_back(token); }

    void HandlePushNotification(const data::Values& data) override {
        calls.push_back(data.At("alert").Text());  // It throws for a message without an alert.
    }
};

class PushTest : public PhoneTest {
protected:
    void SetUp() override {
        PhoneTest::SetUp();
        m_adapter = Give<FakeAdapter, IPushAdapter>();
        m_permission = Give<Permission, contracts::IGameNotificationsManager>();
        m_desk = Give<Desk, bases::HelpshiftManagerBase>();
        Give<Platform, contracts::IOsprinServices>();
        Make<Notifications>();
        m_manager = Make<PushNotificationsManager>();
        Scenes::Services()->Start();
    }

    void FromAdapterThread(std::function<void(IPushListener&)> calls) {
        std::thread(calls, std::ref(*m_adapter->listener)).join();
        RunFrames(3);
    }

    static int Calls(const char* operation) { return osprin::Script::Current().Calls(operation); }

    Ref<FakeAdapter> m_adapter;
    Ref<Permission> m_permission;
    Ref<Desk> m_desk;
    Ref<PushNotificationsManager> m_manager;
};

TEST_F(PushTest, ItRegistersOnlyIfEnabledAllowedAndEligible) {
    m_manager->Register(/*enabled=*/false);
    m_permission->isAllowed = false;
    m_manager->Register(/*enabled=*/true);
    m_permission->isAllowed = true;
    sdk::FeatureEligibilityHelper::RespectFEVs = true;
    sdk::FeatureEligibilityHelper::SetEligible(sdk::FeatureEligibilityValue::PushMessages, false);
    m_manager->Register(/*enabled=*/true);
    EXPECT_EQ(m_adapter->Take(), Lines());
}

TEST_F(PushTest, TheTokenIsKeptForLaterLoginsAndAFailureStartsAgain) {
    m_manager->Register(/*enabled=*/true);
    m_manager->Register(/*enabled=*/true);
    ExpectError("type=InvalidState, message=Wrong state! Registration is pending!");
    FromAdapterThread([](auto& adapter) { adapter.OnRegistrationFailed("offline"); });
    ExpectError("type=SystemError, message=offline");
    m_manager->Register(/*enabled=*/true);
    FromAdapterThread([](auto& adapter) {
        adapter.OnTokenReceived("old", /*isEnabled=*/false);
        adapter.OnTokenReceived("new", /*isEnabled=*/true);
    });
    m_manager->Register(/*enabled=*/true);
    EXPECT_EQ(m_desk->calls, (Lines{"new", "new"}));
    EXPECT_EQ(Calls("UnregisterDevice"), 1);
    EXPECT_EQ(Calls("RegisterDevice"), 2);
    m_hardware->pause.Invoke(false);
    m_hardware->quit.Invoke();
    EXPECT_EQ(m_adapter->Take(), (Lines{"initialize", "initialize", "extras", "dispose"}));
}

TEST_F(PushTest, EachMessageGoesItsWayAndABadOneHarmsNoOther) {
    m_manager->Register(/*enabled=*/true);
    FromAdapterThread([](auto& adapter) {
        adapter.OnNotification(R"({"campaignId":"too early","clicked":true})");
        adapter.OnTokenReceived("token", /*isEnabled=*/true);
        for (auto payload :
             {"[1]", "{broken", R"({"origin":"helpshift"})", R"({"campaignId":"a","clicked":false})",
              R"({"origin":"helpshift","alert":"Hello","clicked":true})", R"({"campaignId":"b","clicked":true})"})
            adapter.OnNotification(payload);
    });
    ExpectError("a push callback");
    EXPECT_EQ(m_desk->calls, (Lines{"token", "Hello"}));
    EXPECT_EQ(Calls("NotificationClicked"), 1);
}

}  // namespace
}  // namespace game::push
