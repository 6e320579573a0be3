/*
 * Keeps the one sink of the program and hands out a silent one while none is set.
 */
#include "host/db/EventSink.h"

namespace {

XoDbEventSink* listening = nullptr;

}  // namespace

XoDbEventSink::~XoDbEventSink() = default;

XoDbEventSink* xodbEventSink() {
    static XoDbEventSink silent;
    return listening ? listening : &silent;
}

void xodbSetEventSink(XoDbEventSink* sinkOrNull) {
    listening = sinkOrNull;
}
