// UIView: a piece of UI that is filled from named values. Each tag below it shows the value of its own name.
//   "LabelTag": { "m_tag": "title" }         view->SetContent({{"title", "Hello"}, {"progress", 0.4f}});
#pragma once
#include "framework/data/Values.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::ui {

using data::AnyValue;

// Turns a value into something seen. The kinds: ContentTags.h.
class ContentTag : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override { f("m_tag", m_tag); }

    const std::string& Tag() const { return m_tag; }

    virtual void SetContent(const AnyValue& value) = 0;  // Throws for a value of another kind.

private:
    std::string m_tag;
};

class UIView : public runtime::SceneBehaviour {
public:
    using Content = data::Values;

    void OnAwake() override;
    virtual void SetContent(const Content& content);  // The tags show it, and it is kept for other readers.
    virtual void AddContent(const std::string& key, AnyValue value);  // Keeps the value without showing it.

    void ReloadTags();  // It finds tags that were inactive or missing when the view awoke.
    Ref<ContentTag> FindTag(const std::string& name) const;
    std::vector<Ref<ContentTag>> FindTags(const std::string& name) const;
    void SetTagContent(const std::string& name, const AnyValue& value);

    // What is not there gives T() or the default; a value of another kind throws.
    template <class T> T GetContent(const std::string& name) const { return m_content.Get(name).template Get<T>(); }

    template <class T> T GetContentValue(const std::string& name, T otherwise) const {
        return m_content.Contains(name) ? GetContent<T>(name) : otherwise;
    }

    void RunCallback(const std::string& name) const;

    template <class T> void RunCallback(const std::string& name, T param) const {
        if (auto callback = GetContent<Action<T>>(name)) callback(std::move(param));
    }

private:
    std::map<std::string, std::vector<Ref<ContentTag>>> m_tags;
    Content m_content;
};

}  // namespace game::ui
