// Simulated failures for tests. The operations listed below first check here whether they have to fail.
#pragma once

#include <cstddef>
#include <cstdint>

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
    // Makes the next `times` calls fail with `status`, which is an XoFileStatus for files and else an ErrorStatus.
    static void arm(XoFaultyCall call, int status, int times = 1);
    // Simulates a disk that is full after `bytes` more bytes were written to files.
    static void limitWriting(size_t bytes);
    // Simulates a computer that has only so much memory left.
    static void limitMemory(uint64_t bytes);
    static void reset();

    // Called by the operations: returns the status to fail with, or 0 to proceed.
    static int take(XoFaultyCall call);
    // Called before writing: returns how many of `count` bytes can be written.
    static size_t takeWriting(size_t count);
    static uint64_t memoryLimit();  // The largest number without a limit.
};
