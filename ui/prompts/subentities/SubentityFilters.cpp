/*
 * Keeps the one shared checker for filters that have none.
 */
#include "ui/prompts/subentities/SubentityFilters.h"

ZelUiSubentityChecker& ZelUiSubentityChecker::defaultChecker() {
    static ZelUiSubentityChecker checker;
    return checker;
}
