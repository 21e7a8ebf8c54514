// ReportView: lays the rows of a Report out as the content of a scroll view. It reuses its cells from report to report.
#pragma once
#include "devtools/audio/Report.h"
#include "engine/Forward.h"
#include "engine/scene/Entity.h"

namespace game::audio {

class ReportView : public Component {
public:
    void Describe(Fields& f) override;
    void Show(const Report& report);

    Action<> OnButtonUsed;

private:
    struct Cell {
        Ref<Entity> object;
        Ref<RichText> label;
        Action<> action;
    };

    Vec2 ShowRow(const Report::Row& row, float top);  // Returns the size of the row in pixels.
    Cell& NextCell();
    Vec2 Fill(Cell& cell, const Report::LineItem& item, float rowHeight);
    float ViewWidth() const;

    Ref<Entity> m_cellTemplate;
    Ref<RichText> m_tooltipLabel;
    float m_scale = 1.5f;  // Design pixels for each unit of the report.
    std::vector<Cell> m_cells;
    std::size_t m_usedCells = 0;
};

}  // namespace game::audio
