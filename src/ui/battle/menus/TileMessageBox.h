// A question about a tile, with two answers. The back key gives the second one. The battle waits
// until it is answered.
#pragma once

#include "battle/control/TimeManager.h"
#include "ui/battle/field/FieldTool.h"

#include <functional>

class Renderer;
class SerializedSprite;
class Sprite;
class TextMesh;
class TileBase;
class UIButton;

class TileMessageBox : public FieldTool
{
public:
    struct Answer
    {
        std::string Text;
        std::function<void()> Do = {};
    };
    // The picture shows what would stand there.
    void Show(TileBase& tile, const SerializedSprite& picture, std::string question, Answer left,
              Answer right);

    bool IsOpen() const override { return GetObject().IsSelfActive() && _tile; }
    void Close() override; // unanswered
    bool TryHandleBack() override;
    bool TakeTap(Vec2, TileBase*) override { return IsOpen(); } // it wants an answer

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void OnDisable() override { _halt = {}; }
    void LateUpdate() override;

private:
    void Press(std::size_t button);

    Ref<TextMesh> _question;
    std::vector<Ref<UIButton>> _buttons;
    Ref<Renderer> _cover;
    Ref<Sprite> _preview;
    Ref<TileBase> _tile;
    Answer _answers[2];
    float _darkness = 0;
    TimeManager::Request _halt;
};
