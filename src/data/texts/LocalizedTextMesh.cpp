/*
 * Looks up the words of a text mesh through TextManager and fits its style to the language. Awake
 * listens for LanguageChanged, and each change swaps the scale factor of the letters, which also
 * has the text set anew. The fit width is worked out apart from that, from the automatic width and
 * the object's own scale.
 */
#include "data/texts/LocalizedTextMesh.h"

#include "engine/core/Fields.h"
#include "engine/core/Log.h"
#include "engine/scene/Template.h"

COMPONENT(LocalizedTextMesh, TextMesh, _scaleOverrides, _autoScaleFontSize, _autoScaleWidth);

void LocalizedTextMesh::Awake()
{
    TextManager::LanguageChanged.Add(this, [this] {
        if (!_keepsItsLanguage)
            UseScaleOf(TextManager::Language());
    });
    UseScaleOf(TextManager::Language());
    // Kept before FitWidth overwrites it, as that is the value to return to when automatic scaling
    // is off.
    _ownFitWidth = Style().FitWidth;
    FitWidth();
    TextMesh::Awake();
}

void LocalizedTextMesh::FormatText(std::string& target, const std::string& source)
{
    target = TextManager::GetText(source);
}

void LocalizedTextMesh::PrepareTextMeshForBuild(const std::string& formattedText)
{
    constexpr auto Most = static_cast<std::size_t>(TextStyle::MostLetters);
    // Counting bytes is the cheap first test; only a longer text has its markup read to count the
    // letters that are drawn.
    if (_hasWarnedAboutCharacterLimit || formattedText.size() <= Most)
        return;
    const std::size_t letters = ReadMarkup(formattedText, Style().HasMarkup).size();
    if (letters <= Most)
        return;
    _hasWarnedAboutCharacterLimit = true;
    LogWarning(
        "LocalizedTextMesh '{}' requires {} drawable characters, but text meshes are limited "
        "to {}. The remaining text will be truncated.",
        GetObject().Name(), letters, Most);
}

void LocalizedTextMesh::SetAutoScaleFontSize(bool isOn)
{
    _autoScaleFontSize = isOn;
    FitWidth();
}

void LocalizedTextMesh::SetAutoScaleWidth(float width)
{
    _autoScaleWidth = width;
    FitWidth();
}

void LocalizedTextMesh::FitWidth()
{
    const float scale = std::abs(GetTransform().LocalScale().X);
    // The width is given in world units but applies before the object's scale: 3 units at scale
    // 0.5 become 6, times PixelsPerUnit. A scale of 0 would divide by zero, so the style's own
    // width is used then.
    ChangeStyle().FitWidth = _autoScaleFontSize && _autoScaleWidth > 0 && scale > 0
                                 ? _autoScaleWidth / scale * PixelsPerUnit
                                 : _ownFitWidth;
}

void LocalizedTextMesh::UseScaleOf(LanguageType type)
{
    const float* scale = _scaleOverrides.Find(type);
    // The last factor is divided out before the new one goes in, so changes don't pile up: 2
    // becomes 1.6 under 0.8, and 2 again under 1. An override must therefore not be 0.
    const float last = std::exchange(_scaleOfLanguage, scale ? *scale : 1);
    TextStyle& style = ChangeStyle(); // so that the text is set anew in any case
    style.Scale = style.Scale * (_scaleOfLanguage / last);
}

LocalizedTextMesh& LocalizedTextMesh::SetTextMeshFontToSpecificLanguage(LocalizedTextMesh& mesh,
                                                                        LanguageType type)
{
    // From here on the listener leaves the scale alone. Awake applies the current language's scale
    // whatever this says, so it has to run before.
    mesh._keepsItsLanguage = true;
    mesh.UseScaleOf(type);
    mesh.ChangeStyle().Font = DesignFont::Small;
    mesh.ChangeStyle().Language = TextManager::WritingOf(type);
    return mesh;
}
