// Lies over a tier of traits until the trap has learnt enough, and then breaks.
#pragma once

#include "engine/scene/Component.h"

class ParticleSystem;
class Renderer;
class TextMesh;

class TierCover : public Component
{
public:
    void Close(int openLevel); // tells when it will open
    void Open();               // at once
    void Break();              // so that one sees it
    bool IsBreaking() const { return static_cast<bool>(_breaking); }

    static void Describe(Fields& field);

private:
    Routine Coroutine_Break();
    void ShowWhole(bool isWhole);

    // Given by the template.
    Ref<Renderer> _face;
    Ref<Object> _label;
    Ref<TextMesh> _text;
    Ref<ParticleSystem> _rubble;

    Running _breaking;
};
