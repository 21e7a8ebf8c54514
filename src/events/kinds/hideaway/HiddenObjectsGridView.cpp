#include "events/kinds/hideaway/HiddenObjectsGridView.h"

#include "engine/scene/Frame.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/ui/Button.h"
#include "events/kinds/hideaway/HiddenObjectsAudio.h"
#include "framework/data/StoredFields.h"
#include "shared/contracts/IUserPrefs.h"

namespace game::events::hideaway {

constexpr Vec2 TILE = HiddenObjectsGem::TILE;

static Vec2 InWall(float x, float y) { return {x * TILE.x, -y * TILE.y}; }

void HiddenObjectsGridView::Describe(Fields& f) {
    STORED(m_animations, m_board, m_floor, m_frame, m_gemParent, m_stoneParent, m_stoneTemplate, m_completedText);
    STORED(m_gemTemplate, m_stones, m_hardStones, m_wallClips, m_noHammersClips);
}

void HiddenObjectsGridView::OnDestroyed() {
    if (m_state && !Frame::IsQuitting()) SaveProgress();
}

void HiddenObjectsGridView::OnApplicationQuit() {  // Afterwards nothing is saved any more.
    if (m_state) SaveProgress();
}

// --- The wall

void HiddenObjectsGridView::Setup(const Ref<HiddenObjectsEvent>& ev, const Ref<HiddenObjectsEventState>& state) {
    m_event = ev;
    m_state = state;
    m_reportedHammers = state->CurrentScore;
}

const std::vector<Gem>& HiddenObjectsGridView::HideGems() {
    static const std::vector<Gem> none;
    m_wallClips->Play("Leave");
    if (m_state->HasPassedAllGates()) return none;
    int gate = m_state->CurrentRound;
    m_grid.emplace(m_event->Id() + std::to_string(gate) + m_userAccount->CurrentUserId(), gate,
                   m_manager->GetGridDimensions(*m_event, *m_state, gate), m_manager->IsTutorialRound(*m_state, gate));
    if (int count = m_manager->GetTwoHpTileCount(*m_event, *m_state, gate))
        m_grid->ChooseTwoHpPieces(count, *m_state);
    else
        m_state->TwoHpPieces.reset();
    return m_grid->Gems();
}

// Small walls are enlarged.
void HiddenObjectsGridView::FitBoard(WallSize size) {
    constexpr float LARGEST = 1.6f;
    constexpr Vec2 FRAME{64, 76};
    Vec2 wall{TILE.x * static_cast<float>(size.columns), TILE.y * static_cast<float>(size.rows)};
    m_floor->Rect().SetSize(wall);
    m_frame->Rect().SetSize(wall + FRAME);
    auto room = Owner()->Rect().Size(), needed = wall + FRAME;
    m_board->SetLocalScale(std::min({room.x / needed.x, room.y / needed.y, LARGEST}));
    auto corner = InWall(static_cast<float>(1 - size.columns) / 2, static_cast<float>(1 - size.rows) / 2);
    for (auto& parent : {m_gemParent, m_stoneParent}) parent->Rect().SetAnchoredPosition(corner);
}

void HiddenObjectsGridView::BuildWall() {
    for (auto& parent : {m_gemParent, m_stoneParent}) parent->ClearChildren();
    m_shown.clear();
    m_gems.clear();
    auto size = m_manager->GetGridDimensions(*m_event, *m_state, m_state->CurrentRound);
    FitBoard(size);
    for (auto& gem : m_grid->Gems()) {
        auto shown = Instantiate(m_gemTemplate, m_gemParent);
        shown->SetShape(gem.shape);
        auto middle = [](int corner, int length) { return static_cast<float>(2 * corner + length - 1) / 2; };
        shown->Owner()->Rect().SetAnchoredPosition(
            InWall(middle(gem.corner.x, gem.shape.width), middle(gem.corner.y, gem.shape.height)));
        shown->Owner()->SetActive(!HiddenObjectsGrid::IsFound(gem, *m_state));
        m_gems.push_back(shown);
    }
    for (int x = 0; x < size.columns; ++x)
        for (int y = 0; y < size.rows; ++y)
            if (!m_state->IsRevealed({x, y})) MakeStone({x, y}, m_stoneTemplate);
    m_isGatePassed = false;
    m_board->SetActive(true);
    m_wallClips->Play("Appear");
}

void HiddenObjectsGridView::MakeStone(Tile tile, const Ref<Entity>& original) {
    auto object = Instantiate(original, m_stoneParent);
    object->SetName("Stone" + std::to_string(tile.x) + std::to_string(tile.y));
    object->Rect().SetAnchoredPosition(InWall(static_cast<float>(tile.x), static_cast<float>(tile.y)));
    Stone stone{tile, object->Find<Image>(), object->Find<Button>()};
    auto& looks = m_state->IsIntactTwoHpPiece(tile) ? m_hardStones : m_stones;
    stone.image->SetSprite(looks[m_grid->Draw(static_cast<int>(looks.size()))]);
    stone.button->OnClick().Add([this, tile] { OnStoneTapped(tile); });
    m_shown.push_back(stone);
}

void HiddenObjectsGridView::ShowAllCompleted() {
    m_isGatePassed = true;
    m_board->SetActive(false);
    m_completedText->SetActive(true);
}

HiddenObjectsGridView::Stone& HiddenObjectsGridView::StoneAt(Tile tile) {
    return *std::ranges::find(m_shown, tile, &Stone::tile);
}

Vec2 HiddenObjectsGridView::PlaceOf(Tile tile) const {
    return m_stoneParent->ToWorld(InWall(static_cast<float>(tile.x), static_cast<float>(tile.y)));
}

bool HiddenObjectsGridView::CanFindAllGems() const {
    return !m_state->HasPassedAllGates() && m_grid && m_state->CurrentScore > 0 &&
           m_state->CurrentScore >= m_grid->CountHitsToFindAll(*m_state);
}

// --- Breaking stones

void HiddenObjectsGridView::OnStoneTapped(Tile tile) {
    if (m_isGatePassed || !m_areTapsAllowed || (m_onlyAllowed && *m_onlyAllowed != tile)) return;
    if (m_state->CurrentScore < 1) {
        if (!m_noHammersClips->IsPlaying()) m_noHammersClips->Play("Float");
        return;
    }
    --m_state->CurrentScore;
    auto stone = StoneAt(tile);
    bool breaksStone = !m_state->IsIntactTwoHpPiece(tile);
    Ref<HiddenObjectsGem> gem;
    if (breaksStone) {
        stone.button->SetInteractable(false);
        gem = Reveal(tile);
        if (m_grid->AreAllFound(*m_state)) PassGate();
    } else {
        m_state->DamagedPieces.push_back(tile);
    }
    HammersChanged();
    CountAsync(ShowHitAsync(stone, breaksStone, gem)).Forget();
}

Ref<HiddenObjectsGem> HiddenObjectsGridView::Reveal(Tile tile) {
    m_state->RevealedPieces.push_back(tile);
    auto gem = m_grid->FindGemAt(tile);
    if (!gem || !HiddenObjectsGrid::IsFound(*gem, *m_state)) return nullptr;
    ++m_state->CurrentGems;
    m_manager->ReportProgress(*m_event, "reveal_gem", m_state->CurrentRound, *m_state);
    return m_gems.at(gem - m_grid->Gems().data());
}

// The state passes the gate at once, so that nothing is lost if the game ends while the door opens.
void HiddenObjectsGridView::PassGate() {
    SaveProgress();
    m_isGatePassed = true;
    m_manager->PassGate(*m_event, *m_state);
}

Task<> HiddenObjectsGridView::ShowHitAsync(Stone stone, bool breaksStone, Ref<HiddenObjectsGem> gem) {
    auto object = stone.image->Owner();
    co_await m_animations->HitAsync(object->Position(), m_board->LocalScale().x, breaksStone);
    if (breaksStone)
        object->SetActive(false);
    else
        stone.image->SetSprite(m_stones.front());
    if (gem) co_await m_animations->FlyGemAsync(gem);
}

Task<> HiddenObjectsGridView::CountAsync(Task<> animation) {
    ++m_running;
    co_await Settled(animation);  // The gate must open whatever becomes of the animation.
    DestroyToken().ThrowIfCancelled();
    if (auto callback = std::exchange(m_onOnlyBroken, {})) callback();
    if (--m_running == 0) {
        SaveProgress();
        if (m_isGatePassed) GateCompleted();
    }
    co_await animation;
}

void HiddenObjectsGridView::SaveProgress() {
    if (int used = m_reportedHammers - m_state->CurrentScore; used > 0)
        m_manager->ReportAction(*m_event, "use_token", m_state->CurrentRound + 1, m_reportedHammers, used, *m_state);
    m_reportedHammers = m_state->CurrentScore;
    m_manager->Store(m_event->Id(), *m_state);
}

Task<> HiddenObjectsGridView::BreakAllAsync() {
    constexpr float BETWEEN_GEMS = 0.3f, AFTERWARDS = 1.5f;
    co_await WaitUntil([this] { return m_running == 0; }, DestroyToken());
    if (m_isGatePassed) co_return;
    std::vector<Ref<HiddenObjectsGem>> missing;
    for (std::size_t i = 0; i < m_gems.size(); ++i)
        if (!HiddenObjectsGrid::IsFound(m_grid->Gems()[i], *m_state)) missing.push_back(m_gems[i]);
    m_state->CurrentScore -= m_manager->GetHitsLeft(*m_event, *m_state).gate;
    m_audio->OnGridClear(static_cast<int>(m_shown.size()));
    for (auto& stone : m_shown) {
        if (m_state->IsRevealed(stone.tile)) continue;
        m_state->RevealedPieces.push_back(stone.tile);
        m_animations->PlayStoneBurst(stone.image->Owner()->Position(), m_board->LocalScale().x);
        stone.image->Owner()->SetActive(false);
    }
    m_state->CurrentGems = static_cast<int>(m_gems.size());
    m_manager->ReportProgress(*m_event, "reveal_gem", m_state->CurrentRound, *m_state);
    PassGate();
    HammersChanged();

    std::vector<Task<>> flights;
    for (auto& gem : missing) {
        flights.push_back(m_animations->FlyGemAsync(gem));
        co_await Delay(BETWEEN_GEMS, DestroyToken());
    }
    for (auto& flight : flights) co_await Settled(flight);
    co_await Delay(AFTERWARDS, DestroyToken());
}

// --- For the tutorial

void HiddenObjectsGridView::AllowOnly(Tile tile, Action<> onBroken) {
    constexpr Color GREY{0.5f, 0.5f, 0.5f, 1};
    m_onlyAllowed = tile;
    m_onOnlyBroken = std::move(onBroken);
    for (auto& stone : m_shown) stone.image->SetTint(stone.tile == tile ? Color() : GREY);
}

void HiddenObjectsGridView::AllowAll() {
    m_onlyAllowed.reset();
    m_onOnlyBroken = {};
    for (auto& stone : m_shown) stone.image->SetTint({});
}

COMPONENT(HiddenObjectsGridView);

}  // namespace game::events::hideaway
