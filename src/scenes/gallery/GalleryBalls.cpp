#include "scenes/gallery/GalleryBalls.h"

#include "engine/input/Input.h"
#include "engine/physics/Body.h"
#include "engine/program/Program.h"
#include "engine/render/Camera.h"
#include "engine/text/TextMesh.h"
#include "scenes/gallery/GalleryRoom.h"

COMPONENT(GalleryBalls, Component, _balls, _count, _most, _speed, _number);

void GalleryBalls::Start()
{
    if (const Program* program = Program::Instance())
        _random = Random(program->Seed());
    _room = GetObject().GetComponent<GalleryRoom>();
    const Rect floor = _room->Floor();
    const Vec2 corner = floor.Min + floor.Size() * 0.1f;
    for (int i = 0; i < _count; ++i)
        Throw(corner + Vec2{_random.Range(0, floor.Size().X * 0.8f), 0});
}

void GalleryBalls::Update()
{
    const auto pointer = Input::PointerPosition();
    if (!pointer || !Input::IsPressed(PointerButton::Left) || _thrown >= _most)
        return;
    const Vec2 place = Camera::InOrder(GetObject().GetWorld()).back()->ScreenToWorld(*pointer);
    if (_room->Floor().Contains(place))
        Throw(place);
}

void GalleryBalls::Throw(Vec2 from)
{
    ++_thrown;
    const Ref<const Template> ball = _random.Item(_balls);
    if (auto* body = ball->SpawnAt<Body>(from, GetObject()))
        body->SetVelocity(_random.Direction() * _speed);
    if (_number)
        _number->SetText(std::to_string(_thrown));
}
