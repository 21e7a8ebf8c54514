// KrindleBlock is a candy bar. The segments that are hit break off as pieces, and the rest become shorter bars.
#pragma once
#include "core/objects/Destroyable.h"
#include "core/objects/Highlighting.h"
#include "core/objects/MechanicHooks.h"
#include "shared/Forward.h"

namespace game::mechanics {

// Declares a bar, its segments and the pieces that break off. A segment only reports that it was
// hit, and the bar decides when and where to break. The hooks for new pieces and new bars let a
// subclass add its own state to what a break leaves behind.
class KrindleBlock;

// One segment of a bar.
class SubKrindle : public objects::Interactable, public objects::IBlastable, public objects::IBlastTargetable {
public:
    void OnBlast(const OnBlastData& data) override;

    void OnMatchInNeighbor(const OnMatchInNeighborData&) override { Triggered(); }

    // A segment that something already aims at is refused, so that two shots do not go for the
    // same one.
    bool AllowTargeting() override { return !IsAimedAt() && Targetable(); }

    // The bar puts off its break while this is true for an active segment.
    bool IsAimedAt() const { return Selected() || !Targeters().empty(); }

    void DisableNextTouch() { m_disableNextTouch = true; }

    const Ref<SpriteRenderer>& Visuals() const { return m_visuals; }

    void Triggered();
    void OnLevelDisconnect();
    virtual void Reset();

    // The bar binds TagForSplit() here, and its subclasses hear the same signal through their
    // override.
    Actions<const Ref<SubKrindle>&> onTouch;
    Ref<KrindleBlock> ParentKrindle;
    // The bar sets the first flag and reads both when it plans a break. The second one moves the
    // piece to the bar's position.
    bool ShouldSplit = false, SplitThroughDisconnection = false;

private:
    bool m_disableNextTouch = false;
};

class KrindleBlock : public objects::Destroyable,
                     public rules::ISpawnerCountProvider,
                     public objects::IMagicTarget,
                     public objects::IHighlightedInPieces {
public:
    // The location tells which ends of a piece were joined to the bar, and so where the break
    // particles go.
    enum class SplitLocation { Beginning, Somewhere, End };

    struct SplitData {
        bool SplitThroughDisconnection = false;
        SplitLocation Location = SplitLocation::Beginning;
        Vec2 StartPosition;
        // A count of 0 is skipped, 1 makes a piece, and more make a bar.
        int SegmentCount = 0;
    };

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnStart() override;
    void OnEnabled() override;
    void OnLateFrame() override;

    // The health of a bar is its length in segments.
    int GetMaxHealth() override { return static_cast<int>(m_SubKrindles.size()); }

    // A bar never has fewer than two segments, so a health of 1 still gives 2.
    int GetRange() const { return std::max(2, CurrentHealth()); }

    const std::vector<Ref<SubKrindle>>& GetSubKrindles() const { return m_SubKrindles; }

    const std::vector<Ref<SubKrindle>>& GetActiveSubKrindles() const { return m_ActiveSubKrindles; }

    std::vector<Ref<Entity>> GetTargetableSubKrindles() const;
    std::string KrindlePieceGuid() const;
    void RefreshSubKrindles();

    // The length is the only thing that changes with the health, so a refresh of the segments is
    // enough.
    void UpdateVisuals() override { RefreshSubKrindles(); }

    void TakeDamage(bool blast) override;
    bool CanEnterPortal() override;
    void OnExitPortal() override;
    void DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>& level) override;
    std::vector<Ref<Entity>> GetPrewarmedObjects() override;

    // The segments carry the colliders, so they must stay below the body.
    Ref<Entity> SeparableVisuals() override { return nullptr; }

    Ref<Entity> GetOverrideCollectableTemplate() override { return m_krindlePieceTemplate; }

    OverrideCountResult OnOverrideCount(const CountOverrideData& data, int& totalFound) override;
    rules::CountResult OnSpawnerCount(const rules::ObjectScope& scope) override;

    // Magic aims at single segments, because hits on the bar as a whole do not break it.
    std::optional<std::vector<Ref<Entity>>> MagicParts() override { return GetTargetableSubKrindles(); }

    std::string CollectionGuid() override { return KrindlePieceGuid(); }

    std::vector<Ref<Entity>> HighlightedPieces() override;

protected:
    virtual void OnPieceSpawn(const Ref<Entity>& /*piece*/) {}

    virtual void OnKrindleSpawn(const Ref<KrindleBlock>& /*bar*/) {}

    // An override must call this version, or the hit will not lead to a break.
    virtual void TagForSplit(const Ref<SubKrindle>& segment);

private:
    Ref<Entity> OwnTemplate() const;
    std::vector<SplitData> PlanSplit() const;
    void Split();
    void PlayBreakParticles(const SplitData& piece);
    void SpawnKrindlePieceFromSplit(const SplitData& entry);
    void SpawnKrindleBlockFromSplit(const SplitData& entry);

    Inject<parameters::GameParametersBase> m_gameParameters;
    Ref<Entity> m_krindlePieceTemplate;
    // The second list is the used front part of the first, in the same order. Neighbours in it are
    // neighbours in the bar, which PlanSplit() relies on.
    std::vector<Ref<SubKrindle>> m_SubKrindles, m_ActiveSubKrindles;  // The first segment lies at the bar's origin.
    // This counts the frames since the latest hit and only runs while m_setToSplit is true.
    int m_frameCountToSplit = 0;
    bool m_setToSplit = false;
};

// A segment that has broken off.
class KrindlePiece : public objects::Destroyable {
public:
    void OnStart() override;
};

class KrindlePieceBirdProof : public KrindlePiece, public objects::IBirdProof {
public:
    bool CanBlockExplosion() override { return true; }
};

class BirdProofSubKrindle : public SubKrindle, public objects::IBirdProof {
public:
    bool CanBlockExplosion() override { return true; }
};

}  // namespace game::mechanics
