#include "siblings/project/Project.h"

namespace {

int preferredIndex = 0;

}  // namespace

ZelRmCString ZelProject::normalisePath(const ZelRmCString& path) {
    return path;
}

int ZelProject::choosePathIndex(int count) {
    return std::clamp(preferredIndex, -1, count);
}
void ZelProject::setPreferredIndex(int index) {
    preferredIndex = index;
}
