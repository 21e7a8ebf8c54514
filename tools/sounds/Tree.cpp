/*
 * Turns the text files of the audio tree into JSON assets, in two passes. TreeReader first sorts
 * the lines of all files by kind, then builds one tree of nodes from them: branches, then the
 * events in them, then the events that stop others. TreeWriter walks the finished tree from the
 * root down and spreads its nodes over the bundles, linking each node to its parent by a GUID made
 * from its path. A mistake found while reading is thrown with its file and line, so nothing is
 * written from a faulty tree.
 */
#include "sounds/Tree.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <set>
#include <utility>

#include "engine/core/Text.h"
#include "sounds/TreeNode.h"

namespace game::synth {
namespace {

using PlayType = TreeNode::PlayType;

constexpr auto MASTER = "Master", BUNDLE_FOLDER = "sounds/bundles/";

struct Line {
    std::string place;               // "file:line"
    std::vector<std::string> head;   // The words before the colon.
    std::vector<std::string> words;  // The words after it.
    std::string branch;              // Set for an event: the path of the branch above it.
};

// A run of spaces counts as one separator. The words are copies, so a Line does not depend on the
// text it was cut from.
std::vector<std::string> WordsOf(std::string_view text) {
    std::vector<std::string> words;
    for (auto word : Split(text, ' '))
        if (!word.empty()) words.emplace_back(word);
    return words;
}

// The player sorts children by name, so their names must sort in the order of playing.
std::string ChildName(std::size_t index) { return (index < 10 ? "0" : "") + std::to_string(index); }

// --- Reading

class TreeReader {
public:
    TreeReader(const std::vector<TreeFile>& files, const ClipCatalog& clips) : m_clips(clips) {
        for (auto& file : files) Sort(file);
    }

    // Moves the finished tree out, so a reader can be used only once. Events need their branches,
    // and stops need the events that they look up, so the three steps must keep this order.
    TreeNode Read() {
        m_root.name = m_root.bundle = MASTER;
        m_root.entries["Volume"] = "1";  // Volume modifiers only act where some node of the chain has a volume.
        // A parent's path is shorter than the paths below it ("a" before "a/b"), so sorting by
        // length declares each parent before its children. Equal lengths stay in the order of
        // reading.
        std::ranges::stable_sort(m_branches, {}, [](auto& line) { return line.head.back().size(); });
        Each(m_branches, &TreeReader::DeclareBranch);
        Each(m_events, &TreeReader::AddEvent);
        Each(m_stops, &TreeReader::AddStop);
        return std::move(m_root);
    }

private:
    // Calls can nest. A mistake in a family gets the place of the family's line first, and then
    // the place of the line that uses it in front.
    template <class F> static void At(const Line& line, F read) {
        try {
            read();
        } catch (const Error& e) { throw Error(line.place + ": " + e.what()); }
    }

    void Each(const std::vector<Line>& lines, void (TreeReader::*read)(const Line&)) {
        for (auto& line : lines) At(line, [&] { (this->*read)(line); });
    }

    // All lines are sorted by their kind first, so that the order of the files does not matter.
    void Sort(const TreeFile& file) {
        // Starts empty for each file, so an event cannot fall into the last branch of the file
        // before.
        std::string branch;
        int number = 0;
        for (auto text : Split(file.text, '\n')) {
            // The number goes up before anything is skipped, so blank lines and comments count
            // too.
            Line line{.place = file.name + ":" + std::to_string(++number)};
            text = text.substr(0, text.find('#'));
            auto colon = text.find(':');
            line.head = WordsOf(text.substr(0, colon));
            // Without a colon there are no words, which is enough for a branch that has no
            // settings.
            if (colon != text.npos) line.words = WordsOf(text.substr(colon + 1));
            if (!Trim(text).empty()) At(line, [&] { SortLine(line, text[0] == ' ', branch); });
        }
    }

