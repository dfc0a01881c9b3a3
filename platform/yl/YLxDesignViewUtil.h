#pragma once

#include <string>

#include "gz/GZxDesignView.h"

class GZxDesignViewManager;
class GZxRenderingStyle;
class GZxSceneDoc;
class QNxBody;
class QNxNode;
class QNxPassiveOccPath;

// The colour that a design view gives to a body or mesh; an empty name stands for the part's own.
class YLxDVColorModifier : public GZxDesignViewModifier {
  ULO_PERSISTENT(YLxDVColorModifier, GZxDesignViewModifier, 0)

 public:
  YLxDVColorModifier(const UloRef<GZxDesignView>& view, const UloRef<QNxNode>& subject, std::wstring color)
      : view_(view), subject_(subject), color_(std::move(color)) {}

  std::uint32_t GetDynCast() const override { return E_Color; }
  const UloRef<QNxNode>& GetSubject() const { return subject_; }
  const std::wstring& GetColorName() const { return color_; }
  void SetColorName(const std::wstring& color) { color_ = color; }
  // Of a view for a subject; null when there is none.
  static UloRef<YLxDVColorModifier> Find(const UloRef<GZxDesignView>& view, const UloRef<QNxNode>& subject);

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<GZxDesignViewModifier>(this);
    a(view_);
    a(subject_);
    a(color_);
  }

 protected:
  void Appeared() override;
  void Vanished() override;

 private:
  YLxDVColorModifier() = default;

  UloField<UloRef<GZxDesignView>> view_;
  UloField<UloRef<QNxNode>> subject_;
  UloField<std::wstring> color_;
};

class YLxDesignViewUtil {
 public:
  using View = UloRef<GZxDesignView>;
  using Modifier = UloRef<GZxDesignViewModifier>;

  // The master view, which the program itself keeps; made when the document has none.
  static View CreateSystemVisibilityDV(GZxSceneDoc* document, GZxDesignViewManager* manager, bool);

  // Whether the user sees a node there: an assembly's view may hide it, else its scene node says so.
  static bool IsEntityVisible(GZxSceneDoc* document, const QNxPassiveOccPath& occurrence, const UloRef<QNxNode>& node,
                              const View& view);

  // Record a colour in a user's view; true when that changed it.
  static bool SetBodyColor(GZxSceneDoc* document, const UloRef<QNxBody>& body, const std::wstring& style,
                           const View& view, Modifier& modifier);
  static bool SetMeshFeatureColor(GZxSceneDoc* document, const UloRef<QNxNode>& mesh, const std::wstring& style,
                                  const View& view, Modifier& modifier);

  // Colours are asked of the styles each time, so there is nothing to bring up to date.
  static void RevDesignViewField(GZxSceneDoc*, int field) {}
  static void UpdatePartColorIfAsMaterial(GZxSceneDoc*, const UloRef<GZxRenderingStyle>&) {}
  static void UpdateBodyColorIfAsPart(GZxSceneDoc*, const std::wstring& style, bool, const View&) {}
};
