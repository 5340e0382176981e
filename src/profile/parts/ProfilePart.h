// A part of a save slot: a plain record with the rules over it. It reaches its neighbours through
// the slot that holds it, so that two slots in memory never touch each other.
#pragma once

class UserProfile;

class ProfilePart
{
public:
    ProfilePart() = default;
    ProfilePart(const ProfilePart&) {}                           // a copy stands by itself
    ProfilePart& operator=(const ProfilePart&) { return *this; } // takes over what a slot holds

protected:
    UserProfile& Slot() const;
    bool IsInRun() const; // a part that stands by itself is in none

private:
    friend class UserProfile;
    UserProfile* _slot = nullptr;
};
