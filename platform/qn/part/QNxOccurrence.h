#pragma once

#include <cstdint>
#include <vector>

#include "ulo/UloIDed.h"

class QNxComponent;

// The place of a part in assemblies: the instances that lead to it from the top, by their ids. Empty for a part on its
// own.
class QNxPassiveOccPath {
 public:
  QNxPassiveOccPath() = default;
  explicit QNxPassiveOccPath(std::vector<uint32_t> instances) : instances_(std::move(instances)) {}

  bool IsEmpty() const { return instances_.empty(); }
  const std::vector<uint32_t>& Instances() const { return instances_; }
  void PushFront(uint32_t instance) { instances_.insert(instances_.begin(), instance); }
  bool operator==(const QNxPassiveOccPath&) const = default;
  template <class Visit>
  void Members(Visit visit) {
    visit(instances_);
  }

 private:
  std::vector<uint32_t> instances_;
};

// The place of a part in an assembly that is open
class QNxOccurrencePath : public QNxPassiveOccPath {
 public:
  using QNxPassiveOccPath::QNxPassiveOccPath;
};

// A part at its place in an assembly that is open
class QNxOccurrence : public UloIDed {
  ULO_PERSISTENT(QNxOccurrence, UloIDed, 0)
 public:
  explicit QNxOccurrence(QNxOccurrencePath path, const UloRef<QNxComponent>& component = {})
      : path_(std::move(path)), component_(component) {}
  const QNxOccurrencePath& GetPath() const { return path_; }
  const UloRef<QNxComponent>& GetComponent() const { return component_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(path_);
    a(component_);
  }

 private:
  QNxOccurrence() = default;

  UloField<QNxOccurrencePath> path_;
  UloField<UloRef<QNxComponent>> component_;
};

// The place of a part in an assembly; null without one.
class QNxOccurrencePtr {
 public:
  QNxOccurrencePtr(QNxOccurrence* occurrence = nullptr) : occurrence_(occurrence) {}
  QNxOccurrence* Get() const { return occurrence_; }
  explicit operator bool() const { return occurrence_ != nullptr; }

 private:
  QNxOccurrence* occurrence_;
};
