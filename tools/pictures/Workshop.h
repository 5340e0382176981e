// Makes the packed pictures out of the recipes, and paints only what has changed since last time.
#pragma once

#include "pictures/drawing/Picture.h"
#include "pictures/recipes/Studio.h"

class Workshop
{
public:
    Workshop(std::filesystem::path content, std::filesystem::path resources);

    void Run();

private:
    // Where a painted frame stands since last time, by the hash of its drawing.
    struct Print
    {
        int Page = 0, X = 0, Y = 0, Width = 0, Height = 0;
        Vec2 Corner; // from the drawing's origin
        static void Describe(Fields& field);
    };
    struct Record
    {
        std::string Inputs; // the hash of all that pictures are made of
        OrderedMap<std::string, OrderedMap<std::string, Print>> Collections;
        static void Describe(Fields& field);
    };

    std::string HashInputs() const;
    void ReadRecord();
    void Make(const std::string& name, const CollectionOrder& order);
    void MakeSingles(const std::string& name, const CollectionOrder& order);
    std::vector<Painted> PaintAll(const std::string& name, const CollectionOrder& order,
                                  const std::vector<std::string>& hashes) const;
    std::filesystem::path PageFile(const std::string& name, std::size_t page) const;
    void RemoveOthers() const;

    std::filesystem::path _content, _resources, _recordFile;
    std::string _painterHash; // another painter makes other frames of the same drawings
    Record _before, _now;
    std::vector<std::filesystem::path> _written;
};
