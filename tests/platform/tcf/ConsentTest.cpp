#include "platform/tcf/Consent.h"

#include "platform/PhoneFakes.h"
#include "platform/osprin/Script.h"
#include "platform/osprin/Session.h"
#include "platform/tcf/ConsentsHelper.h"

namespace game::tcf {
namespace {

using Answer = contracts::ConsentAnswer;

const std::string OLD = "CAAAAABxyz", NEW = "CAAAABAxyz";  // They were created after 0.1 s and 6.4 s.

struct FakeLibrary : CallLog, ITcfLibrary {
    Status status = Status::Required;
    std::string tcString, additional = "1~7";
    Listener listener;

    void SetLoggingEnabled(bool) override {}

    void Initialize(bool isChild, Listener given) override {
        calls.push_back(isChild ? "child" : "adult");
        listener = given;
    }

    void ShowDialog(bool, Listener given) override {
        listener = given;
        listener.onDialogShowing();
    }

    bool IsOptionsDialogRequired() override { return true; }

    int GetStatus() override { return static_cast<int>(status); }

    std::string GetTcfString() override { return tcString; }

    std::string GetAdditionalConsentsString() override { return additional; }

    std::string ExportBackup() override { return "backup of " + tcString; }

    void ImportBackup(const std::string& json) override { calls.push_back("import " + json); }

    void Succeed() {
        std::thread([this] { listener.onSuccess(GetStatus()); }).join();
    }
};

class TcfConsentTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        osprin::OsprinSDK::InitializeCompat("Corvane", "Plimvale");
        m_consent = New<Consent>(m_session, m_library);
        m_consent->SetIsLoggingEnabled(false);
    }

    static void SetRecord(Answer answer, osprin::Properties properties) {
        osprin::OsprinSDK::Store("consentAnswers", {});
        osprin::Script::Current().consents = {{.Id = "tcf", .Answer = answer, .AnswerProperties = properties}};
    }

    void Initialize() {
        auto initialization = m_consent->InitializeAsync();
        RunFrames(3);
        m_library->Succeed();
        ASSERT_TRUE(WaitFor(initialization));
    }

    Ref<osprin::Session> m_session = New<osprin::Session>(osprin::IdentitySessionParameters());
    Ref<FakeLibrary> m_library = New<FakeLibrary>();
    Ref<Consent> m_consent;
};

TEST_F(TcfConsentTest, TwoInitialisationsShareOneCallAndItsError) {
    auto first = m_consent->InitializeAsync(), second = m_consent->InitializeAsync();
    m_library->listener.onError(0, 77, "No luck");
    EXPECT_EQ(static_cast<int>(WaitFor(second).ErrorCode), 77);
    EXPECT_EQ(first.Result().DebugMessage, "No luck");
    EXPECT_EQ(m_library->Take(), Lines{"child"}) << "Without a record the player counts as a child.";
    EXPECT_EQ(m_consent->ShowDialogAsync(/*isOptionsDialog=*/false).Result().ErrorCode, ErrorCode::NotInitialized);
    EXPECT_EQ(TakeErrors().size(), 2u);
}

TEST_F(TcfConsentTest, TheStatusAndTheRecordDecideWhetherTheDialogIsRequired) {
    Initialize();

    struct {
        Status status;
        Answer answer;
        osprin::Properties properties;
        bool isRequired;
    } cases[] = {{Status::NotRequired, Answer::NotAnswered, {{"prompt-forced", "true"}}, false},
                 {Status::Required, Answer::Yes, {{"prompt-disabled", "TRUE"}, {"prompt-forced", "true"}}, false},
                 {Status::Required, Answer::Yes, {{"prompt-disabled", "yes"}}, true},
                 {Status::Obtained, Answer::Yes, {}, false},
                 {Status::Obtained, Answer::Yes, {{"prompt-forced", "true"}}, true},
                 {Status::Unknown, Answer::NotAnswered, {}, true}};

    for (auto& row : cases) {
        m_library->status = row.status;
        SetRecord(row.answer, row.properties);
        EXPECT_EQ(m_consent->IsDialogRequired(), row.isRequired) << "Row " << &row - cases;
    }
}

TEST_F(TcfConsentTest, TheNewerStringWins) {
    struct {
        std::string device;
        osprin::Properties backend;
        std::string outcome;
    } cases[] = {{OLD, {{"tcstring", NEW}, {"tcdata", "saved"}}, "import saved"},
                 {OLD, {{"tcstring", NEW}}, ""},
                 {"CAAAAB", {}, ""},
                 {NEW, {{"tcstring", NEW}, {"addtlconsents", "1~7"}}, ""},
                 {NEW, {{"tcstring", NEW}}, "upload"},
                 {NEW, {{"tcstring", OLD}, {"addtlconsents", "1~7"}, {"tcdata", "saved"}}, "upload"}};

    for (auto& row : cases) {
        m_library->tcString = row.device;
        SetRecord(Answer::NotAnswered, row.backend);
        Initialize();
        auto calls = m_library->Take();
        bool isUploaded = osprin::Consents::GetTcfConsent()->AnswerProperties["tcdata"] == "backup of " + row.device;
        EXPECT_EQ(isUploaded ? "upload" : calls.size() > 1 ? calls[0] : "", row.outcome) << "Row " << &row - cases;
    }
    EXPECT_EQ(ConsentsHelper::DecodeBase64Time(NEW), 6400);
}

TEST_F(TcfConsentTest, OneDialogShowsAtATimeAndItsAnswerIsBackedUp) {
    SetRecord(Answer::NotAnswered, {});
    Initialize();
    auto dialog = m_consent->ShowDialogIfRequiredAsync();
    RunFrames(1);
    EXPECT_TRUE(m_consent->ShowDialogIfRequiredAsync().Result());
    EXPECT_EQ(m_consent->ShowDialogAsync(/*isOptionsDialog=*/true).Result().ErrorCode, ErrorCode::DialogAlreadyShowing);
    ExpectError("a dialog is already showing");
    m_library->tcString = NEW;
    m_library->Succeed();
    EXPECT_TRUE(WaitFor(dialog));
    EXPECT_EQ(osprin::Consents::GetTcfConsent()->Answer, Answer::Yes);
}

TEST_F(TcfConsentTest, NoCallerWaitsForEver) {
    Initialize();
    auto invalid = m_consent->ShowDialogAsync(/*isOptionsDialog=*/false);
    m_library->listener.onSuccess(4);
    EXPECT_THROW(WaitFor(invalid), ArgumentError);

    auto disposed = m_consent->ShowDialogAsync(/*isOptionsDialog=*/false);
    m_consent->Dispose();
    EXPECT_EQ(disposed.Status(), TaskStatus::Cancelled);
    m_library->Succeed();
    RunFrames(2);
    EXPECT_EQ(m_consent->InitializeAsync().Result().ErrorCode, ErrorCode::AlreadyDisposed);
    ExpectError("has already been disposed");
}

}  // namespace
}  // namespace game::tcf
