#include "driver/Bot.h"

#include "core/boosters/BoosterManager.h"
#include "core/boosters/ball/BoosterBall.h"
#include "core/hud/tutorials/TutorialHandler.h"
#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Destroyable.h"
#include "core/objects/Matchable.h"
#include "core/objects/MechanicHooks.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/goals/LevelGoals.h"
#include "core/rules/match/MatchManager.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "driver/View.h"
#include "engine/core/Game.h"
#include "engine/physics/Body.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Pointer.h"
#include "shared/contracts/signals/TutorialSignals.h"

namespace game::driver {
namespace {

using boosters::Booster;
using boosters::BoosterBall;
using objects::ComponentType;
using objects::CoreSceneObject;
using objects::Matchable;
using records::GoalType;
using Goal = records::LevelGoalsData::SingleGoal;
using Target = records::LevelGoalsData::GoalTarget;

// The worth of things, where a bubble that a goal asks for is worth about 1.
constexpr float ANY_BUBBLE = 0.1f;
constexpr float WANTED_OBSTACLE = 5, OTHER_OBSTACLE = 1;
constexpr float HIDING_OBSTACLE = 3;  // Any obstacle, while a wanted thing is not in sight and may be inside or behind.
constexpr float BELOW_RESCUABLE = 2.5f, NEAR_WANTED = 0.3f;
constexpr float MOVE = 2;            // What an ordinary move brings. A bird is worth its blast less the move it costs.
constexpr float MERGE_REACH = 0.9f;  // World units within which a new bird is likely to meet another one.
constexpr int FAILURES_TO_GIVE_UP = 3;

std::string GuidOf(const CoreSceneObject& object) {
    if (auto placed = object.GetLevelObject()) return placed->Data().TemplateGuid;
    auto spawned = object.GetSpawnable();
    return spawned ? spawned->TemplateGuid : "";
}

int ColourOf(const Entity& object) {
    if (auto obstacle = object.FindInParents<objects::Destroyable>()) return obstacle->MatchIndex();
    auto coloured = object.Find<objects::IColor>();
    return coloured ? coloured->GetMatchIndex() : -1;
}

int HealthOf(const Entity& object) {
    auto health = object.Find<objects::IHealth>();
    return health ? health->GetHealth() : 0;
}

Vec2 ToScreen(level::TevikLevel& level, Vec2 world) { return level.LevelCamera()->Camera()->ToScreen(world); }

bool IsOnScreen(Vec2 pixel) { return Area({}, Screen::Size()).Contains(pixel); }

// Finds a part of the piece that nothing covers.
std::optional<Vec2> PlaceToTap(level::TevikLevel& level, const Ref<Entity>& piece) {
    constexpr float OFFSET = 0.1f;
    for (Vec2 offset : {Vec2(), Vec2(0, -OFFSET), Vec2(0, OFFSET), Vec2(-OFFSET, 0), Vec2(OFFSET, 0)}) {
        Vec2 pixel = ToScreen(level, piece->Position() + offset);
        auto listener = IsOnScreen(pixel) ? Pointers::FindListener<IPointerDown>(View::HitAt(pixel)) : nullptr;
        if (listener && listener->IsChildOf(piece.Ptr())) return pixel;
    }
    return {};
}

std::vector<Ref<BoosterBall>> ReadyBirds(level::TevikLevel& level) {
    std::vector<Ref<BoosterBall>> birds;
    for (auto& booster : level.Boosters()->Boosters()) {
        auto bird = booster ? booster.As<BoosterBall>() : nullptr;
        if (bird && bird->IsActiveAndEnabled() && !bird->IsExploding() && !bird->IsMerging()) birds.push_back(bird);
    }
    return birds;
}

int Missing(rules::LevelGoals& goals, const Goal& goal) {
    if (goal.Type == GoalType::Reward) return 1;
    return goal.Amount - (goal.Type == GoalType::Collect ? goals.ActiveGoalFlierCount(goal) : 0);
}

}  // namespace

// Board judges the moves that are possible at one moment.
class Bot::Board {
public:
    struct Move {
        float worth = 0;
        std::vector<Ref<Entity>> pieces;  // A tap on any of them makes the move. The best one is first.
        std::vector<Attack> attacks;
    };

