/*
 * Builds parts with bodies for the tests and turns the body and feature rows of their browser into
 * text. Joined fills in the data for a combine feature; Join sends it at once, while a test can
 * also alter it to edit an existing feature. Bodies and features are picked by their place in the
 * part's current lists.
 */
#pragma once

#include "EntryTestBase.h"
#include "Request/CombineRequest.h"
#include "browser/features/KVxFeatureEntry.h"
#include "browser/model/KVxBodyEntry.h"
#include "qn/body/QNxBody.h"
#include "support/ShownTree.h"
#include "ulo/UloTransaction.h"
#include "yl/feature/RQxBaseCreateRequest.h"

// A part with bodies, as its browser shows it.
struct BodyView : Entries {
  // Static and given the document, so that it can also work on one other than the part of the
  // fixture.
  static HWxResult AddBlock(KVxPartDoc* document) {
    return document->ProcessChangeRequest(RQxBaseCreateRequest::Block(document->GetPart(), 1, 1, 1));
  }
  // Joins a body to another, by their numbers.
  static HWxResult Join(KVxPartDoc* document, size_t blank, size_t tool, bool keep = false) {
    CombineData data = Joined(document, blank, tool, keep);
    return document->ProcessChangeRequest(new RQxCombineCreateRequest(&data));
  }
  static CombineData Joined(KVxPartDoc* document, size_t blank, size_t tool, bool keep = false) {
    const auto bodies = document->GetPart()->GetBodies();
    CombineData data(document->GetPart());
    data.SetFragment(document->GetPart()->GetFragment());
    data.SetBlankBody(bodies.at(blank));
    data.SetToolBodies({bodies.at(tool)});
    data.SetOperation(CombineData::E_Join);
    data.SetKeepToolBodies(keep);
    return data;
  }

  UloRef<QNxBody> Body(size_t at) const { return part->GetPart()->GetBodies().at(at); }
  UloRef<QNxFeature> Feature(size_t at) const { return part->GetPart()->GetAllFeatures().at(at); }
  template <class Shown>
  auto EntryOf(const UloRef<Shown>& node) const {
    using Entry = std::conditional_t<std::is_same_v<Shown, QNxBody>, KVxBodyEntry, KVxFeatureEntry>;
    return UloRef<Entry>(part->GetEntryOf(node));
  }
  HWxResult Update() const { return part->GetPart()->UpdateComponent(false, nullptr); }

  // The rows of the body folders and of the features of the part.
  std::string Tree() const {
    std::string rows;
    // Read from the part on each call, so the result is right even after the document was opened
    // again.
    const UloRef<LHxEntry> top = part->GetBrowserRoot();
    const LHxContext context(LHxAbsPath(part->GetDefaultArrangement(), {top}));
    for (const UloRef<LHxEntry>& child : top->Children(anywhere)) {
      if (UloRef<KVxBodyFolderEntry>(child) || UloRef<KVxFeatureEntry>(child)) rows += ShownBelow(context, child);
    }
    return rows;
  }
};
