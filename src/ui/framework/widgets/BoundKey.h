// Writes on its text which key does something, also after the player has bound another one. The
// text lies on a cap.
#pragma once

#include "data/options/KeySettingData.h"
#include "engine/scene/Component.h"

class TextMesh;

class BoundKey : public Component
{
public:
    // Long names of keys have a wider cap. Without a name there is none.
    static void Write(TextMesh& text, std::string label);

    static void Describe(Fields& field);

protected:
    void Start() override;

private:
    void Show() const;

    GameKeyType _type = GameKeyType::None;
};
