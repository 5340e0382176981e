/*
 * Shows the maps from the player's folder in a list that can be sorted, and lets him play or
 * publish the chosen one. ReadFolder fills _created, Refresh sorts a copy into the rows and
 * settles the choice, and ShowChosen reads that one file again, checks it and draws it. The choice
 * is kept as a file name, so it outlives a new reading of the folder. _level is filled only once
 * the chosen map has passed its check, and Play and Publish do nothing without it.
 */
#include "online/maps/DownloadedMapWindow.h"

#include "battle/level/LevelRemarks.h"
#include "battle/level/LevelSource.h"
#include "data/texts/Lists.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/render/TextureRenderer.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/services/System.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UILayoutGroup.h"
#include "engine/ui/UITabs.h"
#include "online/maps/MapPicture.h"
#include "online/maps/MapPublishing.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/transitions/BattleRoad.h"
#include "ui/framework/widgets/UIColors.h"

#include <fmt/ranges.h>

// One map of the list.
class DownloadedMapItem : public UIButton
{
public:
    void Show(const DownloadedMapInfo& map, bool isChosen)
    {
        const bool isBroken = !map.Fault.empty();
        _title->SetText(map.Listed);
        _title->SetColor(isBroken ? UIColors::Bad : UIColors::Text);
        _tier->SetText(isBroken ? std::string()
                                : TextManager::Format("@UI_MapTier_Alone", map.DifficultyFactor));
        _warning->SetActive(isBroken);
        _chosen->SetActive(isChosen);
        // Those that were created here have no end, and so no gems.
        const int places = map.UniqueIndex != 0 && !isBroken ? 3 : 0;
        // The places must be there before Row reaches for them. With 2 gems won the first two are
        // coloured and the third is gray.
        _gems->SetRowCount(places);
        for (int i = 0; i < places; ++i)
            _gems->Row<Sprite>(i).SetSprite(
                i < DownloadedMapWindow::GemsOf(map) ? "UI/icon_gem" : "UI/icon_gem_gray");
    }

    static void Describe(Fields& field);

private:
    Ref<TextMesh> _title, _tier;
    Ref<UILayoutGroup> _gems;
    Ref<Object> _warning, _chosen;
};
COMPONENT(DownloadedMapItem, UIButton, _title, _tier, _gems, _warning, _chosen);

COMPONENT(DownloadedMapWindow, UIWindow, _tabs, _rows, _emptyText, _leftOutText, _mapTitle,
          _mapText, _picture, _sign, _sortingButton, _orderButton, _refreshButton, _folderButton,
          _playButton, _publishButton, _doneButton);

int DownloadedMapWindow::GemsOf(const DownloadedMapInfo& map)
{
    const UserGameProfile* game = UserProfile::GameProfile();
    // Goes by the stage's ID, so maps that share an ID share their gems. Without a profile or a
    // record the answer is 0.
    const StageClearInfo* record = game ? game->RecordOf(map.Stage()) : nullptr;
    return record ? record->Gem : 0;
}

DownloadedMapWindow::Maps DownloadedMapWindow::Sort(Maps maps, Sorting by, bool isDescending)
{
    // Relies on the maps coming in by title, as CreatedMaps::Read leaves them; a list in another
    // order isn't put right here.
    if (by == Sorting::Name)
    {
        if (isDescending)
            std::ranges::reverse(maps);
        return maps;
    }
    const auto rankOf = [by](const DownloadedMapInfo& map) {
        return by == Sorting::Gem ? static_cast<float>(GemsOf(map)) : map.DifficultyFactor;
    };
    // Equal ranks keep their order by title. Descending has a comparison of its own instead of a
    // reversal, so that this holds in both directions.
    std::ranges::stable_sort(maps, [&](const auto& one, const auto& other) {
        return isDescending ? rankOf(one) > rankOf(other) : rankOf(one) < rankOf(other);
    });
    return maps;
}

void DownloadedMapWindow::OnInitialize(bool isFirstTime)
{
    // The handlers are added to the buttons, so this happens only once; if the order button had
    // two, they would cancel each other out.
    if (isFirstTime)
        Connect();
    ReadFolder(); // something may have been drawn meanwhile
}

void DownloadedMapWindow::Connect()
{
    const auto connect = [this](UIButton& button, std::string sound, auto action) {
        // Sound and action are copied into the handler, which outlives this call.
        button.Clicked.Add(this, [this, sound, action] {
            Sound::Play(sound);
            (this->*action)();
        });
    };
    connect(*_sortingButton, "clunk", &DownloadedMapWindow::OnClickSortingType);
    connect(*_refreshButton, "clunk", &DownloadedMapWindow::ReadFolder);
    connect(*_folderButton, "metal_lock", &DownloadedMapWindow::OpenFolder);
    connect(*_playButton, "metal_lock", &DownloadedMapWindow::Play);
    connect(*_publishButton, "metal_lock", &DownloadedMapWindow::Publish);
    _orderButton->Clicked.Add(this, [this] {
        Sound::Play("clunk");
        _isDescending = !_isDescending;
        Refresh();
    });
    _doneButton->Clicked.Add(this, [this] { TryHandleBack(); });
    _tabs->Chosen.Add(this, [this](int) {
        // The other tab has other files, so the choice falls to its first row. Sorting returns to
        // the name because gems can be sorted by on one tab only; the direction stays.
        _chosen.clear();
        _sorting = Sorting::Name;
        Refresh();
    });
}

