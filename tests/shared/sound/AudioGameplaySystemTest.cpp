#include "shared/sound/AudioGameplaySystem.h"

#include "engine/physics/Contact.h"
#include "engine/render/Camera.h"
#include "shared/sound/AudioCollisionHandler.h"
#include "shared/sound/SoundTest.h"

namespace game::sound {
namespace {

using Trigger = records::AudioGameplayTrigger;

class Noisy : public Component, public contracts::IAudioGameplayObject, public contracts::IAudioCollisionSource {
public:
    Ref<ConfigAsset> AudioData() const override { return data; }

    Ref<AudioGameplayObjectData> data;
};

class AudioGameplaySystemTest : public SoundTest {
protected:
    void SetUp() override {
        SoundTest::SetUp();
        Scenes::Services()->Single<AudioGameplaySystem>();
        m_system = Scenes::Services()->Resolve<AudioGameplaySystem>();
        m_collisions = Scenes::Services()->Create<AudioCollisionHandler>();
        m_camera = Entity::Make("Camera")->Add<Camera>();
        m_camera->Owner()->SetTag("MainCamera");
        m_object = Entity::Make("Noisy")->Add<Noisy>();
        m_object->data = New<AudioGameplayObjectData>();
        m_object->data->CollisionData = Assets::Get<AudioCollisionData>("core/sounds/Bounce");
    }

    synth::Measures Collide(float speed, float height = 0.5f) {
        m_object->Owner()->SetPosition(m_camera->FromViewport({0.5f, height}));
        m_collisions->ProcessCollision(m_object, {.speed = speed});
        return synth::Measure(Listen(2));
    }

    Ref<AudioGameplaySystem> m_system;
    Ref<AudioCollisionHandler> m_collisions;
    Ref<Camera> m_camera;
    Ref<Noisy> m_object;
};

TEST_F(AudioGameplaySystemTest, AMomentFindsItsEventByTriggerAndKey) {
    m_object->data->Events = {{Trigger::Custom, "gameplay/puff", 0, {"match", "activated"}},
                              {Trigger::Custom, "gameplay/zap", 0, {"match"}},
                              {Trigger::Damaged, "gameplay/rock/hit"},
                              {Trigger::Healed, "gameplay/appear", 0.2f},
                              {Trigger::Collision, "gameplay/burst"}};
    auto heard = [&](Trigger trigger, const char* key) -> std::string {
        auto result = m_system->OnProcessEvent(m_object, trigger, key);
        return result ? result->GetFirstLaunchedPlaybackInstance()->AudioEventName() : "";
    };
    EXPECT_EQ(heard(Trigger::Custom, "activated"), "gameplay/puff");
    EXPECT_EQ(heard(Trigger::Custom, "match"), "gameplay/zap");
    EXPECT_EQ(heard(Trigger::Custom, "Match"), "");
    EXPECT_EQ(heard(Trigger::Damaged, "match"), "gameplay/rock/hit");
    EXPECT_EQ(heard(Trigger::Collision, ""), "");
    auto delayed = m_system->OnProcessEvent(m_object, Trigger::Healed);
    EXPECT_FALSE(delayed->HasPlayback());
    Wait(0.24);
    EXPECT_TRUE(delayed->HasPlayback());
}

TEST_F(AudioGameplaySystemTest, ACollisionIsLouderWhenHardAndHigherAtTheTop) {
    m_object->data->Events = {{Trigger::Collision, "gameplay/bubble/collision"}};
    EXPECT_LT(Collide(1.5f).loudness, -80);
    EXPECT_LT(Collide(6, /*height=*/0.99f).loudness, -80);
    EXPECT_GT(Collide(6).loudness, Collide(1.6f).loudness + 8);
    EXPECT_GT(Collide(6, /*height=*/0.95f).pitch, Collide(6, /*height=*/0.05f).pitch * 1.2f);

    for (int i = 0; i < 2; ++i) m_collisions->ProcessCollision(m_object, {.speed = 6});
    EXPECT_EQ(Playing("gameplay/bubble/collision"), 1) << "The second one falls into the cooldown.";
}

TEST_F(AudioGameplaySystemTest, ASoftHitOfAQuietSoundDoesNotGetLouderAgain) {
    m_object->data->Events = {{Trigger::Collision, "gameplay/appear"}};
    EXPECT_LT(Collide(1.6f).loudness, -80);
    EXPECT_GT(Collide(6).loudness, -45);
}

}  // namespace
}  // namespace game::sound
