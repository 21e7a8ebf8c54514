/*
 * Chooses what magic attacks aim at, by three rules that start from the same list of visible
 * objects. Normal bubbles get a list sorted by score, which adds up what the target is, whether a
 * collector or else a level goal wants it, its state and its place ahead of an object to be
 * rescued. Large bubbles get the spot whose blast area holds the most. Automatic attacks draw at
 * random from buckets in a fixed order of preference. OnLevelLoaded must run before the searches,
 * as they read the level and the collectors and chains it gathers.
 */
#include "core/rules/magic/MagicTargeting.h"

#include "core/boosters/BoosterBlock.h"
#include "core/boosters/blocks/BoosterGem.h"
#include "core/boosters/blocks/BoosterTNT.h"
#include "core/boosters/explosion/BoosterExplosion.h"
#include "core/level/format/LevelGoalsDataRuntime.h"
#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/mechanics/chains/Chain.h"
#include "core/objects/ComponentType.h"
#include "core/objects/CoreSceneObject.h"
#include "core/objects/Destroyable.h"
#include "core/objects/GoalElement.h"
#include "core/objects/LevelElement.h"
#include "core/objects/LevelObject.h"
#include "core/objects/Matchable.h"
#include "core/objects/MechanicHooks.h"
#include "core/objects/SpawnInfo.h"
#include "core/objects/Spawnable.h"
#include "core/objects/TrappedMatchable.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/goals/LevelGoals.h"
#include "core/rules/magic/MagicManager.h"
#include "core/rules/match/MatchManager.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "foundation/records/Levels.h"
#include "foundation/records/enums/BoosterEnums.h"

namespace game::rules {

using objects::ComponentType;
using objects::CoreSceneObject;
using objects::IBlastTargetable;
using objects::ICollector;
using objects::IMagicTarget;
using GoalTarget = records::LevelGoalsData::GoalTarget;

// The components of one target that decide its score.
struct MagicTargeting::Parts {
    // The target must not be null. A component that it lacks stays null, and the checks below rely
    // on that.
    explicit Parts(const Ref<Entity>& target)
        : object(target),
          bubble(target->Find<objects::Matchable>()),
          destroyable(target->Find<objects::Destroyable>()),
          gem(target->Find<boosters::BoosterGem>()),
          tnt(target->Find<boosters::BoosterTNT>()),
          contents(target->Find<objects::SpawnInfo>()),
          special(target->Find<IMagicTarget>()) {}

    // Returns the colour of the bubbles that the target is or gives.
    std::optional<int> BubbleColor() const {
        // A bubble's own index goes first, then a trapped bubble's, then the paint colour of a
        // special target. An empty result equals no colour in the comparisons made by the scoring.
        if (bubble) return bubble->Index();
        if (destroyable.As<objects::TrappedMatchable>()) return destroyable->MatchIndex();
        return special ? special->PaintColor() : std::nullopt;
    }

    bool IsLargePigBalloon() const { return special && special->IsLargePigBalloon(); }

    bool HasTntState(boosters::BoosterTNT::State state) const { return tnt && tnt->CurrentState() == state; }

    bool IsChained() const {
        return bubble ? bubble->Chained() : gem ? gem->Chained() : HasTntState(boosters::BoosterTNT::State::chained);
    }