const DownloadedMapInfo* DownloadedMapWindow::Chosen() const
{
    // Points into _created, so the result must not be kept beyond the next ReadFolder.
    const auto chosen = std::ranges::find(_created.Maps, _chosen, &DownloadedMapInfo::FileName);
    return chosen != _created.Maps.end() ? &*chosen : nullptr;
}

void DownloadedMapWindow::ReadFolder()
{
    _created = CreatedMaps::Read(CreatedMaps::Folder());
    Refresh();
}

// What was created here has no gems to sort by.
void DownloadedMapWindow::OnClickSortingType()
{
    const bool hasGems = _tabs->Current() == static_cast<int>(Tab::Workshop);
    // With gems the button goes from name to gem to tier and back to name; without them it changes
    // between name and tier.
    _sorting = _sorting == Sorting::Name && hasGems ? Sorting::Gem
               : _sorting == Sorting::Tier          ? Sorting::Name
                                                    : Sorting::Tier;
    Refresh();
}

void DownloadedMapWindow::Refresh()
{
    // Indexed by the value of Sorting, so the texts must stand in the order of that enum.
    constexpr const char* Names[] = {"@UI_Maplist_SortByName", "@UI_Maplist_SortByGem",
                                     "@UI_Maplist_SortByTier"};
    const bool isCreated = _tabs->Current() == static_cast<int>(Tab::Created);
    _sortingButton->SetText(Names[static_cast<int>(_sorting)]);
    _orderButton->SetText(_isDescending ? "@UI_Maplist_DescendingOrder"
                                        : "@UI_Maplist_AscendingOrder");

    // There is no workshop yet from which others could come.
    const Maps maps = isCreated ? Sort(_created.Maps, _sorting, _isDescending) : Maps();
    // The choice stays as long as its file is in the list; otherwise the first row takes it, and
    // in an empty list there is none.
    const auto chosen = std::ranges::find(maps, _chosen, &DownloadedMapInfo::FileName);
    if (chosen == maps.end())
        _chosen = maps.empty() ? std::string() : maps.front().FileName;
    _rows->Fill<DownloadedMapItem>(maps, [this](DownloadedMapItem& row, const auto& map) {
        row.Show(map, map.FileName == _chosen);
        // Set rather than Add, so that a row filled again has one handler. The name is copied,
        // since the maps are gone when Refresh ends.
        row.Clicked.Set(this, [this, name = map.FileName] {
            // Stores the new choice and compares the old one in a single step: the first click on
            // a row chooses it, another click on the same row plays it.
            if (std::exchange(_chosen, name) == name)
                return Play(); // he has seen it
            Refresh();
        });
    });

    _emptyText->GetObject().SetActive(maps.empty());
    _emptyText->SetText(isCreated ? "@UI_CreatedMaps_Empty" : "@UI_DownloadedMap_Empty");
    const auto& leftOut = _created.LeftOut;
    // Tells how many files were left out, but the reason only for the first.
    _leftOutText->SetText(
        isCreated && !leftOut.empty()
            ? TextManager::Format("@UI_CreatedMaps_LeftOut", leftOut.size(), leftOut.front())
            : std::string());
    ShowChosen();
}

void DownloadedMapWindow::ShowNothing()
{
    // ShowChosen begins from this state, so wherever it stops early the buttons are off and no
    // level is left from the map chosen before.
    _level.reset();
    _mapTitle->SetText("");
    _picture->SetTexture(nullptr);
    Tell({}, false);
    _playButton->SetInteractable(false);
    _publishButton->SetInteractable(false);
}

void DownloadedMapWindow::Tell(const std::vector<std::string>& words, bool isBad)
{
    constexpr std::size_t Room = 3; // lines
    // Begins with three texts at most and drops the last one until the lines fit, so the most
    // important must come first. If the first text alone takes four lines, it is shown all the
    // same. The test for 1 also stops an empty list before the unsigned count would go below 0.
    for (std::size_t count = std::min(words.size(), Room);; --count)
    {
        _mapText->SetText(fmt::format("{}", fmt::join(words.begin(), words.begin() + count, "\n")));
        if (count <= 1 || _mapText->Layout().LineCount() <= static_cast<int>(Room))
            break;
    }
    _mapText->SetColor(isBad ? UIColors::Bad : UIColors::Soft);
    _sign->GetObject().SetActive(!words.empty());
    _sign->SetSprite(isBad ? "UI/icon_warning" : "UI/icon_info");
}

