/*
 * Checks the inputs of split requests before the shared feature requests do the work, and gives
 * the facts by which these name themselves and report failures. The checks run from the model to
 * its part and then to the bodies, because each step uses what the one before has found. Each
 * refusal carries its own place number, which tells the checks apart under one code.
 */
#include "Request/Split/SplitRequest.h"

#include "qn/body/QNxBody.h"

namespace {
constexpr HWxSource Fail{"Request\\RQPartingLineReq"};
constexpr std::uint32_t kCannotSplit = 0xE04B63AA, kCannotRead = 0xE04B63AB, kCannotEdit = 0xE04B63AC,
                        kNoBlank = 0xE04B63E9, kNoPartDocument = 0xE04B5DF8;

constexpr RequestFamily kFamily{Fail, QNxSplit::g_guid};

// The two create requests share their codes and places, and differ in name alone.
constexpr RequestFacts CreateFacts(const wchar_t* name) {
  return {kFamily, name, 0x604B625D, {kCannotSplit, 370}, {kCannotSplit, 373}, {kCannotSplit, 769}};
}

bool HasBodies(const UloRef<QNxPart>& part) {
  std::vector<ZOxBODY> bodies;
  // The part must not be null; callers test it first.
  part->GetModelerBodies(bodies);
  return !bodies.empty();
}
}  // namespace

const RequestFacts RQxPartingLineCreateRequest::facts = CreateFacts(L"Create Split");
const RequestFacts KVxPartingLineCreateRequest::facts = CreateFacts(L"Create Split Feature");
const RequestFacts RQxPartingLineEditRequest::facts{kFamily,
                                                    L"Edit Split",
                                                    0x604B625F,
                                                    {kCannotEdit, 1305},
                                                    {kCannotEdit, 1308},
                                                    {kCannotEdit, 1845},
                                                    {kCannotEdit, 1314}};
const RequestFacts RQxPartingLineReadDataRequest::facts{
    kFamily, L"Query Split", 0x604B625E, {kCannotRead, 982}, {kCannotRead, 982}, {}, {kCannotRead, 988}};

HWxResult RQxPartingLineCreateRequest::ValidateInputs(GZxSceneDoc*) {
  if (!data_) return Fail(kCannotSplit, 913);
  const UloRef<QNxPart>& part = data_->GetContainingPart();
  if (!part) return Fail(kCannotSplit, 917);
  if (!part->GetFragment()) return Fail(kCannotSplit, 921);
  return HasBodies(part) ? HWxResult() : Fail(kCannotSplit, 925);
}

HWxResult RQxPartingLineCreateRequest::_Execute(GZxSceneDoc* document) {
  // Tested again although ValidateInputs exists, because the request for part documents overrides
  // that with one that accepts everything.
  if (!data_ || !data_->IsValidData()) return Fail(kCannotSplit, 370);
  if (!data_->GetContainingPart()) return Fail(kCannotSplit, 373);
  if (!HasBodies(data_->GetContainingPart())) return Fail(kCannotSplit, 380);
  // IsValidData has already made sure that there is a blank body to ask.
  if (data_->GetBlankBody()->IsNull()) return Fail(kNoBlank, 384);
  return FeatureCreateRequest::_Execute(document);
}

HWxResult RQxPartingLineEditRequest::_Execute(GZxSceneDoc* document) {
  // For a model made for editing, validity includes having a feature.
  if (!data_ || !data_->IsValidData()) return Fail(kCannotEdit, 1305);
  return FeatureEditRequest::_Execute(document);
}

HWxResult KVxPartingLineReadDataRequest::_Execute(GZxSceneDoc* document) {
  // The cast gives null for any other kind of document, so the general reading runs for parts
  // only.
  if (!dynamic_cast<KVxPartDoc*>(document)) return Fail(kNoPartDocument, 41);
  return RQxPartingLineReadDataRequest::_Execute(document);
}
