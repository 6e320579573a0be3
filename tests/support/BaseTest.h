// A session of the base library without a host, with a drawing in memory.
#pragma once

#include "base/app/Decorators.h"
#include "base/session/DrawingEvents.h"
#include "base/session/Session.h"
#include "host/db/Database.h"
#include "tests/support/TestHome.h"

class BaseTest : public TestHome {
protected:
    // The session has to exist before the drawing is made. The destructor goes the other way and
    // closes the drawing while the session still runs.
    BaseTest() {
        ZelDecoratorManager::registerPending();
        ZelBaseSession::begin();
        m_database = newDrawing();
    }
    ~BaseTest() override {
        closeDrawing(m_database);
        ZelBaseSession::end();
    }

    // The caller owns the drawing and gives it back through closeDrawing.
    static XoDbDatabase* newDrawing(bool defaultContents = true) {
        auto* db = new XoDbDatabase({.defaultContents = defaultContents});
        zelBaseDatabaseConstructed(db);
        return db;
    }
    static void closeDrawing(XoDbDatabase* db) {
        // The registry is told while the database still exists.
        ZelDatabaseDataRegistry::databaseToBeDestroyed(db);
        delete db;
    }

    XoDbDatabase* m_database;
};
