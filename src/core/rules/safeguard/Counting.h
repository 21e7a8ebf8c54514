// How many items of a goal can still reach the player. Elements answer for themselves and for what they hold.
#pragma once
#include <optional>
#include <string>

#include "engine/core/Ref.h"

namespace game::level {
class TemplateManager;
}

namespace game::rules {

class LevelElementEqualityMapping;

class ObjectScope {  // It names the element to count and the object that must count it.
public:
    // Instantiated: the one asked is in the level. Potential: it stands for what would be spawned.
    enum class Kind { Instantiated, Potential };
    Kind ScopeKind = Kind::Instantiated;
    std::optional<std::string> TargetGuid, CheckerGuid;  // Without a value, only the colour counts.
    int TargetMatchIndex = -1;                           // A negative one means any.
    int CheckerMatchIndex = 0;
    int HpOrState = 0;  // It is that of a potential one.
    Ref<level::TemplateManager> TemplateManager;
    Ref<LevelElementEqualityMapping> ElementEqualityMapping;

    bool IsInstantiated() const { return ScopeKind == Kind::Instantiated; }

    bool IsPotential() const { return ScopeKind == Kind::Potential; }

    bool IsSameElement() const;  // Compares the one that is asked with the target.

    bool HasIndex(int index) const { return TargetMatchIndex < 0 || TargetMatchIndex == index; }
};

struct CountResult {
    int SpawnableFound = 0;    // These may still be produced.
    int PrePlacedFound = 0;    // These are in the level.
    int FoundOutOfBounds = 0;  // They are too far from the collector that waits for them.
    int MatchableFound = 0;    // The bubbles of the colour.
    bool IsInfinite = false;   // There is a source without a limit.

    int TotalFound() const { return SpawnableFound + PrePlacedFound; }

    CountResult Infinite() {
        IsInfinite = true;
        return *this;
    }

    std::string Print() const;

    friend CountResult operator+(const CountResult& a, const CountResult& b) {
        return {a.SpawnableFound + b.SpawnableFound, a.PrePlacedFound + b.PrePlacedFound,
                a.FoundOutOfBounds + b.FoundOutOfBounds, a.MatchableFound + b.MatchableFound,
                a.IsInfinite || b.IsInfinite};
    }

    CountResult& operator+=(const CountResult& other) { return *this = *this + other; }

    friend bool operator==(const CountResult&, const CountResult&) = default;
};

// Counting may change the one that is asked: ask once for each query.
class IQueryObjectCounter {
public:
    virtual ~IQueryObjectCounter() = default;
    virtual CountResult Count() = 0;
};

class IMatchableCountProvider {
public:
    virtual ~IMatchableCountProvider() = default;
    virtual CountResult CountMatchables(const ObjectScope& scope) = 0;
};

class IMatchableSpawnerCountProvider {  // It counts the bubbles that it can still produce.
public:
    virtual ~IMatchableSpawnerCountProvider() = default;
    virtual CountResult CountSpawnerMatchables(const ObjectScope& scope) = 0;
};

class IMechanicCounterProvider {  // Objects that may themselves be the element to count implement this.
public:
    virtual ~IMechanicCounterProvider() = default;
    virtual CountResult OnCount(const ObjectScope& scope) = 0;
};

class ISpawnerCountProvider {  // It counts other items that it can still produce.
public:
    virtual ~ISpawnerCountProvider() = default;
    virtual CountResult OnSpawnerCount(const ObjectScope& scope) = 0;
};

class INestedTarget {  // It breaks into more of its own kind.
public:
    virtual ~INestedTarget() = default;
    virtual int GetRecursiveTargetAmount() = 0;  // It counts itself and all that come out of it.
};

class ICoinHolder {
public:
    virtual ~ICoinHolder() = default;
    virtual int Coins() const = 0;
};

class IMissingCountProvider {
public:
    virtual ~IMissingCountProvider() = default;
    virtual int CalculateMissing(const CountResult& result, int requiredAmount) = 0;
};

}  // namespace game::rules
