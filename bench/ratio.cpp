/*
 * Runs the registered suites one after another and prints a line for each figure. Suite objects in
 * other files add their functions before main begins; main calls these, and they come back through
 * Speed, Time or Limit to Report. Report notes a missed goal in s_is_missed, from which main takes
 * the exit code.
 */
#include "ratio.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <limits>
#include <utility>
#include <vector>

namespace bench {

namespace {

bool s_is_missed = false;

std::vector<void (*)()>& Suites() {
    // Built on first use, so a Suite in another file can register before this file's own globals
    // are set up.
    static std::vector<void (*)()> s_suites;
    return s_suites;
}

double Seconds(const Work& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

std::pair<double, double> BestTimes(const Work& ours, const Work& other) {
    double best_ours = std::numeric_limits<double>::max();
    double best_other = best_ours;
    double spent = 0;
    // At least 5 rounds, then on until 2 s are spent or 1,000 rounds are done. A pair that takes
    // 0.5 s runs 5 rounds, although 2 s are reached after 4.
    for (int round = 0; round < 5 || (spent < 2 && round < 1000); ++round) {
        const double time_ours = Seconds(ours);
        const double time_other = Seconds(other);
        best_ours = std::min(best_ours, time_ours);
        best_other = std::min(best_other, time_other);
        spent += time_ours + time_other;
    }
    return {best_ours, best_other};
}

void Report(const char* name, double ratio, const char* sign, double goal, bool is_met) {
    std::printf("%-40s %8.2f  %s%.2f%s\n", name, ratio, sign, goal, is_met ? "" : "  missed");
    // Flushed so that the line is out even if a later suite aborts.
    std::fflush(stdout);
    s_is_missed |= !is_met;
}

}  // namespace

void Speed(const char* name, double at_least, const Work& ours, const Work& other) {
    const auto [time_ours, time_other] = BestTimes(ours, other);
    const double ratio = time_other / time_ours;
    Report(name, ratio, ">=", at_least, ratio >= at_least);
}

void Time(const char* name, double at_most, const Work& ours, const Work& other) {
    const auto [time_ours, time_other] = BestTimes(ours, other);
    const double ratio = time_ours / time_other;
    Report(name, ratio, "<=", at_most, ratio <= at_most);
}

void Limit(const char* name, double at_most, double value) {
    Report(name, value, "<=", at_most, value <= at_most);
}

Suite::Suite(void (*run)()) {
    Suites().push_back(run);
}

}  // namespace bench

int main() {
    for (const auto run : bench::Suites())
        run();
    return bench::s_is_missed ? 1 : 0;
}
