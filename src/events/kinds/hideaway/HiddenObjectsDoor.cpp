/*
 * Builds the sockets of a gate's door, fills them with gems, and shows the chest that the gate
 * pays. MakeSockets shares the shapes out among the halves of the door, and Arrange then finds the
 * largest scale at which each half holds its sockets. Afterwards a gem gets its place through
 * ReserveSocket, and Fill shows it there. The chest is independent of the door: Setup draws its
 * state, and a click is only passed on through Claimed.
 */
#include "events/kinds/hideaway/HiddenObjectsDoor.h"

#include "audio/Core.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Image.h"
#include "events/kinds/hideaway/HiddenObjectsAudio.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/popups/rewards/RewardPreviewToolTip.h"

namespace game::events::hideaway {

// --- A gem

void HiddenObjectsGem::Describe(Fields& f) { STORED(m_images, m_sprites, m_filled, m_burst); }

void HiddenObjectsGem::SetShape(GemShape shape) {
    m_shape = shape;
    auto sprite = m_sprites.find(shape.Name());
    // Each shape that a grid uses needs a sprite under its name, or this throws.
    if (sprite == m_sprites.end()) throw Error("There is no picture of the gem " + shape.Name());
    for (auto& image : m_images) image->SetSprite(sprite->second);
    // The size is in unscaled tiles: 2 by 3 tiles give 242 by 360. Arrange shrinks the socket
    // through its scale, not through this size.
    Owner()->Rect().SetSize({TILE.x * static_cast<float>(shape.width), TILE.y * static_cast<float>(shape.height)});
}

void HiddenObjectsGem::Fill(bool isAnimated) {
    constexpr float SWELLING = 0.2f, SECONDS = 0.3f;
    // Filling also takes the socket, so it cannot be reserved later even if nobody reserved it
    // before.
    m_isFree = false;
    m_filled->SetActive(true);
    if (!isAnimated) return;
    m_burst->Play();
    // The punch is a share of the present scale, because Arrange has shrunk the socket: at scale
    // 0.5 it swells by 0.1.
    PunchScale(Owner(), Owner()->LocalScale() * SWELLING, SECONDS, /*swings=*/1, /*elasticity=*/0);
}

// --- The door

void HiddenObjectsDoor::Describe(Fields& f) {
    STORED(m_clips, m_halves, m_socketTemplate);
    f.Operation("OnGateOpen", this, &HiddenObjectsDoor::OnGateOpen);
}

void HiddenObjectsDoor::OnGateOpen() { m_audio->OpenGate(); }

// Each half of the door takes about the same area of gems.
void HiddenObjectsDoor::MakeSockets(std::vector<GemShape> shapes) {
    // Without halves there is no index to choose below.
    if (m_halves.empty()) return;
    // The largest go first, each to the half with the least area so far, and to the earlier half
    // on a tie. With two halves, areas 6, 4, 3, 2 go to halves 0, 1, 1, 0, which makes 8 and 7.
    std::ranges::stable_sort(shapes, std::greater(), &GemShape::Area);
    std::vector<std::vector<Ref<HiddenObjectsGem>>> sockets(m_halves.size());
    std::vector<int> areas(m_halves.size());
    for (auto shape : shapes) {
        auto half = static_cast<std::size_t>(std::ranges::min_element(areas) - areas.begin());
        areas[half] += shape.Area();
        auto socket = Instantiate(m_socketTemplate, m_halves[half]);
        socket->SetShape(shape);
        sockets[half].push_back(socket);
        // Sockets are only ever added here, so call this once for each door.
        m_sockets.push_back(socket);
    }
    for (std::size_t half = 0; half < m_halves.size(); ++half) Arrange(sockets[half], m_halves[half]->Rect().Size());
}

namespace {

struct Shelf {
    std::vector<Ref<HiddenObjectsGem>> sockets;
    float width = 0, height = 0;  // In tiles.
};

constexpr float GAP = 0.35f;  // In tiles.

std::vector<Shelf> FillShelves(const std::vector<Ref<HiddenObjectsGem>>& sockets, float width) {
    std::vector<Shelf> shelves;
    for (auto& socket : sockets) {
        auto w = static_cast<float>(socket->Shape().width), h = static_cast<float>(socket->Shape().height);
        // The width starts at -GAP, so the first socket adds just its own width: -0.35 + 0.35 + 2
        // = 2. A socket wider than the room still gets a shelf, and Arrange notices that it is too
        // wide.
        if (shelves.empty() || shelves.back().width + GAP + w > width) shelves.push_back({{}, -GAP, h});
        auto& shelf = shelves.back();
        shelf.sockets.push_back(socket);
        shelf.width += GAP + w;
        shelf.height = std::max(shelf.height, h);
    }
    return shelves;
}

}  // namespace

// Puts the sockets on shelves, as large as they fit.
void HiddenObjectsDoor::Arrange(const std::vector<Ref<HiddenObjectsGem>>& all, Vec2 room) {
    constexpr float LARGEST = 66, SMALLEST = 20, STEP = 2;  // Of one tile.
    auto sockets = all;
    // With the tallest first, sockets of like height share a shelf and little height is wasted.
    std::ranges::stable_sort(sockets, std::greater(), [](auto& socket) { return socket->Shape().height; });
    // For a 2x2 and a 1x1 socket in a room of 200 by 200, sizes 66 to 60 need two shelves, at
    // least 3.35 * 60 = 201 high. At 58 both fit on one shelf, 3.35 * 58 = 194.3 wide.
    for (float tile = LARGEST; tile >= SMALLEST; tile -= STEP) {
        auto shelves = FillShelves(sockets, room.x / tile);
        float width = 0, height = -GAP;
        for (auto& shelf : shelves) {
            width = std::max(width, shelf.width);
            height += GAP + shelf.height;
        }
        // The smallest size is taken even if it does not fit, so that the sockets are placed in
        // any case. The steps must therefore hit SMALLEST exactly, as 66 - 23 * 2 = 20 does.
        if (tile > SMALLEST && (width * tile > room.x || height * tile > room.y)) continue;
        // Places are measured from the middle of the room: shelves run from the top down, each
        // centred, with its sockets centred in its height.
        float y = height / 2;
        for (auto& shelf : shelves) {
            float x = -shelf.width / 2;
            for (auto& socket : shelf.sockets) {
                auto w = static_cast<float>(socket->Shape().width);
                socket->Owner()->Rect().SetAnchoredPosition(Vec2(x + w / 2, y - shelf.height / 2) * tile);
                socket->Owner()->SetLocalScale(tile / HiddenObjectsGem::TILE.y);
                x += w + GAP;
            }
            y -= shelf.height + GAP;
        }
        return;
    }
}

Ref<HiddenObjectsGem> HiddenObjectsDoor::ReserveSocket(GemShape shape) {
    // Gems of equal shape are interchangeable, so the first free socket will do. Reserving it at
    // once makes the next call find another.
    for (auto& socket : m_sockets)
        if (socket->IsFree() && socket->Shape() == shape) {
            socket->Reserve();
            return socket;
        }
    return nullptr;
}

// --- The chest

void HiddenObjectsChest::Describe(Fields& f) {
    STORED(m_chestImage, m_gateText, m_gateLabel, m_claimButton, m_claimedMark, m_receivedEffect);
    f.Operation("ShowReward", this, &HiddenObjectsChest::ShowReward);
    f.Operation("OnClaimClicked", this, &HiddenObjectsChest::OnClaimClicked);
}

void HiddenObjectsChest::OnAwake() { m_claimButton->SetActive(false); }

void HiddenObjectsChest::Setup(int gate, const std::vector<records::InventoryItemStacked>& items,
                               const HiddenObjectsEventState& state) {
    m_gate = gate;
    m_items = items;
    m_gateText->SetArgument("gate", gate + 1);
    // Gates count from 0. In round 2 the chests of gates 0 and 1 lose their label, and gate 2
    // shows "3" as its number.
    m_gateLabel->SetActive(gate >= state.CurrentRound);
    m_claimButton->SetActive(state.IsChestWaiting(gate));
    m_claimedMark->SetActive(state.IsChestClaimed(gate));
}

void HiddenObjectsChest::PlayReceivedEffect() { m_receivedEffect->Play(); }

Ref<Sprite> HiddenObjectsChest::Picture() const { return m_chestImage->GetSprite(); }

void HiddenObjectsChest::ShowReward() {
    auto tip = ui::PopupHost::ShowToolTip<popups::RewardPreviewToolTip>(Owner()->Name());
    if (!tip) return;
    tip->Setup(m_items, /*showAvatars=*/true, /*maxItemsPerRow=*/3, /*preserveAspect=*/false, /*animated=*/true,
               /*belowTarget=*/true);
    tip->Owner()->SetPosition(Owner()->Position());
}

void HiddenObjectsChest::OnClaimClicked() {
    audio::Core::PostEvent("ui/ui_reward_claim");
    // The chest does not change its own button. A new Setup with the changed state does that.
    Claimed(m_gate);
}

COMPONENT(HiddenObjectsGem);
COMPONENT(HiddenObjectsDoor);
COMPONENT(HiddenObjectsChest);

}  // namespace game::events::hideaway