    // Takes a copy of the line, because an event's branch is filled in before it is stored. A
    // branch, bundle or in line changes the current branch for the events after it; a family line
    // leaves it as it is.
    void SortLine(Line line, bool isIndented, std::string& branch) {
        // The count is compared first, so head[0] is not read when nothing stands before the
        // colon.
        auto is = [&](const char* kind, std::size_t count) {
            return line.head.size() == count && line.head[0] == kind;
        };
        if (isIndented) {
            if (branch.empty()) throw Error("an event needs a branch above it");
            if (line.head.size() != 1 || line.words.empty()) throw Error("an event is a name, a colon and a sound");
            // The path is only noted here. Whether such a branch exists shows when FindBranch
            // looks for it, after all files are sorted.
            line.branch = branch;
            (line.words[0] == "stop" ? m_stops : m_events).push_back(line);
        } else if (is("family", 2)) {
            if (!m_families.try_emplace(line.head[1], line).second) throw Error(line.head[1] + " is defined twice");
        } else if (is("branch", 2) || is("bundle", 3)) {
            // The path is the last word in both forms: "branch a/b" and "bundle Name a/b".
            branch = line.head.back();
            m_branches.push_back(line);
        } else if (is("in", 2)) {
            branch = line.head[1];
        } else {
            throw Error("a line begins with family, branch, bundle or in, or it is an indented event");
        }
    }

    // An empty path means the root. The reference points into a vector of children, so use it
    // before anything is added beside that node.
    TreeNode& FindBranch(std::string_view path) {
        auto* node = &m_root;
        if (path.empty()) return *node;
        for (auto name : Split(path, '/')) {
            auto child = std::ranges::find(node->children, name, &TreeNode::name);
            if (child == node->children.end()) throw Error("there is no branch " + std::string(path));
            node = &*child;
        }
        return *node;
    }

    // Siblings need different names, since both FindBranch and the GUIDs tell nodes apart by their
    // path.
    static void Add(TreeNode& parent, TreeNode child) {
        if (std::ranges::count(parent.children, child.name, &TreeNode::name))
            throw Error(child.name + " is defined twice");
        parent.children.push_back(std::move(child));
    }

    void DeclareBranch(const Line& line) {
        auto& path = line.head.back();
        // "a/b/c" gives the name "c" and the parent "a/b". Without a slash, npos + 1 wraps to 0,
        // so the whole path is the name and the parent is the root.
        auto slash = path.rfind('/');
        TreeNode branch{.name = path.substr(slash + 1)};
        ApplyWords(branch, line.words);
        if (line.head[0] == "bundle") {
            branch.bundle = line.head[1];
            if (!m_bundleNames.insert(branch.bundle).second) throw Error(branch.bundle + " is defined twice");
        }
        Add(FindBranch(slash == path.npos ? "" : path.substr(0, slash)), std::move(branch));
    }

    void AddEvent(const Line& line) {
        auto& name = line.head[0];
        // Event names are unique in the whole tree, not just in their branch. The map also tells
        // AddStop where to find the event.
        if (!m_branchOfEvent.try_emplace(name, line.branch).second) throw Error(name + " is defined twice");
        auto node = ReadSound(line.words);
        if (node.clip.empty() && node.children.empty()) throw Error(name + " has settings but no sound");
        node.name = node.playEvent = name;
        Add(FindBranch(line.branch), std::move(node));
    }

    // "quiet: stop music rain" adds "quiet" to the stop events of the nodes of "music" and "rain",
    // and makes no node of its own.
    void AddStop(const Line& line) {
        if (line.words.size() < 2) throw Error("stop needs the name of an event");
        for (auto& target : std::span(line.words).subspan(1)) {
            auto branch = m_branchOfEvent.find(target);
            if (branch == m_branchOfEvent.end()) throw Error("there is no event " + target);
            auto& siblings = FindBranch(branch->second).children;
            // The search cannot fail: AddEvent put a node with this playEvent into the branch that
            // the map names.
            std::ranges::find(siblings, target, &TreeNode::playEvent)->stopEvents.push_back(line.head[0]);
        }
    }

