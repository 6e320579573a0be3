#include "ui/subentities/SubentityFilters.h"

ZelUiSubentityChecker& ZelUiSubentityChecker::defaultChecker() {
    static ZelUiSubentityChecker checker;
    return checker;
}
