// The gems of a victory. Each stands over what it is won by, and pops in when the music ends.
#pragma once

#include "battle/BattleScreen.h"
#include "engine/core/Event.h"
#include "engine/scene/Component.h"

class ResultsPace;
class Sprite;
class TextMesh;

class ResultsGems : public Component
{
public:
    void Begin(const BattleResult& result);
    Routine Coroutine_StartShowGemSequence(float delay);

    Event<> Landed; // one of them

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    Routine Coroutine_ShowGem(int index);

    Ref<ResultsPace> _pace;
    std::vector<Ref<Sprite>> _gemSprites;
    std::vector<Ref<TextMesh>> _rules;
    int _gemCount = 0;
};
