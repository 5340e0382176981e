// Lets the player hear sounds: by name and pitch, and from wherever the floor is clicked.
#pragma once

#include "engine/audio/SoundLoop.h"

class Renderer;
class TextMesh;
class UIItem;
class UIProgressBar;
class UIScrollBar;

class GallerySounds : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    struct Choice
    {
        Ref<UIItem> Button;
        std::string Sound, Music; // one of them
        static void Describe(Fields& field);
    };
    float Pitch() const;

    std::vector<Choice> _choices;
    Ref<UIScrollBar> _pitch;
    Ref<TextMesh> _pitchText;
    Ref<UIItem> _floor;
    std::string _floorSound;
    Ref<Object> _mark;            // where the floor was clicked last
    Ref<SoundLoop> _source;       // which moves about
    Ref<UIProgressBar> _loudness; // of it, where the ear is
};
