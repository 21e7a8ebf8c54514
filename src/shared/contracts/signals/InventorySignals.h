// The signals about what the player owns: items, rewards, reveals and purchases.
#pragma once
#include <optional>

#include "foundation/records/Display.h"
#include "foundation/records/Events.h"
#include "foundation/records/enums/ItemEnums.h"
#include "shared/Forward.h"
#include "shared/contracts/signals/Awaitable.h"

namespace game::records {
struct RevealPopupData;
}  // namespace game::records

namespace game::contracts {

struct InventoryCoinsChangedEvent {};

struct InventoryPowerUpChangedEvent {};

struct InventoryProgressChangedEvent {};

struct InventoryChestTokenChangedEvent {};

struct InventoryLivesChangedEvent {};

struct InventoryTimedChangedEvent {  // It is sent without data when all timed items may have changed.
    std::string ItemId;
};

struct InventoryItemsConsumed {
    records::ItemType ItemType;
    std::string ItemId;
    int AmountConsumed = 0;
};

struct InventoryBlockCoinUpdatesEvent {  // Freezes or releases the coin count on the screen.
    bool Block = false;
};

struct InventoryRewardClaimEvent {  // The receiver that shows its envelopes completes the reveal.

    explicit InventoryRewardClaimEvent(Ref<records::InventoryItemBundle> bundle) : Bundle(std::move(bundle)) {}

    Ref<records::InventoryItemBundle> Bundle;

    Task<> WaitForEnvelopeRevealCompletion(CancelToken ct = {}) const { return m_reveal.WaitForCompletionAsync(ct); }

    void CompleteEnvelopeReveal() const { m_reveal.Complete(); }

private:
    Awaitable m_reveal;
};

ENUM(EnvelopeRevealHeader, None, AlbumStart, LeftBehind)

struct EnvelopeOpenSignal : Awaitable {
    explicit EnvelopeOpenSignal(std::vector<int> indices, CancelToken ct = {}) {
        EnvelopeDefinitionIndices = std::move(indices);
        CancellationToken = std::move(ct);
    }

    explicit EnvelopeOpenSignal(int index, CancelToken ct = {})
        : EnvelopeOpenSignal(std::vector{index}, std::move(ct)) {}

    std::vector<int> EnvelopeDefinitionIndices;
    CancelToken CancellationToken;
    EnvelopeRevealHeader Header = EnvelopeRevealHeader::None;
    bool IsCheat = false;
    bool IsInventoryBacked = false;
};

struct EnvelopeInfoTooltipSignal {
    std::string EnvelopeItemId;
};

struct OrbRevealSignal : Awaitable {  // Asks for the reveal of a pass's orb. The receiver completes it in any case.

    OrbRevealSignal(Ref<events::Event> event, std::string orbId, std::string storyBundle, CancelToken ct = {},
                    bool closeAllPopups = false)
        : Event(std::move(event)),
          OrbId(std::move(orbId)),
          StoryBundle(std::move(storyBundle)),
          CancellationToken(std::move(ct)),
          CloseAllPopups(closeAllPopups) {}

    Ref<events::Event> Event;  // The pass. Its skin has the book from which the orb rises.
    std::string OrbId;
    std::string StoryBundle;  // The asset bundle with the pictures of the pass's story.
    CancelToken CancellationToken;
    bool CloseAllPopups;
};

struct OrbUnlockSignal {
    records::OrbUnlockData OrbUnlockData;
};

struct ShowStoryBeatRevealSignal : Awaitable {
    explicit ShowStoryBeatRevealSignal(Ref<records::RevealPopupData> data, CancelToken ct = {})
        : Data(std::move(data)), CancellationToken(std::move(ct)) {}

    Ref<records::RevealPopupData> Data;
    CancelToken CancellationToken;
};

struct SagaChestOpenedEvent {};

struct PaymentMessage {  // Sent after each attempt at a store purchase.
    bool HasSucceeded = false;
    float UsdDefaultPrice = 0;
    std::string ProductName, SingularEvent;
};

struct ShopIAPBoughtPopupOpened {};

struct ShopIAPBoughtPopupClosed {};

struct EventLeaderboardRewardClaimedSignal {
    records::EventType EventType = records::EventType::None;
    int Position = 0;
};

struct EventBannerRewardSequence {
    bool EventRewardSequenceOngoing = false;
};

struct SeasonPassCompletedSignal {};

}  // namespace game::contracts
