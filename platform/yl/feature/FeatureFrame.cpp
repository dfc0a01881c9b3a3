/*
 * Carries out the steps that the create, edit and read requests of feature families share. A
 * request calls BeforeCreate or BeforeEdit, then Create or Edit, then AfterCreate or AfterEdit;
 * Read also serves to complete and to check lines written by hand. Create and Edit choose the form
 * of the part, run the requests that go before, let the input model write its states, update the
 * part and register what later lines can name. A step that fails returns at once, and nothing here
 * takes back what was done before it.
 */
#include <algorithm>

#include "gz/GZxIFxDocument.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "gz/transcript/GZxTranscriptText.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/body/QNxBody.h"
#include "qn/body/QNxBrepId.h"
#include "qn/browser/EntryPrefixMapper.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/compute/HWxHospital.h"
#include "qn/compute/QNxSpoiltNodes.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/part/QNxFormInWork.h"
#include "qn/units/QNxReal.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/YLxPartDeselUtil.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/FeatureEventUtil.h"
#include "yl/feature/FeatureRequest.h"
#include "yl/feature/FeatureVerbs.h"
#include "yl/feature/RollUtil.h"

namespace {
// They may name what the edited feature has covered since. Each ends with an update of the part, so it is rolled back
// before the next one, and so does the replay.
HWxResult RunRequestsBefore(GZxSceneDoc* document, InputModel& model, const UloRef<QNxFeature>& edited = {}) {
  for (const SmartPtr<GZxChangeRequest>& request : model.GetRequestsBefore()) {
    if (edited) HWX_TRY(model.GetContainingPart()->Rollback(edited, true));
    HWX_TRY(request->Execute(document));
  }
  return {};
}

HWxResult CheckKind(const RequestFacts& facts, const UloRef<QNxFeature>& feature) {
  if (facts.kind.IsNull() || feature->GetTemplateGUID() == facts.kind) return {};
  return facts.Fail(facts.otherKind, 932);
}

// Nodes that need the feature can't serve it. Those that were made for the feature have higher numbers than it.
bool CanBeComputedFromInputs(const UloRef<QNxFeature>& feature) {
  // The set grows while it is walked by index, so inputs of inputs are reached too. Say feature 40
  // uses node 45, which has 40 as an input: 45 is not lower than 40, so its inputs are added, 40
  // is met next, and the answer is false.
  QNxNodeSet needed(feature->Inputs());
  for (size_t i = 0; i < needed.Count(); ++i) {
    const UloRef<QNxNode> node = needed.Nodes()[i];
    if (!node) continue;
    if (node == feature) return false;
    // Nodes with a lower number are taken to be independent of the feature, and bodies end the
    // walk whatever their number.
    if (node->GetNodeId() < feature->GetNodeId() || UloRef<QNxBody>(node)) continue;
    needed.Add(node->Inputs());
    if (const UloRef<QNxBrepId> name(node); name) needed.Add(name->GetBody());  // known without being an input
  }
  return true;
}

// Picks are named while they are there: on the way back to the feature it may become part of something else.
void NamePicks(InputModel& model) {
  // Only the naming that Keys causes is wanted here, so its failures are neither shown nor
  // returned.
  const HWxResultSuspendUserMessages quiet;
  YLxLine line;  // that nobody reads
  model.Keys(line, false);
}

HWxResult TakeStates(const RequestFacts& facts, InputModel& model, FeatureStates& states) {
  const UloRef<QNxFeature>& feature = states.Feature();
  // HideUsed needs what was hidden under the old inputs, so this is read before the model changes
  // the states.
  const QNxNodeSet hidden = QNxFeatureUtil::GetHidden(feature);
  model.States(states);
  HWX_TRY(states.Result());
  states.LeaveReplaced();
  // Can only be asked once the states are set, for it follows the new inputs of the feature.
  if (!CanBeComputedFromInputs(feature)) return facts.Fail(facts.noInput, 933);
  FeatureVerbs::HideUsed(feature, hidden);
  return {};
}

HWxResult Update(const UloRef<QNxPart>& part, const RequestFacts& facts) {
  const HWxResult updated = part->UpdateComponent(false, nullptr);
  if (!updated.IsOk()) return facts.notUpdated.code ? facts.Fail(facts.notUpdated, 931) : updated;
  FeatureVerbs::RedrawPart(part);
  return {};
}
}  // namespace

