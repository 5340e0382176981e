// What all pages of the gallery have around them: a title, and a way to the next page.
#pragma once

#include "engine/scene/Component.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIItem.h"

// Each page is a scene that extends the template GalleryFrame. A new one is listed there.
class GalleryFrame : public Component
{
public:
    struct Page
    {
        std::string Scene, Title;
        static void Describe(Fields& field);
    };
    const std::vector<Page>& Pages() const { return _pages; }
    void Open(std::string_view scene);

    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    void Turn(int pages); // to the right, round and round

    std::vector<Page> _pages; // the first one is the contents
    Ref<UIItem> _back, _next;
    Ref<TextMesh> _title, _number;
    int _page = 0;
};
