// Lets the graphics card read all shaders of content/shaders/ as the game will, and lays them
// beside it.
#include "engine/render/Window.h"
#include "engine/render/gpu/Shader.h"
#include "engine/storage/Resources.h"
#include "shared/Files.h"

#include <cstdio>
#include <optional>

namespace fs = std::filesystem;

// Compiles the shaders one by one and goes on after a faulty one, so that a single run names them
// all.
static bool AreFine(const fs::path& content)
{
    std::optional<Window> window;
    try
    {
        // Has to be open before the first shader is compiled and stay so until the last.
        window.emplace(Window::Settings{.Width = 64, .Height = 64, .IsOnScreen = false});
    }
    catch (const std::exception& error) // who only builds may have no graphics at all
    {
        std::fprintf(stderr, "shaders: not checked. %s\n", error.what());
        return true;
    }

    // Shaders are found by name alone below, so the root must be set first.
    Resources::SetRoot(content);
    bool areFine = true;
    const fs::path folder = content / "shaders";
    for (const fs::path& file : FilesIn(folder, ".glsl"))
        try
        {
            const fs::path name = file.lexically_relative(folder).replace_extension();
            if (*name.begin() == "parts")
                continue;
            const Shader& shader = *Shader::Find(name.string());
            shader.Compiled();
            // Compiles the variant for fixed values as well, with one zero for each value the
            // shader has.
            shader.For(std::vector<Color>(shader.Values().size(), {0, 0, 0, 0}).data()).Compiled();
        }
        catch (const std::exception& error)
        {
            std::fprintf(stderr, "shaders: %s\n", error.what());
            areFine = false;
        }
    return areFine;
}

int main(int count, char** arguments)
try
{
    if (count != 3)
        return std::fprintf(stderr, "shaders CONTENT_FOLDER RESOURCES_FOLDER\n"), 2;
    const fs::path content = arguments[1], resources = arguments[2];

    // What the game adds to each shader stands in the engine.
    std::string all = ReadFile(content / "../src/engine/render/gpu/Shader.cpp");
    // The names count too, so that renaming a file also changes the fingerprint.
    for (const fs::path& file : FilesIn(content / "shaders"))
        all += file.filename().string() + ReadFile(file);
    const fs::path record = resources / "shaders.txt";
    // Nothing has changed since the last run, so not even a window is opened.
    if (fs::exists(record) && ReadFile(record) == Fingerprint(all))
        return 0;
    // Leaves without copying or recording anything, so the next run checks again.
    if (!AreFine(content))
        return 1;
    Mirror(content / "shaders", resources / "shaders");
    // Written last: if the copying throws, the old record stays and the work is repeated.
    WriteFile(record, Fingerprint(all));
}
catch (const std::exception& error)
{
    return std::fprintf(stderr, "shaders: %s\n", error.what()), 1;
}
