// The gems behind the stones of one wall. Only the broken stones are stored, so the same seed must always hide the
// same gems, on every device and in every version.
#pragma once
#include "events/kinds/hideaway/HiddenObjectsEvent.h"
#include "framework/data/SeededRandom.h"

namespace game::events::hideaway {

struct GemShape {  // In tiles.
    int width = 1, height = 1;

    int Area() const { return width * height; }

    std::string Name() const { return std::to_string(width) + "x" + std::to_string(height); }

    friend bool operator==(GemShape, GemShape) = default;
};

struct Gem {
    Tile corner;  // The upper left one.
    GemShape shape;

    bool Covers(Tile tile) const {
        return tile.x >= corner.x && tile.y >= corner.y && tile.x < corner.x + shape.width &&
               tile.y < corner.y + shape.height;
    }

    std::vector<Tile> Tiles() const;  // Column by column.
};

class HiddenObjectsGrid {
public:
    // The seed text must name the event, the gate and the player. Nobody finds the gems of the tutorial's wall by luck:
    // it hides them at fixed places.
    HiddenObjectsGrid(std::string_view seed, int gate, WallSize size, bool isTutorial);

    // The gems of a gate that fit a wall of this size, the largest first.
    static std::vector<GemShape> GetFittingShapes(int gate, WallSize size);

    const std::vector<Gem>& Gems() const { return m_gems; }

    const Gem* FindGemAt(Tile tile) const;
    static bool IsFound(const Gem& gem, const HiddenObjectsEventState& state);
    bool AreAllFound(const HiddenObjectsEventState& state) const;
    int CountHitsToFindAll(const HiddenObjectsEventState& state) const;

    // Chooses the stones that need two hits. Those in the state are kept.
    void ChooseTwoHpPieces(int count, HiddenObjectsEventState& state);

    int Draw(int count) { return m_random.Next(0, count); }  // For the look of the stones.

private:
    bool PlaceAtRandom(const std::vector<GemShape>& shapes, bool skipsWhatDoesNotFit);
    bool PlaceAtRandom(GemShape shape);
    void PlaceAtFixedPlaces(const std::vector<GemShape>& shapes);

    const int m_gate;
    const WallSize m_size;
    const bool m_isTutorial;
    data::SeededRandom m_random;
    std::vector<Gem> m_gems;
};

}  // namespace game::events::hideaway
