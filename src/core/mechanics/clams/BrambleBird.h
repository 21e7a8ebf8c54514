// BrambleBird is a clam. A hit opens it, and it shuts again and heals when too many turns pass before the next hit.
#pragma once
#include "core/mechanics/clams/ClamShell.h"
#include "core/objects/Destroyable.h"

namespace game::mechanics {

class TurnBased;

// The flags of the shell decide more than the skin: a static clam cannot enter portals and goes
// when it is out of view, and a bird-proof one blocks explosions. A TurnBased component is
// required on the same entity, since it is used without a check.
class BrambleBird : public objects::Destroyable,
                    public objects::IData<level::BrambleBirdData>,
                    public objects::IAnchored,
                    public objects::IBirdProof {
public:
    using Destroyable::SaveTo;
    using IData<level::BrambleBirdData>::Data;

    void Describe(Fields& f) override;
    void OnAwake() override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    void OnMatchInNeighbor(const OnMatchInNeighborData& data) override;
    void OnBlast(const OnBlastData& data) override;
    Ref<Entity> SeparableVisuals() override;
    Ref<ParticleSystem> GetDestroyParticles() override;
    std::vector<Ref<ParticleSystem>> GetPrewarmedParticles(int index, int extraIndex) override;
    OverrideCountResult OnOverrideCount(const CountOverrideData& data, int& totalFound) override;

    // The flags are written as they stand now, so a clam that has been let go is saved as not
    // static.
    void SaveTo(level::BrambleBirdData& data) const override { m_shell.Write(data); }

    bool IsStatic() const { return m_shell.isStatic; }

    bool IsBirdProof() const { return m_shell.isBirdProof; }

    // This succeeds once. Afterwards IsStatic is false, so the clam may also enter portals.
    bool LetGo() override { return m_shell.LetGo(Owner(), SkinFamily()); }

    bool CanBlockExplosion() override { return IsBirdProof(); }

    bool CanEnterPortal() override { return !IsStatic(); }

    bool DestroyWhenOutOfView() override { return IsStatic() || Destroyable::DestroyWhenOutOfView(); }

protected:
    using Destroyable::Apply;

    // Only the flags are taken over here. The body and the skin follow when LevelDataLoaded loads
    // the shell.
    void Apply(const level::BrambleBirdData& data) override { m_shell.Read(data); }

    // The shell appends its suffixes to this name, so an override needs skins for each combination
    // in use, such as "Holder-Static".
    virtual std::string SkinFamily() const { return "Basic"; }

    // Overrides of this and of HealthUp should call the base version, which plays the animation
    // and, in HealthUp, restores the health.
    virtual void Open();
    virtual void HealthUp();
    void RegisterComponentTypes() override;

private:
    ClamShell m_shell;
    Ref<ParticleSystem> m_particleClamDestroyBP;
    Ref<TurnBased> m_turnBased;
};

}  // namespace game::mechanics
