#pragma once

// How the area of a face is shown when it is under the cursor or selected.
class ZelFaceDisplay {
public:
    bool fillsArea() const { return m_fillsArea; }
    void setSwitch1(bool on) { m_fillsArea = on; }  // sets fillsArea

private:
    bool m_fillsArea = true;
};
