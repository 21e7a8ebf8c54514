/*
 * Lays the sky out for the level's height and the screen's width, then keeps it moving with the
 * camera. RefreshBackgrounds finds the camera, scales the sky and lets each object measure the
 * level and place itself; it runs on the level's start signal, on a new screen size and after a
 * skin. From then on FollowCamera moves the sky and its cloud layers, and OnLateFrame adds the
 * drift. Objects live below the scaled sky, so world heights are divided by its scale before they
 * become local ones.
 */
#include "core/objects/presentation/BackgroundSky.h"

#include "core/objects/presentation/LevelCamera.h"
#include "engine/core/Game.h"
#include "engine/physics/Smooth.h"
#include "engine/render/Camera.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Scene.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::objects {

using skins::CoreLevelSkin;

static Random s_random(1);  // Skies have their own, so that they never change how a recorded level plays.

STATIC_RESET(ForgetSkies) { s_random.Seed(1); }

void ParallaxPositionData::Describe(Fields& f) {
    f("AutoSize", AutoSize)("TopSizeOffsetType", TopSizeOffsetType)("TopSizeOffset", TopSizeOffset);
    f("BottomSizeOffsetType", BottomSizeOffsetType)("BottomSizeOffset", BottomSizeOffset);
}

// --- one object

void BackgroundObject::OnAwake() {
    // The designed height is noted here, before any layout overwrites it. A scale of 6 by 1 makes
    // a band, while 5 by 1 does not, and a height of zero or less never does.
    Vec2 scale = Owner()->LocalScale();
    m_baseScaleY = scale.y;
    m_isWidthSpanningBand = scale.y > 0 && scale.x > BandAspectRatioThreshold * scale.y;
}

// The order matters: the position is derived from m_levelSize, which AutoSize also shrinks.
// Measuring afresh each time keeps repeated layouts from shrinking it further.
void BackgroundObject::Init(const BackgroundSky& sky, LevelCamera& camera) {
    CalculateLevelSize(sky, camera);
    UpdateObjectPosition(sky.OwnerPtr()->LocalScale().y);
}

// The area reaches half a screen beyond both ends of the camera's way. With the last waypoint at
// -20 and a half height of 5 it goes from -25 to 5.
void BackgroundObject::CalculateLevelSize(const BackgroundSky& sky, LevelCamera& camera) {
    float screen = camera.Camera()->HalfHeight(), last = camera.LastWaypointDepth();
    float x = camera.Camera()->Owner()->Position().x, halfWidth = sky.SkyWidth() * sky.OwnerPtr()->LocalScale().x / 2;
    m_levelSize = {{x - halfWidth, std::min(last, 0.0f) - screen}, {x + halfWidth, std::max(last, 0.0f) + screen}};
}

void BackgroundObject::UpdateObjectPosition(float skyScale) {
    auto object = Owner();
    using Type = ParallaxPositionData::OffsetType;
    float height = m_levelSize.Size().y;
    float top = Position.TopSizeOffset * (Position.TopSizeOffsetType == Type::Percentage ? height : 1);
    float bottom = Position.BottomSizeOffset * (Position.BottomSizeOffsetType == Type::Percentage ? height : 1);
    float y;
    // For a level from -25 to 5, a top offset of 10 percent (3) and a bottom offset of 2 units
    // leave -23 to 2. That is 25 high around -10.5; with a sky scale of 1.25 the local height
    // becomes 20 and the local y -8.4.
    if (Position.AutoSize) {
        m_levelSize.max.y -= top;
        m_levelSize.min.y += bottom;
        y = m_levelSize.Center().y;
        object->SetLocalScale({object->LocalScale().x, m_levelSize.Size().y / skyScale});
    } else {
        // Sizes are compared without their sign, and a tie, such as two zeros, hangs the object
        // from the top.
        y = std::abs(top) >= std::abs(bottom) ? m_levelSize.max.y - top : m_levelSize.min.y + bottom;
        // It starts from the remembered height, not the present one, so a second layout gives the
        // same result.
        if (m_isWidthSpanningBand) object->SetLocalScale({object->LocalScale().x, m_baseScaleY / skyScale});
    }
    object->SetLocalPosition({object->LocalPosition().x, y / skyScale});
}

COMPONENT(BackgroundObject);

// --- layers of clouds

void BackgroundParallaxLayer::Describe(Fields& f) {
    f("m_depth", m_depth)("m_speed", m_speed)("m_randomPosition", m_randomPosition)("m_objectDensity", m_objectDensity);
    f("m_objectOffsetBottom", m_objectOffsetBottom)("m_objectOffsetTop", m_objectOffsetTop);
}

