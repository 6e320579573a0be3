#pragma once

class XoDbDatabase;

// How the area of a face under the cursor or of a chosen face is shown.
class ZelFaceDisplay {
public:
    explicit ZelFaceDisplay(const XoDbDatabase* = nullptr) {}

    bool fillsArea() const { return m_fillsArea; }
    void setSwitch1(bool on) { m_fillsArea = on; }  // off: the area itself stays clear

private:
    bool m_fillsArea = true;
};
