#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "hwx/HWxResult.h"
#include "qn/feature/QNxExtraction.h"
#include "qn/feature/QNxFeature.h"
#include "zo/entities/GeomId.h"

class CopyMotion;
class GZxSceneDoc;
class QNxPart;
class YLxLine;

// The value that takes the place of an input of a template: a text for a parameter, an entity for a face or edge, else
// a node.
struct TemplateInput {
  std::wstring text = {};
  UloRef<QNxNode> node = {};
  _GeomId entity = {};
};
using TemplateInputs = std::map<std::wstring, TemplateInput>;  // by label, or by the name that the author gave

// Places a catalog feature in a part, or pastes copied features. Runs inside a transaction, which undoes what a failure
// leaves.
class TemplatePlacement {
 public:
  // Finds the parameter that a placed feature has for one of the template.
  using OwnParameter = std::function<UloRef<QNxReal>(const UloRef<QNxNode>& formal)>;

  TemplatePlacement(GZxSceneDoc* document, const UloRef<QNxPart>& part, const UloRef<QNxTemplate>& made)
      : document_(document), part_(part), template_(made) {}

  // Gives values to inputs of the template. An input without one keeps its value when it is a parameter; a body is that
  // which the part has or changed last, and a face or edge is the one that looks most like the first. Work geometry
  // moves with the features that use it, or is that of the same name at the origin.
  void SetInputs(TemplateInputs inputs) { inputs_ = std::move(inputs); }
  QNxTemplateInputItemList GetInputs() const;  // those that the template asks for come first
  TemplateInputs GetInitial() const;           // what parameters begin with, as a dialog shows it
  const TemplateInputs& GetSet() const { return inputs_; }
  // Each input that is given has its label as key on a line, with signs behind it when the line has such a key already.
  void PassInputs(YLxLine& line, std::set<std::wstring> taken, TemplateInputs& inputs) const;
  HWxResult ValidateInputs() const;  // fails when one is missing that must be selected
  // Along the X and Y axis on the faces, and a turn in radians; what is missing is 0.
  void SetOffset(std::vector<double> offset) { offset_ = std::move(offset); }
  HWxResult Place(UloRef<QNxFeature>& placed);
  // Gives a placed feature the values that the template begins with.
  HWxResult TakeValues(const UloRef<QNxFeature>& placed);
  // A placed feature gets the inputs and the offset that were set; what was not stays.
  HWxResult Edit(const UloRef<QNxFeature>& placed);
  TemplateInputs InputsOf(const UloRef<QNxFeature>& placed) const;  // that it has now
  // The features by themselves; the part keeps no template.
  HWxResult Paste(QNxNodes& pasted);
  // All that was copied, in an order that is the same in every part: the features come first.
  const std::vector<UloRef<UloIDed>>& GetCopies() const { return copies_; }

 private:
  const TemplateInput* Given(const std::wstring& label) const;
  bool IsSelected(const UloRef<QNxNode>& formal) const;
  UloRef<QNxNode> InputOf(const UloRef<QNxNode>& formal) const;
  HWxResult FindGiven(const QNxEntityInput& input, ZOxENTITY& entity);
  void BeginBodies(const QNxFeatureContent& content, QNxNodeCopier& copier);
  HWxResult StandInBodies(const QNxFeatureContent& content, const std::vector<ZOxENTITY>& given, QNxNodeCopier& copier);
  HWxResult StandInPlaces(const QNxFeatureContent& content, CopyMotion& motion, QNxNodeCopier& copier);
  HWxResult Copy(const QNxFeatureContent& content, QNxNodeCopier& copier, std::vector<ZOxENTITY>& entities);
  // `connect` is there between the stand-ins and the names.
  HWxResult PutOn(const QNxFeatureContent& content, QNxNodeCopier& copier, std::vector<ZOxENTITY>& entities,
                  const std::function<HWxResult()>& connect);
  void KeepCopies(const QNxFeatureContent& content, const QNxNodeCopier& copier);

  HWxResult Move(const UloRef<QNxFeature>& placed, const QNxFeatureContent& content);
  HWxResult CheckPlaces(const UloRef<QNxFeature>& placed, const QNxFeatureContent& content) const;
  HWxResult KeepInputs(const UloRef<QNxFeature>& placed, const QNxFeatureContent& content);

  std::wstring InitialText(const QNxTemplateInputItem& item) const;
  static std::wstring InOwnNames(const std::wstring& text, const QNxNodes& formal, const OwnParameter& own);
  HWxResult SetParameters(const QNxNodes& formal, const OwnParameter& own, bool onlySet = false);

  // Takes the depth that the placed feature itself tells
  HWxResult SetDepth(const QNxFeatureContent& content, const OwnParameter& own, const UloRef<QNxFeature>& placed);
  void Note(const QNxFeatureContent& content, const UloRef<QNxFeature>& placed) const;
  void SetStates(const QNxFeatureContent& content, const QNxNodeCopier& copier, const std::vector<ZOxENTITY>& entities,
                 const UloRef<QNxFeature>& placed);
  void AddRows(const QNxFeatureContent& content, const QNxNodeCopier& copier, const UloRef<QNxFeature>& placed);

  GZxSceneDoc* document_;
  UloRef<QNxPart> part_;
  UloRef<QNxTemplate> template_;
  TemplateInputs inputs_;
  TemplateInputs kept_;  // on which a placed feature stays
  std::vector<double> offset_;
  std::vector<UloRef<UloIDed>> copies_;
};