// Unlike a plain object, a layer is not placed or stretched here; Follow sets its position.
void BackgroundParallaxLayer::Init(const BackgroundSky& sky, LevelCamera& camera) {
    CalculateLevelSize(sky, camera);
    Owner()->FindOrAdd<Smooth>();  // The camera is smooth as well.
    if (m_randomPosition) RandomizePositions();
}

void BackgroundParallaxLayer::SetObjectOffset(float topOffset, float bottomOffset) {
    m_objectOffsetTop = topOffset;
    m_objectOffsetBottom = bottomOffset;
}

// Heights are counted from the layer's own origin. In an area 30 high, offsets of 4 at the bottom
// and 2 at the top give -11 to 13.
float BackgroundParallaxLayer::RandomHeight() const {
    float half = m_levelSize.Size().y / 2;
    return s_random.Range(m_objectOffsetBottom - half, half - m_objectOffsetTop);
}

void BackgroundParallaxLayer::RandomizePositions() {
    auto layer = Owner();
    if (layer->ChildCount() == 0) return;
    Vec2 size = m_levelSize.Size();
    // An area of 9 by 30 with density 1 gives 270 / 48, cut to 5 things. At least one has to stay,
    // because child 0 is the model for the copies; surplus ones are therefore taken from the back,
    // and at once, so that the count falls.
    auto count = static_cast<std::size_t>(Clamp(size.x * size.y * m_objectDensity / 48, 1.0f, 50.0f));
    while (layer->ChildCount() > count) DestroyNow(layer->Children().back());
    while (layer->ChildCount() < count) Instantiate(layer->Child(0), layer);
    for (auto& child : layer->Children())
        child->SetLocalPosition({s_random.Range(m_levelSize.min.x, m_levelSize.max.x), RandomHeight()});
}

void BackgroundParallaxLayer::AdvanceTime(float seconds) {
    // Far layers drift more slowly: speed 0.1 at depth 0.5 in a sky 9 wide makes 0.45 units a
    // second, and depth 1 stands still.
    float way = m_speed * seconds * (1 - m_depth) * m_levelSize.Size().x;
    if (way == 0) return;
    for (auto& child : Owner()->Children()) {
        Vec2 at = child->LocalPosition();
        auto [x, wrapped] = WrapPosition(at.x + way, m_levelSize.min.x, m_levelSize.max.x);
        // A thing that comes in again at the other side gets a new height if the layer is
        // scattered, so the same row does not return.
        child->SetLocalPosition({x, wrapped && m_randomPosition ? RandomHeight() : at.y});
    }
}

// Between -4.5 and 4.5, a width of 9, x = 7 becomes -2 and x = -5 becomes 4. Both limits count as
// inside, and an area without width returns x as it is, which avoids a division by zero.
std::pair<float, bool> BackgroundParallaxLayer::WrapPosition(float x, float minX, float maxX) {
    float width = maxX - minX;
    if ((x >= minX && x <= maxX) || width <= 0) return {x, false};
    return {x - width * std::floor((x - minX) / width), true};
}

COMPONENT(BackgroundParallaxLayer);

// --- the sky

void BackgroundSky::Describe(Fields& f) {
    f("m_speed", m_speed)("SkyWidth", m_skyWidth)("m_followCamera", m_followCamera);
    f("m_cloudsParent", m_cloudsParent)("m_cloudLayerTemplate", m_cloudLayerTemplate);
    f("m_backgroundPiecesParent", m_backgroundPiecesParent)("m_backGroundPieceTemplate", m_backGroundPieceTemplate);
    f("m_backgroundGradient", m_backgroundGradient);
}

void BackgroundSky::OnEnabled() {
    Signals::Connect<contracts::BeforeStartLevelEvent>(this, &BackgroundSky::RefreshBackgrounds);
    Signals::Connect<LevelCamera::ScreenSizeChanged>(this, &BackgroundSky::RefreshBackgrounds);
}

void BackgroundSky::OnDisabled() {
    Signals::Disconnect<contracts::BeforeStartLevelEvent>(this, &BackgroundSky::RefreshBackgrounds);
    Signals::Disconnect<LevelCamera::ScreenSizeChanged>(this, &BackgroundSky::RefreshBackgrounds);
}

