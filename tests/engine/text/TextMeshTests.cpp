/*
 * Checks how a text in the world is built, measured, drawn, typed and set up from templates. Each
 * test changes a mesh or a template and then reads the layout, the style or the corners left on a
 * canvas. Building is lazy: a new text is worked out when the layout is next asked for, and a
 * derived kind of mesh writes down the steps so that their order can be compared.
 */
#include "engine/render/Canvas.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/text/TextMesh.h"

#include <gtest/gtest.h>

// Tells the steps in which it is built, and looks its text up as a table of languages would.
class NotedText : public TextMesh
{
public:
    std::string Steps;

protected:
    void FormatText(std::string& target, const std::string& source) override
    {
        Steps += "format ";
        target = source == "@Key" ? "Schatzkammer" : source;
    }
    void PrepareTextMeshForBuild(const std::string& formatted) override
    {
        Steps += formatted + " ";
    }
    void PostUpdateText() override { Steps += "after "; }
    void Init() override
    {
        Steps += "init ";
        TextMesh::Init();
    }
};
COMPONENT(NotedText);

class TextOnScreen : public testing::Test
{
protected:
    template <class T = TextMesh> T& Add() { return TheWorld.Screen().AddChild("text").Add<T>(); }

    // How many corners are drawn, and from where to where.
    static Rect Drawn(TextMesh& mesh, std::size_t& corners)
    {
        Canvas canvas;
        canvas.SetToPixels({{200, 0}, {0, 200}, {640, 360}});
        mesh.Draw(canvas);
        corners = canvas.Vertices().size();
        // Starts inside out, so that the first corner sets both ends; if nothing is drawn, it
        // stays that way.
        Rect all{{1e9f, 1e9f}, {-1e9f, -1e9f}};
        for (const Vertex& vertex : canvas.Vertices())
            all = all.Joined({vertex.Place, vertex.Place});
        return all;
    }

    World TheWorld;
};

TEST_F(TextOnScreen, BuildsInStepsThatKindsOverride)
{
    auto& mesh = Add<NotedText>();
    // The text is still empty here, so the second step adds just its blank: hence the two blanks
    // after format.
    EXPECT_EQ(std::exchange(mesh.Steps, {}), "init format  after ");
    mesh.SetText("@Key");
    mesh.SetColor({1, 0, 0, 1});
    EXPECT_EQ(mesh.Steps, "");
    EXPECT_GT(mesh.Layout().Width(), 20);
    EXPECT_EQ(std::exchange(mesh.Steps, {}), "format Schatzkammer after ");
    EXPECT_EQ(mesh.Text(), "@Key");
    // Measuring looks the text up too, but runs neither of the other two steps.
    EXPECT_EQ(mesh.Measure("@Key").Width(), mesh.Layout().Width());
    EXPECT_EQ(std::exchange(mesh.Steps, {}), "format ");
    mesh.ForcePostUpdateText();
    EXPECT_EQ(mesh.Steps, "after ");
}

TEST_F(TextOnScreen, IsDrawnWhereItIsMeasured)
{
    auto& mesh = Add();
    mesh.SetText("HAMMER\nHAMMER");
    mesh.ChangeStyle().Anchor = TextAnchor::MiddleCenter;
    mesh.GetTransform().SetLocalPosition({0.5f, 0.25f});
    std::size_t corners;
    for (float turned : {0.f, 90.f})
    {
        mesh.GetTransform().SetLocalRotation(turned);
        const Rect seen = Drawn(mesh, corners), measured = mesh.Bounds();
        // Two lines of six letters with four corners each; the line break draws nothing.
        EXPECT_EQ(corners, 12 * 4u);
        EXPECT_GT(seen.Min.X, measured.Min.X - 0.01f);
        EXPECT_LT(seen.Max.X, measured.Max.X + 0.01f);
        EXPECT_NEAR(seen.Centre().X, measured.Centre().X, 0.011f);
        EXPECT_NEAR(seen.Centre().Y, measured.Centre().Y, 0.011f);
    }
}

TEST_F(TextOnScreen, OutlineAndShadowLieBehind)
{
    Template::Add("Shaded", R"({"components": {"TextMesh": {"text": "ab",
        "outline": 1, "shadow": [0, -2]}}})");
    auto& mesh = *Spawn<TextMesh>("Shaded", TheWorld.Screen());
    mesh.SetAlpha(0.5f);
    Canvas canvas;
    canvas.SetToPixels({{200, 0}, {0, 200}, {}});
    mesh.Draw(canvas);
    const auto& corners = canvas.Vertices();
    // Two letters in three layers of four corners: 0 to 7 are the shadow, 8 to 15 the outline, 16
    // to 23 the letters themselves.
    ASSERT_EQ(corners.size(), 24u);
    const Color dark = Color::FromBytes(0x15101CFF);
    // The mesh's alpha of 0.5 reaches all three layers, and the shadow keeps 0.6 of it: 0.3.
    EXPECT_EQ(corners[0].Tint, (dark * Color{1, 1, 1, 0.3f})); // a soft shadow
    EXPECT_EQ(corners[8].Tint, (dark * Color{1, 1, 1, 0.5f}));
    EXPECT_EQ(corners[16].Tint, (Color{1, 1, 1, 0.5f}));
}

TEST_F(TextOnScreen, TypesLetterByLetterWhateverTheFrames)
{
    auto& mesh = Add();
    mesh.SetText("^CFF0000FF" + std::string(30, 'a'));
    mesh.Type();
    std::size_t corners;
    for (int frame = 0; frame < 2; ++frame)
        TheWorld.Frame(0.1);
    Drawn(mesh, corners);
    // Two frames of 0.1 s show about 12 letters, so some 60 a second; the colour mark takes none
    // of that time.
    EXPECT_NEAR(static_cast<double>(corners) / 4, 12, 1);
    EXPECT_TRUE(mesh.IsTyping());
    mesh.SkipTyping();
    EXPECT_FALSE(mesh.IsTyping());
    Drawn(mesh, corners);
    EXPECT_EQ(corners, 30 * 4u);
}

TEST_F(TextOnScreen, TemplatesNameAStyleAndChangeIt)
{
    Template::Add("Sign", R"({"components": {"TextMesh": {"text": "Hi",
        "style": {"as": "title", "anchor": "LowerRight"}, "outline": 1.5}}})");
    Template::Add("WideSign", R"({"extends": "Sign", "components":
        {"TextMesh": {"style": {"wrapWidth": 90}}}})");
    // Size comes from title, the anchor from Sign and the width from WideSign: a nested style is
    // merged, not replaced.
    const TextStyle& style = Template::Get<TextMesh>("WideSign")->Style();
    EXPECT_EQ(style.Size, 18);
    EXPECT_EQ(style.Anchor, TextAnchor::LowerRight);
    EXPECT_EQ(style.WrapWidth, 90);
    // An unknown style is refused when the template is added, before anything is spawned.
    EXPECT_THROW(Template::Add("Odd", R"({"components": {"TextMesh": {"style": "tittle"}}})"),
                 std::runtime_error);
}
