// Explains what is pointed at in the loadout: its name, what it does, what it costs, and a film or
// picture of it at work behind a shutter.
#pragma once

#include "data/types/TrapTypes.h"
#include "data/types/UnitTypes.h"
#include "engine/scene/Component.h"

class Sprite;
class TextMesh;
class VideoPlayer;

class LoadoutPreview : public Component
{
public:
    void Show(TrapType type, bool isNew);
    void Show(ConsumableTrapType type);
    void Show(UnitType hero);

    // A consumable's numbers as the battle will use them.
    struct Strength
    {
        float Damage = 0, Force = 0, Cooldown = 0;
    };
    static Strength StrengthOf(ConsumableTrapType type);

    static void Describe(Fields& field);

private:
    void ShowTexts(const std::string& title, const std::string& level, const std::string& text,
                   const std::string& price);
    void ChangePreview(const std::string& name, const std::string& picture,
                       TrapType trap = TrapType::Count);
    Routine Coroutine_ChangePreview(std::string name, std::string picture, TrapType trap);
    Routine Coroutine_Slide(float from, float to);

    Ref<TextMesh> _title, _level, _text, _price;
    Ref<Object> _cover;
    Ref<Sprite> _screen; // where there is no film
    Ref<VideoPlayer> _film;
    float _openY = 106; // base pixels that the shutter is raised

    std::string _previewName;
    Running _change;
};
