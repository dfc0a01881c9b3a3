#pragma once

#include <unordered_map>
#include <vector>

#include "hwx/HWxResult.h"
#include "qn/node/QNxFragment.h"
#include "ulo/UloCloneCommander.h"

// Copies nodes, with the objects that belong to them, into a fragment of the same part or of another document.
// References lead to the copies or to what stands in for a node; all others are left out.
class QNxNodeCopier {
 public:
  using Objects = std::vector<UloRef<UloIDed>>;

  QNxNodeCopier(const UloRef<QNxFragment>& from, const UloRef<QNxFragment>& to);

  void StandIn(const UloRef<QNxNode>& source, const UloRef<QNxNode>& there);
  void Know(const UloRef<UloIDed>& source, const UloRef<UloIDed>& copy) { commander_.MapObject(source, copy); }
  // Parameters keep their names, or get the next free one of a dimension; expressions follow.
  HWxResult Copy(const Objects& objects);
  // Has copies that are there already follow other stand-ins, each in place of the one before it.
  static void Redirect(const Objects& copies, const std::vector<std::pair<UloRef<QNxNode>, UloRef<QNxNode>>>& changes);
  // Copies what is noted on the source of a stand-in, which may need it: all that refers to nothing but what is copied.
  void CopyAttributes(const UloRef<QNxNode>& source);
  // The copy or the stand-in of a node; null for one that has none.
  template <class T>
  UloRef<T> CopyOf(const UloRef<T>& source) const {
    const UloRef<T> copy = commander_.CloneOf(source);
    return copy == source ? UloRef<T>() : copy;
  }

  // The objects to which an object refers, but for what uses it or stands above it, and its attributes
  static Objects ReferencesOf(const UloRef<UloIDed>& object);

 private:
  void Register(const UloRef<QNxNode>& copy);
  void NameParameters(const Objects& objects);

  UloRef<QNxFragment> to_;
  UloCloneCommander commander_;
  std::unordered_map<UloRef<QNxNode>, bool> standIns_;
};