    // The words are a source and its settings, or settings alone.
    TreeNode ReadSound(std::span<const std::string> words) {
        TreeNode node;
        // Only the first word can be a source. It is one if it holds a slash, a plus or a comma,
        // or if it names a family; otherwise all words are settings.
        if (!words.empty() && (words[0].find_first_of("/+,") != std::string::npos || m_families.contains(words[0]))) {
            node = ReadSource(words[0]);
            words = words.subspan(1);
        }
        ApplyWords(node, words);
        return node;
    }

    // Works from left to right, so a later setting replaces an earlier one, while volumes multiply
    // and pitches add up. A word that is no setting must be a family, and takes up one word.
    void ApplyWords(TreeNode& node, std::span<const std::string> words) {
        while (!words.empty()) {
            auto taken = node.ApplySetting(words);
            if (taken == 0) node.ApplyStyle(ReadFamily(words[0]));
            words = words.subspan(std::max<std::size_t>(taken, 1));
        }
    }

    // The plus is tried first, so the comma binds tighter: "a/x,a/y+a/z" plays a/z together with
    // one of a/x and a/y. Each part is read by the same method until no separator is left.
    TreeNode ReadSource(const std::string& word) {
        for (auto [separator, playType] :
             {std::pair('+', PlayType::Play), std::pair(',', PlayType::RandomAvoidRepeat)}) {
            if (word.find(separator) == word.npos) continue;
            TreeNode group{.playType = playType};
            for (auto part : Split(word, separator)) group.children.push_back(ReadSource(std::string(part)));
            TakeLongestCooldown(group);
            return group;
        }
        if (word.find('/') == word.npos) return ReadFamily(word);
        auto takes = m_clips.find(word);
        if (takes == m_clips.end()) throw Error("there is no sound " + word);
        // A single take sits on the node itself; several become children, of which one is chosen
        // for each post.
        if (takes->second.size() == 1) return {.clip = takes->second[0]};
        TreeNode choice{.playType = PlayType::RandomAvoidRepeat};
        for (auto& take : takes->second) choice.children.push_back({.clip = take});
        return choice;
    }

    // The player checks only the cooldown of the node that is posted.
    static void TakeLongestCooldown(TreeNode& group) {
        constexpr auto COOLDOWN = "NodeActionCooldown";
        float longest = 0;
        for (auto& child : group.children) {
            auto found = child.entries.find(COOLDOWN);
            if (found == child.entries.end()) continue;
            auto& range = found->second;
            // Compares the upper ends: "0.5|2" counts as 2. Without a bar, npos + 1 is 0 and the
            // whole text is read. On a tie the first child's range stays.
            float seconds = std::stof(range.substr(range.find('|') + 1));
            if (seconds <= longest) continue;
            longest = seconds;
            group.entries[COOLDOWN] = range;
        }
    }

    // Reads the family's words anew at each use, so a family may use one that is defined further
    // down or in another file. A mistake in a family that nothing uses goes unreported.
    TreeNode ReadFamily(const std::string& name) {
        auto family = m_families.find(name);
        if (family == m_families.end()) throw Error("\"" + name + "\" is no setting and no family");
        // Holds the families being read at this moment. If a uses b and b uses a, the second
        // insert of a fails here instead of recursing without end.
        if (!m_openFamilies.insert(name).second) throw Error("the family " + name + " uses itself");
        TreeNode node;
        At(family->second, [&] { node = ReadSound(family->second.words); });
        // Closed again, so that one line can use the same family twice, as in "boom+boom".
        m_openFamilies.erase(name);
        return node;
    }