    explicit Board(const Bot& bot) : m_bot(bot), m_level(*bot.m_level), m_birds(ReadyBirds(m_level)) {
        m_movesLeft = m_level.LevelGoals()->Progress()->MovesLeft();
        FindWishes();
        FindWantedThings();
    }

    std::vector<Move> Moves() {
        std::vector<Move> moves;
        for (auto& group : m_level.Matcher()->FindAllMatches()) moves.push_back(Match(group.front()));
        for (auto& bird : m_birds) moves.push_back(SetOff(bird));
        return moves;
    }

private:
    struct Wish {
        Goal goal;
        float weight = 1;
    };

    // The goal that is furthest behind counts most. Locks and dispensers in view add what they collect.
    void FindWishes() {
        auto& goals = *m_level.LevelGoals();
        float furthest = 0;
        for (auto& goal : goals.Progress()->Goals()) {
            int missing = Missing(goals, *goal);
            if (missing < 1) continue;
            float share = static_cast<float>(missing) / static_cast<float>(std::max(missing, goal->OriginalAmount));
            m_wishes.push_back({*goal, share});
            furthest = std::max(furthest, share);
        }
        for (auto& wish : m_wishes) wish.weight = 0.5f + 0.5f * wish.weight / furthest;
        for (auto& [id, object] : m_level.LevelObjectInstances()) {
            auto collector = object && object->Owner()->IsActive() ? object->Find<objects::ICollector>() : nullptr;
            if (collector && collector->Collecting() && collector->RequiredAmountLeft() > 0 &&
                m_level.Matcher()->IsVisibleOrCloseToVisible(object->Owner(), 1))
                m_wishes.push_back({collector->GetReferenceGoal()});
        }
    }

    void FindWantedThings() {
        auto look = [&](const Ref<CoreSceneObject>& object) {
            if (!object || !object->Owner()->IsActive() || object->HasType(ComponentType::Matchable)) return;
            if (!m_level.Matcher()->IsVisible(object->Owner())) return;
            Vec2 at = object->Owner()->Position();
            if (object->HasType(ComponentType::Rescuable) || object->Find<objects::IKey>())
                m_rescuables.push_back(at);
            else if (WishFor(*object) > 0)
                m_wanted.push_back(at);
        };
        for (auto& [id, object] : m_level.LevelObjectInstances()) look(object);
        for (auto& object : m_level.Spawner()->SpawnedObjects())
            if (object && !object->LevelObject()) look(object);
        m_searches = m_wanted.empty() && m_rescuables.empty() &&
                     std::ranges::any_of(m_wishes, [](auto& wish) { return wish.goal.Target != Target::Matchable; });
    }

    // An element gives itself and what it releases. A segment of a bar gives what its bar does.
    bool Gives(const CoreSceneObject& object, const std::string& guid) const {
        if (m_level.CountsAsSame(guid, GuidOf(object))) return true;
        auto source = object.OwnerPtr()->FindInParents<objects::ILevelGoal>();
        auto released = source ? source->GetOverrideCollectableTemplate() : nullptr;
        return released && m_level.CountsAsSame(guid, m_level.TemplateManagerRef()->GetSpawnableTemplateGuid(released));
    }

    float WishFor(const CoreSceneObject& object) const {
        float weight = 0;
        bool isBubble = object.HasType(ComponentType::Matchable);
        int colour = ColourOf(*object.OwnerPtr());
        for (auto& [goal, goalWeight] : m_wishes) {
            if (isBubble != (goal.Target == Target::Matchable)) continue;
            if (goal.TargetId >= 0 && colour >= 0 && goal.TargetId != colour) continue;
            if (isBubble || Gives(object, goal.TargetGuid)) weight += goalWeight;
        }
        return weight;
    }

    // Removing something is also worth what it clears: the way down for an egg, or the way to a wanted obstacle.
    float WorthOfPlace(Vec2 at) const {
        float worth = 0, nearest = 0;
        for (Vec2 rescuable : m_rescuables) {
            Vec2 way = rescuable - at;
            if (m_level.IsWaterLevel()) way.y = -way.y;  // A duck floats up.
            if (way.y > 0 && std::abs(way.x) < 0.35f + 0.2f * way.y) worth += BELOW_RESCUABLE / (1 + way.y);
        }
        for (Vec2 wanted : m_wanted) nearest = std::max(nearest, 1 - Distance(wanted, at) / 1.5f);
        return worth + NEAR_WANTED * nearest;
    }