namespace FeatureFrame {
UloRef<QNxPart> PartOf(GZxSceneDoc* document) {
  return UloRef<QNxPart>(document ? document->GetDesignUnit() : nullptr);
}

HWxResult WriteLine(GZxSceneDoc* document, const wchar_t* name, const std::wstring& inputs) {
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  std::wstring line;
  HWX_TRY(transcript.BeginDocRequest(line, document));
  HWX_TRY(transcript.PutDocRequestName(line, name));
  line += inputs;
  HWX_TRY(transcript.EndDocRequest(line));
  return transcript.WriteLine(line);
}

HWxResult Check(GZxSceneDoc* document, const RequestFacts& facts, const YLxLine::InputList& list) {
  // Must exist before the check runs, to collect its messages; Adopt then places them below the
  // error of the family.
  HWxResultMessageParent reasons;
  const HWxResult checked = YLxLine::Check(document, list);
  if (checked.IsOk() || !facts.noInput.code) return checked;
  HWxResult refused = facts.Fail(facts.noInput, 908);
  refused.Adopt(reasons);
  return refused;
}

// The model was made with the part that was shown. What runs before the feature is made must be of its form, too.
static HWxResult ChooseForm(GZxSceneDoc* document, InputModel& model) {
  constexpr std::uint32_t kOtherForm = 0xE04BF044;
  // Without a form in work there is nothing to choose, and the model keeps its part.
  if (!QNxFormInWork::Database()) return {};
  for (const SmartPtr<GZxChangeRequest>& request : model.GetRequestsBefore()) {
    HWxResultMessageParent messages;
    const HWxResult checked = request->CheckInputs(document);
    // This refusal alone stops the request so early. Other failures of the check are dropped
    // together with their messages.
    if (checked == kOtherForm) return checked;
    messages.AbortMessages();  // it looks at the rest when it runs
  }
  model.SetContainingPart(QNxFormInWork::Choose(model.GetContainingPart()));
  return {};
}

static UloRef<QNxPart> PartOf(const UloRef<QNxFragment>& fragment) {
  return UloRef<QNxPart>(fragment ? fragment->GetContainer() : nullptr);
}

// Nodes that fail from now on count as newly sick.
static void ExpectHealth(const UloRef<QNxFeature>& feature) {
  // A feature that was sick before the edit would otherwise hide that the new inputs fail as well.
  if (feature->IsHealthy()) return;
  HWxHospital::DischargePatient(feature);
  feature->SetHealthy();
  feature->MarkEdited(true);
}

// What later lines can name: the objects that the request tells of, and the parameters that it made.
static void Register(std::vector<UloRef<UloIDed>> known, const UloRef<QNxFragment>& fragment, std::uint32_t firstMade,
                     int firstRef = 1) {
  // Walks the node numbers from firstMade up to the next free one, so it finds what was made since
  // that number was noted. With firstMade 40 and 44 as the next number it looks at nodes 40 to 43,
  // and passes over those that are no QNxReal or are known already.
  for (std::uint32_t id = firstMade; id < fragment->GetNextNodeId(); ++id) {
    const UloRef<UloIDed> parameter(UloRef<QNxReal>(fragment->GetNode(id)));
    if (parameter && std::ranges::find(known, parameter) == known.end()) known.push_back(parameter);
  }
  if (!known.empty()) YLxRequestUtil::RegisterRefs(known, firstRef);
}

static HWxResult ComputeNow(const UloRef<QNxFeature>& feature) {
  return feature ? RollUtil::AtEnd(PartOf(feature->GetFragment())) : HWxResult();
}

HWxResult BeforeCreate(const RequestFacts& facts, const UloRef<QNxFragment>& shown) {
  const UloRef<QNxPart> part = QNxFormInWork::Choose(PartOf(shown));
  // In a form in work the feature will be made in the fragment of that form, so listeners are told
  // of that one. Without a part the shown fragment stands.
  const UloRef<QNxFragment> fragment = part ? part->GetFragment() : shown;
  RollUtil::ComputeWhatWaits(part);
  if (!facts.tellsOfCreate) return {};
  // The result of Find is used directly, so a family that tells of new features needs a kind that
  // is registered there.
  return FeatureEventUtil::FireXLayerPreEntityEvent(fragment, FeatureEventUtil::E_Create,
                                                    QNxFeatureKind::Find(facts.kind)->objectType);
}

HWxResult BeforeEdit(const UloRef<QNxFeature>& feature, bool tells) {
  if (feature) RollUtil::ComputeWhatWaits(PartOf(feature->GetFragment()));
  return tells ? FeatureEventUtil::FireXLayerPreEntityEvent(feature, FeatureEventUtil::E_Edit) : HWxResult();
}

HWxResult AfterEdit(const UloRef<QNxFeature>& feature) { return ComputeNow(feature); }

HWxResult AfterCreate(GZxSceneDoc* document, const RequestFacts& facts, const UloRef<QNxFeature>& feature) {
  // Comes first, so that listeners hear of the new feature after the part has been computed.
  HWX_TRY(ComputeNow(feature));
  if (YLxPartDeselUtil::GetEditScope()) {
    YLxPartDeselUtil::CreateNewExcludablePostExecute(document, feature->GetBrowserLabel(), L"Compute", L"Suppress");
  }
  if (!facts.tellsOfCreate) return {};
  return FeatureEventUtil::FireXLayerPostEntityEvent(feature, FeatureEventUtil::E_Create);
}

HWxResult Create(GZxSceneDoc* document, const RequestFacts& facts, InputModel& model, UloRef<QNxFeature>& feature) {
  HWX_TRY(ChooseForm(document, model));
  // ChooseForm may have given the model another part, so it is read only now.
  const UloRef<QNxPart> part = model.GetContainingPart();
  if (!part) return facts.Fail(facts.noPart, 911);
  // Has to run before the feature is made: what these requests make then gets lower node numbers
  // than the feature, as CanBeComputedFromInputs expects of its inputs.
  HWX_TRY(RunRequestsBefore(document, model));
  const UloRef<QNxTemplate> made = UloTemplateMgr::Get()->GetTemplate(facts.kind);
  if (!made) return facts.Fail(facts.noInput, 912);
  feature = model.MakeFeature(made);
  QNxBrowserUtil::MakeBrowserVisible(feature, nullptr, made->GetName(), nullptr, QNxBrowserUtil::eAfter);
  FeatureStates states(FeatureStates::E_Create, document, part, feature);
  HWX_TRY(TakeStates(facts, model, states));
  feature->SetBrowserLabel(EntryPrefixMapper::NewLabel(feature));  // which tells whether it makes a surface
  FeatureVerbs::TellBodyManager(feature);
  HWX_TRY(Update(part, facts));
  // The feature leads the list and so gets the number facts.firstRef; with 1, the next object is
  // 2. Parameters are searched from the number of the feature on, since those of its states are
  // made after it.
  std::vector<UloRef<UloIDed>> known{feature};
  known.insert(known.end(), states.Registered().begin(), states.Registered().end());
  Register(known, part->GetFragment(), feature->GetNodeId(), facts.firstRef);
  return {};
}

HWxResult Edit(GZxSceneDoc* document, const RequestFacts& facts, InputModel& model, const UloRef<QNxFeature>& feature) {
  HWX_TRY(ChooseForm(document, model));
  const UloRef<QNxPart> part = model.GetContainingPart();
  if (!part) return facts.Fail(facts.noPart, 921);
  HWX_TRY(CheckKind(facts, feature));
  HWX_TRY(RunRequestsBefore(document, model, feature));
  // Stands after the requests before, whose results the picks may name, and ahead of the rollback,
  // after which some picks may be gone.
  NamePicks(model);
  HWX_TRY(part->Rollback(feature, true));
  ExpectHealth(feature);
  const FeatureVerbs::BodiesBeforeEdit before(feature);
  // Noted while the feature still has its old states; DeleteEnded goes through these bodies after
  // the update.
  const std::vector<UloRef<QNxBody>> made = QNxFeatureUtil::GetMadeBodies(feature);
  // Nodes from this number on come from this edit. The number of the feature itself would not do
  // here, for it would also catch parameters that were made after the feature but before the edit.
  const std::uint32_t firstMade = part->GetFragment()->GetNextNodeId();
  FeatureStates states(FeatureStates::E_Edit, document, part, feature);
  HWX_TRY(TakeStates(facts, model, states));
  before.TellBodyManager();
  QNxSpoiltNodes spoilt(part);
  if (const HWxResult updated = Update(part, facts); !updated.IsOk()) {
    // If the feature itself came through, the failure lies with other nodes, and these are named.
    if (!feature->IsComatose()) spoilt.TellWhoRefuses();
    return updated;
  }
  // Reached only when the update has succeeded, so a failed edit deletes no bodies.
  QNxFeatureUtil::DeleteEnded(made);
  Register(states.Registered(), part->GetFragment(), firstMade);
  return {};
}

HWxResult Read(GZxSceneDoc* document, const RequestFacts& facts, InputModel& model, const UloRef<QNxFeature>& feature) {
  (void)QNxFormInWork::Take(feature);
  // A feature in a form in work is read with that form as its part, any other with the part of the
  // document.
  const UloRef<QNxPart> own = QNxFormInWork::Of(feature), part = own ? own : PartOf(document);
  model.SetContainingPart(part);
  model.SetFeature(feature);
  HWX_TRY(CheckKind(facts, feature));
  model.SetFeatureName(feature->GetBrowserLabel());
  FeatureStates states(FeatureStates::E_Read, document, part, feature);
  // TakeStates is passed by on purpose of the mode: reading hides nothing, and the part is not
  // updated.
  model.States(states);
  return states.Result();
}

static std::vector<const RequestFacts*>& Known() {
  // Local to the function because Know runs while static objects of other source files are still
  // being set up, in no fixed order. The vector is therefore made at its first use.
  static std::vector<const RequestFacts*> known;
  return known;
}

bool Know(const RequestFacts& facts) {
  // Keeps the address, so the facts must live as long as the program. The result is always true
  // and lets KVX_REQUEST make the call while it initializes a static constant.
  Known().push_back(&facts);
  return true;
}

// The shortest name of a request that changes features of a kind; empty without one.
static std::wstring EditOf(const HWxGUID& kind) {
  std::wstring name;
  for (const RequestFacts* facts : Known()) {
    const std::wstring one = facts->name;
    const bool fits = !facts->kind.IsNull() && facts->kind == kind && one.starts_with(L"Edit ");
    // Only a strictly shorter name replaces the one found, so among names of equal length the
    // first registered stays.
    if (fits && (name.empty() || one.size() < name.size())) name = one;
  }
  return name;
}

void TakeWhatStays(YLxLine& line, const RequestFacts& facts, InputModel& before, const UloRef<QNxFeature>& feature) {
  constexpr HWxSource Fail{"yl\\FeatureFrame"};
  constexpr std::uint32_t kOtherKind = 0xE04BF04B;
  // Without a feature there is nothing to complete the line from, so the missing feature is what
  // gets reported.
  if (!feature) {
    line.LeaveOthers();
    return line.Miss(facts.featureKey, feature);
  }
  // Read would refuse another kind too, but this error can name the request that edits the feature
  // at hand.
  if (const HWxGUID kind = feature->GetTemplateGUID(); !facts.kind.IsNull() && kind != facts.kind) {
    return line.Try(Fail(kOtherKind, 231, facts.name, feature->GetBrowserLabel(), EditOf(kind)));
  }
  line.Try(Read(SVxDocUtil::DocumentOf(feature), facts, before, feature));
  line.TakeOthersFrom([&](YLxLine& whole) { before.Keys(whole, false); });
}

// The same length or point can be written in many ways, so a text may only not be lost.
HWxResult CheckTaken(const std::wstring& line, const RequestFacts& facts, InputModel& after,
                     const UloRef<QNxFeature>& feature, bool creates) {
  constexpr HWxSource Fail{"yl\\FeatureFrame"};
  constexpr std::uint32_t kNotTaken = 0xE04BF048;
  HWX_TRY(Read(SVxDocUtil::DocumentOf(feature), facts, after, feature));
  YLxLine now;
  after.Keys(now, creates);
  for (std::size_t bar = line.find(L'|'); bar != line.npos; bar = line.find(L'|', bar + 1)) {
    const std::size_t key = GZxTranscriptText::KeyBehind(line, bar),
                      equals = line.find(GZxTranscriptText::kEquals, key);
    // Behind the last bar of a line no key with a value follows, which ends the loop.
    if (equals == line.npos) break;
    const std::wstring_view given = GZxTranscriptText::ValueAt(line, equals + GZxTranscriptText::kEquals.size());
    const bool isText = given.starts_with(L"String ");
    if (!isText && !given.starts_with(L"Int ") && !given.starts_with(L"Bool ")) continue;
    const std::optional<std::wstring> name = GZxTranscriptText::Unescaped(line.substr(key, equals - key));
    const auto kept = name ? GZxTranscriptText::FindValue(now.Text(), *name) : std::nullopt;
    // A given String "10 mm" that reads back as String "0.01 m" passes, and one that reads back as
    // String "" fails. Int 1 that reads back as Int 2 fails, since numbers and flags must match
    // exactly. A key that the feature doesn't write is passed over.
    if (!kept || *kept == given || (isText && *kept != L"String \"\"")) continue;
    return Fail(kNotTaken, 292, *name, std::wstring(given), std::wstring(*kept));
  }
  return {};
}

HWxResult WriteRequestsBefore(GZxSceneDoc* document, InputModel& model, const UloRef<QNxFeature>& edited) {
  for (const SmartPtr<GZxChangeRequest>& request : model.GetRequestsBefore()) {
    // A replay needs the same rollback ahead of each request that RunRequestsBefore makes, so it
    // gets a line of its own.
    if (edited) HWX_TRY(RollbackReq(model.GetContainingPart(), edited).Script(document));
    HWX_TRY(request->Script(document));
  }
  return {};
}

void FamilyCapture::Take(GZxSceneDoc* document, const UloRef<QNxFeature>& feature,
                         const std::vector<std::size_t>& positions) {
  for (const std::size_t position : positions) {
    for (const UloRef<QNxReal>& parameter : FeatureVerbs::ParametersAt(feature, position)) Take(document, parameter);
  }
}

void FamilyCapture::Take(GZxSceneDoc* document, const UloRef<QNxReal>& parameter) {
  // Outside an edit scope nothing is noted, and Write then finds an empty list and does nothing.
  if (!YLxPartDeselUtil::GetEditScope()) return;
  std::wstring text;
  YLxPartDeselUtil::GetParameterValue(parameter, text, document->GetUnitMgr());
  // The text is the one before the edit, so Take has to run before the parameter changes and Write
  // after it.
  before_.emplace_back(parameter, text);
}

void FamilyCapture::Write(GZxSceneDoc* document) const {
  int row = -1;
  QNxDeselTable* table = before_.empty() ? nullptr : YLxPartDeselUtil::GetTableAndDefaultRow(document, &row);
  if (!table) return;
  for (const auto& [parameter, text] : before_) {
    YLxPartDeselUtil::AutoCaptureParameter(parameter, text, table, row, document->GetUnitMgr());
  }
  (void)YLxDeselTableUtil::ExportTable(table);  // the part is changed already, whether a spreadsheet follows or not
}
}  // namespace FeatureFrame
