/*
 * Draws graphics into a recording painter and compares the area their vertices cover with the
 * expected one. Drawn turns world positions into the canvas's design pixels, so the numbers can be
 * read against the boxes the tests place. A second test counts how often a mesh is built, and
 * tells changes that need a new mesh from those that do not.
 */
#include "UiFixture.h"
#include "engine/ui/Image.h"

namespace game {
namespace {

class GraphicTest : public UiTest {
protected:
    struct Recorder : Painter {
        void Triangles(const Ref<Texture>&, std::span<const Vertex> v, std::span<const uint16_t>, const Material*,
                       const MaterialValues*) override {
            // Each call replaces the vertices of the one before, so for a graphic that draws in
            // several calls only the last would be seen.
            vertices.assign(v.begin(), v.end());
        }

        float PixelSize() const override { return 1 / PIXELS_PER_UNIT; }

        std::vector<Vertex> vertices;
    };

    // What a graphic draws, in design pixels from the middle of the screen.
    Area Drawn(Graphic& graphic) {
        Recorder recorder;
        graphic.Draw(recorder);
        if (recorder.vertices.empty()) return {};
        Vec2 first = canvas->OwnerPtr()->ToLocal(recorder.vertices.front().at);
        // The area starts at the first vertex. Starting from an empty one would draw the origin
        // into it.
        Area area{first, first};
        for (auto& v : recorder.vertices) area = area.With(canvas->OwnerPtr()->ToLocal(v.at));
        // Whole numbers keep float errors from the way through world space out of the exact
        // comparisons.
        for (auto* c : {&area.min, &area.max}) *c = {std::round(c->x), std::round(c->y)};
        return area;
    }

    static Ref<Sprite> Picture(int width, int height) { return Sprite::Of(New<Texture>(width, height)); }
};

TEST_F(GraphicTest, AnImageKeepsItsProportionsWithinItsRectangle) {
    auto image = Box("Image", {100, 0}, {200, 100})->Add<Image>();
    image->SetSprite(Picture(50, 100));
    EXPECT_EQ(Drawn(*image), Area({0, -50}, {200, 50}));
    image->SetKeepAspect(true);
    // At the full height of 100 the picture is 50 wide and stands in the middle of the box, around
    // x = 100.
    EXPECT_EQ(Drawn(*image), Area({75, -50}, {125, 50}));
    image->OwnerPtr()->Rect().SetPivot({0, 0});  // Its corner is now where the middle was.
    // The box now spans x from 100 to 300. The picture sits at the pivot and not in the middle,
    // where it would begin at 175.
    EXPECT_EQ(Drawn(*image), Area({100, 0}, {150, 100}));
    image->SetNativeSize();
    EXPECT_EQ(image->OwnerPtr()->Rect().Size(), Vec2(50, 100));
    image->SetShape({.mode = SpriteMode::Filled, .from = FillFrom::Bottom});
    image->SetFillAmount(0.25f);
    EXPECT_EQ(Drawn(*image), Area({100, 0}, {150, 25}));
}

TEST_F(GraphicTest, AMeshIsMadeAnewOnlyWhenItChanges) {
    struct Plate : Graphic {
        void BuildMesh(GraphicMesh& mesh) override {
            ++built;
            Area a = OwnerPtr()->Rect().Local();
            for (Vec2 at : {a.min, Vec2(a.min.x, a.max.y), a.max}) mesh.AddVertex(at, {}, MeshColor().Packed());
            mesh.AddTriangle(0, 1, 2);
        }

        int built = 0;
    };

    struct Lift : Component, IMeshModifier {
        void ModifyMesh(GraphicMesh& mesh) override {
            for (auto& v : mesh.vertices) v.at.y += 1000;
        }
    };

    auto plate = Box("Plate", {}, {20, 20})->Add<Plate>();
    plate->Owner()->Add<Lift>();
    EXPECT_EQ(Drawn(*plate), Area({-10, 990}, {10, 1010}));
    plate->OwnerPtr()->Rect().SetAnchoredPosition({5, 0});
    // The mesh is used again with the new position. The 1000 of the modifier appears once, so it
    // is not added again to the stored vertices.
    EXPECT_EQ(Drawn(*plate), Area({-5, 990}, {15, 1010}));
    EXPECT_EQ(plate->built, 1);
    plate->SetTint({1, 0, 0, 1});
    // This draw makes the tint count as a change of its own. Without it, tint and size could share
    // one new mesh.
    Drawn(*plate);
    plate->OwnerPtr()->Rect().SetSize({40, 20});
    EXPECT_EQ(Drawn(*plate), Area({-15, 990}, {25, 1010}));
    EXPECT_EQ(plate->built, 3);
}

}  // namespace
}  // namespace game
