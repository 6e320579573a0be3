#include "util/display/ThemeUiEditors.h"

#include <gtest/gtest.h>

namespace {

class Editor : public ZelDisplayThemeUiEditorBase {
public:
    bool edit(XoDbObjectId) override { return true; }
};
class ColorEditor : public Editor {
    XO_CLASS(ColorEditor)
};
class HatchEditor : public Editor {
    XO_CLASS(HatchEditor)
};
class LegendEditor : public Editor {
    XO_CLASS(LegendEditor)
};
XO_CLASS_BODY(ColorEditor, ZelDisplayThemeUiEditorBase, nullptr)
XO_CLASS_BODY(HatchEditor, ZelDisplayThemeUiEditorBase, nullptr)
XO_CLASS_BODY(LegendEditor, ZelDisplayThemeUiEditorBase, nullptr)

}  // namespace

TEST(ThemeUiEditors, AreFoundByTheirClass) {
    for (const auto init : {&ColorEditor::rxInit, &HatchEditor::rxInit, &LegendEditor::rxInit})
        init();
    auto& editors = ZelDisplayThemeUiEditorManager::instance();
    EXPECT_TRUE(editors.registerEditor(std::make_unique<ColorEditor>()));
    EXPECT_TRUE(editors.registerEditor(std::make_unique<HatchEditor>()));
    EXPECT_TRUE(editors.registerEditor(std::make_unique<LegendEditor>()));
    std::unique_ptr<ZelDisplayThemeUiEditorBase> second = std::make_unique<HatchEditor>();
    EXPECT_FALSE(editors.registerEditor(std::move(second)));
    EXPECT_NE(second, nullptr) << "still owned by the caller";
    EXPECT_FALSE(editors.registerEditor(nullptr));

    editors.unregisterEditor(nullptr);
    editors.unregisterEditor(HatchEditor::desc());
    EXPECT_EQ(editors.findEditor(HatchEditor::desc()), nullptr);
    ASSERT_EQ(editors.editorCount(), 2);
    EXPECT_EQ(editors.editorAt(0)->isA(), ColorEditor::desc());
    EXPECT_EQ(editors.editorAt(1), editors.findEditor(LegendEditor::desc()));
    for (const int outside : {-1, 2})
        EXPECT_EQ(editors.editorAt(outside), nullptr);
}
