// Opens a battle: finds the stage that was chosen, reads its level, and builds the battlefield.
#pragma once

#include "engine/scene/Component.h"

#include <string>

class CameraManager;
class TextMesh;
struct FieldData;

class BattleScene : public Component
{
public:
    static void Describe(Fields& field);

    // Set by whoever changes to the scene "GamePlay".
    static inline std::string SelectedStage;
    static inline std::string ReturnScene; // where to go if the stage can't be played; or none

protected:
    void Start() override;

private:
    void Build(FieldData level, const std::string& stage);
    Routine Coroutine_Refuse(std::string reason);

    Ref<CameraManager> _cameraManager;
    Ref<TextMesh> _message;
};
