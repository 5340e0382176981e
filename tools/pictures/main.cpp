// Turns content/art into packed pictures, or shows them on a sheet.
#include "pictures/Sheet.h"
#include "pictures/Stage.h"
#include "pictures/Workshop.h"

#include <cstdio>

// Chooses the job by the arguments: exactly two make the pictures, while --sheet or --stage with
// at least two more draw one image, with an empty string for a resources folder that is not given.
// Anything else prints the usage and ends with 2; an exception from a job is printed and ends with
// 1.
int main(int count, char** arguments)
try
{
    const std::vector<std::string> given(arguments + 1, arguments + count);
    if (given.size() == 2)
        Workshop(given[0], given[1]).Run();
    else if (given.size() >= 3 && given[0] == "--sheet")
        DrawSheet(given[1], given[2], given.size() > 3 ? given[3] : "");
    else if (given.size() >= 3 && given[0] == "--stage")
        DrawStage(given[1], given[2], given.size() > 3 ? given[3] : "");
    else
        return std::fprintf(stderr,
                            "pictures CONTENT_FOLDER RESOURCES_FOLDER   makes what has changed\n"
                            "pictures --sheet COLLECTION[/NAME] OUT.png [RESOURCES_FOLDER]\n"
                            "pictures --stage STAGE.json OUT.png [RESOURCES_FOLDER]\n"),
               2;
}
catch (const std::exception& error)
{
    return std::fprintf(stderr, "pictures: %s\n", error.what()), 1;
}
