#include "scenes/gallery/GallerySounds.h"

#include "engine/audio/Music.h"
#include "engine/core/Format.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIProgressBar.h"
#include "engine/ui/UIScrollBar.h"

COMPONENT(GallerySounds, Component, _choices, _pitch, _pitchText, _floor, _floorSound, _mark,
          _source, _loudness);

void GallerySounds::Choice::Describe(Fields& field)
{
    field("button", &Choice::Button);
    field("sound", &Choice::Sound);
    field("music", &Choice::Music);
}

// An octave down at the left end of the bar, one up at the right.
float GallerySounds::Pitch() const { return std::exp2(_pitch->Value() * 2 - 1); }

void GallerySounds::Start()
{
    for (const Choice& choice : _choices)
        choice.Button->Clicked.Add(this, [this, &choice] {
            if (choice.Sound.empty())
                Music::Connection() == choice.Music ? Music::Stop() : Music::Play(choice.Music);
            else
                Sound::Play(choice.Sound, 1, Pitch());
        });
    _floor->Pressed.Add(this, [this] {
        const auto pointer = Input::PointerPosition();
        if (!pointer)
            return;
        const Camera& camera = *Camera::InOrder(GetObject().GetWorld()).back();
        _mark->GetTransform().SetPosition(camera.ScreenToWorld(*pointer));
        Sound::Play(_floorSound, _mark->GetTransform().Position(), 1, Pitch());
    });
}

void GallerySounds::Update()
{
    const float loudness = Sound::VolumeAt(_source->Position());
    _source->SetVolume(loudness);
    _loudness->SetValue(loudness);
    _pitchText->SetText(Format("Pitch ×{0:F2}", Pitch()));
}
