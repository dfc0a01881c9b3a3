#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "gz/GZxChangeRequest.h"

struct GZxTranscriptParts;

// The run of a request: its steps in their order, and what becomes of the changes. The outermost run owns the
// transaction and writes the line; runs inside it are part of it.
class GZxRequestRun {
 public:
  enum EKind { E_Change, E_NoTxn, E_Query };
  struct Replayed {
    const std::wstring& line;
    bool joinsLastStep;                     // the lines of one run make one undo step, as that run did
    std::function<HWxResult()> inputsRead;  // before anything is done with them
  };

  // Runs a request. One from a line reads its inputs first, inside the transaction.
  static HWxResult Process(GZxSceneDoc* document, GZxChangeRequest* request, EKind kind,
                           const Replayed* replayed = nullptr);
  // Runs a request as part of another one; with none running it is a change of its own.
  static HWxResult Execute(GZxSceneDoc* document, GZxChangeRequest* request);

  static bool IsRunning() { return outermost_ != nullptr; }
  static int Depth() { return depth_; }
  // Whether the innermost request that runs will write its line.
  static bool WritesLine() { return writesLine_; }

  // A flag that changes during a run goes back when the run fails.
  static void ModifiedFlagChanges(GZxSceneDoc* document, bool before);
  static void DocumentGoes(GZxSceneDoc* document);

 private:
  struct Frame;

  GZxRequestRun(GZxSceneDoc* document, GZxChangeRequest* request);
  GZxRequestRun(const GZxRequestRun&) = delete;
  GZxRequestRun& operator=(const GZxRequestRun&) = delete;
  ~GZxRequestRun() { outermost_ = nullptr; }

  static GZxTranscriptParts& Transcript();
  HWxResult Change(const Replayed* replayed, bool validate);
  HWxResult Plain(const Replayed* replayed);
  HWxResult OpenTransaction();
  std::vector<GZxSceneDoc*> ChangedDocuments() const;
  HWxResult Commit();
  void Abort();

  static inline GZxRequestRun* outermost_ = nullptr;
  static inline int depth_ = 0;
  static inline bool writesLine_ = true;

  GZxSceneDoc* document_;
  GZxChangeRequest* request_;
  std::uint64_t firstStep_;  // undo steps from here on are of this run
  std::uint64_t lastStep_ = 0;
  std::vector<GZxSceneDoc*> others_;
  std::vector<std::pair<GZxSceneDoc*, bool>> modifiedBefore_;
};
