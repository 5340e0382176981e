// The one living thing of its class in a battle or a scene:
//
//     class Field : public Component, public Single<Field>
//     {
//     protected:
//         void Awake() override { Claim(*this); }
//
// Field::Instance() answers it from then on, and none from the moment it ends.
#pragma once

#include "engine/core/Log.h"
#include "engine/scene/Object.h"

template <class T> class Single
{
public:
    static T* Instance() { return _instance.Get(); }

protected:
    // The first one stays; a second one ends with its object, and is told so.
    static bool Claim(T& self)
    {
        if (_instance && _instance.Get() != &self)
        {
            LogWarning("[{}] there is one already", self.ClassName());
            self.GetObject().Destroy();
            return false;
        }
        _instance = &self;
        return true;
    }

private:
    static inline Ref<T> _instance;
};
