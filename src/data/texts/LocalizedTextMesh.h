// A text that may be given as a key, and then speaks the player's language, also after a change.
#pragma once

#include "data/texts/TextManager.h"
#include "engine/core/OrderedMap.h"
#include "engine/text/TextMesh.h"

class LocalizedTextMesh : public TextMesh
{
public:
    // Draws a text smaller that is wider than this, in world units.
    bool AutoScaleFontSize() const { return _autoScaleFontSize; }
    float AutoScaleWidth() const { return _autoScaleWidth; }
    void SetAutoScaleFontSize(bool isOn);
    void SetAutoScaleWidth(float width);

    // Keeps the letters of one language, as the languages' own names do.
    static LocalizedTextMesh& SetTextMeshFontToSpecificLanguage(LocalizedTextMesh& mesh,
                                                                LanguageType type);

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void FormatText(std::string& target, const std::string& source) override;
    void PrepareTextMeshForBuild(const std::string& formattedText) override;

private:
    void UseScaleOf(LanguageType type);
    void FitWidth();

    OrderedMap<LanguageType, float> _scaleOverrides; // of the letters, where a language needs it
    float _scaleOfLanguage = 1;
    bool _autoScaleFontSize = false;
    float _autoScaleWidth = 0;
    float _ownFitWidth = 0; // that of its style, without scaling
    bool _keepsItsLanguage = false;
    bool _hasWarnedAboutCharacterLimit = false;
};