    Ref<Entity> object;
    Ref<objects::Matchable> bubble;
    Ref<objects::Destroyable> destroyable;
    Ref<boosters::BoosterGem> gem;
    Ref<boosters::BoosterTNT> tnt;
    Ref<objects::SpawnInfo> contents;
    Ref<IMagicTarget> special;
};

// A path starts at a rescuable object or a key. With a zero direction, IsInRescuePath accepts
// targets on all sides of the origin.
struct MagicTargeting::RescuePath {
    Vec2 origin, direction;
};

void CustomPriorityCategory::Describe(Fields& f) { f("name", name)("score", score)("objects", objects); }

void MagicTargeting::Describe(Fields& f) {
    f("m_rescuePathCalculationRange", m_rescuePathCalculationRange)("m_customCategories", m_customCategories);
    f("m_subGoalScore", m_subGoalScore)("m_dispenserScore", m_dispenserScore)("m_chainAnchorScore", m_chainAnchorScore);
    f("m_levelGoalScore", m_levelGoalScore)("m_inRescuePathScore", m_inRescuePathScore);
    f("m_largePigBalloonBonusScore", m_largePigBalloonBonusScore)("m_extraScorePerMissingHP", m_extraScorePerMissingHP);
    f("m_sandContentsExtraScore", m_sandContentsExtraScore)("m_chainedScore", m_chainedScore);
    f("m_glassTrappedScore", m_glassTrappedScore)("m_matchableScore", m_matchableScore);
    f("m_additionalHitScoreReduction", m_additionalHitScoreReduction);
}

void MagicTargeting::OnLevelLoaded(const Ref<level::TevikLevel>& level,
                                   std::vector<std::string> specialCollectiblesGuids) {
    m_level = level;
    m_specialCollectiblesGuids = std::move(specialCollectiblesGuids);
    m_collectorsInLevel.clear();
    m_chainsInLevel.clear();
    for (auto& [id, object] : level->LevelObjectInstances()) {
        if (!object) continue;
        if (auto collector = object->Find<ICollector>()) m_collectorsInLevel.push_back(collector);
        if (auto chain = object->Find<mechanics::Chain>()) m_chainsInLevel.push_back(chain);
    }
}

// --- Candidates

static bool AllowsTargeting(const Ref<Entity>& object) {
    auto targetable = object->FindInChildren<IBlastTargetable>();
    return targetable && targetable->AllowTargeting();
}

static void AddOnce(std::vector<Ref<Entity>>& objects, const Ref<Entity>& object) {
    if (std::ranges::find(objects, object) == objects.end()) objects.push_back(object);
}

// Returns the spawned objects, then the placed ones.
std::vector<Ref<Entity>> MagicTargeting::VisibleObjects() const {
    std::vector<Ref<Entity>> visible;
    for (auto& spawned : m_level->Spawner()->SpawnedObjects())
        if (spawned && std::ranges::count(m_specialCollectiblesGuids, spawned->TemplateGuid) == 0)
            visible.push_back(spawned->Owner());
    // An object found in both lists gets one entry; two would double its chance in a random draw.
    for (auto& [id, placed] : m_level->LevelObjectInstances())
        if (placed && !placed->IsInsideLeafPile()) AddOnce(visible, placed->Owner());
    std::erase_if(visible, [&](auto& object) { return !object->IsActive() || !m_level->Matcher()->IsVisible(object); });
    return visible;
}

bool MagicTargeting::IsVisibleAndInCameraView(const Ref<Entity>& object) const {
    constexpr float MAX_DISTANCE = 2.5f;
    auto special = object->Find<IMagicTarget>();
    auto point = special ? special->MagicHitPoint() : nullptr;
    // Viewport coordinates run from 0 to 1 inside the picture, so (0.5, 1.2) lies outside and
    // fails. The hit point is tested if there is one, because the flyer aims at it.
    Vec2 view = m_level->LevelCamera()->Camera()->ToViewport((point ? point : object)->Position());
    return m_level->Matcher()->IsVisible(object, MAX_DISTANCE) && std::min(view.x, view.y) > 0 &&
           std::max(view.x, view.y) < 1;
}

// --- The scored rule, for normal magic bubbles

void MagicTargeting::AddTargets(const Ref<Entity>& object, Targets& targets) {
    auto special = object->Find<IMagicTarget>();
    auto guid = special ? special->CollectionGuid() : "";
    if (guid.empty()) guid = objects::TemplateGuidOf(object);
    // A target made of parts gives one entry per part, with the guid of the whole, so that
    // collectors and goals still recognise it. The parts are added without the AllowsTargeting
    // test.
    if (auto parts = special ? special->MagicParts() : std::nullopt)
        for (auto& part : *parts) targets.push_back({.target = part, .targetGuid = guid});
    else if (AllowsTargeting(object))
        targets.push_back({.target = object, .targetGuid = guid});
}

MagicTargeting::Targets MagicTargeting::GetAttackTargetsScorePrioritised(int chainedMagicHits) const {
    auto inView = VisibleObjects();
    std::erase_if(inView, [&](auto& object) { return !IsVisibleAndInCameraView(object); });
    auto paths = GenerateRescuePaths(inView);
    Targets candidates, targets;
    for (auto& object : inView) AddTargets(object, candidates);
    for (auto& entry : candidates) {
        Parts parts(entry.target);
        // At the limit magic bubbles stop being targets, so a chain of hits cannot go on without
        // end.
        if (parts.bubble && parts.bubble->IsMagic() && chainedMagicHits >= MAGIC_CHAIN_SAFETY_LIMIT) continue;
        // A collector that wants the target replaces the goal score, even if its own score is 0,
        // so a target is not counted under both.
        auto collected = CollectorScore(parts, entry.targetGuid);
        entry.priority = GetBasePriorityScore(parts) + (collected ? *collected : GoalScore(parts, entry.targetGuid)) +
                         StateScore(parts);
        if (IsInRescuePath(entry.target->Position(), paths)) entry.priority += m_inRescuePathScore;
        targets.push_back(entry);
    }
    SortTargetsByPrio(targets);
    return targets;
}

void MagicTargeting::SortTargetsByPrio(Targets& targets) {
    // Shuffling first and sorting stably puts equal priorities in random order: 5, 9, 5 gives 9
    // and then the two fives either way round.
    Random::Shared().Shuffle(targets);
    std::ranges::stable_sort(targets, std::greater(), &PrioritisedMagicTarget::priority);
}

// The list must not be empty. A target that takes no more attacks leaves it; otherwise it stays
// with a lower score. With a reduction of 3, priorities 10 and 8 become 7 and 8, so the next
// bubble goes to the second target.
void MagicTargeting::OnFirstTargetClaimed(Targets& targets) const {
    if (!AllowsTargeting(targets[0].target)) {
        targets.erase(targets.begin());
        return;
    }
    targets[0].priority -= m_additionalHitScoreReduction;
    SortTargetsByPrio(targets);
}

int MagicTargeting::GetBasePriorityScore(const Parts& parts) const {
    if (parts.bubble) return m_matchableScore;
    auto guid = objects::TemplateGuidOf(parts.object);
    auto original = guid.empty() ? nullptr : m_level->TemplateManagerRef()->GetSceneObjectByGuid(guid);
    // Categories are searched in list order and the first that holds the template wins, so an
    // object listed in two gets the earlier score. An object without a known template scores 0.
    for (auto& category : m_customCategories)
        if (original && std::ranges::count(category.objects, original) > 0) return category.score;
    return 0;
}

// Returns nothing when no collector wants the target.
std::optional<int> MagicTargeting::CollectorScore(const Parts& parts, const std::string& guid) const {
    std::optional<int> score;
    for (auto& collector : m_collectorsInLevel) {
        auto object = collector ? collector.As<Component>()->Owner() : nullptr;
        if (!object || !object->IsActive() || !m_level->Matcher()->IsVisible(object)) continue;
        if (collector->RequiresKey() || !collector->Collecting() || collector->DeprioritizeAsMagicMatchableTarget())
            continue;
        auto kind = collector->CollectorKind();
        // A Lock goes by colour whatever it collects, an ObjectLock by guid, and the other kinds
        // by their collect type. Colour 3 becomes the text "3", the form in which
        // HasTargetInSpawnInfo compares colours.
        bool byColor = kind == ICollector::Kind::Lock ||
                       (kind != ICollector::Kind::ObjectLock && collector->CollectType() == GoalTarget::Matchable);
        auto reference = byColor ? std::to_string(collector->CollectIndex()) : collector->CollectObjectGuid();
        bool isWanted =
            byColor ? parts.BubbleColor() == collector->CollectIndex() : m_level->CountsAsSame(reference, guid);
        if (!isWanted && !HasTargetInSpawnInfo(reference, parts.contents)) continue;
        bool isDispenser = kind == ICollector::Kind::Dispenser || kind == ICollector::Kind::PufferfishDispenser;
        // Scores add up over collectors: a target wanted by one dispenser and one collector of
        // another kind gets both scores.
        score = score.value_or(0) + (isDispenser ? m_dispenserScore : m_subGoalScore);
    }
    return score;
}

int MagicTargeting::GoalScore(const Parts& parts, const std::string& guid) const {
    auto counts = [&](const records::LevelGoalsData::SingleGoal& goal) {
        // A colour goal also counts what is inside the target: contents whose spawn guid is the
        // text "4" match a goal with TargetId 4.
        if (goal.Target == GoalTarget::Matchable)
            return parts.BubbleColor() == goal.TargetId ||
                   (parts.contents && parts.contents->SpawnGuid() == std::to_string(goal.TargetId));
        // A negative TargetId accepts any variant; otherwise the destroyable's match index or the
        // gem's index must agree. A bubble can meet such a guid goal through its contents alone.
        bool isVariant = goal.TargetId < 0 || (parts.destroyable && parts.destroyable->MatchIndex() == goal.TargetId) ||
                         (parts.gem && parts.gem->Index() == goal.TargetId);
        return isVariant && ((!parts.bubble && m_level->CountsAsSame(goal.TargetGuid, guid)) ||
                             HasTargetInSpawnInfo(goal.TargetGuid, parts.contents));
    };
    int score = 0;
    for (auto& goal : m_level->LevelGoals()->Progress()->Goals())
        if (goal->Amount != 0 && counts(*goal)) score += m_levelGoalScore;
    return score;
}

int MagicTargeting::StateScore(const Parts& parts) const {
    auto holdsTarget = [&](const Ref<mechanics::Chain>& chain) {
        return chain && chain->IsActiveAndEnabled() &&
               (chain->AnchorOne() == parts.object || chain->AnchorTwo() == parts.object);
    };
    int score = 0;
    // This is a single bonus, however many chains are anchored to the target.
    if (std::ranges::any_of(m_chainsInLevel, holdsTarget)) score += m_chainAnchorScore;
    if (parts.IsLargePigBalloon()) score += m_largePigBalloonBonusScore;
    if (parts.contents && (!parts.contents->SpawnGuid().empty() || parts.contents->SpawnIndex() >= 0))
        score += m_sandContentsExtraScore;
    // Lost health counts per point: a target with health 3 and 1 left adds the extra score twice.
    // The max keeps a current health above the starting value from turning this negative.
    if (parts.destroyable)
        score += std::max(0, parts.destroyable->Data().Health - parts.destroyable->CurrentHealth()) *
                 m_extraScorePerMissingHP;
    if (parts.IsChained()) score += m_chainedScore;
    if (parts.HasTntState(boosters::BoosterTNT::State::glassTrapped)) score += m_glassTrappedScore;
    return score;
}

// The reference is a template's guid, or a colour as text.
bool MagicTargeting::HasTargetInSpawnInfo(const std::string& reference, const Ref<objects::SpawnInfo>& contents) const {
    if (!contents) return false;
    bool isOfColor = reference == std::to_string(contents->SpawnIndex());
    if (contents->SpawnGuid().empty()) return isOfColor;
    if (m_level->CountsAsSame(reference, contents->SpawnGuid())) return true;
    auto held = m_level->TemplateManagerRef()->GetSpawnableTemplateSceneObjectByGuid(contents->SpawnGuid());
    if (!held) return false;
    // A matching colour settles it when the held template is a destroyable with a bubble colour.
    // Other templates go on to the count below.
    if (Parts parts(held); isOfColor && parts.destroyable && parts.BubbleColor()) return true;

    // Last, the held template is asked how much it would add to a goal for this reference. The
    // goal object is made for this question and is separate from the level's own goals.
    auto goal = New<records::LevelGoalsData::SingleGoal>();
    goal->TargetGuid = reference;
    int count = 0;
    if (auto counter = held->Find<objects::ILevelGoal>())
        counter->OnOverrideCount({.GoalTarget = GoalTarget::Spawnable,
                                  .Targeting = held,
                                  .Goal = goal,
                                  .LevelSpawnData = m_level->SpawnDefinitions()->Data(),
                                  .SpawnIndex = -1},
                                 count);
    return count > 0;
}

std::vector<MagicTargeting::RescuePath> MagicTargeting::GenerateRescuePaths(
    const std::vector<Ref<Entity>>& inView) const {
    objects::ForceFields fields(m_level);
    Vec2 ahead{0, m_level->LevelCamera()->DoWaypointsGoUp() ? 1.0f : -1.0f};
    std::vector<RescuePath> paths;
    for (auto& object : inView) {
        auto element = object->Find<CoreSceneObject>();
        // Where the force fields give no direction, the path follows the camera's waypoints,
        // straight up or down.
        if ((element && element->HasType(ComponentType::Rescuable)) || object->Find<objects::IKey>())
            paths.push_back({object->Position(), fields.DirectionAt(object->Position()).value_or(ahead)});
    }
    return paths;
}

bool MagicTargeting::IsInRescuePath(Vec2 position, const std::vector<RescuePath>& paths) const {
    return std::ranges::any_of(paths, [&](auto& path) {
        Vec2 way = position - path.origin;
        // The dot product is positive within 90 degrees of the direction. For direction (0, 1), a
        // target at offset (1, 2) gives 2 and is ahead, at a distance of about 2.24; one at (1,
        // -2) gives -2 and is out. A zero offset needs its own test, as its product is 0 although
        // the target sits on the origin.
        bool isAhead = Dot(way, path.direction) > 0 || way == Vec2() || path.direction == Vec2();
        return isAhead && way.Length() < m_rescuePathCalculationRange;
    });
}

// --- The area rule, for large magic bubbles

std::vector<Ref<Entity>> LargeMagicTarget::GetAllSecondaryObjects() const {
    auto all = blastObjects;
    all.insert(all.end(), matchables.begin(), matchables.end());
    return all;
}

LargeMagicTarget MagicTargeting::BlastAreaAt(const Ref<Entity>& center) const {
    using enum ComponentType;
    boosters::BoosterExplosion::Colliders colliders;
    // The size has to be the one MagicManager explodes with on landing, or the choice would rest
    // on a wrong area.
    m_level->BoosterExplosion()->FindBlastAreaColliders(center->Position(), records::BlastFlag::Circle,
                                                        Vec2(1, 1) * MagicManager::LARGE_BLAST_SIZE, colliders);
    boosters::BoosterExplosion::CleanColliderResultsBehindBirdProofBarriers(center, /*noBirdProofEffect=*/true,
                                                                            colliders);
    LargeMagicTarget area{.target = center};
    for (auto& collider : colliders) {
        // A collider may sit on a child, so the search goes up to the element. AddOnce then keeps
        // an object with several colliders from counting more than once.
        auto element = collider->Owner()->FindInParents<CoreSceneObject>();
        if (!element) continue;
        if (element->HasType(Destroyable | PaintObject | Rope | PlusMovesBlock | BoosterBlock))
            AddOnce(area.blastObjects, element->Owner());
        else if (element->HasType(Matchable))
            AddOnce(area.matchables, element->Owner());
    }
    return area;
}

LargeMagicTarget MagicTargeting::GetLargeMagicAttackTarget() const {
    auto worth = [](const LargeMagicTarget& area) {
        // Pairs compare by the first number, then the second. One blast object (1, 0) beats nine
        // bubbles (0, 9), and bubbles matter just between areas without blast objects.
        return std::pair(area.blastObjects.size(), area.blastObjects.empty() ? area.matchables.size() : 0);
    };
    LargeMagicTarget best;
    for (auto& object : VisibleObjects()) {
        if (!AllowsTargeting(object)) continue;
        auto area = BlastAreaAt(object);
        // The first candidate is taken even if its area is empty. The strict comparison keeps the
        // earlier one on a tie, which favours spawned objects over placed ones. With no candidate
        // the target stays null, and MagicAttack ignores it.
        if (!best.target || worth(area) > worth(best)) best = std::move(area);
    }
    return best;
}

// --- The bucket rule, for automatic attacks

MagicTargeting::Buckets MagicTargeting::GetAttackTargets(int chainedMagicHits) const {
    using enum ComponentType;
    Buckets buckets;
    // The order of these names is the order of preference, since SelectMagicAttackTarget walks the
    // buckets from the front.
    auto& [coins, balloons, obstacles, bubbles] = buckets;
    for (auto& object : VisibleObjects()) {
        auto element = object->Find<CoreSceneObject>();
        auto target = object->Find<IBlastTargetable>();
        if (!element || !target || target->Selected()) continue;
        Parts parts(object);
        auto spawnable = element->GetSpawnable();
        bool isSpawned = spawnable && !spawnable->IsPrePlaced;
        if (parts.destroyable) {
            if (!target->Targetable()) continue;
            auto& bucket = element->HasType(Coin) ? coins : parts.IsLargePigBalloon() ? balloons : obstacles;
            auto pieces = parts.special ? parts.special->MagicParts() : std::nullopt;
            for (auto& piece : pieces.value_or(std::vector{object})) bucket.push_back(piece);
        } else if (parts.bubble && isSpawned) {
            // A chained bubble ranks with the obstacles, ahead of the free bubbles, and the chain
            // limit does not apply to it.
            if (parts.bubble->Chained())
                obstacles.push_back(object);
            else if (!parts.bubble->IsMagic() || chainedMagicHits < MAGIC_CHAIN_SAFETY_LIMIT)
                bubbles.push_back(object);
        } else if (element->HasType(Rope | PlusMovesBlock) || (element->HasType(BoosterBlock) && isSpawned) ||
                   (element->HasType(PaintObject) && target->AllowTargeting())) {
            obstacles.push_back(object);
        }
    }
    return buckets;
}

Ref<Entity> MagicTargeting::SelectMagicAttackTarget(const Ref<Entity>& startObject, Buckets& buckets) {
    auto wouldGoOff = [](const Ref<Entity>& object) {
        auto block = object->FindInChildren<boosters::BoosterBlock>();
        return block && block->CanBeActivated();
    };
    for (auto& bucket : buckets) {
        // Without this, an attack could pick the object it starts from.
        std::erase(bucket, startObject);
        if (bucket.empty()) continue;
        auto pick = bucket.begin() + Random::Shared().Range(0, static_cast<int>(bucket.size()));
        // If the random pick is a booster that would go off, the first entry that would not is
        // taken instead. When the whole bucket would go off, the next bucket is tried, and null is
        // returned after the last one.
        if (wouldGoOff(*pick)) pick = std::ranges::find_if_not(bucket, wouldGoOff);
        if (pick == bucket.end()) continue;
        auto target = *pick;
        // The caller's bucket loses the entry, so its next call draws from the rest. The target is
        // copied first, since erasing invalidates the iterator.
        bucket.erase(pick);
        return target;
    }
    return nullptr;
}

}  // namespace game::rules
