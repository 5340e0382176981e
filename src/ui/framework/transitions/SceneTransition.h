// Changes the scene behind a wall of stones that closes over the screen and opens again. While one
// is under way, further wishes are passed over. A kind may close the screen by something else.
#pragma once

#include "engine/scene/Component.h"

#include <string>

class Sprite;
class World;

class SceneTransition : public Component
{
public:
    static void Transition(World& world, std::string_view sceneName,
                           const char* overlay = "SceneTransition"); // the template of the kind
    static bool IsUnderWay();                                        // until the new scene has come
    static bool IsSeen() { return bool(_current); } // until the last stone has left the screen

    static void Describe(Fields& field);
    void Init(std::string sceneName);

protected:
    void Awake() override;

    virtual Routine Coroutine_Close(); // until nothing is seen any more
    virtual Routine Coroutine_Open();

private:
    Routine Coroutine_Transition(std::string sceneName);
    void Cover(float share, bool isOpening = false); // 0: all is seen, 1: nothing is

    Ref<Object> _sign; // on the closed wall: the game hasn't gone
    std::vector<Ref<Sprite>> _stones;
    float _farthest = 0;     // units from the middle to the corners of the wall
    bool _isCovered = false; // nothing is seen any more, and the next scene was called

    static inline Ref<SceneTransition> _current;
};
