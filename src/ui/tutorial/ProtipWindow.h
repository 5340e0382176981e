// All that experienced keepers would tell a new one, page by page.
#pragma once

#include "ui/framework/UIWindow.h"

#include <functional>
#include <string>
#include <vector>

class TextMesh;
class UIButton;

class ProtipWindow : public UIWindow
{
public:
    // As many texts on each page as `fits` allows; one that is too long by itself has its own.
    static std::vector<std::string> Pages(const std::vector<std::string>& tips,
                                          const std::function<bool(const std::string&)>& fits);

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;

private:
    void Turn(int pages); // round and round

    Ref<TextMesh> _title, _protipMesh, _pageMesh;
    Ref<UIButton> _previousButton, _nextButton;
    float _pageHeight = 200; // base pixels

    std::vector<std::string> _pages;
    int _cursor = 0;
};
