// Sends a crowd through a level, from all entrances to all portals, to see whether it looks alive.
#pragma once

#include "engine/scene/Component.h"

class CrowdShow : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Update() override;

private:
    void Send();

    std::vector<std::string> _walkers; // templates, one by chance
    int _count = 1000;                 // walkers at a time
    float _perSecond = 40;
    float _flyingShare = 0.1f;
    Vec2 _speed = {0.3f, 0.9f}; // units a second, between the two

    std::vector<Ref<class CrowdWalker>> _sent;
    float _due = 0;
};
