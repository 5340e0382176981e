// The stages that players have drawn, as files on this disk: their list, what each looks like and
// what is wrong with it, and the way into its battle.
#pragma once

#include "data/levels/FieldData.h"
#include "engine/core/Event.h"
#include "online/maps/DownloadedMapInfo.h"
#include "ui/framework/UIWindow.h"

#include <optional>

class Sprite;
class TextMesh;
class TextureRenderer;
class UIButton;
class UILayoutGroup;
class UITabs;
struct LevelWay;

class DownloadedMapWindow : public UIWindow
{
public:
    // The player wants to play it. Where nobody listens, its battle begins at once.
    static inline Event<const StageData&> StageWanted;

    enum class Tab { Created, Workshop };
    enum class Sorting { Name, Gem, Tier };
    using Maps = std::vector<DownloadedMapInfo>;
    static Maps Sort(Maps maps, Sorting by, bool isDescending); // from the order of their titles
    static int GemsOf(const DownloadedMapInfo& map);

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;

private:
    void Connect();
    const DownloadedMapInfo* Chosen() const;
    void ReadFolder();
    void OnClickSortingType();
    void Refresh();
    void ShowChosen();
    void ShowNothing();
    void ShowPicture(const FieldData& level, const std::vector<LevelWay>& ways);
    void Tell(const std::vector<std::string>& words, bool isBad);
    void Play();
    void Publish();
    void OpenFolder();

    // Given by the template
    Ref<UITabs> _tabs;
    Ref<UILayoutGroup> _rows;
    Ref<TextMesh> _emptyText, _leftOutText, _mapTitle, _mapText;
    Ref<TextureRenderer> _picture;
    Ref<Sprite> _sign;
    Ref<UIButton> _sortingButton, _orderButton, _refreshButton, _folderButton, _playButton,
        _publishButton, _doneButton;

    CreatedMaps::Listing _created;
    Sorting _sorting = Sorting::Name;
    bool _isDescending = false;
    std::string _chosen;              // its file; empty: none
    std::optional<StageData> _wanted; // lives as long as somebody may look at it
    std::optional<FieldData> _level;  // of the chosen one; none: it can't be read
};
