/*
 * Takes requests through their whole course: check the inputs, run the steps, commit or abort,
 * write the transcript line. Process starts a run, or carries out the request as part of the one
 * that is running, without a transaction of its own. Change handles requests that need a
 * transaction, Plain the others. Then links the steps, so that the first failure skips the rest,
 * and a Frame for each level keeps the depth and the right to write lines.
 */
#include "gz/GZxRequestRun.h"

#include <algorithm>
#include <exception>

#include "gz/GZxDocServices.h"
#include "gz/GZxSceneDoc.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxDocUtil.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxResultMessageParent.h"
#include "hwx/HWxText.h"
#include "hwx/HWxUtil.h"
#include "qn/part/QNxFormInWork.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloException.h"
#include "ulo/UloTransaction.h"

namespace {
constexpr HWxSource Fail{"gz\\GZxRequestRun"};
constexpr std::uint32_t kException = 0xE04BF022, kNothingToRun = 0xE04BF023;

// Runs a step unless an earlier one ended the request. What a step throws is its failure. The first warning stays the
// result when nothing worse follows.
template <class Step>
void Then(HWxResult& result, Step step) {
  if (!result.IsOk()) return;
  HWxResult next;
  try {
    next = step();
  } catch (const UloException& e) {
    next = e.Result();
  } catch (const std::exception& e) {
    next = Fail(kException, 37, HWxText::FromUtf8(e.what()));
  }
  // A failure replaces the result, a success only while the code is still 0. A warning followed by
  // another warning stays the first one; followed by a failure, it gives way.
  if (!next.IsOk() || result.Code() == 0) result = next;
}

// Inputs are kept for the line after they were found good and before anything changes.
void Prepare(HWxResult& result, GZxSceneDoc* document, GZxChangeRequest* request) {
  Then(result, [&] { return request->CheckInputs(document); });
  Then(result, [&] { return request->ValidateInputs(document); });
  // The strings are only needed for the line, so without transcript writes they are not collected.
  if (!SVxUtil::GetTranscriptMgr()->GetAllowTranscriptWrites()) return;
  Then(result, [&] { return request->CacheInputStrings(); });
}

HWxResult Steps(GZxSceneDoc* document, GZxChangeRequest* request) {
  HWxResult result;
  Then(result, [&] { return request->_PreExecute(document); });
  Then(result, [&] { return request->_Execute(document); });
  Then(result, [&] { return request->_PostExecute(document); });
  return result;
}

// The change is made, so a line that can't be written is no failure of the request.
void WriteLine(GZxSceneDoc* document, GZxChangeRequest* request) {
  if (!SVxUtil::GetTranscriptMgr()->GetAllowTranscriptWrites()) return;
  HWxResultMessageParent messages;
  HWxResult written;
  Then(written, [&] { return request->Script(document); });
  if (written.IsOk()) return;
  messages.AbortMessages();
  HWx::DiagnosticBox(written.Text());
}
}  // namespace

struct GZxRequestRun::Frame {
  Frame(GZxSceneDoc* document, bool writes)
      : before(std::exchange(writesLine_, writes)), form(document ? document->GetUloDb() : nullptr) {
    ++depth_;
  }
  // A copy would lower the depth a second time when it ends.
  Frame(const Frame&) = delete;
  Frame& operator=(const Frame&) = delete;
  ~Frame() {
    // Gets the depth of the request that ends: for one nested in another it is 2, and depth_ then
    // falls to 1.
    Transcript().refs.RequestEnds(depth_--);
    writesLine_ = before;
  }
  bool before;
  QNxFormInWork form;
};

GZxTranscriptParts& GZxRequestRun::Transcript() { return SVxUtil::GetTranscriptMgr()->parts_; }

// The next undo step is noted before anything runs, so that Change can tell whether the run made a
// step.
GZxRequestRun::GZxRequestRun(GZxSceneDoc* document, GZxChangeRequest* request)
    : document_(document), request_(request), firstStep_(UloDatabase::NextUndoStep()) {
  outermost_ = this;
  Transcript().counter.RunBegins();
  Transcript().refs.RunBegins();
}

HWxResult GZxRequestRun::Process(GZxSceneDoc* document, GZxChangeRequest* request, EKind kind,
                                 const Replayed* replayed) {
  // Only a change needs a document with a database; the other kinds may come without one.
  if (!request || (kind == E_Change && !(document && document->GetUloDb()))) return Fail(kNothingToRun, 84);
  bool writes = kind != E_Query && !request->ExecutingForPreview();
  if (!IsRunning()) {
    Frame frame(document, writes);
    GZxRequestRun run(document, request);
    return kind == E_Change ? run.Change(replayed, true) : run.Plain(replayed);
  }
  // Inside a run a line is written only by one who was allowed to within that run.
  writes = writes && kind == E_NoTxn && Transcript().recorder.IsPermittedInRun();
  Frame frame(document, writes);
  HWxResult result;
  Prepare(result, document, request);
  Then(result, [&] { return Steps(document, request); });
  if (result.IsOk()) WriteLine(document, request);
  return result;
}

HWxResult GZxRequestRun::Execute(GZxSceneDoc* document, GZxChangeRequest* request) {
  // Also true without a document or when it is not transacting: the steps then run without a
  // commit here. Only a transacting document outside a run gets a run of its own.
  const bool isInside = IsRunning() || !document || !document->IsTransacting();
  Frame frame(document, isInside && writesLine_);
  // Without validation: CheckInputs still runs, but ValidateInputs and the caching of strings do
  // not.
  if (!isInside) return GZxRequestRun(document, request).Change(nullptr, false);
  HWxResult result;
  Then(result, [&] { return request->CheckInputs(document); });
  Then(result, [&] { return Steps(document, request); });
  return result;
}

