/*
 * Tests the in-game log from the logged line to its upload. One journey logs from another thread,
 * finds the line in the console and reads it again after a restart. The other replaces the network
 * with a filter, lets the upload fail and then succeed, and unpacks what was posted. A last test
 * checks packet sizes and picture scaling without a game.
 */
#include <thread>

#include "devtools/cheats/log/ConsoleLog.h"
#include "devtools/cheats/log/LogUpload.h"
#include "engine/files/DeviceSettings.h"
#include "engine/files/Encoding.h"
#include "engine/net/Transport.h"
#include "engine/net/UrlText.h"
#include "engine/render/Texture.h"
#include "journeys/Journey.h"
#include "shared/assets/SmallUtilities.h"
#include "shared/contracts/IOsprinServices.h"

namespace game::devtools {
namespace {

class LogConsole : public Journey {
protected:
    void BeginWithCheats() {
        Settings().cheats = true;
        Settings().mixesSound = false;
        Begin({.level = 12, .atHome = true});
        GoHome();
    }
};

TEST_F(LogConsole, AnErrorOfAnotherThreadIsCountedShownFoundAndKeptForTheNextSession) {
    BeginWithCheats();
    // The thread has ended before the game runs its next frames, so the console has to show a line
    // whose thread is gone.
    std::thread([] { LogError("The kettle is cold."); }).join();
    Wait(1);
    ExpectFinding("The kettle is cold.");
    EXPECT_EQ(TextOf("Errors"), "1");
    Tap("LogButton");
    WaitForText("The kettle is cold.");
    Tap("Filter");
    // The filter must ignore case, since the logged word is in small letters.
    Type("KETTLE");
    Wait(1);
    EXPECT_EQ(View::Named("Rows/Row").size(), 1u);
    Tap("Rows/Row");
    WaitForText("The kettle is cold.");
    Tap("Back");
    Tap("LogButton");

    auto token = Service<contracts::IOsprinServices>()->GetAccessToken();
    // An empty token would be found at the start of any text, so the search for it below would
    // prove nothing.
    ASSERT_FALSE(token.empty());
    Restart();
    GoHome();
    auto console = Scenes::Find<ConsoleLog>();
    auto previous = console->GetPreviousSessionLogString();
    EXPECT_NE(previous.find("The kettle is cold."), std::string::npos);
    EXPECT_EQ(previous.find(token), std::string::npos) << "Secrets are never logged.";
}

TEST_F(LogConsole, RefusedPacketsAreReportedAndTheLogStays) {
    BeginWithCheats();
    LogInfo("One line.");
    Wait(0.5);
    Tap("LogButton");
    Tap("Send");
    WaitForText("No address is set");
    Tap("DebugPopup/Close");

    DeviceSettings::SetText(ConsoleLog::UPLOAD_URL_KEY, "https://logs.example.com/form");
    std::vector<HttpRequest> posts;
    int status = 500;
    Transport::SetFilter([&](HttpRequest request, CancelToken ct) {
        // The request and the token are copied into the coroutine because it goes on after the
        // filter has returned and its parameters are gone. The status and the list of posts are
        // taken by reference, as the test changes and reads them later.
        return game::Run([&, request, ct](Async) -> Task<HttpAnswer> {
            // Only posts to the log address are answered here, and the game's other traffic goes
            // on as usual.
            if (request.url != "https://logs.example.com/form")
                co_return co_await Transport::SendUnfiltered(request, ct);
            posts.push_back(request);
            co_await NextFrame();
            co_return HttpAnswer{.outcome = status == 200 ? HttpOutcome::Success : HttpOutcome::HttpError,
                                 .status = status};
        });
    });
    Tap("Send");
    constexpr double FOR_ALL_PACKETS = 120;  // Most of them hold the picture.
    WaitUntil("the failure shows", [&] { return Shows("packets failed"); }, FOR_ALL_PACKETS);
    ExpectFinding("Error while sending log: 500");
    Tap("DebugPopup/Close");
    // Packets of the failed attempt must go, or they would stand in front of the stream that is
    // put together below.
    posts.clear();
    status = 200;
    Tap("Send");
    WaitUntil("the success shows", [&] { return Shows("Log Sent"); }, FOR_ALL_PACKETS);
    std::string stream;
    // The packets are joined in the order they were sent, each one decoded from Base64 on its own.
    for (auto& post : posts) stream += *FromBase64(DecodeForm(post.body)["entry.1238749279"]);
    EXPECT_TRUE(stream.starts_with("SLOG\1"));
    // The length of the packed log is read from three bytes, lowest first: 16, 2, 0 would mean 16
    // + 2 * 256 = 528. The casts matter because a plain char may be signed and turn bytes above
    // 127 negative.
    auto packed = static_cast<uint8_t>(stream[9]) + static_cast<uint8_t>(stream[10]) * 256u +
                  static_cast<uint8_t>(stream[11]) * 65536u;
    auto log = assets::GZipStreamUtil::Decompress(stream.substr(17, packed));
    ASSERT_TRUE(log);
    EXPECT_NE(log->find("One line."), std::string::npos);
}

TEST(LogUploads, AreCutIntoPacketsAndThePictureKeepsItsShape) {
    EXPECT_EQ(LogUpload::Of(0x0A0B0C0D, "", "").HexId(), "0D0C0B0A");
    // A log and a picture without content leave just the fixed part, whose size is taken off below
    // so that the totals come to exactly 5000 and 5001 bytes. The first still fits one packet, the
    // second needs two.
    std::size_t head = LogUpload::Of(1, "", "").packets.front().size();
    for (auto [bytes, count] : {std::pair{5000u, 1u}, {5001u, 2u}})
        EXPECT_EQ(LogUpload::Of(1, "", std::string(bytes - head, 'x')).packets.size(), count);
    // The width follows the height: 1080 * 960 / 2340 is 443.08, which is cut to 443.
    EXPECT_EQ(ScaledToHeight(*New<Texture>(1080, 2340, Texture::Bytes(1080 * 2340 * 4, 90)), 960)->Width(), 443);
}

}  // namespace
}  // namespace game::devtools
