#include "shared/assets/IndexedFactory.h"

#include "Support.h"
#include "engine/ui/Button.h"

namespace game::assets {
namespace {

struct Shape {
    virtual ~Shape() = default;
    virtual int Corners() const = 0;
};

template <int N> struct Polygon : Shape {
    Inject<Container> maker;

    int Corners() const override { return N; }
};

using Shapes = InjectionIndexedFactory<std::string, Shape>;

class IndexedFactoryTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        shapes.BindFor<Polygon<3>>("triangle").FromNew();
        shapes.BindIndexedDictionary();
        shapes.BindFinalFactory();
    }

    Ref<Container> c = New<Container>();
    Shapes shapes{*c};
};

TEST_F(IndexedFactoryTest, EachKeyRunsItsOwnRecipeAlsoWhenAnotherInstallerAddedIt) {
    Shapes(*c).BindFor<Polygon<4>>("square").FromInstance(New<Polygon<4>>());
    c->Start();
    auto factory = c->Resolve<Factory<Shape, std::string>>();

    auto triangle = factory->Create("triangle");
    EXPECT_EQ(triangle->Corners(), 3);
    EXPECT_TRUE(triangle.As<Polygon<3>>()->maker);
    EXPECT_NE(factory->Create("triangle"), triangle);
    EXPECT_EQ(factory->Create("square")->Corners(), 4);
    EXPECT_THROW(factory->Create("circle"), NullReferenceError);
}

TEST_F(IndexedFactoryTest, ATemplateRecipeReturnsTheComponentOfANewCopy) {
    InjectionIndexedFactory<int, Button> buttons(*c);
    buttons.BindFor(1).FromTemplate("ui/kit/RoundButton");
    buttons.BindIndexedDictionary();
    buttons.BindFinalFactory();
    EXPECT_TRUE((c->Resolve<Factory<Button, int>>()->Create(1)->Owner()->IsActive()));
}

TEST_F(IndexedFactoryTest, ASecondDictionaryAndADoubledKeyAreRefused) {
    EXPECT_THROW(shapes.BindIndexedDictionary(), BindingError);
    shapes.BindFor<Polygon<4>>("triangle").FromNew();
    EXPECT_THROW(c->Resolve<Shapes::Dictionary>(), Error);
}

}  // namespace
}  // namespace game::assets
