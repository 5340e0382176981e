// Puts a copy from the cloud into a slot, behind a scene change: nobody plays in it meanwhile.
#pragma once

#include "engine/scene/Component.h"

class World;

class CloudImport : public Component
{
public:
    static constexpr int IntoOpenSlot = -1;
    // The copy that CloudManager::Import has fetched, into this slot.
    static void Open(World& world, int slotIndex, bool isDataBroken);

    static void Describe(Fields&) {}

protected:
    void Start() override;
    void Update() override;

private:
    static inline int _slotIndex = IntoOpenSlot;
    static inline bool _isDataBroken = false; // its file makes room
};
