/*
 * Fills a column of buttons from the page list of the frame around it, leaving out the first page,
 * which is this one. A click opens the page through the frame, so a page added to that list gets
 * its button without a change here.
 */
#include "engine/scene/Template.h"
#include "engine/ui/UILayoutGroup.h"
#include "scenes/gallery/GalleryFrame.h"

// The gallery's first page: a button for each of the others.
class GalleryContents : public Component
{
public:
    static void Describe(Fields& field) { field("buttons", &GalleryContents::_buttons); }

protected:
    void Start() override
    {
        auto& frame = *GetObject().GetInParents<GalleryFrame>();
        const int others = static_cast<int>(frame.Pages().size()) - 1;
        _buttons->SetRowCount(others);
        for (int i = 0; i < others; ++i)
        {
            // Row 0 stands for page 1: with 5 pages, rows 0 to 3 show pages 1 to 4.
            const auto& page = frame.Pages()[static_cast<std::size_t>(i + 1)];
            Object& button = _buttons->Row(i);
            button.SetName(page.Scene);
            button.GetInChildren<TextMesh>()->SetText(page.Title);
            button.GetComponent<UIItem>()->Clicked.Add(
                this, [&frame, scene = page.Scene] { frame.Open(scene); });
        }
    }

private:
    Ref<UILayoutGroup> _buttons; // its first child is their pattern
};
COMPONENT(GalleryContents);
