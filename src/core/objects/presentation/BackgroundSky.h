// BackgroundSky: what lies behind a level: a gradient, bands and decorations that reach from its top to its bottom, and
// clouds that drift by and follow the camera more slowly. It is laid out when the level starts.
#pragma once
#include "engine/Forward.h"
#include "shared/skins/CoreLevelSkin.h"

namespace game::objects {

class BackgroundSky;
class LevelCamera;

struct ParallaxPositionData {
    ENUM_MEMBER(OffsetType, Absolute, Percentage)  // It is in units, or a share of the level's height from 0 to 1.
    // AutoSize: it reaches from the one offset to the other. Otherwise it hangs from the top or stands on the bottom,
    // whichever offset is larger.
    bool AutoSize = false;
    OffsetType TopSizeOffsetType = OffsetType::Absolute, BottomSizeOffsetType = OffsetType::Absolute;
    float TopSizeOffset = 0, BottomSizeOffset = 0;
    void Describe(Fields& f);
};

class BackgroundObject : public Component {
public:
    static constexpr float BandAspectRatioThreshold = 5;  // A wider one keeps its height on wide screens.

    void Describe(Fields& f) override { f("Position", Position); }

    void OnAwake() override;
    virtual void Init(const BackgroundSky& sky, LevelCamera& camera);

    const Area& LevelSize() const { return m_levelSize; }  // It has to cover this area of the world.

    ParallaxPositionData Position;

protected:
    void CalculateLevelSize(const BackgroundSky& sky, LevelCamera& camera);
    Area m_levelSize;

private:
    void UpdateObjectPosition(float skyScale);
    float m_baseScaleY = 1;
    bool m_isWidthSpanningBand = false;
};

class BackgroundParallaxLayer : public BackgroundObject {  // Its children are equal things, such as clouds.
public:
    void Describe(Fields& f) override;
    void Init(const BackgroundSky& sky, LevelCamera& camera) override;
    void SetObjectOffset(float topOffset, float bottomOffset);
    void AdvanceTime(float seconds);

    void Follow(Vec2 camera) { Owner()->SetPosition({camera.x, camera.y * m_depth}); }

    // Moves x by whole widths until it is within the limits. The second value is true if x changed.
    static std::pair<float, bool> WrapPosition(float x, float minX, float maxX);

private:
    void RandomizePositions();
    float RandomHeight() const;

    float m_depth = 0.5f;          // 0: as near as the level, 1: so far that it seems to stand still
    float m_speed = 0;             // The drift in widths of the sky a second.
    bool m_randomPosition = true;  // They are scattered again for every level.
    float m_objectDensity = 1;     // The number of things in 48 square units.
    float m_objectOffsetBottom = 0, m_objectOffsetTop = 0;  // They keep this distance from the ends of the level.
};

class BackgroundSky : public skins::BackgroundSkyBehaviour {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnPhysicsStep() override;
    void OnLateFrame() override;

    void ApplyCoreLevelSkin(const Ref<skins::CoreLevelSkin>& skin) override;
    void RefreshBackgrounds();

    bool Paused() const { return m_paused; }

    void SetPaused(bool paused) { m_paused = paused; }

    float SkyWidth() const { return m_skyWidth; }

private:
    void FollowCamera();
    void SetPieces(const std::vector<skins::CoreLevelSkin::BackgroundPiece>& pieces);
    void SetClouds(const std::vector<skins::CoreLevelSkin::BackgroundCloud>& clouds);

    float m_speed = 1, m_skyWidth = 6;
    bool m_paused = false, m_followCamera = false;
    Ref<Entity> m_cloudsParent, m_backgroundPiecesParent;
    Ref<BackgroundParallaxLayer> m_cloudLayerTemplate;
    Ref<BackgroundObject> m_backGroundPieceTemplate;
    Ref<Renderer> m_backgroundGradient;
    std::vector<Ref<BackgroundParallaxLayer>> m_childLayers;
    Ref<LevelCamera> m_levelCamera;
};

}  // namespace game::objects
