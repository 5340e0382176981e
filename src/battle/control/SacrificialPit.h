// A pit that counts who falls into it. After so many falls it gives what it has to give: at once,
// or when the player calls for it.
#pragma once

#include "battle/lighting/DynamicFieldLight.h"
#include "data/levels/LevelRecords.h"

#include <algorithm>

class SacrificialPit
{
public:
    enum class Gift { Nothing = -1, Beam, Casino, Gold }; // nothing: a mission counts it

    explicit SacrificialPit(const SacrificialPitData& data);

    bool IsAvailable() const { return _isAvailable; } // still takes sacrifices
    bool IsReady() const { return _left < 1; }
    int Count() const { return _left; } // falls still needed
    int MaxCount() const { return std::max(_data.SacrificeCount, 1); }
    Gift WhatItGives() const { return static_cast<Gift>(_data.EffectID); }
    bool FiresByItself() const;
    Vec2 Center() const { return _center; }

    bool Sacrifice(); // whether it is ready now
    void Use();       // begins anew, or is used up

private:
    void ShowReady(bool isReady);

    SacrificialPitData _data;
    Vec2 _center;
    int _left;
    bool _isAvailable = true;
    Ref<DynamicFieldLight> _light; // over one that waits for the player
};
