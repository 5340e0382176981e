#include "engine/audio/Music.h"
#include "engine/audio/SoundLoop.h"
#include "engine/core/Format.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIProgressBar.h"
#include "engine/ui/UIScrollBar.h"

class UIItem;

// Lets the player hear sounds: by name and pitch, and from wherever the floor is clicked.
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
