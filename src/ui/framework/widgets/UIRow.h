// A line of a list: a picture, a title with a sentence below it, a note at the right, a check. It
// answers as a whole; what lies on it (a stepper) answers by itself.
#pragma once

#include "ui/framework/widgets/UIColors.h"
#include "ui/framework/widgets/UISlot.h"

class UIRow : public UIButton
{
public:
    struct Words // keys or plain ones
    {
        std::string Title = {}, Text = {}, Note = {};
        Color TitleColor = UIColors::Text, TextColor = UIColors::Text, NoteColor = UIColors::Soft;
    };
    void Tell(const Words& words);
    void SetPicture(const SerializedSprite& picture, std::string_view rarity = "common");
    void SetLocked(bool isLocked) { _slot->SetLocked(isLocked); }
    void SetChecked(bool isChecked);

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    void PlaceLines();

    Ref<UISlot> _slot; // none: the words begin at the edge
    Ref<TextMesh> _title, _text, _note;
    Ref<Object> _check;
    Vec2 _rowSize = {294, 42}; // base pixels
    float _noteWidth = 0;      // of them, at the right; the words end before
};
