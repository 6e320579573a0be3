#include "host/rx/ReactorList.h"

#include <gtest/gtest.h>

namespace {

struct Reactor : XoListedReactor {
    explicit Reactor(std::string name) : name(std::move(name)) {}
    std::string name;
};

std::string called(XoReactorList<Reactor>& list, const std::function<void(Reactor&)>& during = {}) {
    std::string names;
    list.notify([&](Reactor& reactor) {
        names += reactor.name;
        if (during)
            during(reactor);
    });
    return names;
}

TEST(ReactorList, StaysSoundWhileReactorsComeAndGo) {
    XoReactorList<Reactor> list;
    Reactor a("a"), b("b"), d("d");
    {
        Reactor c("c");
        for (Reactor* reactor : {&a, &b, &b, &c})
            list.add(reactor);
        EXPECT_EQ(called(list), "abc");
        // b leaves before its turn, d comes too late for this notice, and a notice inside sees the new state.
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
    EXPECT_EQ(called(list), "ad");  // c is gone
    EXPECT_FALSE(list.remove(&b));
    EXPECT_EQ(list.size(), 2u);
}

TEST(ReactorList, TellsOfAVetoOnce) {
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