HWxResult GZxRequestRun::OpenTransaction() {
  document_->StartTransacting();
  unsigned long id = 0;
  // The id filled in here is what CheckPointTxn needs, so the order is fixed.
  HWX_TRY(request_->IdentifyTxn(document_->GetUloDb(), request_->GetRequestIdentityString(), &id));
  return request_->CheckPointTxn(&id);
}

HWxResult GZxRequestRun::Change(const Replayed* replayed, bool validate) {
  HWxResult result;
  if (replayed) {
    request_->joinsLastStep_ = replayed->joinsLastStep;
    // In a replay the transaction opens before the line is read, so that changes made while
    // reading belong to it. A live run opens it only after the inputs were found good.
    Then(result, [&] { return OpenTransaction(); });
    Then(result, [&] { return request_->InitFromTranscript(document_, replayed->line); });
    Then(result, [&] { return request_->InitRequestsFromTranscript(document_); });
    Then(result, replayed->inputsRead);
  }
  if (validate) {
    Prepare(result, document_, request_);
  } else {
    Then(result, [&] { return request_->CheckInputs(document_); });
  }
  Then(result, [&] {
    request_->GetOtherChangedDocuments(document_, others_);
    // A replay has its transaction already; a second one must not be opened.
    return replayed ? HWxResult() : OpenTransaction();
  });
  Then(result, [&] { return Steps(document_, request_); });
  Then(result, [&] { return Commit(); });
  // Reached by a failure of any step above, the commit included.
  if (!result.IsOk()) {
    Abort();
    return result;
  }
  GZxTranscriptRecorder& recorder = Transcript().recorder;
  const std::size_t written = recorder.CountWritten();
  WriteLine(document_, request_);
  // A step is reported only if a line was really added and this run made the step. With firstStep_
  // 7, a lastStep_ of 6 is an older step and is left out.
  if (recorder.CountWritten() > written && lastStep_ >= firstStep_) recorder.StepWritten(lastStep_);
  if (GZxDocServices* services = GZxDocServices::Get()) services->RecordUsage(document_, request_);
  return result;
}

HWxResult GZxRequestRun::Plain(const Replayed* replayed) {
  // What changes in a document that can be undone joins its last undo step, for that step must find it again.
  const bool isAlone = !UloTransaction::Running();
  // If a transaction is running already, the changes fall into that one and are left to its owner
  // to commit.
  std::unique_ptr<UloTransaction> changes = isAlone ? std::make_unique<UloTransaction>(L"") : nullptr;
  HWxResult result;
  if (replayed) {
    Then(result, [&] { return request_->InitFromTranscript(document_, replayed->line); });
    Then(result, replayed->inputsRead);
  }
  Prepare(result, document_, request_);
  Then(result, [&] { return Steps(document_, request_); });
  if (changes) changes->CommitToLastStep();
  if (result.IsOk()) WriteLine(document_, request_);
  return result;
}

// The documents that the running transaction has changed so far.
std::vector<GZxSceneDoc*> GZxRequestRun::ChangedDocuments() const {
  std::vector<GZxSceneDoc*> documents;
  const UloTransaction* running = UloTransaction::Running();
  for (UloDatabase* database : running ? running->Databases() : std::vector<UloDatabase*>()) {
    // Databases that belong to no document are left out.
    if (GZxSceneDoc* document = SVxDocUtil::DocumentOf(database)) documents.push_back(document);
  }
  return documents;
}

HWxResult GZxRequestRun::Commit() {
  for (GZxSceneDoc* other : others_) {
    if (other && other->GetUloDb()) request_->alsoChanged_.push_back(other->GetUloDb());
  }
  // Has to come before the commit, because the list is read from the running transaction and would
  // be empty once that has ended.
  const std::vector<GZxSceneDoc*> changed = ChangedDocuments();
  HWX_TRY(request_->CommitTxn());
  for (GZxSceneDoc* document : changed) {
    // Several documents may have changed; the highest step number stands for the run.
    lastStep_ = std::max(lastStep_, document->GetUloDb()->LastUndoStep());
    document->SetModifiedFlag(true);
    document->UpdateViews();
  }
  return {};
}

void GZxRequestRun::Abort() {
  const std::vector<GZxSceneDoc*> changed = ChangedDocuments();
  HWxResult aborted = request_->AbortTxn();
  if (!aborted.IsOk()) HWx::DiagnosticBox(aborted.Text());
  Transcript().counter.RunFails();
  Transcript().refs.RunFails();
  // Moved out first, so that flags noted while the old ones are being restored don't alter the
  // list being walked.
  const std::vector<std::pair<GZxSceneDoc*, bool>> modified = std::exchange(modifiedBefore_, {});
  // Backwards, so that the oldest value is set last: a document noted with false and then true
  // ends with false, as before the run.
  for (auto flag = modified.rbegin(); flag != modified.rend(); ++flag) flag->first->SetModifiedFlag(flag->second);
  for (GZxSceneDoc* document : changed) document->UpdateViews();
}

void GZxRequestRun::ModifiedFlagChanges(GZxSceneDoc* document, bool before) {
  // Noted in the outermost run, since that is the one that aborts; outside a run there is nothing
  // to restore.
  if (outermost_) outermost_->modifiedBefore_.emplace_back(document, before);
}

void GZxRequestRun::DocumentGoes(GZxSceneDoc* document) {
  if (!outermost_) return;
  // Both lists hold plain pointers, which Commit and Abort would otherwise follow to a document
  // that is gone.
  std::erase_if(outermost_->modifiedBefore_, [document](const auto& flag) { return flag.first == document; });
  std::erase(outermost_->others_, document);
}
