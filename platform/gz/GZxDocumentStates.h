#pragma once

#include <memory>
#include <string>
#include <vector>

class UloSegment;
class UloSegmentType;
class GZxSegmentNotifier;

// Segment types that are loaded at one stage.
class GZxDocumentState {
 public:
  explicit GZxDocumentState(std::wstring name) : name_(std::move(name)) {}

  const std::wstring& GetName() const { return name_; }
  void Add(UloSegmentType* type) { types_.push_back(type); }
  const std::vector<UloSegmentType*>& SegmentTypes() const { return types_; }
  void MarkCompleted() { completed_ = true; }
  bool IsCompleted() const { return completed_; }

 private:
  std::wstring name_;
  std::vector<UloSegmentType*> types_;
  bool completed_ = false;
};

// Register of those who want to hear of loaded segments.
class GZxSegmentConnector {
 public:
  void Tell(UloSegment* segment) const;

 private:
  friend class GZxSegmentNotifier;
  std::vector<GZxSegmentNotifier*> notifiers_;
};

// The stages in which a document is loaded, in their order.
class GZxDocumentStates {
 public:
  // States may follow after the list was completed.
  void AddState(GZxDocumentState* state, void* = nullptr) { states_.push_back(state); }
  const std::vector<GZxDocumentState*>& States() const { return states_; }
  GZxDocumentState* LastState() const { return states_.empty() ? nullptr : states_.back(); }
  void FlagAsInitialized(GZxDocumentState* state) { initialized_ = state; }
  GZxDocumentState* InitializedState() const { return initialized_; }
  void MarkCompleted() { completed_ = true; }
  bool IsCompleted() const { return completed_; }
  const std::shared_ptr<GZxSegmentConnector>& Connector() const { return connector_; }

 private:
  std::vector<GZxDocumentState*> states_;
  GZxDocumentState* initialized_ = nullptr;
  bool completed_ = false;
  std::shared_ptr<GZxSegmentConnector> connector_ = std::make_shared<GZxSegmentConnector>();
};

// Told once of every segment that a document reads from its file, as soon as the document has its interfaces.
class GZxSegmentNotifier {
 public:
  explicit GZxSegmentNotifier(std::shared_ptr<GZxSegmentConnector> connector);
  GZxSegmentNotifier(const GZxSegmentNotifier&) = delete;
  GZxSegmentNotifier& operator=(const GZxSegmentNotifier&) = delete;
  virtual ~GZxSegmentNotifier();

  virtual void OnSegmentLoaded(UloSegment* segment) = 0;

 private:
  std::shared_ptr<GZxSegmentConnector> connector_;
};
