// Reads levels that were drawn with the LDtk level editor: the ground from its layers, everything
// else from entities and their fields. Names of layers, entities and fields must be spelt exactly.
#pragma once

#include "data/levels/FieldData.h"
#include "data/levels/StageWaveData.h"
#include "engine/core/Json.h"

#include <memory>

class Fields;

class LDtkProcessor
{
public:
    struct FieldInstance
    {
        std::string Identifier;
        const Json* Value = nullptr; // of any kind; it is converted when it is asked for

        static void Describe(Fields& field);
    };

    struct EntityInstance
    {
        std::string Identifier;
        std::vector<int> Grid;     // column from the left, row from the top
        int Width = 0, Height = 0; // pixels, of which a tile has 32
        std::vector<FieldInstance> FieldInstances;

        static void Describe(Fields& field);
    };

    struct LayerInstance
    {
        std::string Identifier;
        int Width = 0, Height = 0;   // tiles
        int CellSize = 32;           // pixels
        std::vector<int> IntGridCsv; // row by row from the top
        std::vector<EntityInstance> EntityInstances;

        static void Describe(Fields& field);
    };

    struct LDtkRoot
    {
        std::string Iid;
        std::vector<FieldInstance> FieldInstances;
        std::vector<LayerInstance> LayerInstances;
        std::shared_ptr<const JsonDocument> Document; // holds the values of the fields

        static void Describe(Fields& field);
    };

    // A LevelError tells why a level cannot be read. What comes out still has to be checked.
    static LDtkRoot ReadJson(std::string text);
    static FieldData ExtractFieldData(const LDtkRoot& root);

    // The waves that the level's fields ask for; none if they cannot be read, which is logged.
    static std::optional<StageWaveData> ExtractStageWaveData(const LDtkRoot& root);
};
