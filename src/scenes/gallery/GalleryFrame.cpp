/*
 * Finds the running scene in the list of pages, shows its title and number, and changes scenes by
 * button or key. Every way of turning ends in Open. No page number is handed on: the frame in the
 * next scene finds its own by the scene's name.
 */
#include "scenes/gallery/GalleryFrame.h"

#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"

COMPONENT(GalleryFrame, Component, _pages, _back, _next, _title, _number);

void GalleryFrame::Page::Describe(Fields& field)
{
    field("scene", &Page::Scene);
    field("title", &Page::Title);
}

void GalleryFrame::Start()
{
    const std::string& scene = GetObject().GetWorld().SceneName();
    const auto present =
        std::find_if(_pages.begin(), _pages.end(), [&](auto& one) { return one.Scene == scene; });
    // A scene that is not listed keeps its texts and counts as page 0, so Escape does nothing
    // there.
    if (present != _pages.end())
    {
        _page = static_cast<int>(present - _pages.begin());
        _title->SetText(present->Title);
        _number->SetText(Format("{0} / {1}", _page + 1, static_cast<int>(_pages.size())));
    }
    _back->Clicked.Add(this, [this] { Turn(-1); });
    _next->Clicked.Add(this, [this] { Turn(1); });
}

void GalleryFrame::Update()
{
    if (Input::IsPressed(KeyCode::PageUp))
        Turn(-1);
    if (Input::IsPressed(KeyCode::PageDown))
        Turn(1);
    if (Input::IsPressed(KeyCode::Escape) && _page != 0)
        Open(_pages.front().Scene);
}

void GalleryFrame::Turn(int pages)
{
    const int count = static_cast<int>(_pages.size());
    // Adding the count keeps the remainder from going negative: with 5 pages, one back from page 0
    // gives (0 - 1 + 5) % 5 = 4. The list must not be empty.
    Open(_pages[static_cast<std::size_t>((_page + pages + count) % count)].Scene);
}

void GalleryFrame::Open(std::string_view scene)
{
    Sound::Play("UI_Click");
    GetObject().GetWorld().ChangeScene(scene);
}
