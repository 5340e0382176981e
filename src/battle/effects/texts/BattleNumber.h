// What a blow did, or what a kill paid, hopping up where it happened. In a throng the numbers must
// not hide the fight: those that are new and stand close add up to one, from the farther around
// the more there are on the screen, and all of them are smaller. What kills pay counts on where it
// stands, as long as somebody dies there. Only what several machines have killed together is always
// told, and larger.
#pragma once

#include "battle/effects/texts/TextEffect.h"

#include <vector>

class BattleNumber : public TextEffect
{
public:
    struct Sum
    {
        double Damage = 0;
        Color Tint = {};      // of damage
        float Share = 0;      // of the victim's health; from a quarter on it is a heavy blow
        int Gold = 0;         // of kills
        std::int64_t EXP = 0; // before it is multiplied, or after that if it had different factors
        int Combo = 0;        // machines that had a part in one; 0: it tells damage
        bool IsMultiplied = false;

        bool IsSuccess() const;
        bool IsAlike(const Sum& other) const; // they may add up
    };
    static void Show(const Sum& sum, Vec2 place);
    static int ShownCount() { return static_cast<int>(_shown.size()); }

    void Init(const Sum& sum, Vec2 place);

protected:
    void LateUpdate() override;
    void OnDestroy() override { std::erase(_shown, this); }
    Vec2 WayAfter(float seconds) const override;

private:
    static BattleNumber* FindAlike(const Sum& sum, Vec2 place, float crowd);
    static void DropLastBlow(Vec2 place);
    static Vec2 FreePlace(Vec2 place);
    void Add(const Sum& more);
    std::string Text() const;
    float Scale() const;

    Sum _sum;
    float _begun = 0;            // its age when the first of these kills was paid
    Vec2 _struck, _shownAt;      // on the field
    float _drift = 0, _room = 1; // the less there is, the smaller it is
    static inline std::vector<BattleNumber*> _shown;
};
