/*
 * Asks a question with two answers over a tile, darkening the rest. Show stores the answers, and
 * Press closes the box and runs the chosen one. LateUpdate keeps it on its tile and closes it
 * without an answer once it no longer counts as open.
 */
#include "ui/battle/menus/TileMessageBox.h"

#include "battle/grid/TileBase.h"
#include "engine/audio/Sound.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "ui/framework/input/IBattleView.h"

COMPONENT(TileMessageBox, Component, _question, _buttons, _cover, _preview);

void TileMessageBox::Awake()
{
    FieldTool::Awake();
    for (std::size_t i = 0; i < _buttons.size(); ++i)
        _buttons[i]->Clicked.Add(this, [this, i] { Press(i); });
}

void TileMessageBox::Show(TileBase& tile, const SerializedSprite& picture, std::string question,
                          Answer left, Answer right)
{
    CloseOthers();
    _tile = &tile;
    _preview->SetSprite(picture);
    _question->SetText(std::move(question));
    // The texts are read before the answers are moved from.
    _buttons[0]->SetText(left.Text);
    _buttons[1]->SetText(right.Text);
    _answers[0] = std::move(left);
    _answers[1] = std::move(right);
    _darkness = 0;
    _halt = TimeManager::Hold(0);
    GetObject().SetActive(true);
    Sound::Play("swoosh");
}

void TileMessageBox::Close()
{
    if (!GetObject().IsSelfActive())
        return;
    GetObject().SetActive(false);
    GiveViewBack();
}

void TileMessageBox::Press(std::size_t button)
{
    if (!IsOpen())
        return;
    Sound::Play("Dart_hit_1");
    Close();
    // A copy, run after closing: the answer may show this box again and so replace _answers while
    // it runs.
    if (const std::function<void()> answer = _answers[button].Do)
        answer();
}

bool TileMessageBox::TryHandleBack()
{
    if (!IsOpen())
        return false;
    // Going back counts as the right answer, so callers put the harmless one there.
    Press(1);
    return true;
}

void TileMessageBox::LateUpdate()
{
    constexpr float Darkness = 0.6f, Seconds = 0.6f, Radius = 0.3f; // units
    const IBattleView* view = IBattleView::Present.Get();
    if (!IsOpen())
        return Close();
    if (!view)
        return;
    const Vec2 place = view->FieldToInterface(_tile->Position());
    GetTransform().SetPosition(place);
    // As large as the tile, however near one looks.
    _preview->GetTransform().SetLocalScale(
        view->FieldToInterface(_tile->Position() + Vec2{1, 0}).X - place.X);
    // Reaches 0.6 after 0.6 seconds of real time, which runs on while the battle is held.
    _darkness = std::min(_darkness + Time::Real.Delta * Darkness / Seconds, Darkness);
    _cover->SetAlpha(_darkness);
    _cover->GetLook().Set("_CenterX", place.X);
    _cover->GetLook().Set("_CenterY", place.Y);
    _cover->GetLook().Set("_Radius", Radius);
}