    // Only a reference: the catalog must outlive the reader.
    const ClipCatalog& m_clips;
    std::map<std::string, Line> m_families;
    std::vector<Line> m_branches, m_events, m_stops;
    std::map<std::string, std::string> m_branchOfEvent;
    // The root and the radio module already take these two names among the assets.
    std::set<std::string> m_openFamilies, m_bundleNames{MASTER, "Local"};
    TreeNode m_root;
};

// --- Writing

// Turns a climb into one pitched child for each step.
void ExpandClimb(TreeNode& node) {
    // The clip, play type and children move into a sound that is copied for each step. Volume,
    // pitch, entries and events stay on the node, so they hold for all steps. A climb of 0,2,4
    // gives the children 4,0,2, which play as 0, 2, 4. The climb must not be empty.
    TreeNode sound{
        .clip = std::exchange(node.clip, ""), .playType = node.playType, .children = std::move(node.children)};
    node.children.clear();
    node.playType = PlayType::Next;
    // The player's first post takes the second child, so the last step comes first.
    std::ranges::rotate(node.climb, node.climb.end() - 1);
    for (float step : std::exchange(node.climb, {})) node.children.emplace_back(sound).semitones = step;
}

// The same path always gives the same GUID, so that a downloaded bundle finds its parent in a later release.
std::string GuidOf(const std::string& path) {
    // The constants and the order of mixing are part of every GUID, so changing them changes all
    // GUIDs. Overflow simply wraps, as the numbers are unsigned, and the bytes are read as
    // unsigned so that letters beyond ASCII give the same result on each platform.
    uint64_t high = 14695981039346656037u, low = 0x9e3779b97f4a7c15u;
    for (unsigned char c : path) {
        high = (high ^ c) * 1099511628211u;
        low = (low ^ high >> 29 ^ c) * 0xff51afd7ed558ccdu;
    }
    char digits[33];
    std::snprintf(digits, sizeof digits, "%016llx%016llx", static_cast<unsigned long long>(high),
                  static_cast<unsigned long long>(low));
    std::string guid = digits;
    // Goes from back to front, so that a dash does not shift the places still to come. The groups
    // have 8, 4, 4, 4 and 12 digits.
    for (std::size_t at : {20u, 16u, 12u, 8u}) guid.insert(at, "-");
    return guid;
}

Json Action(const std::string& event, int executedAction) {
    Json action;
    action.Set("EventName", event);
    action.Set("ExecutedAction", executedAction);
    return action;
}

Json ActionsOf(const TreeNode& node) {
    // Indexed by PlayType. The numbers differ from the enum's from Random on, because 1 means
    // stop; a new play type needs its action at the same position.
    constexpr int STOP = 1, ACTION_OF_PLAY_TYPE[] = {0, 2, 3, 4};
    Json actions;
    actions.MakeArray();
    if (!node.playEvent.empty())
        actions.Add(Action(node.playEvent, ACTION_OF_PLAY_TYPE[static_cast<int>(node.playType)]));
    for (auto& event : node.stopEvents) actions.Add(Action(event, STOP));
    return actions;
}

class TreeWriter {
public:
    // Takes the tree by value, because writing names the nameless nodes and expands the climbs.
    std::map<std::string, Json> Write(TreeNode root) {
        m_localBundles.MakeArray();
        Write(root, "", "", "");
        std::map<std::string, Json> assets;
        for (auto& [name, bundle] : m_bundles) assets[name] = Finish(name, bundle);
        auto& module = assets["Local"];
        module.Set("asset", "BundleRadioModule");
        module.Set("MasterBundle", std::string(BUNDLE_FOLDER) + MASTER);
        module.Set("RuntimeBundleDependencies", m_localBundles);
        return assets;
    }

private:
    struct Bundle {
        std::string parentGuid;
        Json nodes;
        // A set, so a clip that several nodes play is listed once.
        std::set<std::string> clips;
    };

