// Names that would become tiny take two lines, and long texts smaller letters.
#pragma once

#include <string>

class TextMesh;

// Parted at a blank, or else behind a hyphen, which may be a soft one. Unchanged if the mesh has
// room for it, or no way of parting it helps.
std::string PartLongName(TextMesh& mesh, const std::string& name);

// In the style "body", or in "small" if it takes more lines than there is room for.
void SetLongText(TextMesh& mesh, const std::string& text, int mostLines);
