#pragma once

#include <cstddef>

class TopoDS_Face;

namespace zox {

// Ends what the kernel may never end by itself: offsets, intersections and healing, mostly of free-form faces. It
// counts the kernel's small steps, each by what it takes, see standins/Counting.cpp. Never a time: a replay on another
// machine must decide alike. Each KernelCall has one. Within another call it takes from that; an Attempt takes half of
// what is left at most, so that the way tried after it has its turn.
class Patience {
 public:
  enum class EShare { All, Half };

  explicit Patience(EShare share);
  ~Patience();
  Patience(const Patience&) = delete;
  Patience& operator=(const Patience&) = delete;

  // The kernel is stopped with this. No failure of its own kind, for those it catches itself and goes on.
  struct Gone {};
  bool IsGone() const;
  [[noreturn]] static void GiveUp();      // before what the kernel would not survive
  static void AddFor(std::size_t tools);  // for what cuts with hundreds of them takes longer, but comes to an end
  static void Renew();                    // before each of many steps, if the first that fails is the last

  // What the kernel has done. A point of a plain surface counts as one, while that of a free form takes longer.
  static constexpr long kFree = 4;
  static void Take(long points);
  static void Meet(const TopoDS_Face& face);  // a free form has points of its own to spend, once

 private:
  long floor_;  // of the scope around this one
};

}  // namespace zox
