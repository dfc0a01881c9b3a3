/*
 * Lists the entities that one feature refers to, each with its kind, its body, where it lies, the
 * rule that found it and its name written out. ShowPicks finds the feature by its browser label
 * and gathers the part's features and the non-result bodies they use, from which the name reader
 * is built. PicksOf walks the feature's inputs for the picks, and ShowPick looks each one up in
 * the shape its body had before the feature. The steps that the reader yields become text in
 * Written, which works as a stack machine.
 */
#include "Picks.h"

#include <algorithm>
#include <ostream>

#include "gz/GZxSceneDoc.h"
#include "gz/GZxTranscriptMgr.h"
#include "hwx/HWxFormat.h"
#include "hwx/HWxText.h"
#include "qn/body/QNxBody.h"
#include "qn/body/QNxBrepId.h"
#include "qn/feature/QNxExtraction.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxNameReader.h"
#include "qn/part/QNxPart.h"
#include "zo/body/Parts.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Geometry.h"
#include "zo/names/Bearings.h"

namespace {
// Those that the feature reaches without another feature between
std::vector<UloRef<QNxBrepId>> PicksOf(const UloRef<QNxFeature>& feature) {
  std::vector<UloRef<QNxBrepId>> picks;
  // The set grows while it is walked. Count() is asked again on each pass, so the inputs added at
  // the end of the loop are visited in their turn.
  QNxNodeSet reached(feature->Inputs());
  for (std::size_t i = 0; i < reached.Count(); ++i) {
    const UloRef<QNxNode> node = reached.Nodes()[i];
    // The inputs of a feature or body are not added, so the walk stops there and picks that belong
    // to earlier features don't turn up.
    if (!node || UloRef<QNxFeature>(node) || UloRef<QNxBody>(node)) continue;
    // A pick without a name is left out, yet its inputs are still followed.
    if (const UloRef<QNxBrepId> pick(node); pick && pick->GetName()) picks.push_back(pick);
    reached.Add(node->Inputs());
  }
  return picks;
}

QNxFeatureContent ContentOf(const UloRef<QNxPart>& part) {
  QNxFeatureContent content;
  for (const UloRef<QNxFeature>& feature : part->GetAllFeatures()) {
    content.features.push_back(feature);
    for (const UloRef<QNxBody>& body : feature->GetUsedBodies()) {
      // A feature uses its bodies whether or not they are results; only those that are not results
      // count as brought in.
      if (!body->IsResult()) content.brought.push_back(body);
    }
  }
  return content;
}

std::wstring LabelOf(const UloRef<QNxNode>& node) {
  // A null node gives "?", which isn't empty, so GetPlace is asked only about nodes that exist.
  const std::wstring label = node ? node->GetBrowserLabel() : L"?";
  return label.empty() ? GZxTranscriptMgr::GetPlace(node) : label;
}

const wchar_t* LabelOf(zox::EntityKind kind) {
  using enum zox::EntityKind;
  return kind == Face ? L"face" : kind == Edge ? L"edge" : kind == Vertex ? L"corner" : L"loop";
}

// Writes the way to a name as people write sums: what was mixed stands in brackets.
std::wstring Written(const QNxNameReader::Steps& steps, const std::vector<QNxEntityInput>& inputs) {
  // A stack: numbers, nodes, shapes and inputs are pushed, and the other steps replace the top
  // parts by one combined text. Number 3, number 5, an eSum of 2 and an eVertex go from "3", "5"
  // to "3 + 5" and then to "corner of (3 + 5)".
  std::vector<std::wstring> parts;
  const auto join = [&](std::size_t count, const wchar_t* between) {
    std::wstring all;
    // Takes no more than there is: with two parts and a count of 3 it starts at index 0, where the
    // plain difference would wrap around below zero.
    for (std::size_t i = parts.size() - std::min(count, parts.size()); i < parts.size(); ++i) {
      all += (all.empty() ? L"" : between) + parts[i];
    }
    parts.resize(parts.size() - std::min(count, parts.size()));
    parts.push_back(all);
  };
  const auto enclose = [&](const wchar_t* what) { parts.back() = what + (L'(' + parts.back() + L')'); };
  for (const QNxNameStep& step : steps) {
    switch (step.kind) {
      case QNxNameStep::eNumber:
        parts.push_back(std::to_wstring(step.number));
        break;
      case QNxNameStep::eNode:
        parts.push_back(LabelOf(step.node));
        break;
      case QNxNameStep::eShape:
        parts.push_back(L"face " + std::to_wstring(step.number) + L" of " + LabelOf(step.node));
        break;
      case QNxNameStep::eInput:
        parts.push_back(inputs[step.number].label);
        break;
      case QNxNameStep::eMix:
        // When the part on top is the number kBetween, the mix names an edge: the number is
        // dropped and the part below it is bracketed. Text is compared because numbers are already
        // text on the stack.
        if (parts.back() == std::to_wstring(zox::kBetween)) {
          parts.pop_back();
          enclose(L"edge between ");
          break;
        }
        join(2, L", ");
        enclose(L"");
        break;
      case QNxNameStep::eSum:
        join(step.number, L" + ");
        break;
      case QNxNameStep::eRing:
        join(step.number, L" + ");
        enclose(L"piece between ");
        break;
      case QNxNameStep::eVertex:
        enclose(L"corner of ");
        break;
      case QNxNameStep::eLoop:
        join(2, L", ");
        enclose(L"loop of ");
        break;
    }
  }
  return parts.empty() ? L"" : parts.back();
}

// In the order of zox::FoundBy
constexpr const char* kRules[] = {"not found",
                                  "found by its name",
                                  "found as pieces of what had its name",
                                  "found by the faces around it",
                                  "found by its place among others with the same faces around them",
                                  "found by the edges that meet there",
                                  "found by what it was copied from"};

void ShowPick(const UloRef<QNxFeature>& feature, const UloRef<QNxBrepId>& pick, QNxNameReader& reader,
              std::ostream& out) {
  const UloRef<QNxBody> body = pick->GetBody();
  const zox::TopologyPtr shape = body ? body->Before(feature) : nullptr;
  zox::FoundBy rule = zox::FoundBy::Nothing;
  // Called for the rule alone, since the entities themselves come from FindIn below. Without a
  // shape the rule stays Nothing, which prints as "not found".
  if (shape) (void)zox::Find(*shape, pick->GetKind(), pick->GetName(), pick->GetBearings(), &rule);
  out << "  " << HWxText::ToUtf8(LabelOf(pick->GetFoundKind())) << " of " << HWxText::ToUtf8(LabelOf(body));
  // A pick can stand for several entities, and each gets a place of its own on the same line.
  for (const zox::EntityName name : shape ? pick->FindIn(*shape) : std::vector<zox::EntityName>()) {
    const WrgPoint3d at = zox::average_point(ZOxENTITY::Named(zox::make_body(shape), pick->GetFoundKind(), name));
    out << HWxText::ToUtf8(HWx::FormatString16(L" @%g,%g,%g", at.x, at.y, at.z));
  }
  QNxNameReader::Steps steps;
  const bool isRead = reader.Read(pick, steps);
  out << "\n    " << kRules[static_cast<int>(rule)] << "\n    named "
      << (isRead ? HWxText::ToUtf8(Written(steps, reader.GetInputs())) : "after something that is gone") << '\n';
}
}  // namespace

bool ShowPicks(GZxSceneDoc* document, const std::wstring& feature, std::ostream& out) {
  const UloRef<QNxPart> part(document->GetDesignUnit());
  const auto features = part ? part->GetAllFeatures() : std::vector<UloRef<QNxFeature>>();
  // When several features share a label, the first in the part's order is taken.
  const auto found = std::ranges::find(features, feature, [](const auto& one) { return one->GetBrowserLabel(); });
  if (found == features.end()) return false;
  const QNxFeatureContent content = ContentOf(part);
  QNxNameReader reader(content);
  out << "Picks of " << HWxText::ToUtf8(feature) << '\n';
  for (const UloRef<QNxBrepId>& pick : PicksOf(*found)) ShowPick(*found, pick, reader, out);
  return true;
}
