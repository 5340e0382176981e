// A creature of the encyclopedia. Who wasn't met keeps his secrets.
#pragma once

#include "data/types/UnitTypes.h"
#include "engine/scene/Component.h"

#include <vector>

class Animator;
class TextMesh;
class UIStepper;

class EncyclopediaItem : public Component
{
public:
    void Init(UnitType type, bool isKnown, bool isNew);
    void SetStatTexts(int level); // 1 to 10

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void Update() override;

private:
    Ref<Object> _facts, _secret, _newMark;
    Ref<Animator> _animator;
    Ref<TextMesh> _nameText, _descText, _bountyText, _expText;
    std::vector<Ref<TextMesh>> _statTexts; // health, armour, damage, speed and weight
    Ref<UIStepper> _level;

    UnitType _type = NoUnit; // not known
    int _currentLevel = 1;
};
