/*
 * Runs the benchmarks that the other files register at start-up and adds a table of ratios to the
 * usual console output. ReportRuns collects times while the runs come in, and Finalize, called
 * after the last, pairs them and prints.
 */
#include <benchmark/benchmark.h>

#include <cstdio>
#include <map>
#include <string>
#include <vector>

namespace {
// Compares benchmarks whose names differ in their last word only: "Store/save/ours" with "Store/save/peer".
class RatioReporter final : public benchmark::ConsoleReporter {
 public:
  RatioReporter() : ConsoleReporter(OO_None) {}
  void ReportRuns(const std::vector<Run>& runs) override {
    ConsoleReporter::ReportRuns(runs);
    for (const Run& run : runs) {
      // Only the first time under a name is kept. It is in the unit of its benchmark, so both of a
      // pair must use the same one.
      if (times_.emplace(run.run_name.function_name, run.GetAdjustedRealTime()).second) {
        order_.push_back(run.run_name.function_name);
      }
    }
  }
  void Finalize() override {
    for (const std::string& name : order_) {
      if (!name.ends_with("/ours")) continue;
      const std::string topic = name.substr(0, name.size() - 5);
      auto peer = times_.find(topic + "/peer");
      if (peer == times_.end()) continue;
      std::printf("%-30s %8.2f of %8.2f: %4.0f %%\n", topic.c_str(), times_[name], peer->second,
                  100 * times_[name] / peer->second);
    }
  }

 private:
  std::map<std::string, double> times_;
  // The map sorts by name; this keeps the order of the runs.
  std::vector<std::string> order_;
};
}  // namespace

int main(int argc, char** argv) {
  benchmark::Initialize(&argc, argv);
  if (benchmark::ReportUnrecognizedArguments(argc, argv)) return 1;
  RatioReporter reporter;
  benchmark::RunSpecifiedBenchmarks(&reporter);
}
