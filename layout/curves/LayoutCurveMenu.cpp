// The context menu of layout curves.
#include "base/layout/LayoutCurve.h"
#include "layout/curves/LayoutCurveCommands.h"
#include "layout/curves/LayoutCurveTexts.h"
#include "ui/cmd/MenuRows.h"

using namespace ZelLayoutCurveText;

namespace {

constexpr ZelMenuRow kMenuRows[] = {
    {MenuItem::kAddNode, Command::kAddNode},
    {MenuItem::kChangeCurve, Command::kChangeCurve},
    {MenuItem::kMode, Command::kMode},
    {MenuItem::kRemoveNode, Command::kRemoveNode},
    {MenuItem::kLayoutCurve, Command::kLayoutCurve},
};

}  // namespace

CMenu* ZelUiCmdLayoutCurve::getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray&) {
    return objectClass && objectClass->isDerivedFrom(ZelDbLayoutCurve::desc()) ? loadMenu(kContextMenu) : nullptr;
}

int ZelUiCmdLayoutCurve::onMenuCommand(int32_t item) {
    return zelSendMenuCommand(*this, kMenuRows, item);
}