    float WorthOfBubble(const Matchable& bubble) const {
        float count = bubble.Large() ? Matchable::LARGE_MATCHABLE_COUNTS_AS : 1;
        float extra = bubble.IsMagic() || bubble.Chained() ? OTHER_OBSTACLE : 0;
        return ANY_BUBBLE + extra + count * WishFor(bubble) + WorthOfPlace(bubble.OwnerPtr()->Position());
    }

    float Hit(const Ref<Entity>& obstacle, const char* how, Move& move) const {
        auto object = obstacle->Find<CoreSceneObject>();
        if (!object) return OTHER_OBSTACLE;
        if (int health = HealthOf(*obstacle); health > 0) {
            auto kind = GuidOf(*object) + how;
            move.attacks.push_back({kind, InThisLife(obstacle), health});
            auto failures = m_bot.m_failures.find(kind);
            if (failures != m_bot.m_failures.end() && failures->second >= FAILURES_TO_GIVE_UP) return 0;
        }
        float wish = object->HasType(ComponentType::Rescuable) ? 0 : WishFor(*object);
        float worth = std::max(WANTED_OBSTACLE * wish, m_searches ? HIDING_OBSTACLE : OTHER_OBSTACLE);
        if (object->HasType(ComponentType::BoosterBlock)) worth += WANTED_OBSTACLE;
        return worth + 2 * WorthOfPlace(obstacle->Position());
    }

    Move Match(const Ref<Matchable>& first) {
        Move move;
        rules::MatchManager::Matchables group;
        for (auto& listener : m_level.Matcher()->FindTouchingMatchables(first, group)) {
            auto obstacle = listener.As<Component>()->Owner();
            auto object = obstacle->Find<CoreSceneObject>();
            if (object && object->HasType(ComponentType::Rock)) continue;  // Only blasts break a rock.
            if (int colour = ColourOf(*obstacle); colour < 0 || colour == first->Index())
                move.worth += Hit(obstacle, " match", move);
        }
        for (auto& bubble : group) {
            move.worth += WorthOfBubble(*bubble);
            move.pieces.push_back(bubble->Owner());
        }
        bool makesBird = std::ssize(group) >= parameters::BoosterConstraints::NormalMatch ||
                         std::ranges::any_of(group, [](auto& bubble) { return bubble->Large(); });
        if (makesBird && m_movesLeft > 1) PlanBird(move);
        return move;
    }

    // The bird appears where the group is tapped, so the tap goes where the bird would be worth most.
    void PlanBird(Move& move) const {
        float size = std::min(static_cast<float>(move.pieces.size()), 10.0f);
        auto worthAt = [&](const Ref<Entity>& piece) {
            Vec2 at = piece->Position();
            float merge = 0, inLine = 0;
            for (auto& bird : m_birds)
                if (bird->GetBirdType() == records::BirdType::Rusk)
                    merge = std::max(merge, 1 - Distance(bird->Owner()->Position(), at) / MERGE_REACH);
            for (Vec2 wanted : m_wanted) inLine += std::abs(wanted.y - at.y) < 0.4f ? 1 : 0;
            return 1 + 0.3f * size + 8 * merge + std::min(inLine, 4.0f);
        };
        std::ranges::stable_sort(move.pieces, std::greater(), worthAt);
        move.worth += worthAt(move.pieces.front());
    }

    Move SetOff(const Ref<BoosterBall>& bird) {
        Move move{.pieces = {bird->Owner()}};
        std::vector<Ref<Booster>> chain{bird};
        std::set<const Entity*> seen{bird->OwnerPtr()};
        for (std::size_t i = 0; i < chain.size(); ++i) {
            for (auto& collider : Blasted(chain[i])) {
                auto object = collider->OwnerPtr()->FindInParents<CoreSceneObject>();
                if (!object || !seen.insert(object->OwnerPtr()).second) continue;
                if (auto bubble = object->Find<Matchable>()) {
                    move.worth += WorthOfBubble(*bubble);
                    continue;
                }
                if (auto booster = object->Find<Booster>()) chain.push_back(booster);
                if (object->Find<objects::IBlastable>()) move.worth += Hit(object->Owner(), " blast", move);
            }
        }
        // A bird that is kept may merge or find a better target, unless the moves run out first.
        bool canWait = m_movesLeft > std::ssize(m_birds) + 1 && !bird->IsFinalForm();
        if (canWait) move.worth -= MOVE;
        return move;
    }

