/*
 * Keeps one running total per kind, indexed by the enumerator's value.
 */
#include "system/windows/GuiCounts.h"

namespace {

int g_counts[2] = {};

}  // namespace

int xoGuiCount(XoGuiKind kind) {
    return g_counts[static_cast<int>(kind)];
}
void xoChangeGuiCount(XoGuiKind kind, int change) {
    g_counts[static_cast<int>(kind)] += change;
}
