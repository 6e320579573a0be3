#include "host/rx/ReactorList.h"

#include <gtest/gtest.h>

namespace {

struct Reactor : XoListedReactor {
    explicit Reactor(std::string name) : name(std::move(name)) {}
    std::string name;
};

// Notifies the list and returns the names of the reactors that were called.
std::string called(XoReactorList<Reactor>& list, const std::function<void(Reactor&)>& during = {}) {
    std::string names;
    list.notify([&](Reactor& reactor) {
        names += reactor.name;
        if (during)
            during(reactor);
    });
    return names;
}

TEST(ReactorList, CanChangeDuringNotification) {
    XoReactorList<Reactor> list;
    Reactor a("a"), b("b"), d("d");
    {
        Reactor c("c");
        for (Reactor* reactor : {&a, &b, &b, &c})
            list.add(reactor);
        EXPECT_EQ(called(list), "abc");
        // b is removed before it is called, d is added too late for this notification, and a nested notification uses
        // the changed list.
        std::string inner;
        EXPECT_EQ(called(list,
                         [&](Reactor& reactor) {
                             if (&reactor == &a) {
                                 list.remove(&b);
                                 list.add(&d);
                                 inner = called(list);
                             }
                         }),
                  "ac");
        EXPECT_EQ(inner, "acd");
    }
    EXPECT_EQ(called(list), "ad");  // c was destroyed
    EXPECT_FALSE(list.remove(&b));
    EXPECT_EQ(list.size(), 2u);
}

TEST(ReactorList, ReportsVetoOnlyOnce) {
    XoReactorList<Reactor> list;
    Reactor a("a"), b("b");
    list.add(&a);
    list.add(&b);
    EXPECT_TRUE(list.notifyVetoable([&](Reactor& reactor) {
        if (&reactor == &a)
            reactor.veto();
    }));
    EXPECT_FALSE(list.notifyVetoable([](Reactor&) {}));
}

}  // namespace
