/*
 * Makes a window from the named template at the first opening and shows that same window again
 * later. Clicks go straight to Open, while Toggle hides a window that is visible.
 */
#include "worldmap/bars/WindowButton.h"

#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/ui/UIButton.h"
#include "ui/framework/UIWindow.h"
#include "worldmap/WorldMapManager.h"

COMPONENT(WindowButton, Component, _window);

void WindowButton::Awake()
{
    if (auto* button = GetObject().GetComponent<UIButton>())
        button->Clicked.Add(this, [this] {
            Sound::Play("metal_lock");
            Open();
        });
}

void WindowButton::Open()
{
    if (!_made)
    {
        // Without a map, somebody looks at a window alone.
        const auto* map = GetObject().GetInParents<WorldMapManager>();
        _made = Spawn<UIWindow>(_window, map ? map->GetObject() : GetObject().GetWorld().Screen());
    }
    // A window that is visible already isn't shown a second time.
    if (_made && !_made->IsWindowVisible())
        _made->ShowWindow();
}

void WindowButton::Toggle() { IsOpen() ? _made->HideWindow() : Open(); }

bool WindowButton::IsOpen() const { return _made && _made->IsWindowVisible(); }

// Only looks the template up, so asking makes no window.
bool WindowButton::LeadsSomewhere() const { return Template::Find(_window); }
