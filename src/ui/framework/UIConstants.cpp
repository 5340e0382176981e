/*
 * Finds the preview clip for a name by going through a fixed table.
 */
#include "ui/framework/UIConstants.h"

#include <algorithm>
#include <strings.h>
#include <utility>

std::string_view UIConstants::VideoPreviewPath(std::string_view name)
{
    // Paths are written out because they don't follow from the names: the case of the files
    // varies, and "harvester" leads to Preview_SoulHarvester. The views point to literals, so a
    // returned path stays valid for the whole run.
    static constexpr std::pair<std::string_view, std::string_view> Paths[] = {
        {"arcane", "VideoPreview/preview_arcane.mp4"},
        {"axe", "VideoPreview/Preview_Axe.mp4"},
        {"barrage", "VideoPreview/preview_barrage.mp4"},
        {"barricade", "VideoPreview/Preview_Barricade.mp4"},
        {"beam", "VideoPreview/preview_beam.mp4"},
        {"blackhole", "VideoPreview/Preview_Blackhole.mp4"},
        {"bolt", "VideoPreview/Preview_Bolt.mp4"},
        {"chain", "VideoPreview/preview_chain.mp4"},
        {"chakram", "VideoPreview/Preview_Chakram.mp4"},
        {"dart", "VideoPreview/Preview_Dart.mp4"},
        {"grind", "VideoPreview/Preview_Grind.mp4"},
        {"harpoon", "VideoPreview/Preview_Harpoon.mp4"},
        {"inferno", "VideoPreview/Preview_Inferno.mp4"},
        {"lightning", "VideoPreview/Preview_Lightning.mp4"},
        {"lure", "VideoPreview/preview_lure.mp4"},
        {"poison", "VideoPreview/preview_poison.mp4"},
        {"push", "VideoPreview/Preview_Push.mp4"},
        {"harvester", "VideoPreview/Preview_SoulHarvester.mp4"},
        {"spawner_demon", "VideoPreview/Preview_Spawner_Demon.mp4"},
        {"spike", "VideoPreview/Preview_Spike.mp4"},
        {"spin", "VideoPreview/Preview_Spin.mp4"},
        {"spring", "VideoPreview/Preview_Spring.mp4"},
        {"tar", "VideoPreview/Preview_Tar.mp4"},
        {"wind", "VideoPreview/Preview_Wind.mp4"},
        {"bomb", "VideoPreview/Preview_Bomb.mp4"},
        {"fear", "VideoPreview/Preview_Fear.mp4"},
        {"snare", "VideoPreview/Preview_Snare.mp4"},
        {"frost", "VideoPreview/preview_frost.mp4"},
        {"repair", "VideoPreview/preview_repair.mp4"},
        {"summonskeleton", "VideoPreview/preview_SummonSkeleton.mp4"},
    };
    // The sizes have to agree first, as strncasecmp only compares that many characters: without
    // this, "bar" would find "barrage". Passing the size also means that `name` needn't end in a
    // zero. An empty name matches no entry.
    for (auto [known, path] : Paths)
        if (known.size() == name.size() && strncasecmp(known.data(), name.data(), name.size()) == 0)
            return path;
    return {};
}
