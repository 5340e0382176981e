/*
 * Lays out a row in two stages. Awake sets the places and widths across the row from its size;
 * Tell fills in the words, and PlaceLines then sets their heights by the number of lines they came
 * to. The slot and the note may be missing, but the title and the text are needed.
 */
#include "ui/framework/widgets/UIRow.h"

#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "ui/framework/widgets/LongNames.h"

#include <algorithm>

COMPONENT(UIRow, UIButton, _slot, _title, _text, _note, _check, _rowSize, _noteWidth);

void UIRow::Awake()
{
    constexpr float Edge = 10, SlotPlace = 21, BesideSlot = 46; // base pixels
    SetSize(_rowSize);
    const float left = -_rowSize.X / 2, right = _rowSize.X / 2;
    // With the default width of 294, a slot and no width for the note, the words go from -147 + 46
    // = -101 to 147 - 10 = 137, so they have 238.
    const float begin = left + (_slot ? BesideSlot : Edge), end = right - Edge - _noteWidth;
    const auto place = [](auto& part, Vec2 at) {
        if (part)
            part->GetTransform().SetLocalPosition(at / PixelsPerUnit);
    };
    place(_slot, {left + SlotPlace, 0});
    place(_title, {begin, 0});
    place(_text, {begin, 0});
    place(_note, {right - Edge, 0});
    // A style that wraps goes on wrapping at the new width. The others shrink to fit it.
    for (const Ref<TextMesh>& words : {_title, _text})
        if (TextStyle& style = words->ChangeStyle(); style.WrapWidth > 0)
            style.WrapWidth = end - begin;
        else
            style.FitWidth = end - begin;
    if (_note && _noteWidth > 0)
        _note->ChangeStyle().FitWidth = _noteWidth - Edge;
}

// The title and the lines below it, together in the middle.
void UIRow::PlaceLines()
{
    const auto lineOf = [](const Ref<TextMesh>& words) { return words->Style().Line; };
    // The title counts as one line at least. If the text has none, the title comes to stand in the
    // middle of the row.
    const float title =
        static_cast<float>(std::max(_title->Layout().LineCount(), 1)) * lineOf(_title);
    const float below = static_cast<float>(_text->Layout().LineCount()) * lineOf(_text);
    const float top = (title + below) / 2;
    const auto raise = [](const Ref<TextMesh>& words, float height) {
        Transform& place = words->GetTransform();
        place.SetLocalPosition({place.LocalPosition().X, height / PixelsPerUnit});
    };
    // Heights count from the middle upwards. A title of 16 and a text of two lines of 12 give a
    // top of 20: the title lies at 20 - 8 = 12, the text at 12 - 20 = -8.
    raise(_title, top - title / 2);
    raise(_text, below / 2 - top);
    // Level with the first line of the title, also when that has been parted into two.
    if (_note)
        raise(_note, top - lineOf(_title) / 2);
}

void UIRow::Tell(const Words& words)
{
    const auto tell = [](const Ref<TextMesh>& mesh, const std::string& text, Color color) {
        if (!mesh)
            return;
        mesh->SetText(text);
        mesh->SetColor(color);
    };
    // PartLongName compares the title with the FitWidth from Awake, so that has to have run
    // before.
    tell(_title, PartLongName(*_title, words.Title), words.TitleColor);
    tell(_text, words.Text, words.TextColor);
    tell(_note, words.Note, words.NoteColor);
    // Comes last, as it counts the lines of the texts just set.
    PlaceLines();
}

void UIRow::SetPicture(const SerializedSprite& picture, std::string_view rarity)
{
    // Only for rows that have a slot.
    _slot->SetIcon(picture);
    _slot->SetRarity(rarity);
}

void UIRow::SetChecked(bool isChecked) { _check->SetActive(isChecked); }
