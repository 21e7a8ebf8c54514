// The server loses its latest data, or all of them, while the game goes on with the album.
#include "journeys/AlbumJourney.h"
#include "journeys/Processes.h"
#include "shared/contracts/IInventory.h"

namespace game {
namespace {

class AlbumAfterBackup : public AlbumJourney {
protected:
    AlbumAfterBackup() {
        Settings().serverUrl = server.Url();
        Settings().serverFolder = server.Folder();
    }

    struct Belongings {
        progression::OwnedSnaps snaps;
        int stars;
        std::size_t paidSets;
        int coins, packs;

        bool operator==(const Belongings&) const = default;
    };

    Belongings InGame() {
        auto packs =
            Service<contracts::IInventory>()->GetItemCount(records::ItemType::Envelope, std::string("EnvelopeCommon"));
        return {State().OwnedSnapCounts, State().StarBalance, State().ClaimedChapterIndices.size(),
                ItemCount("HardCoin"), static_cast<int>(packs)};
    }

    Belongings OnServer() {
        Belongings all{{}, 0, 0, 0, 0};
        Json state = StateOnServer(), album = state["nimbraAlbumEvents"][0];
        ReadJson(album["ownedSnapCounts"], all.snaps);
        all.stars = static_cast<int>(album["stars"].AsInt());
        all.paidSets = album["claimedChapters"].Size();
        for (auto& item : state["inventory"]["items"].Items()) {
            if (item["id"].AsText() == "HardCoin") all.coins = static_cast<int>(item["amount"].AsInt());
            if (item["id"].AsText() == "EnvelopeCommon") all.packs = static_cast<int>(item["amount"].AsInt());
        }
        return all;
    }

    void ExpectNothingLostOrPaidTwice(const Belongings& before) {
        Sync();
        Sync();
        EXPECT_TRUE(InGame() == before);
        EXPECT_TRUE(OnServer() == before);
        Restart();
        Wait(5);
        EXPECT_TRUE(InGame() == before);
    }

    ServerProgram server;
};

// A pack is opened before the backup, others after it, and the last one while the server is away.
TEST_F(AlbumAfterBackup, NoStickerIsLostAndNoSetIsPaidTwice) {
    BeginWithAlbum();
    GivePacks(1);
    Sync();
    TearPack();
    Sync();
    OpenUnseenUntil([this] { return !State().CompletedChapterIndices.empty(); });
    WaitForPopup("SetCompleted");
    Sync();
    server.KeepBackup();  // The prize of the set waits in it.
    ClaimFullSets();
    GivePacks(1);
    Sync();
    TearPack();
    ClaimFullSets();  // Each player draws other cards, and any pack may fill a set.
    GivePacks(1);
    Sync();
    WaitForPopup("EnvelopeRevealPopup");
    server.Stop();
    TearPack();
    auto before = InGame();
    server.SetBack();
    ExpectNothingLostOrPaidTwice(before);
    Audit();
}

}  // namespace
}  // namespace game
