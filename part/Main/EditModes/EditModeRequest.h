#pragma once

#include "gz/GZxEditContext.h"
#include "gz/GZxSceneDoc.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxScenePath.h"
#include "yl/YLxCommandCtx.h"
#include "yl/feature/NamedRequest.h"
#include "yl/feature/RollUtil.h"

// Enters or leaves a mode in which one node of a part is edited.
class EditModeRequest : public NamedRequest {
 protected:
  // At the end of an edit. Features that can't be computed any more don't keep it from ending: a warning names them.
  static HWxResult UpdateWhole(const UloRef<QNxPart>& part);
  // The part that is edited. A document that has several forms of its part may show another one.
  static UloRef<QNxPart> Leave(YLxCommandCtx& mode);
  // Solids can be edited while their file is repaired. The part goes back to what is still being edited.
  static void Resume(GZxSceneDoc* document);
};

template <class Node>
class EnterEditModeRequest : public EditModeRequest {
 public:
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override {
    if (!UloRef<QNxPart>(document->GetDesignUnit())) return Facts().Fail(Facts().noPart, 901);
    document->GetEditContext()->FillTargetPath(path_);
    return EditModeRequest::InitFromTranscript(document, line);
  }

 protected:
  // The key names the node on a line; the path leads to the part that is edited.
  explicit EnterEditModeRequest(const wchar_t* key, const UloRef<Node>& node = {}, const TQxScenePath& path = {})
      : node_(node), path_(path), key_(key) {}
  void Inputs(YLxLine& line) override { line(key_, node_); }

  // Shows the part as it was at a place in its order, where the bodies are to be edited.
  HWxResult Roll(const UloRef<QNxPart>& part, const UloRef<QNxNode>& place, const SetOfBodyRefs& bodies,
                 UloRef<KVxPartNode>& partNode) const {
    UloRef<QNxFeature> feature;
    return RollUtil::RollForEdit(place, part, partNode, Ulo::TransientSegment(0), path_, false, feature, true, bodies,
                                 true);
  }

  UloRef<Node> node_;
  TQxScenePath path_;

 private:
  const wchar_t* key_;
};
