/*
 * Throws balls, drawn by chance from the templates, in random directions at one speed. Start
 * throws a first row near one edge of the room's floor, and Update adds one for a left click on
 * the floor. Both go through Throw, which counts the balls and shows the number.
 */
#include "engine/input/Input.h"
#include "engine/math/Random.h"
#include "engine/physics/Body.h"
#include "engine/program/Program.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "scenes/gallery/GalleryRoom.h"

// Throws balls into the room beside it: some by itself, and one from wherever the player clicks.
class GalleryBalls : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override
    {
        // With the program's seed, the draws repeat from run to run as long as the seed is the
        // same. Without a program the generator keeps its seed of 0.
        if (const Program* program = Program::Instance())
            _random = Random(program->Seed());
        _room = GetObject().GetComponent<GalleryRoom>();
        const Rect floor = _room->Floor();
        // A tenth of the floor stays free on each side: on a floor from 0 to 10, the row lies
        // between 1 and 9.
        const Vec2 corner = floor.Min + floor.Size() * 0.1f;
        for (int i = 0; i < _count; ++i)
            Throw(corner + Vec2{_random.Range(0, floor.Size().X * 0.8f), 0});
    }

    void Update() override
    {
        const auto pointer = Input::PointerPosition();
        // The limit holds for clicks alone; Start throws its whole count whatever the limit is.
        if (!pointer || !Input::IsPressed(PointerButton::Left) || _thrown >= _most)
            return;
        const Vec2 place = Camera::InOrder(GetObject().GetWorld()).back()->ScreenToWorld(*pointer);
        if (_room->Floor().Contains(place))
            Throw(place);
    }

private:
    void Throw(Vec2 from)
    {
        // Counted before the spawn, so a template that yields no body counts as well.
        ++_thrown;
        const Ref<const Template> ball = _random.Item(_balls);
        if (auto* body = ball->SpawnAt<Body>(from, GetObject()))
            body->SetVelocity(_random.Direction() * _speed);
        if (_number)
            _number->SetText(std::to_string(_thrown));
    }

    std::vector<Ref<const Template>> _balls; // one of them by chance
    int _count = 12, _most = 60;
    float _speed = 1.6f; // units a second
    Ref<GalleryRoom> _room;
    Ref<TextMesh> _number;
    int _thrown = 0;
    Random _random{0};
};
COMPONENT(GalleryBalls, Component, _balls, _count, _most, _speed, _number);
