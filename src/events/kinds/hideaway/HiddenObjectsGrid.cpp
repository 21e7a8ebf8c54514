#include "events/kinds/hideaway/HiddenObjectsGrid.h"

namespace game::events::hideaway {

using State = HiddenObjectsEventState;

namespace {

constexpr int SMALLEST_SIDE = 4;

struct GateGems {
    std::vector<GemShape> shapes;
    std::vector<Tile> places;  // They fit a square wall, for the shapes sorted by size.
};

// These, their order and their places decide where the gems of running events lie, so they must never change.
const GateGems& GemsOf(int gate) {
    static const std::array<GateGems, GATES> ALL{{
        {{{2, 2}, {3, 1}, {1, 2}, {1, 2}}, {{1, 1}, {1, 3}, {3, 0}, {0, 1}}},
        {{{2, 3}, {2, 1}, {2, 1}, {1, 3}, {1, 3}}, {{1, 2}, {0, 1}, {4, 0}, {3, 3}, {0, 0}}},
        {{{2, 1}, {2, 2}, {3, 1}, {3, 1}, {2, 3}, {2, 3}}, {{0, 2}, {4, 3}, {2, 1}, {0, 0}, {1, 5}, {4, 2}}},
        {{{3, 2}, {3, 3}, {1, 2}, {1, 4}, {1, 4}, {2, 2}, {2, 2}},
         {{2, 2}, {1, 0}, {5, 0}, {6, 3}, {0, 4}, {4, 5}, {0, 2}}},
        {{{2, 4}, {4, 4}, {2, 1}, {2, 1}, {3, 1}, {3, 1}, {1, 5}, {1, 5}},
         {{2, 1}, {0, 2}, {6, 3}, {7, 3}, {0, 0}, {1, 6}, {6, 1}, {4, 7}}},
    }};
    return ALL.at(std::clamp(gate, 0, GATES - 1));
}

bool Overlap(const Gem& a, const Gem& b) {
    return a.corner.x < b.corner.x + b.shape.width && b.corner.x < a.corner.x + a.shape.width &&
           a.corner.y < b.corner.y + b.shape.height && b.corner.y < a.corner.y + a.shape.height;
}

void ReportMissing(GemShape shape, int gate, WallSize size) {
    LogError("[HiddenObjects] The gem " + shape.Name() + " of gate " + std::to_string(gate) + " finds no room in " +
             std::to_string(size.columns) + "x" + std::to_string(size.rows) + " tiles");
}

}  // namespace

std::vector<Tile> Gem::Tiles() const {
    std::vector<Tile> tiles;
    for (int x = 0; x < shape.width; ++x)
        for (int y = 0; y < shape.height; ++y) tiles.push_back({corner.x + x, corner.y + y});
    return tiles;
}

std::vector<GemShape> HiddenObjectsGrid::GetFittingShapes(int gate, WallSize size) {
    auto shapes = GemsOf(gate).shapes;
    std::ranges::stable_sort(shapes, std::greater(), &GemShape::Area);
    std::erase_if(shapes, [&](GemShape shape) {
        bool fits = shape.width <= size.columns && shape.height <= size.rows;
        if (!fits) ReportMissing(shape, gate, size);
        return !fits;
    });
    auto area = [&] {
        int sum = 0;
        for (auto shape : shapes) sum += shape.Area();
        return sum;
    };
    while (!shapes.empty() && area() > size.Tiles()) {
        ReportMissing(shapes.front(), gate, size);
        shapes.erase(shapes.begin());
    }
    return shapes;
}

HiddenObjectsGrid::HiddenObjectsGrid(std::string_view seed, int gate, WallSize size, bool isTutorial)
    : m_gate(gate), m_size(size), m_isTutorial(isTutorial), m_random(seed) {
    constexpr int ATTEMPTS = 5;
    auto shapes = GetFittingShapes(gate, size);
    if (isTutorial) {
        PlaceAtFixedPlaces(shapes);
        return;
    }
    for (int attempt = 0; attempt < ATTEMPTS; ++attempt)
        if (PlaceAtRandom(shapes, /*skipsWhatDoesNotFit=*/false)) return;
    if (size.columns == size.rows && size.rows == std::min(gate, GATES - 1) + SMALLEST_SIDE)
        PlaceAtFixedPlaces(shapes);
    else
        PlaceAtRandom(shapes, /*skipsWhatDoesNotFit=*/true);
}

void HiddenObjectsGrid::PlaceAtFixedPlaces(const std::vector<GemShape>& shapes) {
    m_gems.clear();
    for (std::size_t i = 0; i < shapes.size(); ++i) m_gems.push_back({GemsOf(m_gate).places.at(i), shapes[i]});
}

bool HiddenObjectsGrid::PlaceAtRandom(const std::vector<GemShape>& shapes, bool skipsWhatDoesNotFit) {
    m_gems.clear();
    for (auto shape : shapes) {
        if (PlaceAtRandom(shape)) continue;
        if (!skipsWhatDoesNotFit) return false;
        ReportMissing(shape, m_gate, m_size);
    }
    return true;
}

bool HiddenObjectsGrid::PlaceAtRandom(GemShape shape) {
    constexpr int TRIES = 100;
    for (int i = 0; i < TRIES; ++i) {
        Gem gem{.shape = shape};
        gem.corner.y = m_random.Next(0, m_size.rows - shape.height + 1);
        gem.corner.x = m_random.Next(0, m_size.columns - shape.width + 1);
        if (std::ranges::any_of(m_gems, [&](auto& other) { return Overlap(gem, other); })) continue;
        m_gems.push_back(gem);
        return true;
    }
    return false;
}

const Gem* HiddenObjectsGrid::FindGemAt(Tile tile) const {
    auto found = std::ranges::find_if(m_gems, [&](auto& gem) { return gem.Covers(tile); });
    return found == m_gems.end() ? nullptr : &*found;
}

bool HiddenObjectsGrid::IsFound(const Gem& gem, const State& state) {
    return std::ranges::all_of(gem.Tiles(), [&](Tile tile) { return state.IsRevealed(tile); });
}

bool HiddenObjectsGrid::AreAllFound(const State& state) const {
    return std::ranges::all_of(m_gems, [&](auto& gem) { return IsFound(gem, state); });
}

int HiddenObjectsGrid::CountHitsToFindAll(const State& state) const {
    int hits = 0;
    for (auto& gem : m_gems)
        for (auto tile : gem.Tiles()) hits += state.IsRevealed(tile) ? 0 : 1 + state.IsIntactTwoHpPiece(tile);
    return hits;
}

void HiddenObjectsGrid::ChooseTwoHpPieces(int count, State& state) {
    if (m_isTutorial) {
        state.TwoHpPieces = {{1, 1}};
        return;
    }
    if (state.TwoHpPieces) return;
    std::vector<Tile> stones;
    for (int x = 0; x < m_size.columns; ++x)
        for (int y = 0; y < m_size.rows; ++y)
            if (!state.IsRevealed({x, y})) stones.push_back({x, y});
    int all = static_cast<int>(stones.size());
    count = std::min(count, all);
    for (int i = 0; i < count; ++i) std::swap(stones[i], stones[m_random.Next(i, all)]);
    stones.resize(count);
    state.TwoHpPieces = std::move(stones);
}

}  // namespace game::events::hideaway
