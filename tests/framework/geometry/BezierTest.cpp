/*
 * Checks curves of nodes with two tangents each: points and lengths along them, the ties between
 * tangents, the order of nodes and the component that holds a curve. Most curves here are straight
 * lines along x, so that the expected places can be worked out by hand. The order of calls matters
 * where tangents are tied, because setting one may move the other.
 */
#include "framework/geometry/Bezier.h"

#include "Support.h"
#include "framework/geometry/BezierCurve.h"

namespace game::geometry {
namespace {

class BezierTest : public GameTest {
protected:
    // Straight lines along x: a quarter of the way in time is a quarter in length.
    static Bezier Line(std::initializer_list<float> nodes) {
        Bezier line;
        for (float x : nodes) line.AddNode({x, 0}, {1, 0});
        return line;
    }

    // Each node is named by its x, so the test lines use whole numbers of one digit.
    static std::string Order(const Bezier& b) {
        std::string order;
        for (auto& node : b.Nodes) order += std::to_string(static_cast<int>(node.Position.x));
        return order;
    }
};

TEST_F(BezierTest, ThePointMovesFromNodeToNode) {
    auto line = Line({0, 3, 9});

    // The parameter is shared out evenly among the segments, whatever their length. Without a loop
    // there are two, so 0.25 is the middle of the first, at 1.5. The loop adds a third one back to
    // the start, so 0.5 is the middle of the second, at 6, and 1 is the start again. Values
    // outside 0 to 1 stop at the ends.
    struct {
        float ct;
        bool loop;
        float x;
    } cases[] = {{-1, false, 0}, {0.25f, false, 1.5f}, {0.5f, false, 3}, {1, false, 9},
                 {2, false, 9},  {1, true, 0},         {0.5f, true, 6}};

    for (auto& c : cases) EXPECT_NEAR(line.GetPoint(c.ct, c.loop, {1, 2, 3}).x, c.x + 1, 1e-5) << c.ct;
    // A single node makes no curve, and the offset is not added either.
    EXPECT_EQ(Line({5}).GetPoint(0.5f, false, {1, 1}), Vec3());
    EXPECT_THROW(line.GetPointBetweenNodes(2, 3, 0), ArgumentError);
}

TEST_F(BezierTest, LengthsLeadToTheirPlace) {
    auto line = Line({0, 3, 9});
    EXPECT_NEAR(line.GetArcLength(0, 1, 100), 9, 1e-4);
    // The parameter is not the fraction of the length: half of it leads to x = 3 and not to 4.5.
    // The search therefore has to measure the curve itself.
    EXPECT_NEAR(line.GetPoint(line.FindParameterByArcLength(7, 0.001f), false).x, 7, 0.01);
    // A length below the tolerance counts as the start.
    EXPECT_EQ(line.FindParameterByArcLength(0.0005f, 0.001f), 0);
    EXPECT_NEAR(line.FindParameterByArcLength(100, 0.001f), 1, 1e-5);  // The line ends there.
}

TEST_F(BezierTest, NodesKeepTheirTangentsAsTheirTypesSay) {
    BezierNode node{{}, {1, 0}, {0, 1}};
    node.SetBackwardTangent({2, 0, 5});
    EXPECT_EQ(node.ForwardTangent(), Vec3(1, 0));
    // The type with index 1 belongs to the backward tangent and says what happens when that one is
    // set. Setting the forward tangent thus leaves the backward one alone.
    node.SetTangentType(1, BezierNode::TangentType::Mirrored);
    node.SetForwardTangent({3, 0});
    EXPECT_EQ(node.BackwardTangent(), Vec3(2, 0, 5));
    Bezier curve{{node}};
    // Confining takes away z and sets the tangents anew. The backward one is mirrored, so the
    // forward tangent becomes (-2, 0) and loses its earlier (3, 0).
    curve.ConfineToAxisSpace(data::Math::AxisSpace::XY);
    EXPECT_EQ(curve.Item(0)->BackwardTangent(), Vec3(2, 0));
    EXPECT_EQ(curve.Item(0)->ForwardTangent(), Vec3(-2, 0));
    EXPECT_EQ(curve.GetBounds({1, 1, 7}), Area({-2, 0}, {2, 1}));
    auto stored = ToJson(curve, false, JsonForm::Plain);
    EXPECT_EQ(ToJson(FromJson<Bezier>(stored, JsonForm::Plain), false, JsonForm::Plain), stored);
    // Stored curves carry these key names letter by letter, so correcting the spelling would
    // change the stored form.
    EXPECT_NE(stored.find(R"("tangetType0":1,"tangetType1":2)"), stored.npos) << stored;
}

TEST_F(BezierTest, NodesChangePlaces) {
    struct {
        int from, to;
        const char* order;
    } cases[] = {{0, 2, "2314"}, {2, 0, "3241"}, {-1, 2, "1234"}, {1, 4, "1234"}, {3, 3, "1234"}};

    for (auto& c : cases) {
        auto line = Line({1, 2, 3, 4});
        line.SetNodeIndex(c.from, c.to);
        EXPECT_EQ(Order(line), c.order) << c.from << " to " << c.to;
    }
    auto line = Line({1, 2, 3});
    line.RemoveNode(1);
    EXPECT_EQ(Order(line), "13");
    // Removing beyond the end throws, while asking for such a node gives null.
    EXPECT_THROW(line.RemoveNode(2), ArgumentError);
    EXPECT_FALSE(line.Item(2) || line.Item(-1));
}

TEST_F(BezierTest, ACurveIsSampledWithinBounds) {
    auto curve = Entity::Make("path")->Add<BezierCurve>();
    // The precision is kept within 1 and 15.
    for (auto [stored, read] : {std::pair(-3, 1), {1, 1}, {2, 2}, {15, 15}, {40, 15}}) {
        curve->SetBezierPrecision(stored);
        EXPECT_EQ(curve->BezierPrecision(), read);
    }
    curve->Init();
    // The nodes made by Init have tied tangents, so the backward one turns to (-2, 0) by itself.
    // That value also shows whether the second Init has replaced the nodes.
    curve->Curve().Nodes[0].SetForwardTangent({2, 0});
    curve->Init();  // It keeps what is there.
    EXPECT_EQ(curve->Curve().Item(0)->BackwardTangent(), Vec3(-2, 0));
    EXPECT_TRUE(curve->Loop());
}

}  // namespace
}  // namespace game::geometry