    // The bundle is a copy: a node that opens a bundle changes it for its own subtree, and its
    // siblings stay in the bundle of their parent.
    void Write(TreeNode& node, const std::string& parentPath, const std::string& parentGuid, std::string bundle) {
        if (!node.climb.empty()) ExpandClimb(node);
        if (!node.bundle.empty()) {
            bundle = node.bundle;
            m_bundles[bundle].parentGuid = parentGuid;
            if (bundle != MASTER && !node.isRemote) m_localBundles.Add(BUNDLE_FOLDER + bundle);
        }
        // The root's path is "|Master" and a child's "|Master|name". Renaming or moving a node
        // therefore changes its GUID and those of all nodes below it.
        std::string path = parentPath + "|" + node.name, guid = GuidOf(path);
        auto entries = EntriesOf(node, bundle);
        entries["_nodeGUID"] = guid;
        if (!parentGuid.empty()) entries["_parentGUID"] = parentGuid;
        // The nodes of a bundle form a flat list, parents first; only the GUIDs hold the tree
        // together.
        m_bundles[bundle].nodes.Add(Stored(node, entries));
        if (!node.clip.empty()) m_bundles[bundle].clips.insert(node.clip);
        for (std::size_t i = 0; i < node.children.size(); ++i) {
            // Must come before the child is written, as its name is part of its path. Inserting a
            // child shifts the numbers, and so the GUIDs, of the nameless ones after it.
            if (node.children[i].name.empty()) node.children[i].name = ChildName(i);
            Write(node.children[i], path, guid, bundle);
        }
    }

    static std::map<std::string, std::string> EntriesOf(const TreeNode& node, const std::string& bundle) {
        auto entries = node.entries;
        entries["NodeName"] = node.name;
        if (node.volume != 1) entries["Volume"] = StoredNumber(node.volume);
        // Semitones become a factor: 12 gives 2, and -12 gives 0.5.
        if (node.semitones != 0) entries["Pitch"] = StoredNumber(std::exp2(node.semitones / 12));
        if (node.playType != PlayType::Play)
            entries["DefaultPlayType"] = std::to_string(static_cast<int>(node.playType));
        if (!node.bus.empty()) entries["OutputAudioMixerGroup"] = "";
        if (!node.clip.empty()) {
            entries["_audioClipEnabled"] = "1";
            // Finish builds the same key for the bundle's contents; the two must stay alike.
            entries["_audioClipKey"] = bundle + "/" + node.clip;
        }
        return entries;
    }

    static Json Stored(const TreeNode& node, const std::map<std::string, std::string>& entries) {
        Json stored, parameters;
        for (auto& [name, data] : entries) parameters.Add({}).Set("P", name + ": " + data);
        stored.Set("_serializedParameters", parameters);
        stored.Set("StoredDataVersion", 2);
        if (auto actions = ActionsOf(node); actions.Size() > 0) stored.Set("NodeActions", actions);
        if (!node.bus.empty()) stored.Set("_audioMixerGroup", node.bus);
        return stored;
    }

    static Json Finish(const std::string& name, const Bundle& bundle) {
        Json asset, contents;
        contents.MakeArray();
        for (auto& clip : bundle.clips) {
            auto& content = contents.Add({});
            content.Set("_audioClipKey", name + "/" + clip);
            content.Set("_audioClip", "sounds/" + clip);
        }
        asset.Set("asset", "AudioBundle");
        asset.Set("_parentGUID", bundle.parentGuid);
        asset.Set("_sparseNodes", bundle.nodes);
        asset.Set("_audioContents", contents);
        return asset;
    }

    std::map<std::string, Bundle> m_bundles;
    Json m_localBundles;  // Parents come before the bundles below them.
};

}  // namespace

// The whole tree is read before the writer starts, so an error leaves no partial result.
std::map<std::string, Json> CompileTree(const std::vector<TreeFile>& files, const ClipCatalog& clips) {
    return TreeWriter().Write(TreeReader(files, clips).Read());
}

}  // namespace game::synth
