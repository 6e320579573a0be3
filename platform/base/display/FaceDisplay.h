#pragma once

class XoDbDatabase;

// How the area of a face is shown when it is under the cursor or selected.
class ZelFaceDisplay {
public:
    explicit ZelFaceDisplay(const XoDbDatabase* = nullptr) {}

    bool fillsArea() const { return m_fillsArea; }
    void setSwitch1(bool on) { m_fillsArea = on; }  // sets fillsArea

private:
    bool m_fillsArea = true;
};
