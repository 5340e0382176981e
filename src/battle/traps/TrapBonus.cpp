#include "battle/traps/TrapBonus.h"

#include "engine/core/Fields.h"

void HitBuff::Describe(Fields& field)
{
    BuffProfile::Describe(field);
    field("damageShare", &HitBuff::DamageShare);
}

void TrapBonus::Describe(Fields& field)
{
    field("damage", &TrapBonus::Damage);
    field("reload", &TrapBonus::Reload);
    field("force", &TrapBonus::Force);
    field("authoredDamage", &TrapBonus::AuthoredDamage);
    field("flatDamage", &TrapBonus::FlatDamage);
    field("reloadTime", &TrapBonus::ReloadTime);
    field("range", &TrapBonus::Range);
    field("width", &TrapBonus::Width);
    field("pierce", &TrapBonus::Pierce);
    field("onHit", &TrapBonus::OnHit);
}

TrapBonus& TrapBonus::operator+=(const TrapBonus& other)
{
    Damage += other.Damage;
    Reload += other.Reload;
    Force += other.Force;
    AuthoredDamage += other.AuthoredDamage;
    FlatDamage += other.FlatDamage;
    ReloadTime *= other.ReloadTime;
    Range += other.Range;
    Width += other.Width;
    Pierce += other.Pierce;
    OnHit.insert(OnHit.end(), other.OnHit.begin(), other.OnHit.end());
    return *this;
}
