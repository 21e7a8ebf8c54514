/*
 * Builds a chain of hinged links between two level objects and lets go of each end when its anchor
 * is gone. LevelDataLoaded looks up the anchors, creates the links, marks both objects as chained
 * and listens for the event that releases each one. That event leads through OnAnchorGone to
 * UnlinkAnchor, which frees one end, and to Remove when the whole chain must go. The entries of
 * m_ends hold the anchor, joint, listener and broken flag of each end, and an end once broken is
 * not joined again.
 */
#include "core/mechanics/chains/Chain.h"

#include "audio/Core.h"
#include "core/level/root/LevelDataKinds.h"
#include "core/level/root/TevikLevel.h"
#include "core/mechanics/dispensers/DispenserBase.h"
#include "core/mechanics/locks/LockBase.h"
#include "core/objects/Matchable.h"
#include "core/objects/elements/FireSpirit.h"
#include "core/objects/elements/Rescuable.h"
#include "core/objects/elements/ShrinkingDestroyable.h"
#include "engine/core/Game.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/physics/HingeJoint.h"
#include "engine/physics/Physics.h"
#include "engine/render/SpriteRenderer.h"

namespace game::mechanics {

using level::ChainData;
using objects::LevelObject;

void Chain::Describe(Fields& f) {
    f("linkTemplates", m_linkTemplates)("linkWidth", m_linkWidth)("spaceBetweenLinks", m_spaceBetweenLinks);
    f("linkZOffset", m_linkZOffset)("m_movementAudioEvent", m_movementAudioEvent);
}

// Returns null for an anchor that never lets go by itself.
static Actions<>* ReleasingEventOf(const Entity& anchor) {
    // The first match wins, so the order matters. A shrinking object that does not release on a
    // broken layer falls through to the test for Destroyable and releases when it is destroyed.
    if (auto shrinking = anchor.Find<objects::ShrinkingDestroyable>())
        if (shrinking->DisconnectChainOnLayerBreak()) return &shrinking->onLayerBroken;
    if (auto destroyable = anchor.Find<objects::Destroyable>()) return &destroyable->onDestroyed;
    if (auto lock = anchor.Find<LockBase>()) return &lock->onDestroyed;
    if (auto bubble = anchor.Find<objects::Matchable>()) return &bubble->onDestroyed;
    if (auto spirit = anchor.Find<objects::FireSpirit>()) return &spirit->OnFireSpiritHit;
    if (auto block = anchor.Find<boosters::BoosterBlock>()) return &block->onDestroyed;
    if (auto rescuable = anchor.Find<objects::Rescuable>()) return &rescuable->onRescued;
    if (auto dispenser = anchor.Find<DispenserBase>()) return &dispenser->onDestroyed;
    if (auto other = anchor.Find<IChainAnchor>()) return &other->ReleasesChains();
    return nullptr;
}

void Chain::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    SetLevel(level);
    auto one = level->LevelObjectInstances().Get(Data().AnchorOne);
    auto two = level->LevelObjectInstances().Get(Data().AnchorTwo);
    // Both anchors must exist and differ. Otherwise the chain stays without links and listens to
    // nothing.
    if (!one || !two || one == two) return;
    m_ends[0].anchor = one->Owner();
    m_ends[1].anchor = two->Owner();
    CreateLinks();
    for (auto& end : m_ends) {
        end.anchor->Find<LevelObject>()->SetIsChained(true);
        // The listener keeps a reference to this entry of m_ends, so the entry must stay in place
        // until the listener is disposed.
        if (auto* event = ReleasingEventOf(*end.anchor)) end.listener = event->Add([this, &end] { OnAnchorGone(end); });
    }
}

void Chain::OnDestroyed() {
    // This disposes the listeners, which would otherwise call into a chain that no longer exists.
    for (auto& end : m_ends) UnlinkAnchor(end);
    SceneBehaviour::OnDestroyed();
}

void Chain::UpdateAnchorIds(int one, int two) {
    Data().AnchorOne = one;
    Data().AnchorTwo = two;
}

Vec2 Chain::MidPoint() const {
    return AnchorOne() && AnchorTwo() ? (AnchorOne()->Position() + AnchorTwo()->Position()) / 2 : Owner()->Position();
}

rules::CountResult Chain::OnCount(const rules::ObjectScope& scope) {
    return {.PrePlacedFound = scope.IsSameElement() ? 1 : 0};
}

// --- Building

void Chain::RegenerateChainLinks() {
    if (m_ends[0].broken || m_ends[1].broken) return;  // That anchor is no longer there to measure from.
    // The list must be empty before building, because the first new link joins anchor one only
    // when m_links has no entry.
    for (auto& link : std::exchange(m_links, {})) DestroyNow(link);
    CreateLinks();
}

void Chain::CreateLinks() {
    constexpr float SAME_X = 1e-6f, NUDGE = 0.01f;
    auto one = AnchorOne(), two = AnchorTwo();
    if (!one || !two || m_linkTemplates.empty()) return;
    // An exactly vertical chain would balance on its links instead of folding.
    if (std::abs(one->Position().x - two->Position().x) < SAME_X) two->SetPosition(two->Position() + Vec2(NUDGE, 0));

    Vec2 from = one->Position();
    // Slack makes the chain run down to a point below the middle and up again. Anchors at (0, 0)
    // and (4, 0) with a slack of 2 give two legs that meet at (2, -2).
    if (Data().Slack != 0) {
        Vec2 slackBottom = MidPoint() - Vec2(0, Data().Slack);
        CreateChainBetweenPoints(from, slackBottom, /*offsetRenderByLinkCount=*/true);
        from = slackBottom;
    }
    CreateChainBetweenPoints(from, two->Position(), /*offsetRenderByLinkCount=*/false);
    if (m_links.empty()) return;

    // Every link has a joint to the one before it, so the first link's own joint holds anchor one.
    // The last link needs an extra joint for anchor two.
    m_ends[0].joint = m_links.front()->Find<HingeJoint>();
    m_ends[1].joint = m_links.back()->Add<HingeJoint>();
    // The joint sits past the far edge of the link, half its width plus the gap away from the
    // centre.
    m_ends[1].joint->SetAnchor({m_linkWidth / 2 + m_spaceBetweenLinks, 0});
    m_ends[1].joint->SetConnected(two->Find<Body>());
    IgnoreAnchorCollisions();
}

