// The components of cutscene scenes, and the button that replays the intro.
#include "audio/Core.h"
#include "audio/playback/PostResult.h"
#include "audio/radio/RadioChannel.h"
#include "engine/app/Machine.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/cutscenes/CutsceneManager.h"
#include "shared/contracts/IVideoAudio.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/sound/sessions/CutsceneRadioSession.h"
#include "shared/ui/popups/CloudTransitionPopup.h"

namespace game::cutscenes {

using namespace contracts;
using audio::RadioChannel;
using sound::CutsceneRadioSession;

static void EndCutscene(bool skipped) {
    Signals::Send(CloseCutsceneEvent{skipped});
    RadioChannel<CutsceneRadioSession::OnCutsceneEnded>::Send();
}

// A video is a template of puppets that one clip moves. The clip's calls of PlaySound are its sound track.
class PuppetVideo : public Component, public IVideoAudio {
public:
    void Describe(Fields& f) override { f.Operation("PlaySound", this, &PuppetVideo::PlaySound); }

    float Length() const { return Find<ClipPlayer>()->Length(); }

    void SetDirectAudioMute(int, bool muted) override { m_isMuted = muted; }

    void SetDirectAudioVolume(int, float volume) override { m_volume = volume; }

private:
    void PlaySound(std::string name) {
        if (auto sound = m_isMuted ? nullptr : audio::Core::PostEvent(name)) sound->SetVolume(m_volume);
    }

    bool m_isMuted = false;
    float m_volume = 1;
};

class VideoMapping : public ConfigAsset {
public:
    ENUM_MEMBER(VideoTypes, Intro, NimbraAdventureIntro, NimbraAdventureOutro, GagMeditation, GagSwim, GagMountain)

    struct VideoMappingDefinition {
        VideoTypes type = VideoTypes::Intro;
        Ref<PuppetVideo> videoClip;

        void Describe(Fields& f) { STORED(type, videoClip); }
    };

    void Describe(Fields& f) override { STORED(m_videoList); }

    Ref<PuppetVideo> GetVideoClip(VideoTypes type) const {
        auto found = std::ranges::find(m_videoList, type, &VideoMappingDefinition::type);
        return found == m_videoList.end() ? nullptr : found->videoClip;
    }

private:
    std::vector<VideoMappingDefinition> m_videoList;
};

class CutsceneVideoPlayer : public Component {
public:
    void Describe(Fields& f) override { STORED(m_closeTime, m_musicEvent, m_videoPath); }

    void OnEnabled() override {
        if (auto clouds = ui::PopupHost::GetOpenedPopup<ui::CloudTransitionPopup>()) clouds->Close();
    }

    void OnStart() override {
        auto video = Instantiate(Assets::Get<Entity>(m_videoPath), Owner())->Find<PuppetVideo>();
        StartRoutine(CloseAfter(m_closeTime > 0 ? m_closeTime : m_closeTime + video->Length()));
        RadioChannel<CutsceneRadioSession::OnCutsceneStarted>::Send({m_musicEvent, video});
    }

private:
    Routine CloseAfter(float seconds) {
        co_await Seconds(seconds);
        EndCutscene(/*skipped=*/false);
    }

    float m_closeTime = 0;  // Seconds from the start if it is positive. Otherwise it counts from the video's end.
    std::string m_musicEvent, m_videoPath;
};

class CutsceneCloseScene : public Component {  // Ends a cutscene whose scene is moved by a clip of its own.
public:
    void Describe(Fields& f) override { STORED(m_playableDirector); }

    void OnEnabled() override { m_playableDirector->Ended().Add(this, &CutsceneCloseScene::OnStopped); }

    void OnDisabled() override {
        if (m_playableDirector) m_playableDirector->Ended().Remove(this, &CutsceneCloseScene::OnStopped);
    }

private:
    void OnStopped(const std::string&) { Signals::Send(CloseCutsceneEvent{.Skipped = false}); }

    Ref<ClipPlayer> m_playableDirector;
};

class CloseCutsceneButton : public Component {  // It stays hidden at first.
public:
    void Describe(Fields& f) override { STORED(m_showDelayTime, m_button); }

    void OnAwake() override {
        m_button->Owner()->SetActive(false);
        StartRoutine(ShowLater());
    }

    void Show() { m_button->Owner()->SetActive(true); }

    const Ref<game::Button>& Button() const { return m_button; }

private:
    Routine ShowLater() {
        co_await Seconds(m_showDelayTime);
        Show();
    }

    float m_showDelayTime = 0;
    Ref<game::Button> m_button;
};

class SkipCutsceneControl : public Graphic, public IPointerClick {  // It fills the screen and draws nothing.
public:
    void Describe(Fields& f) override {
        Graphic::Describe(f);
        STORED(m_closeButton);
    }

    void OnAwake() override { m_closeButton->Button()->OnClick().Add(this, &SkipCutsceneControl::CloseCutscene); }

    void OnFrame() override {
        if (Input::WasBackReleased()) CloseCutscene();
    }

    void OnPointerClick(Pointer&) override { m_closeButton->Show(); }

private:
    void CloseCutscene() {
        Owner()->SetActive(false);
        EndCutscene(/*skipped=*/true);
    }

    Ref<CloseCutsceneButton> m_closeButton;
};

class OpenCutsceneButton : public Component {
public:
    void Describe(Fields& f) override {
        STORED(m_analyticsEventName, m_sceneName);
        f.Operation("OpenCutscene", this, &OpenCutsceneButton::OpenCutscene);
    }

private:
    void OpenCutscene() {
        if (!std::exchange(m_isOpening, true)) OpenAsync().Forget();
    }

    Task<> OpenAsync() {
        co_await CutsceneManager::CoverScreen(DestroyToken());
        auto scene = Scenes::Active();
        Scenes::Unload(scene);
        co_await WaitUntil([scene] { return !scene; }, DestroyToken());
        OpenCutsceneEvent open{m_analyticsEventName, m_sceneName, /*ActivatedByPlayer=*/true,
                               [] { Signals::Send<LoadMetaSceneEvent>(); }};
        if (auto popup = Owner()->FindInParents<ui::Popup>()) popup->CloseImmediate();
        Signals::Send(open);
    }

    std::string m_analyticsEventName, m_sceneName;
    bool m_isOpening = false;
};

class HideIntroCutsceneButton : public Component {
public:
    void OnAwake() override {
        auto data = m_gameParameters->Data();
        if (!data || data->IntroCutsceneSagaLevel == 0) Owner()->SetActive(false);
    }

private:
    Inject<parameters::GameParametersBase> m_gameParameters;
};

class PlatformDisable : public Component {
public:
    void Describe(Fields& f) override { STORED(m_disabledPlatforms); }

    void OnAwake() override {
        if (std::ranges::count(m_disabledPlatforms, Machine::System())) Owner()->SetActive(false);
    }

private:
    std::vector<std::string> m_disabledPlatforms;  // The names are those of Machine::System.
};

COMPONENT(PuppetVideo);
CONFIG_ASSET(VideoMapping);
COMPONENT(CutsceneVideoPlayer);
COMPONENT(CutsceneCloseScene);
COMPONENT(CloseCutsceneButton);
COMPONENT(SkipCutsceneControl);
COMPONENT(OpenCutsceneButton);
COMPONENT(HideIntroCutsceneButton);
COMPONENT(PlatformDisable);

}  // namespace game::cutscenes
