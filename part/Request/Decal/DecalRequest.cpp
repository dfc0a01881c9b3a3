/*
 * Creates and edits the feature that lays the picture of a sketch on a face. DecalData carries the
 * inputs in both directions: Keys between them and a transcript line, States between them and the
 * feature. A new feature is made with a sketch but no picture set; States then puts the picture
 * in, consumes the sketch and registers the new states. An edit runs through the same code but
 * registers nothing.
 */
#include "Request/Decal/DecalRequest.h"

#include "qn/body/QNxBrepId.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxValueState.h"

using namespace QNxDecalState;

namespace {
constexpr HWxSource Fail{"Request/DecalReq"};
constexpr uint32_t kNoPicture = 0xE04B402C;

UloRef<QNxPicture> PictureOf(const UloRef<QNxPictureSet>& set) {
  const std::vector<UloRef<QNxPicture>> pictures = set ? set->GetPictures() : std::vector<UloRef<QNxPicture>>();
  return pictures.empty() ? nullptr : pictures.front();
}
}  // namespace

constexpr RequestFamily kFamily{.fail = Fail, .kind = QNxDecal::g_guid, .featureKey = L"Decal Feature"};
const RequestFacts RQxCreateDecalRequest::facts{kFamily, L"Create Decal", 0x604B5A6E, kNoPicture};
const RequestFacts RQxEditDecalRequest::facts{kFamily, L"Edit Decal", 0x604B5A6F, kNoPicture};

// A picture counts only if it has a sketch that isn't suppressed. MakeFeature asks the picture for
// its sketch without a check, so it needs this to have passed.
HWxResult RQxCreateDecalRequest::ValidateInputs(GZxSceneDoc* document) {
  HWX_TRY(FeatureCreateRequest::ValidateInputs(document));
  const UloRef<QNxPicture>& picture = data_->GetPicture();
  const UloRef<QNxPlanarSketch> sketch = picture ? picture->GetSketch() : nullptr;
  return sketch && sketch->IsUnsuppressed() ? HWxResult() : Fail(kNoPicture, 104);
}

ZOxFACE DecalData::GetFace() const {
  const std::vector<ZOxENTITY> entities = face_.Entities();
  return entities.empty() ? ZOxFACE() : ZOxFACE(entities.front());
}

// The body follows from the face, so both change together; without a part the body is null.
void DecalData::SetFace(const ZOxFACE& face) {
  face_.Set(GetContainingPart(), std::vector{face});
  body_ = GetContainingPart() ? GetContainingPart()->GetBody(face) : nullptr;
}

UloRef<QNxFeature> DecalData::MakeFeature(const UloRef<QNxTemplate>& made) const {
  return QNx::Make<QNxDecalFeature>(GetFragment(), made, UloRef<QNxPictureSet>(), wrap_, nullptr,
                                    picture_->GetSketch());
}

void DecalData::Keys(YLxLine& line, bool) {
  UloRef<QNxPart> part = GetContainingPart();
  line(L"Part", part);
  int count = 1;
  line(L"Picture Count", count, YLxLine::kThings);
  // With a count of 3 and a null Picture2, the picture of Picture1 is kept. An error ends the loop
  // early.
  for (int i = 0; i < count && line.Result().IsOk(); ++i) {  // the last one counts
    UloRef<QNxPicture> picture = picture_;
    line((L"Picture" + std::to_wstring(i)).c_str(), picture);
    if (picture) picture_ = picture;
  }
  line(L"Body Node", body_);
  _GeomId face = face_.IsEmpty() ? _GeomId() : face_.Names().front();
  line(L"Face", face);
  // The face is looked for in body_, so the body has to be read before this.
  if (line.IsReading()) face_.SetNames({face}), face_.LookIn({body_});
  line(L"If Wrap", wrap_);
  line(L"If Mask", mask_);
  line(L"If Adjacent Faces", extend_);
}

void DecalData::TakePicture(FeatureStates& states) {
  const auto stored = states.At<QNxPictureSet>(kPictures);
  const UloRef<QNxPicture> before = PictureOf(stored);
  // The same picture leaves the set alone, and its sketch isn't consumed a second time.
  if (before == picture_) return;
  const auto set = stored ? stored : QNx::Make<QNxPictureSet>(states.Fragment());
  set->Collect({picture_});
  states.Set(kPictures, set);
  const UloRef<QNxSketch> old = before ? before->GetSketch() : nullptr, sketch = picture_->GetSketch();
  // Two pictures may come from one sketch, which then stays consumed. Otherwise the old sketch is
  // released before the new one is consumed.
  if (old == sketch) return;
  if (old) FeatureVerbs::ReleaseSketch(states.Feature(), old);
  FeatureVerbs::ConsumeSketch(states.Feature(), sketch);
}

void DecalData::States(FeatureStates& states) {
  const UloRef<QNxDecalFeature> decal(states.Feature());
  if (states.IsReading()) {
    picture_ = PictureOf(states.At<QNxPictureSet>(kPictures));
    mask_ = decal && decal->IsMaskApplied();
    extend_ = decal && decal->IsExtendedToAdjacentFaces();
  } else {
    if (!picture_ || !picture_->GetSketch() || !decal) return states.Try(Fail(kNoPicture, 168));
    TakePicture(states);
    decal->SetWrap(wrap_);
    decal->SetIfApplyMask(mask_);
    decal->SetIfExtendToAdjacentFaces(extend_);
  }
  states.Face(kFace, face_);
  states.Value<QNxBool>(kWrap, wrap_);
  // Fetched only after the face is passed, so that when writing, the body is that of the face now
  // stored. The body itself has to be passed after this.
  const auto named = states.At<QNxMatchedFace>(kFace);
  if (!states.IsReading() && named) body_ = named->GetInputBody();  // it may have gone into another one since
  states.Body(kBody, body_);
  if (!states.IsCreating()) return;
  // Fetched from the states again, since TakePicture may have made the set during this call.
  const auto pictures = states.At<QNxPictureSet>(kPictures);
  states.Register(pictures);
  if (pictures) states.Register(pictures->GetCollector());
  states.Register({kFace});
  if (named) states.Register(named->GetId());
  states.Register({kWrap});
}
