#include "siblings/project/Project.h"

#include "host/db/Database.h"

namespace {

std::map<uint32_t, int> levels;  // by drawing number
std::set<std::wstring, XoLessNoCase> drawings;

}  // namespace

ZelRmCString ZelProject::normalisePath(const ZelRmCString& path) {
    return path;
}

int ZelProject::choosePathIndex(int count) {
    return count > 0 ? 0 : -1;
}

int ZelProject::levelInPath(const XoDbDatabase* drawing, XoDbObjectId, const XoDbObjectIdArray& path) {
    const auto found = drawing ? levels.find(drawing->number()) : levels.end();
    return found == levels.end() ? -1 : std::clamp(found->second, -1, path.length());
}
void ZelProject::setLevelInPath(const XoDbDatabase* drawing, int level) {
    levels[drawing->number()] = level;
}

bool ZelProject::isProjectDrawing(const ZelRmCString& path, int) {
    return drawings.contains(path);
}
void ZelProject::addProjectDrawing(const ZelRmCString& path) {
    drawings.insert(path);
}
