/*
 * Runs the API client against a local test server and checks both what it returns and which
 * requests it sent. Each test registers a handler that records the request and makes up an answer,
 * then calls the client and counts the recorded requests. Covered are paged reading with progress
 * and cancelling, sending in batches with retries, and uploading a file.
 */
#include "devtools/cheats/localisation/GridlyAPI.h"

#include "Support.h"
#include "engine/net/TestServer.h"
#include "engine/net/UrlText.h"

namespace game::devtools {
namespace {

class Gridly : public GameTest {
protected:
    TestServer server;
    std::vector<TestRequest> requests;  // The server answers one at a time.
    Ref<GridlyAPI> api = New<GridlyAPI>(server.Url("/v1"), "key");
};

TEST_F(Gridly, AWholeViewIsReadPageByPage) {
    server.On("/v1/views/texts/records", [&](const TestRequest& request) {
        requests.push_back(request);
        auto page = FromJson<GridlyAPI::Page>(DecodeForm(request.query)["page"]);
        GridlyAPI::Records records;
        // The server holds 2500 records, so a page at offset 2000 is cut to the last 500.
        for (int i = page.offset; i < std::min(page.offset + page.limit, 2500); ++i)
            records.push_back({.id = "HUD/moves" + std::to_string(i)});
        return TestAnswer{.body = ToJson(records), .headers = {{"X-Total-Count", "2500"}}};
    });
    std::vector<double> progress;
    // The return value tells the client whether to stop, and false lets it go on.
    auto note = [&](double done) {
        progress.push_back(done);
        return false;
    };
    auto all = api->GetFullView("texts", {"en US", "deDE"}, note);
    ASSERT_TRUE(all);
    EXPECT_EQ(all->size(), 2500u);
    // Progress is told once before the first page and once after each: 1000, 2000 and 2500 of 2500
    // records give 0.4, 0.8 and 1.
    EXPECT_EQ(progress, (std::vector<double>{0, 0.4, 0.8, 1}));
    ASSERT_EQ(requests.size(), 3u);
    EXPECT_EQ(requests[0].Header("Authorization"), "ApiKey key");
    EXPECT_EQ(DecodeForm(requests[0].query)["columnIds"], "en US,deDE");
    // The slash in the view's name must be escaped, or it would split the path into another
    // segment.
    EXPECT_TRUE(api->GetViewUrl("a/b").ends_with("/views/a%2Fb/records"));
    // The first call, at 0, lets the reading start, and the call after the first page, at 0.4,
    // stops it. A cancelled read gives no records at all, not the part already read.
    EXPECT_FALSE(api->GetFullView("texts", {}, [](double done) { return done > 0; })) << "Cancelled.";
}

TEST_F(Gridly, AViewEndsWhereItsRecordsEndWhateverTheTotalSays) {
    server.On("/v1/views/short/records", [&](const TestRequest& request) {
        requests.push_back(request);
        // The total promises nine records but only one comes, so the empty second page has to end
        // the reading. A client that trusted the total would keep asking.
        return TestAnswer{
            .body = requests.size() == 1 ? R"([{"id":"a","cells":[{"columnId":"d","value":"\U00e4"}]}])" : "[]",
            .headers = {{"X-Total-Count", "9"}}};
    });
    auto all = api->GetFullView("short", {}, {});
    ASSERT_EQ(all->size(), 1u);
    EXPECT_EQ(all->front().cells.front().value.AsText(), "ä");
    EXPECT_EQ(requests.size(), 2u);
}

TEST_F(Gridly, RecordsAreSentInBatchesAndARefusalIsTriedAgainOnRequest) {
    int status = 201;
    server.On("/v1/views/up/records", [&](const TestRequest& request) {
        requests.push_back(request);
        return TestAnswer{.status = status, .body = "no room"};
    });
    // One record more than a full batch of 1000 makes a second request that holds just that
    // record.
    api->PostRecords("up", GridlyAPI::Records(1001));
    ASSERT_EQ(requests.size(), 2u);
    EXPECT_EQ(Json::Parse(requests[1].body).Size(), 1u);

    status = 429;
    int tries = 0;
    // The callback is asked after each refusal: it agrees at tries 1 and 2 and declines at 3. That
    // makes three sends on top of the two above, with one logged error for each, and then the
    // exception.
    EXPECT_THROW(api->PostRecords("up", GridlyAPI::Records(1), {}, [&](const std::string&) { return ++tries < 3; }),
                 GridlyAPI::GridlyException);
    EXPECT_EQ(requests.size(), 5u);
    EXPECT_EQ(TakeErrors().size(), 3u);
}

TEST_F(Gridly, APictureIsUploadedUnderNamesFromOutside) {
    auto path = Files::UserFolder() + "/picture.jpg";
    ASSERT_TRUE(Files::Write(path, "pixels"));
    server.On("/v1/views/v/files", [&](const TestRequest& request) {
        requests.push_back(request);
        return TestAnswer{.body = R"({"id":"7","originalName":"a","contentType":"image/jpeg","size":6})"};
    });
    // The ampersand would end the query value and the quote would end the file name if they were
    // sent unescaped.
    auto info = WaitFor(api->PostBinaryFile("v", "HUD/a&b", "de", "a\"b.jpg", path, "image/jpeg"));
    EXPECT_EQ(info.id, "7");
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(DecodeForm(requests[0].query)["recordId"], "HUD/a&b");
    EXPECT_TRUE(requests[0].Header("Content-Type").starts_with("multipart/form-data; boundary="));
}

}  // namespace
}  // namespace game::devtools
