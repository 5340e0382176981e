// Writes on its text which key does something, also after the player has bound another one.
#pragma once

#include "data/options/KeySettingData.h"
#include "engine/scene/Component.h"

class BoundKey : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;

private:
    void Show() const;

    GameKeyType _type = GameKeyType::None;
};
