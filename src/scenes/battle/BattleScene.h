// Opens a battle: finds the stage that was chosen, reads its level, and builds the battlefield.
#pragma once

#include "engine/scene/Component.h"

#include <string>

class CameraManager;
class TextMesh;
struct FieldData;
struct StageData;

class BattleScene : public Component
{
public:
    static void Describe(Fields& field);

    // What is played, without anything that one sees or hears of it. It needs no scene.
    static void BuildRules(Object& place, FieldData level, const StageData& stage,
                           std::int32_t seed);

protected:
    void Start() override;

private:
    void Build(FieldData level, const StageData& stage);
    Routine Coroutine_ClearView();
    Routine Coroutine_Halt();
    Routine Coroutine_ReturnToLoadout();
    Routine Coroutine_Refuse(std::string reason);

    Ref<CameraManager> _cameraManager;
    Ref<Object> _refusal;
    Ref<TextMesh> _reason;
};
