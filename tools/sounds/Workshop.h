// Makes what has changed, on all cores, and remembers what it has made.
#pragma once

#include "engine/core/Fields.h"

#include <functional>
#include <string>
#include <vector>

// What is known of a finished sound or track.
struct Product
{
    std::string Recipe; // its fingerprint
    double Seconds = 0;
    long LoopFrom = 0, LoopTo = 0; // samples
    static void Describe(Fields& field);
};

class Workshop
{
public:
    Workshop(const std::string& content, std::string products); // folders

    // `file` below the folder is made of `recipe` by `make`, which fills in all but the
    // fingerprint. Errors name the `source` of the recipe.
    void Order(const std::string& file, const std::string& source, const std::string& recipe,
               std::function<void(const std::string& path, Product& product)> make);

    // The first ordered are begun first. Removes what nobody ordered. Returns what went wrong.
    std::vector<std::string> Work();

    const Product& Made(const std::string& file) const { return *_made.Find(file); }

private:
    struct Task
    {
        std::string File, Source;
        Product Planned;
        std::function<void(const std::string&, Product&)> Make;
    };

    std::string _folder, _tools;
    std::vector<Task> _tasks;
    OrderedMap<std::string, Product> _made;
};
