/*
 * Keeps the current database factory in a global pointer, without owning it; setting null
 * withdraws it.
 */
#include "host/rx/DatabaseFactory.h"

namespace {

XoDatabaseFactory* databaseFactory = nullptr;

}  // namespace

XoDatabaseFactory::~XoDatabaseFactory() = default;

XoDatabaseFactory* xorxDatabaseFactory() {
    return databaseFactory;
}
void xorxSetDatabaseFactory(XoDatabaseFactory* factory) {
    databaseFactory = factory;
}