void DownloadedMapWindow::ShowPicture(const FieldData& level, const std::vector<LevelWay>& ways)
{
    constexpr Vec2 Room = {236, 128}; // base pixels
    constexpr int Largest = 256;      // tiles
    // The ground is drawn before CheckLevel has seen it, so the size is still whatever the file
    // says. Beyond these limits there is simply no picture.
    if (level.Width() < 1 || level.Width() > Largest || level.Height() > Largest)
        return;
    const auto picture = MapPicture::Of(level, ways);
    const Vec2 size = picture->Size();
    _picture->SetTexture(picture);
    // The smaller of the two scales keeps the proportions: a picture of 472 by 128 gets the
    // smaller of 0.5 and 1, and so becomes 236 by 64 before it is turned into units.
    _picture->SetSize(size * std::min(Room.X / size.X, Room.Y / size.Y) / PixelsPerUnit);
}

// It is read anew, since its maker may have saved it again.
void DownloadedMapWindow::ShowChosen()
{
    ShowNothing();
    const DownloadedMapInfo* chosen = Chosen();
    if (!chosen)
        return;
    _mapTitle->SetText(chosen->Listed);
    // Must exist before the level is read, to gather what is remarked meanwhile, and outside the
    // try, so that the handler can still ask it.
    const LevelRemarks remarks;
    try
    {
        FieldData level = LevelSource::ReadUnchecked(
            LevelSource::ReadOwnText(std::filesystem::path(chosen->Path) / chosen->FileName));
        FieldData ground; // is seen also where the whole can't be played
        ground.Field = level.Field;
        ShowPicture(ground, {});
        CheckLevel(level);
        // Comes after the check, which throws on a fault; _level then stays empty.
        _level = std::move(level);
    }
    catch (const LevelError& error)
    {
        // The fault goes first, because Tell drops texts from the end.
        std::vector<std::string> faults = {error.Told};
        faults.insert(faults.end(), remarks.All().begin(), remarks.All().end());
        return Tell(faults, true);
    }

    const std::vector<LevelWay> ways = LevelWays::Of(*_level, GetObject().GetWorld());
    // Takes the place of the bare ground drawn above, now with the ways.
    ShowPicture(*_level, ways);
    _playButton->SetInteractable(true);
    _publishButton->SetInteractable(true);

    std::vector<std::string> faults;
    // The set sorts the lengths and keeps each once. A way's steps include its start, so ways of
    // 13, 9 and 13 steps give 8 and 12.
    std::set<std::size_t> lengths;
    for (const LevelWay& way : ways)
        lengths.insert(way.Steps.size() - 1);
    std::string allLengths;
    for (const std::size_t length : lengths)
        AddToList(allLengths, std::to_string(length));
    // One warning is enough, however many ways have a gap.
    if (std::ranges::any_of(ways, [](const LevelWay& way) { return way.Gap.has_value(); }))
        faults.push_back(TextManager::GetLocalizedText("@UI_Workshop_RouteWarning"));
    faults.insert(faults.end(), remarks.All().begin(), remarks.All().end());
    // These are only warnings: the buttons are already on, and the map can be played.
    if (!faults.empty())
        return Tell(faults, true);
    Tell({ways.empty() ? TextManager::GetLocalizedText("@UI_CreatedMaps_PortalToPlace")
                       : TextManager::Format("@UI_CreatedMaps_Ways", allLengths),
          TextManager::GetLocalizedText("@UI_CreatedMaps_Endless")},
         false);
}

void DownloadedMapWindow::Play()
{
    const DownloadedMapInfo* chosen = Chosen();
    if (!chosen || !_level)
        return;
    _wanted = chosen->Stage();
    // If nobody listens for the wanted stage, the window starts the battle itself. Otherwise it
    // closes and leaves the stage to the listener.
    if (StageWanted.ListenerCount() == 0)
        return BattleRoad::Enter(GetObject().GetWorld(), *_wanted);
    HideWindow();
    StageWanted.Raise(*_wanted);
}

void DownloadedMapWindow::Publish()
{
    // Hands over the level as ShowChosen has checked it, together with the path of its file.
    if (const DownloadedMapInfo* chosen = Chosen(); chosen && _level)
        MapPublishing::Publish(*_level, std::filesystem::path(chosen->Path) / chosen->FileName,
                               *GetObject().Parent());
}

void DownloadedMapWindow::OpenFolder()
{
    const std::filesystem::path folder = CreatedMaps::Folder();
    // Where the system can't open the folder, the player is told its path, so that he can find it
    // himself.
    if (!System::OpenFolder(folder))
        MessageBox::CreateMessageBox(
            TextManager::Format("@UI_CreatedMaps_FolderIsHere", folder.string()),
            *GetObject().Parent(), "@UI_OK", {});
}
