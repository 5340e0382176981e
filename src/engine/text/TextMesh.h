// A text in the world or on the screen, with an outline and a shadow if it is to have them.
#pragma once

#include "engine/render/Renderer.h"
#include "engine/text/TextLayout.h"

enum class GlyphFace : std::uint8_t;

class TextMesh : public Renderer
{
public:
    const std::string& Text() const { return _text; } // as it was set
    void SetText(std::string text);

    const TextStyle& Style() const { return _style; }
    TextStyle& ChangeStyle() { return _isBuilt = false, _style; } // mesh.ChangeStyle().Size = 12;

    // Changes show by themselves when the text is drawn or measured next, or at once:
    void Commit();
    void ForcePostUpdateText() { PostUpdateText(); }

    const TextLayout& Layout() { return Commit(), _layout; } // of its own text
    TextLayout Measure(const std::string& text); // of any text, as this mesh would set it

    // Shows one letter after the other.
    void Type(float lettersPerSecond = 60);
    bool IsTyping() const;
    void SkipTyping() { _lettersPerSecond = 0; } // to the end
    int ShownLetters() const;

    Rect LocalBounds() const override;
    void Draw(Canvas& canvas) override;

    static void Describe(Fields& field);

protected:
    // A text is built in these steps; kinds add to them. Measuring takes the first one alone.
    virtual void FormatText(std::string& target, const std::string& source) { target = source; }
    virtual void PrepareTextMeshForBuild(const std::string& /*formattedText*/) {}
    virtual void Init() { Build(); } // when it is made, or first needed
    virtual void PostUpdateText() {} // once it stands

    void Awake() override;
    void Build(); // the first two steps, and the letters themselves

private:
    struct Pen;
    void DrawLetters(const Pen& pen, GlyphFace part);
    void DrawIcons(const Pen& pen) const;
    Vec2 Shake(const TextLayout::Glyph& glyph) const;

    std::string _text;
    TextStyle _style;
    float _outline = 0; // how wide, in base pixels; 0: none
    Vec2 _shadow;       // how far it falls, in base pixels; zero: none

    TextLayout _layout;
    bool _isBuilt = false, _isInitialized = false;
    double _typingSince = 0;
    float _lettersPerSecond = 0; // 0: all are shown
};
