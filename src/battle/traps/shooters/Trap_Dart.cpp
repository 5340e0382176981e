#include "battle/traps/Trap.h"
#include "engine/scene/Template.h"

// Shoots one dart after the other, straight ahead.
class Trap_Dart : public Trap
{
public:
    static void Describe(Fields& field)
    {
        Trap::Describe(field);
        field("muzzle", &Trap_Dart::_muzzle);
    }

protected:
    void OnSkillAction(const AnimationClip::Frame&) override { CreateProjectile(_muzzle); }

private:
    Vec2 _muzzle; // where the dart leaves, seen looking down
};
COMPONENT(Trap_Dart);
