/*
 * Hands text and alpha to the main mesh and its copies alike, while the copies can have a colour
 * of their own. References may be empty and are then passed over. Reading asks the main mesh
 * alone: without one, the text is empty and the colour a default one.
 */
#include "ui/framework/widgets/SpriteTextMeshGroup.h"

#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"

COMPONENT(SpriteTextMeshGroup, Component, _mainMesh, _textMeshes);

std::string SpriteTextMeshGroup::Text() const { return _mainMesh ? _mainMesh->Text() : ""; }

void SpriteTextMeshGroup::SetText(const std::string& text)
{
    if (_mainMesh)
        _mainMesh->SetText(text);
    for (const Ref<TextMesh>& copy : _textMeshes)
        if (copy)
            copy->SetText(text);
}

Color SpriteTextMeshGroup::Color() const { return _mainMesh ? _mainMesh->GetColor() : ::Color{}; }

void SpriteTextMeshGroup::SetColor(::Color color)
{
    if (_mainMesh)
        _mainMesh->SetColor(color);
}

void SpriteTextMeshGroup::SetColor(::Color mainColor, ::Color subColor)
{
    // The overload for one colour leaves the copies as they are, so they are coloured separately
    // here.
    SetColor(mainColor);
    for (const Ref<TextMesh>& copy : _textMeshes)
        if (copy)
            copy->SetColor(subColor);
}

void SpriteTextMeshGroup::SetAlpha(float alpha)
{
    if (_mainMesh)
        _mainMesh->SetAlpha(alpha);
    for (const Ref<TextMesh>& copy : _textMeshes)
        if (copy)
            copy->SetAlpha(alpha);
}