void Chain::CreateChainBetweenPoints(Vec2 from, Vec2 to, bool offsetRenderByLinkCount) {
    constexpr float FIRST_CENTER = 0.35f;  // It is a fraction of a link's width.
    constexpr int MOST_LINKS = 200;
    Vec2 way = to - from;
    float length = way.Length() + EndOffset();
    // The limit applies before the cast, so a tiny interval cannot give a huge count. A length of
    // 3.2 with an interval of 0.5 gives 6 links, which are then spread about 0.53 apart to fill
    // the length. A count of 0 skips the loop and its division.
    int count = static_cast<int>(std::min<float>(length / LinkInterval(), MOST_LINKS));
    for (int i = 0; i < count; ++i) {
        auto link = Instantiate(m_linkTemplates[static_cast<std::size_t>(i) % m_linkTemplates.size()], Owner());
        link->SetName("Link" + std::to_string(m_links.size() + 1));
        link->SetFirstSibling();
        float along = FIRST_CENTER * m_linkWidth + length * static_cast<float>(i) / static_cast<float>(count);
        link->SetPositionAndAngle(from + way.Normalized() * along, way.Angle());
        link->SetLocalDepth(m_linkZOffset);
        // The first leg counts down from twice its number of links so that the second can continue
        // below it. With 6 links in each leg the orders run from 12 to 7 and then from 6 to 1.
        // With several templates the order alternates between 0 and 1 instead.
        int countDown = (offsetRenderByLinkCount ? 2 * count : count) - i;
        if (auto sprite = link->FindInChildren<SpriteRenderer>(Include::Inactive))
            sprite->SetOrder(m_linkTemplates.size() == 1 ? countDown : i % 2);
        // m_links carries over from the first leg to the second, so the second leg hangs on the
        // last link of the first.
        link->Find<HingeJoint>()->SetConnected((m_links.empty() ? AnchorOne() : m_links.back())->Find<Body>());
        m_links.push_back(link);
    }
}

void Chain::IgnoreAnchorCollisions() {
    // The end links lie close to the anchors and would push against them. Inactive colliders are
    // included, so one that is switched on later is covered too.
    for (auto& end : m_ends)
        for (auto& held : end.anchor->FindAllInChildren<Collider>(Include::Inactive))
            for (auto& link : m_links)
                for (auto& own : link->FindAllInChildren<Collider>(Include::Inactive)) Physics::Ignore(own, held);
}

// --- Unlinking

void Chain::OnAnchorGone(End& end) {
    if (end.broken || !end.anchor.GetCell()) return;
    PlayAudioIfOnScreen();
    UnlinkAnchor(end);
    // Without UnlinkBoth the chain keeps hanging from the other anchor until that one is gone as
    // well.
    if (Data().UnlinkBoth || (m_ends[0].broken && m_ends[1].broken)) Remove();
}

void Chain::Remove() {
    // Both ends are freed before the entity is destroyed, so an anchor that remains does not stay
    // marked as chained by this chain.
    for (auto& end : m_ends) UnlinkAnchor(end);
    Destroy(Owner());
}

void Chain::UnlinkAnchor(End& end) {
    // The flag is set before the search below, so Holds no longer counts this end. It also makes
    // repeated calls harmless, such as the one from OnDestroyed after Remove.
    if (std::exchange(end.broken, true)) return;
    end.listener.Dispose();
    if (end.joint) end.joint->SetEnabled(false);
    if (!end.anchor || !Level()) return;
    // Another chain may hold the same object. With two chains on one anchor, it stays chained when
    // the first lets go and is freed by the second.
    bool isHeld = std::ranges::any_of(Level()->LevelObjectInstances(), [&](auto& entry) {
        auto chain = entry.second ? entry.second->AsChain() : nullptr;
        return chain && chain->Holds(end.anchor);
    });
    end.anchor->Find<LevelObject>()->SetIsChained(isHeld);
}

bool Chain::Holds(const Ref<Entity>& object) const {
    return std::ranges::any_of(m_ends, [&](const End& end) { return !end.broken && end.anchor == object; });
}

void Chain::PlayAudioIfOnScreen() {
    if (m_audioGameplaySystem && m_audioGameplaySystem->IsPositionInViewport(Owner()->Position()))
        audio::Core::PostEvent(m_movementAudioEvent, Owner());
}

COMPONENT(Chain);
LEVEL_DATA_KIND(Chain, ChainData, ChainDatas, 4, 4, 5);
LEVEL_OBJECT_PART(Chain, objects::ComponentType::Chain);

// --- ChainLink

void ChainLink::Describe(Fields& f) { f("AudioData", m_audioData); }

void ChainLink::OnCollisionEnter(const Contact& contact) {
    // A link without a handler or audio data makes no sound when it collides.
    if (m_audioCollisionHandler && m_audioData) m_audioCollisionHandler->ProcessCollision(this, contact);
}

COMPONENT(ChainLink);

}  // namespace game::mechanics
