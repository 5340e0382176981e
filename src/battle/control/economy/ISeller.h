// A thing of the field that sells something to the player: a building its fighters, a den its
// traits.
#pragma once

#include "engine/math/Vector.h"

#include <string>

class Tile;

class ISeller
{
public:
    struct Ware
    {
        std::string Icon, Name, Text; // a picture of the interface, and what one reads
    };
    static ISeller* On(const Tile& tile); // none: nothing is for sale there
    virtual int WareCount() const = 0;
    virtual Ware WareOf(int choice) const = 0;
    virtual int PriceOf(int choice) const = 0; // below 0: there is no such choice any more
    virtual bool IsReady(int /*choice*/) const { return true; } // else it will be for sale again
    virtual bool IsUnitForSale(int /*choice*/) const { return false; }
    virtual void Hand(int choice) = 0; // it is paid
    virtual Vec2 PlaceOfSale() const = 0;

protected:
    virtual ~ISeller() = default;
};
