/*
 * Prepares a puppet's description for playing and answers lookups by name. OnEnabled links the
 * bones, takes in the animations lent by m_moves, fills gaps from the models named by like, and
 * then works out bone indices and lengths. Problems in the art are reported and the work goes on.
 * Picture finds sprites on demand and remembers them per skin.
 */
#include "engine/puppet/PuppetData.h"

namespace game {

void PuppetData::BoneKeys::Describe(Fields& f) {
    f("move", move)("turn", turn)("scale", scale)("color", color)("flash", flash)("picture", picture)("order", order);
}

float PuppetData::BoneKeys::Length() const {
    return std::max({move.Length(), turn.Length(), scale.Length(), color.Length(), flash.Length(), picture.Length(),
                     order.Length()});
}

void PuppetData::Describe(Fields& f) {
    f("art", m_art)("moves", m_moves)("mix", m_mix)("bones", m_bones)("skins", m_skins)("animations", m_animations);
}

void PuppetData::Problem(const std::string& what) const { Assets::Report(Path() + ": " + what); }

void PuppetData::OnEnabled() {
    m_pictures.clear();
    if (m_bones.empty()) return;  // It only lends its animations.
    LinkBones();
    Borrow();
    // Borrow must come first, since a like may name a lent animation.
    FollowLikes();
    auto check = [&](const std::string& picture, const std::string& skin) {
        if (!picture.empty() && !Picture(picture, skin)) Problem("there is no picture named \"" + picture + "\"");
    };
    for (auto& bone : m_bones) check(bone.picture, "");
    for (auto& [name, skin] : m_skins)
        for (auto& [from, to] : skin.pictures)
            if (!to.empty()) check(from, name);  // An empty replacement hides the picture.
    for (auto& [name, animation] : m_animations) {
        animation.byIndex.clear();
        float length = animation.events.Length();
        for (auto& [bone, keys] : animation.bones) {
            int index = FindBone(bone);
            if (index < 0) {
                Problem(name + " moves a bone \"" + bone + "\" that is not there");
                continue;
            }
            // This points into animation.bones, so the bones must not change afterwards.
            animation.byIndex.emplace_back(index, &keys);
            length = std::max(length, keys.Length());
            for (auto& key : keys.picture.all) check(key.value, "");
        }
        // A stated length wins. Otherwise the last key decides: events up to 0.5 and a bone up to
        // 0.8 give 0.8.
        if (animation.length <= 0) animation.length = length;
    }
}

void PuppetData::Animation::Complete(const Animation& from) {
    if (like.empty()) like = from.like;
    if (length <= 0) length = from.length;
    if (events.Empty()) events = from.events;
    // insert keeps a bone that is already there, so own keys win for the whole bone and are not
    // mixed with the other's.
    for (auto& entry : from.bones) bones.insert(entry);
}

void PuppetData::Borrow() {
    if (!m_moves) return;
    for (auto& [name, lent] : m_moves->m_animations) {
        auto& own = m_animations[name];
        std::set<std::string> named;
        // Lent bones that this art lacks are dropped silently. Those it names itself stay, so that
        // OnEnabled can report a wrong name.
        for (auto& [bone, keys] : own.bones) named.insert(bone);
        own.Complete(lent);
        std::erase_if(own.bones, [&](auto& e) { return FindBone(e.first) < 0 && !named.contains(e.first); });
    }
}

void PuppetData::FollowLikes() {
    for (auto& [name, animation] : m_animations) {
        // The nearest model is applied first and so wins: with A like B and B like C, C only fills
        // what A and B leave open.
        std::string next = animation.like;
        for (std::size_t steps = 0; !next.empty() && steps < m_animations.size(); ++steps) {  // Circles end, too.
            auto model = m_animations.find(next);
            if (model == m_animations.end()) {
                Problem(name + " is like \"" + next + "\", which is not there");
                break;
            }
            animation.Complete(model->second);
            next = model->second.like;
        }
    }
}

void PuppetData::LinkBones() {
    m_parentsFirst.clear();
    for (auto& bone : m_bones) {
        bone.parentIndex = bone.parent.empty() ? -1 : FindBone(bone.parent);
        if (!bone.parent.empty() && bone.parentIndex < 0)
            Problem(bone.name + " hangs on \"" + bone.parent + "\", which is not there");
    }
    std::vector<char> placed(m_bones.size());
    // Each pass places the bones whose parent is already placed. If a pass places none, there is a
    // circle, and the first bone left becomes a root: with A on B and B on A, A is cut loose, and
    // the next pass places A, then B.
    while (m_parentsFirst.size() < m_bones.size()) {
        auto before = m_parentsFirst.size();
        for (std::size_t i = 0; i < m_bones.size(); ++i) {
            int parent = m_bones[i].parentIndex;
            if (placed[i] || (parent >= 0 && !placed[static_cast<std::size_t>(parent)])) continue;
            placed[i] = true;
            m_parentsFirst.push_back(i);
        }
        if (m_parentsFirst.size() > before) continue;
        auto i = static_cast<std::size_t>(std::find(placed.begin(), placed.end(), 0) - placed.begin());
        Problem(m_bones[i].name + " hangs on itself");
        m_bones[i].parentIndex = -1;
    }
}

int PuppetData::FindBone(std::string_view name) const {
    for (std::size_t i = 0; i < m_bones.size(); ++i)
        if (m_bones[i].name == name) return static_cast<int>(i);
    return -1;
}

const PuppetData::Animation* PuppetData::FindAnimation(const std::string& name) const {
    auto it = m_animations.find(name);
    return it == m_animations.end() ? nullptr : &it->second;
}

std::vector<std::string> PuppetData::AnimationNames() const {
    std::vector<std::string> names;
    for (auto& [name, animation] : m_animations) names.push_back(name);
    return names;
}

Ref<Sprite> PuppetData::Picture(const std::string& name, const std::string& skinName) const {
    // A failed search is kept as null, so it is not repeated until OnEnabled clears the cache.
    auto& known = m_pictures[skinName];
    if (auto it = known.find(name); it != known.end()) return it->second;
    auto skin = m_skins.find(skinName);
    std::string wanted = name;
    Ref<Sprite> found;
    if (skin != m_skins.end()) {
        if (auto other = skin->second.pictures.find(name); other != skin->second.pictures.end()) wanted = other->second;
        // A name with # in front is looked up in an art, the skin's before the puppet's own:
        // "#Wing" with the skin art "Red" tries "Red#Wing", then m_art + "#Wing". Other names are
        // used as they are.
        if (wanted.starts_with('#') && !skin->second.art.empty())
            found = Assets::TryGet<Sprite>(skin->second.art + wanted);
    }
    if (!found) found = Assets::TryGet<Sprite>(wanted.starts_with('#') ? m_art + wanted : wanted);
    return known[name] = found;
}

CONFIG_ASSET(PuppetData);

}  // namespace game
