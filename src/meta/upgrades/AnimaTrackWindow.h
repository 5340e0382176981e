// What a kill streak pays: the player chooses one of four tracks for the Anima Engine.
#pragma once

#include "data/types/ProgressTypes.h"
#include "ui/framework/UpgradePage.h"

class TextMesh;
class UILayoutGroup;

class AnimaTrackWindow : public UpgradePage
{
public:
    void Show() override;
    bool IsOffered() const override;
    bool IsNew() const override;

    void Choose(AnimaTrackType track);

    static void Describe(Fields& field);

private:
    void ShowTracks();
    void Explain(AnimaTrackType track);

    Ref<UILayoutGroup> _tracks, _steps;
    Ref<TextMesh> _title;
    bool _wasSeen = false;
};
