/*
 * Answers requests for sprite atlases out of content bundles. LateAtlas::Request reaches
 * OnAtlasRequested, which calls back at once for an atlas that is held; otherwise it queues the
 * callback under its tag and starts a routine that loads the bundle, stores the atlas and calls
 * those who wait. Requests before Init are ignored. Reset remembers the tags it held, so that the
 * next Init can ask for them again.
 */
#include "shared/bundles/SpriteAtlasBundleLoader.h"

#include "engine/core/Game.h"
#include "engine/render/SpriteAtlas.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/ui/Image.h"
#include "framework/runtime/Routines.h"

namespace game::bundles {

CONFIG_ASSET(SpriteAtlasBundleLoader);
COMPONENT(BundleSprite);

SpriteAtlasContainer::SpriteAtlasContainer(std::string name, Ref<game::SpriteAtlas> atlas)
    : Name(std::move(name)), SpriteAtlas(std::move(atlas)) {
    if (!SpriteAtlas || SpriteAtlas->sprites.empty()) return;
    if (auto first = SpriteAtlas->GetSprite(SpriteAtlas->sprites.front())) SpriteAtlasTexture = first->texture;
}

// The list is created at first use, so it exists for whoever subscribes first, whatever the order
// of static initialisation.
Actions<const std::string&, const LateAtlas::Callback&>& LateAtlas::OnRequested() {
    static Actions<const std::string&, const Callback&> requested;
    return requested;
}

STATIC_RESET(ForgetAtlasRequests) { LateAtlas::OnRequested().Clear(); }

// --- the life of the service

void SpriteAtlasBundleLoader::Init(const Ref<AssetBundleManager>& assetBundleManager,
                                   const Ref<contracts::IAssetBundleLocalRepository>&) {
    if (std::exchange(m_isInit, true)) return;
    m_isProcessingAtlasRequestQueue = false;
    m_assetBundleManager = assetBundleManager;
    m_atlasesRequestedQueue.Clear();
    m_spriteAtlasContainers.clear();
    LateAtlas::OnRequested().Add(this, &SpriteAtlasBundleLoader::OnAtlasRequested);
    // This comes last, because OnAtlasRequested needs m_isInit and the cleared queue. The empty
    // callback means that the atlas is only loaded and stored.
    for (auto& tag : m_spriteAtlasesToLoadAfterReset) OnAtlasRequested(tag, {});
}

void SpriteAtlasBundleLoader::Reset() {
    if (!std::exchange(m_isInit, false)) return;
    m_spriteAtlasesToLoadAfterReset.clear();
    for (auto& held : m_spriteAtlasContainers) m_spriteAtlasesToLoadAfterReset.push_back(held->Name);
    // The loop runs over the copied names, since RemoveSpriteAtlas erases from the list of
    // containers.
    for (auto& tag : m_spriteAtlasesToLoadAfterReset) RemoveSpriteAtlas(tag);
    m_atlasesRequestedQueue.Clear();
    LateAtlas::OnRequested().Remove(this, &SpriteAtlasBundleLoader::OnAtlasRequested);
}

// --- requests

void SpriteAtlasBundleLoader::OnAtlasRequested(const std::string& tag, const LateAtlas::Callback& action) {
    if (!m_isInit) return;
    if (auto held = GetSpriteAtlasContainer(tag); held && held->SpriteAtlas) {
        if (action) action(held->SpriteAtlas);
        return;
    }
    // The entry is created even without a callback, so that a reload after a reset is queued as
    // well.
    auto& waiting = m_atlasesRequestedQueue[tag];
    if (action) waiting.push_back(action);
    runtime::Routines::Run(ProcessAtlasRequestQueue());
}

Routine SpriteAtlasBundleLoader::ProcessAtlasRequestQueue() {
    // Each queued request starts this routine, but only one works at a time; the others leave at
    // once, and the running one finds their tags in the queue.
    if (std::exchange(m_isProcessingAtlasRequestQueue, true)) co_return;
    while (!m_assetBundleManager) co_await Frames();
    while (!m_atlasesRequestedQueue.Empty()) {  // The queue may grow meanwhile.
        // The tag is copied, because removing the entry below destroys the key.
        auto tag = m_atlasesRequestedQueue.begin()->first;
        Guarded("sprite atlas", [&] { Serve(tag); });
        m_atlasesRequestedQueue.Remove(tag);
    }
    m_isProcessingAtlasRequestQueue = false;
}

void SpriteAtlasBundleLoader::Serve(const std::string& tag) {
    // Bundles are asked for in lower case, but the atlas inside by the tag as it was given: "Kite"
    // is the atlas "Kite" in the bundle "kite".
    auto loaded = m_assetBundleManager->LoadAssetBundle(ToLower(tag));
    auto bundle = loaded ? loaded->AssetBundle() : nullptr;
    if (!bundle) return;
    auto atlas = bundle->LoadAsset<SpriteAtlas>(tag);
    if (!atlas) throw Error("the bundle " + bundle->Name() + " has no sprite atlas named " + tag);
    // It is stored before the callbacks run, so a new request for this tag from one of them is
    // answered directly and not queued.
    AddSpriteAtlas(tag, atlas);
    // This is a copy, because a callback may request another atlas and so change the queue during
    // the loop.
    auto waiting = m_atlasesRequestedQueue[tag];
    for (auto& action : waiting) Guarded(tag.c_str(), [&] { action(atlas); });
}

// --- atlases

Ref<SpriteAtlasContainer> SpriteAtlasBundleLoader::GetSpriteAtlasContainer(const std::string& tag) const {
    for (auto& held : m_spriteAtlasContainers)
        if (held->Name == tag) return held;
    return nullptr;
}

void SpriteAtlasBundleLoader::AddSpriteAtlas(const std::string& tag, const Ref<SpriteAtlas>& atlas) {
    if (auto held = GetSpriteAtlasContainer(tag))
        held->SpriteAtlas = atlas;
    else
        m_spriteAtlasContainers.push_back(New<SpriteAtlasContainer>(tag, atlas));
}

void SpriteAtlasBundleLoader::RemoveSpriteAtlas(const std::string& tag) {
    auto removed = GetSpriteAtlasContainer(tag);
    if (!removed) return;
    // The local reference keeps the container alive after it has left the list, so its atlas can
    // still be reached below.
    std::erase(m_spriteAtlasContainers, removed);
    if (auto atlas = removed->SpriteAtlas) atlas->ForgetPages();
}

// It asks at each enabling; if the atlas is already held, Show runs before this returns.
void BundleSprite::OnEnabled() { LateAtlas::Request(m_atlas, {this, &BundleSprite::Show}); }

void BundleSprite::Show(const Ref<SpriteAtlas>& atlas) {
    auto sprite = atlas->GetSprite(m_sprite);
    if (auto image = Find<Image>()) image->SetSprite(sprite);
    if (auto renderer = Find<SpriteRenderer>()) renderer->SetSprite(sprite);
}

}  // namespace game::bundles