    boosters::BoosterExplosion::Colliders Blasted(const Ref<Booster>& booster) const {
        boosters::BoosterExplosion::Colliders colliders;
        m_level.BoosterExplosion()->FindCollidersForBoosterType(booster, colliders, 1);
        boosters::BoosterExplosion::CleanColliderResultsBehindBirdProofBarriers(booster->Owner(),
                                                                                /*noBirdProofEffect=*/true, colliders);
        return colliders;
    }

    const Bot& m_bot;
    level::TevikLevel& m_level;
    std::vector<Ref<BoosterBall>> m_birds;
    std::vector<Wish> m_wishes;
    std::vector<Vec2> m_wanted, m_rescuables;  // Only those in view.
    bool m_searches = false;                   // Whether a goal asks for things of which none is in view.
    int m_movesLeft = 0;
};

Bot::Bot(Ref<level::TevikLevel> level) : m_level(std::move(level)) {}

bool Bot::HasSettled() const {
    constexpr float SLOW = 0.3f;  // World units a second.
    auto& pieces = m_level->Spawner()->GetAllSpawnables();
    return !pieces.empty() && !m_level->LevelCamera()->IsCameraMoving() &&
           std::ranges::none_of(pieces, [](auto& piece) {
               auto body = piece->RigidBody2D();
               auto bird = piece->AsBooster().template As<BoosterBall>();
               return (body && body->Velocity().Length() > SLOW) || (bird && bird->IsMerging());
           });
}

bool Bot::AreGoalsMet() const {
    auto& goals = *m_level->LevelGoals();
    auto& all = goals.Progress()->Goals();
    return !all.empty() && std::ranges::all_of(all, [&](auto& goal) { return Missing(goals, *goal) < 1; });
}

bool Bot::HasMove() const {
    auto canTap = [&](auto& piece) { return PlaceToTap(*m_level, piece->Owner()).has_value(); };
    return std::ranges::any_of(ReadyBirds(*m_level), canTap) ||
           std::ranges::any_of(m_level->Matcher()->FindAllMatches(),
                               [&](auto& group) { return std::ranges::any_of(group, canTap); });
}

void Bot::LearnFromLastMove() {
    std::map<std::string, bool> worked;
    for (auto& [kind, target, health] : std::exchange(m_lastAttacks, {}))
        worked[kind] |= !target || !target->IsActive() || HealthOf(*target) != health;
    for (auto& [kind, hadEffect] : worked) m_failures[kind] = hadEffect ? 0 : m_failures[kind] + 1;
}

std::optional<Vec2> Bot::Choose(Aim aim) {
    LearnFromLastMove();
    auto moves = Board(*this).Moves();
    std::ranges::stable_sort(moves, {}, [&](auto& move) { return aim == Aim::Win ? -move.worth : move.worth; });
    for (auto& move : moves) {
        for (auto& piece : move.pieces) {
            auto place = PlaceToTap(*m_level, piece);
            if (!place) continue;
            m_lastAttacks = move.attacks;
            return place;
        }
    }
    return {};
}

std::vector<Vec2> Bot::TutorialTaps() const {
    auto& tutorial = m_level->TutorialHandler();
    auto* step = tutorial && tutorial->IsTutorialRunning() ? tutorial->LastTutorialStepEvent() : nullptr;
    if (!step) return {};
    std::vector<Vec2> taps;
    // Targets are given as places in the world. The screen centre that some steps add in pixels is outside the view.
    for (Vec2 target : step->ClickPositions)
        if (Vec2 pixel = ToScreen(*m_level, target); IsOnScreen(pixel)) taps.push_back(pixel);
    if (!taps.empty()) return taps;
    // A step that is about a button lifts that button above the shade.
    for (auto& canvas : m_level->CoreHUD()->FindAllInChildren<Canvas>())
        if (canvas->OverridesSorting() && !canvas->IsRoot()) taps.push_back(View::OnScreen(*canvas->Owner()).Center());
    for (auto& group : m_level->Matcher()->FindAllMatches())
        if (Vec2 pixel = ToScreen(*m_level, group.front()->Owner()->Position()); IsOnScreen(pixel))
            taps.push_back(pixel);
    taps.push_back(Screen::Size() / 2);
    return taps;
}

}  // namespace game::driver