void BackgroundSky::RefreshBackgrounds() {
    m_levelCamera = Scenes::Find<LevelCamera>();
    if (!m_levelCamera) return;
    // The sky only grows, on screens wider than the fixed ratio. This has to precede Init, which
    // reads the scale for the width and the local heights.
    Owner()->SetLocalScale(std::max(1.0f, m_levelCamera->Camera()->Aspect() / LevelCamera::FIXED_ASPECT_RATIO));
    if (m_followCamera) Owner()->FindOrAdd<Smooth>();
    // Cloud layers are objects too, so this call reaches their own Init as well.
    for (auto& object : Owner()->FindAllInChildren<BackgroundObject>()) object->Init(*this, *m_levelCamera);
    m_childLayers = Owner()->FindAllInChildren<BackgroundParallaxLayer>();
    FollowCamera();
}

void BackgroundSky::FollowCamera() {
    if (!m_levelCamera) return;
    Vec2 camera = m_levelCamera->Camera()->Owner()->Position();
    // The sky moves before its layers; moved afterwards, it would carry them away from the places
    // Follow gave them.
    if (m_followCamera) Owner()->SetPosition({Owner()->Position().x, camera.y});
    for (auto& layer : m_childLayers)
        if (layer) layer->Follow(camera);
}

// The camera moves in the steps of the physics, and between them while it shows the level.
void BackgroundSky::OnPhysicsStep() { FollowCamera(); }

void BackgroundSky::OnLateFrame() {
    FollowCamera();
    // A pause stops only the drift, while the sky still follows the camera.
    if (m_paused) return;
    for (auto& layer : m_childLayers)
        if (layer) layer->AdvanceTime(Time::Delta() * m_speed);
}

COMPONENT(BackgroundSky);

// --- another look

void BackgroundSky::ApplyCoreLevelSkin(const Ref<CoreLevelSkin>& skin) {
    // A skin may be partial: what it does not bring keeps its present look.
    if (!skin) return;
    if (m_backgroundGradient && skin->BackgroundGradient) m_backgroundGradient->SetMaterial(skin->BackgroundGradient);
    if (!skin->BackgroundPieces.empty()) SetPieces(skin->BackgroundPieces);
    if (!skin->CloudSprites.empty()) SetClouds(skin->CloudSprites);
    // New pieces and layers have no measured area yet, and the new layers are not in m_childLayers
    // until this runs.
    RefreshBackgrounds();
}

void BackgroundSky::SetPieces(const std::vector<CoreLevelSkin::BackgroundPiece>& pieces) {
    if (!m_backGroundPieceTemplate || !m_backgroundPiecesParent)
        return LogError("Setup Background pieces failed, missing template or parent");
    // The old pieces go only after the check above, so a failed setup leaves them in place.
    m_backgroundPiecesParent->ClearChildren();
    auto farFirst = pieces;  // They are drawn in this order.
    // Pieces of equal depth keep the order they have in the skin.
    std::stable_sort(farFirst.begin(), farFirst.end(), [](auto& a, auto& b) { return a.Depth > b.Depth; });
    for (auto& piece : farFirst) {
        auto object = Instantiate(m_backGroundPieceTemplate, m_backgroundPiecesParent);
        object->Owner()->FindInChildren<SpriteRenderer>(Include::Inactive)->SetSprite(piece.ImageSprite);
        object->Owner()->SetLocalPosition3({0, 0, piece.Depth});
        object->Position.BottomSizeOffset = piece.Height;
        object->Owner()->SetActive(true);
    }
}

void BackgroundSky::SetClouds(const std::vector<CoreLevelSkin::BackgroundCloud>& clouds) {
    if (!m_cloudLayerTemplate || !m_cloudsParent) return LogError("Setup clouds failed, missing template or parent");
    // If no cloud has an image, the present ones stay instead of leaving an empty sky.
    if (std::none_of(clouds.begin(), clouds.end(), [](auto& cloud) { return cloud.ImageSprite; })) return;
    m_cloudsParent->ClearChildren();
    for (auto& cloud : clouds) {
        if (!cloud.ImageSprite) continue;
        auto layer = Instantiate(m_cloudLayerTemplate, m_cloudsParent);
        auto renderer = layer->Owner()->FindInChildren<SpriteRenderer>(Include::Inactive);
        renderer->SetSprite(cloud.ImageSprite);
        renderer->SetTint(cloud.ColorTint);
        layer->SetObjectOffset(cloud.OffsetTop, cloud.OffsetBottom);
        layer->Owner()->SetActive(true);
    }
}

}  // namespace game::objects
