// Failures on order, for tests: the calls below ask here first whether they shall fail. Modules never see this.
#pragma once

#include <cstddef>

enum class XoFaultyCall {
    LockDocument,
    UnlockDocument,
    SetCurrentDocument,
    ReadVariable,
    OpenFile,
    StartTransaction,
    Count
};

class XoFaults {
public:
    // The next `times` calls fail with `status`: an ErrorStatus, for files an XoFileStatus.
    static void arm(XoFaultyCall call, int status, int times = 1);
    // Only `bytes` more bytes can be written to files, as on a disk that gets full.
    static void limitWriting(size_t bytes);
    static void reset();

    // For the calls themselves: 0, or the status to fail with.
    static int take(XoFaultyCall call);
    // How many of `count` bytes may be written.
    static size_t takeWriting(size_t count);
};
