#pragma once

#include "host/db/Object.h"

// Makes an open object writable for the length of a scope. One that is writable already stays so.
class ZelScopedUpgrade {
public:
    explicit ZelScopedUpgrade(XoDbObject& object)
        : m_object(object),
          m_wasWritable(object.isWritable()),
          m_status(m_wasWritable ? Volo::ErrorStatus::Ok : object.upgradeOpen()) {}
    ~ZelScopedUpgrade() {
        if (*this && !m_wasWritable)
            m_object.downgradeOpen();
    }
    ZelScopedUpgrade(const ZelScopedUpgrade&) = delete;

    explicit operator bool() const { return m_status == Volo::ErrorStatus::Ok; }
    Volo::ErrorStatus status() const { return m_status; }

private:
    XoDbObject& m_object;
    bool m_wasWritable;
    Volo::ErrorStatus m_status;
};
