// Hears what the colliders of its object touch.
#pragma once

struct Contact;
class Collider;

// An interface for components. A contact is told to the first listener on the collider's object or
// above it, up to its body: `own` is that collider, `contact` tells of the other one.
//
// The call may do anything: end both, move them, throw them, build others. When a contact begins,
// what flies stands where it touched. If its speed is set there, or it is moved or halted, it goes
// on from there in the next step; otherwise it goes on at once. Seeking contacts costs something
// for each listener, and nothing for all others.
class ContactListener
{
public:
    virtual void OnContactBegins(Collider& /*own*/, const Contact& /*contact*/) {}
    // In every later step, until they part.
    virtual void OnContactLasts(Collider& /*own*/, const Contact& /*contact*/) {}

protected:
    ~ContactListener() = default;
};
