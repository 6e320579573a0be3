// Shows the result of a compare as transient graphics, and lets the user switch between its views.
#pragma once

#include <memory>

#include "system/text/Text.h"

class XoCmColor;
class ZelVisualCompareDrawable;

// The module shows at most one drawable for each flag value, whichever object made it.
class ZelVDiffDisplay {
public:
    // Which of the drawings have a curve. After ZelVDiffSpatialTree::compareWith, only kHandled is set in the other
    // tree.
    enum Flag : uint8_t { kOnlyHere = 2, kOnlyInOther = 4, kInBoth = 6, kHandled = 8 };

    virtual void showFlagged(uint8_t flag, const XoCmColor& color) const = 0;
    void showUnchanged() const;
    void showOld() const;  // The curves that are only here.
    void showNew() const;  // The curves that are only in the other drawing.
    void showNewAsUnchanged() const;
    void showAll() const;
    // Returns false if the host shows no transient graphics; the drawable is kept all the same.
    static bool showDrawable(uint8_t flag, std::unique_ptr<ZelVisualCompareDrawable> drawable);
    static void eraseDrawable(uint8_t flag);
    static void eraseAllDrawables();

    // Lets the user switch between the views of the result. The last one stays on the screen.
    // Returns false if the user cancels.
    bool reviewDifferences() const;
    static ZelRmCString reviewKeywords();  // The prompt's message: the choices with their colours.
    static ZelRmCString colorDisplayName(const XoCmColor& color);

protected:
    ~ZelVDiffDisplay() = default;
};
