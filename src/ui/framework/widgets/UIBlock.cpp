/*
 * Fills the head of a block. The colour is for the heading alone; rows are added by whoever asks
 * for Rows.
 */
#include "ui/framework/widgets/UIBlock.h"

#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UILayoutGroup.h"

COMPONENT(UIBlock, Component, _heading, _note, _rows);

void UIBlock::Tell(const std::string& heading, const std::string& note, Color color)
{
    _heading->SetText(heading);
    _heading->SetColor(color);
    _note->SetText(note);
}
