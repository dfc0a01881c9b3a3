#pragma once

#include <vector>

#include "tq/YLxComponentNode.h"

class GZxRenderingStyle;
class KVxPartNode;
class QNxBody;
class TQxBodyDisplayList;
class ZOxBODY;

// Node of a body. It asks the body for its shape at each call, so that it follows an update and a roll-back at once.
class KVxBodyNode : public YLxComponentNode {
  ULO_PERSISTENT(KVxBodyNode, YLxComponentNode, 0)

 public:
  enum EFlag : uint8_t {
    kSelectableWhenHidden = 0x4,
    kConsumed = 0x8,
    kMultiBody = 0x10,
  };

  // Does not enter the part's node by itself.
  KVxBodyNode(const UloRef<KVxPartNode>& partNode, const UloRef<QNxBody>& body);

  UloRefBase SceneObject() const override { return body_.Get(); }
  const UloRef<QNxBody>& GetBody() const { return body_; }

  ZOxBODY GetModelerBody() const;
  ZOxBODY GetModelerBody(uint32_t memberId) const;
  std::vector<ZOxBODY> GetModelerBodies() const;
  BBox GetBoundingBox() const override;

  bool IsMultiBody() const { return IsNodeFlagOn(kMultiBody); }
  std::vector<uint32_t> GetNodeIds() const;  // of the members; of a plain node its own
  using YLxComponentNode::GetNodeId;
  uint32_t GetNodeId(const ZOxBODY& member) const;  // 0 in a plain node
  void SetNodeId(uint32_t id) { KeepNodeId(id); }

  // The type and the use of the body; the values kept here hold while it is not loaded.
  int GetType() const;  // OWx::BodyType
  int GetUse() const;
  void SetType(int type) { type_ = type; }
  void SetUse(int use) { use_ = use; }

  const UloRef<GZxRenderingStyle>& GetColor() const { return color_; }
  void SetColor(const UloRef<GZxRenderingStyle>& style) { color_ = style; }
  bool IsOpaque() const { return !translucent_; }
  void SetOpaque(bool opaque) { translucent_ = !opaque; }
  bool IsShrinkWrap() const { return shrinkWrap_; }
  void SetShrinkWrapFlag(bool shrinkWrap) { shrinkWrap_ = shrinkWrap; }
  void SetInvisible() { SetVisible(false); }

  bool IsNodeFlagOn(uint8_t bits) const { return (flags_ & bits) != 0; }
  void SetNodeFlag(uint8_t bits, bool on) { flags_ = static_cast<uint8_t>(on ? flags_ | bits : flags_ & ~bits); }

  // Made when it is first asked for.
  UloRef<TQxBodyDisplayList> GetDisplayList();
  bool HasDisplayList() const { return !!displayList_.Get(); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<YLxComponentNode>(this);
    a(body_);
    a(type_);
    a(use_);
    a(color_);
    a(translucent_);
    a(shrinkWrap_);
    a(flags_);
    a(displayList_);
  }

 protected:
  KVxBodyNode() = default;
  void OnDelete() override;

 private:
  UloField<UloRef<QNxBody>> body_;
  UloField<int> type_;
  UloField<int> use_;
  UloField<UloRef<GZxRenderingStyle>> color_;
  UloField<bool> translucent_;
  UloField<bool> shrinkWrap_;
  UloField<uint8_t> flags_;
  UloField<UloRef<TQxBodyDisplayList>> displayList_;
};

// The tool body of a punch feature.
class DYxBodyNode final : public KVxBodyNode {
  ULO_PERSISTENT(DYxBodyNode, KVxBodyNode, 0)
 public:
  using KVxBodyNode::KVxBodyNode;
};
