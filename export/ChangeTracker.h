#pragma once

class XoDbDatabase;

// Relates a copy of a drawing to its source. A whole-drawing copy of this host holds everything that its objects need
// to draw themselves, so the tracker only records the two drawings and users work on the copy alone.
class ZelDbChangeTracker {
public:
    void setSource(XoDbDatabase* source) { m_source = source; }
    void setDestination(XoDbDatabase* destination) { m_destination = destination; }
    XoDbDatabase* source() const { return m_source; }
    XoDbDatabase* destination() const { return m_destination; }
    bool isActive() const { return false; }

private:
    XoDbDatabase *m_source = nullptr, *m_destination = nullptr;
};
