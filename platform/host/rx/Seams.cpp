#include "host/rx/Seams.h"

namespace {

XoDatabaseFactory* databaseFactory = nullptr;

}  // namespace

XoUndoRecorder::~XoUndoRecorder() = default;
XoDatabaseFactory::~XoDatabaseFactory() = default;

XoDatabaseFactory* xorxDatabaseFactory() {
    return databaseFactory;
}
void xorxSetDatabaseFactory(XoDatabaseFactory* factory) {
    databaseFactory = factory;
}
