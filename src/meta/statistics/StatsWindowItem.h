// A card of the statistics: facts about one thing, below each other.
#pragma once

#include "engine/scene/Component.h"
#include "engine/sprites/SerializedSprite.h"

#include <cstdint>
#include <string>
#include <vector>

class SizedSprite;
class TextMesh;
class UILayoutGroup;
class UISlot;

class StatsWindowItem : public Component
{
public:
    struct Fact
    {
        std::string Name, Value; // the name may be a key

        static Fact Of(std::string name, std::int64_t value);
    };
    struct Card
    {
        std::string Title = {}; // empty: it has neither that nor a picture
        SerializedSprite Picture = {};
        std::vector<Fact> Facts = {};
    };
    static constexpr float Width = 278; // base pixels
    static float HeightOf(const Card& card);
    void Init(const Card& card, float height);

    static void Describe(Fields& field);

private:
    Ref<SizedSprite> _frame;
    Ref<Object> _top; // all that stands on it, from its upper edge
    Ref<UISlot> _slot;
    Ref<TextMesh> _title;
    Ref<UILayoutGroup> _facts;
};
