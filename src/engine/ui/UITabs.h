// A row of toggles, one of which is on. It makes them from the texts or icons it is given, and
// shows the page that belongs to the one chosen.
#pragma once

#include "engine/core/Event.h"
#include "engine/sprites/SerializedSprite.h"
#include "engine/ui/UIToggle.h"

class UILayoutGroup;

class UITabs : public Component
{
public:
    Event<int> Chosen;

    int Current() const { return _current; }
    void Choose(int tab, Notify notify = Notify::Yes);

    int Count() const;
    void SetTexts(std::vector<std::string> texts); // keys or plain ones
    UIToggle& Tab(int index) const;

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    void MakeTabs();
    void ShowPage();

    std::vector<std::string> _texts;
    std::vector<SerializedSprite> _icons; // in place of texts
    std::vector<std::string> _pages;      // objects beside this one, one for each tab
    float _width = 0; // base pixels of the whole row; 0: each tab keeps its size
    int _current = 0;
};
