#pragma once

#include <functional>

// Benchmarks compare: a time on its own says little about a machine nobody knows. Each prints lines of the
// form
//   name ratio goal
// and a program with a goal missed ends with 1.
namespace bench {

using Work = std::function<void()>;

// Both works are run in turn for a while; the best times count, so that a busy machine matters little.
// How many times as fast as the other ours is; at_least is the goal.
void Speed(const char* name, double at_least, const Work& ours, const Work& other);
// How many times as long as the other ours takes; at_most is the goal.
void Time(const char* name, double at_most, const Work& ours, const Work& other);

// Where the goal is a figure of its own, such as the milliseconds a frame may take.
void Limit(const char* name, double at_most, double value);

// At namespace scope in each file: bench::Suite s_json(RunJson);
struct Suite {
    explicit Suite(void (*run)());
};

}  // namespace bench
