// One text that several meshes show, one of them in front.
#pragma once

#include "engine/core/Color.h"
#include "engine/scene/Component.h"

class TextMesh;

class SpriteTextMeshGroup : public Component
{
public:
    std::string Text() const; // of the main one
    void SetText(const std::string& text);
    ::Color Color() const;
    void SetColor(::Color color); // of the main one alone
    void SetColor(::Color mainColor, ::Color subColor);
    void SetAlpha(float alpha); // of all

    static void Describe(Fields& field);

private:
    Ref<TextMesh> _mainMesh;
    std::vector<Ref<TextMesh>> _textMeshes; // the others
};
