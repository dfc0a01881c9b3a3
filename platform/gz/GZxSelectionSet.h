/*
 * Declares a counted, observable list of picks with its display settings, and the interface
 * through which changes are told. Selections gives the list out read-only, so edits go through the
 * methods that notify. Colour, priority and visibility are plain stored values whose setters tell
 * nobody.
 */
#pragma once

#include <cstddef>
#include <vector>

#include "afx/CountedCObj.h"
#include "gz/GZxSelection.h"
#include "tq/HQxValues.h"

class GZxSelectionSet;

// Told after each change of a set; the set given holds what came or went.
class GZxSelectionSetObserver {
 public:
  // The set given is made for this one notification; it is not the set that changed.
  virtual void OnAdded(const SmartPtr<GZxSelectionSet>& added) {}
  virtual void OnRemoved(const SmartPtr<GZxSelectionSet>& removed) {}
  // By now the set has let go of its observer list, so there is nothing left to unregister from.
  virtual void OnSetDeleted() {}
  virtual void OnEndBatch() {}
  virtual ~GZxSelectionSetObserver() = default;
  virtual void OnCompositeChange() {}
};

// Selections in the order in which they were added.
class GZxSelectionSet : public CountedCObj {
  AFX_RUNTIME_CLASS(GZxSelectionSet, CountedCObj)

 public:
  using Selection = SmartPtr<GZxSelection>;

  GZxSelectionSet() = default;
  ~GZxSelectionSet() override;

  // Does not look for an equal one; callers that mind do.
  void Add(const Selection& selection);
  bool Remove(const Selection& selection);  // the equal one
  void RemoveAll();

  bool IsEmpty() const { return selections_.empty(); }
  std::size_t Count() const { return selections_.size(); }
  Selection First() const { return IsEmpty() ? nullptr : selections_.front(); }
  Selection Last() const { return IsEmpty() ? nullptr : selections_.back(); }
  // This is the live list: copy it before a loop that adds or removes picks.
  const std::vector<Selection>& Selections() const { return selections_; }

  bool Contains(const Selection& selection) const;
  // True for an empty argument. Equal picks in it need only one match here.
  bool Contains(const GZxSelectionSet& all) const;
  void Union(const GZxSelectionSet& other);
  void Subtract(const GZxSelectionSet& other);
  void Intersect(const GZxSelectionSet& other);
  void SetSelections(const GZxSelectionSet& other);

  void SetColor(const HQxColor& color) { color_ = color; }
  const HQxColor& GetColor() const { return color_; }
  void SetAlwaysVisible(bool visible) { alwaysVisible_ = visible; }
  bool IsAlwaysVisible() const { return alwaysVisible_; }
  void SetBasePriority(int priority) { basePriority_ = priority; }
  int GetBasePriority() const { return basePriority_; }
  void SetColorOverrideEnabled(bool enabled) { colorOverride_ = enabled; }
  bool IsColorOverrideEnabled() const { return colorOverride_; }

  // Does not check for a second registration; an observer added twice is told twice.
  void AddObserver(GZxSelectionSetObserver* observer);
  void RemoveObserver(GZxSelectionSetObserver* observer);

 private:
  using Notification = void (GZxSelectionSetObserver::*)(const SmartPtr<GZxSelectionSet>&);

  template <class Keep>
  void RemoveUnless(Keep keep);
  // Takes the picks by value, so SetSelections can pass selections_ itself while observers change
  // it.
  void Tell(Notification notification, std::vector<Selection> changed);

  std::vector<Selection> selections_;
  // Not owned. An observer must be removed before it dies, or the next change calls a dead object.
  std::vector<GZxSelectionSetObserver*> observers_;
  HQxColor color_;
  int basePriority_ = 0;
  bool alwaysVisible_ = false;
  bool colorOverride_ = true;
};
