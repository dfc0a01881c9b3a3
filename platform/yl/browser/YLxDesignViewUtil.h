#pragma once

#include <string>

#include "gz/GZxDesignView.h"
#include "ulo/Ulo.h"

class GZxDesignViewManager;
class GZxRenderingStyle;
class GZxSceneDoc;
class QNxBody;
class QNxNode;
class QNxPassiveOccPath;
class TQxScenePath;
class YLxBodyVisibilityAttr;

// An override of a design view for one object, in place of what the object itself says. It is found by the two.
class YLxDVOccModifier : public GZxDesignViewModifier {
  ULO_PERSISTENT(YLxDVOccModifier, GZxDesignViewModifier, 0)

 public:
  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<GZxDesignViewModifier>(this);
    a(view_);
    a(subject_);
  }

 protected:
  YLxDVOccModifier() = default;
  YLxDVOccModifier(const UloRef<GZxDesignView>& view, const UloRef<UloIDed>& subject)
      : view_(view), subject_(subject) {}
  static UloRef<YLxDVOccModifier> Find(const UloRefBase& view, const UloRefBase& subject, const UloMetaType* type);
  const UloRef<UloIDed>& Subject() const { return subject_; }

  void Appeared() override;
  void Vanished() override;
  void OnDelete() override;

 private:
  UloField<UloRef<GZxDesignView>> view_;
  UloField<UloRef<UloIDed>> subject_;
};

template <class Self, class Value>
class YLxDVOccModifierOf : public YLxDVOccModifier {
 public:
  YLxDVOccModifierOf(const UloRef<GZxDesignView>& view, const UloRef<UloIDed>& subject, const Value& value)
      : YLxDVOccModifier(view, subject), value_(value) {}

  // The override of an object; null when the view says nothing of it.
  static UloRef<Self> Find(const UloRef<GZxDesignView>& view, const UloRefBase& subject) {
    return UloRef<Self>::Trusted(YLxDVOccModifier::Find(view, subject, Self::Meta()));
  }
  // Records a value for an object; null when the view has said so before.
  static UloRef<Self> Record(const UloRef<GZxDesignView>& view, const UloRef<UloIDed>& subject, const Value& value) {
    UloRef<Self> modifier = Find(view, subject);
    if (!view || !subject || (modifier && modifier->GetValue() == value)) return {};
    if (modifier) {
      modifier->value_ = value;
    } else {
      modifier = UloRef<Self>(Ulo::New<Self>(view.Segment(), view, subject, value));
      view->AddModifier(modifier);
    }
    return modifier;
  }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<YLxDVOccModifier>(this);
    a(value_);
  }

 protected:
  YLxDVOccModifierOf() = default;
  const Value& GetValue() const { return value_; }

 private:
  UloField<Value> value_;
};

// While its view is active the object itself is shown or hidden; then it is again as it was.
class YLxDVOccVisibilityModifier final : public YLxDVOccModifierOf<YLxDVOccVisibilityModifier, bool> {
  ULO_PERSISTENT(YLxDVOccVisibilityModifier, YLxDVOccModifier, 1)

 public:
  YLxDVOccVisibilityModifier(const UloRef<GZxDesignView>& view, const UloRef<UloIDed>& subject, bool visible);
  bool IsVisible() const { return GetValue(); }
  bool IsVisibleElsewhere() const { return elsewhere_; }
  void SetVisibleElsewhere(bool visible) { elsewhere_ = visible; }
  void OnActivate(bool active) override;
  // The nearest along a path: of what its last node shows, or of what that stands below.
  static UloRef<YLxDVOccVisibilityModifier> FindUpwards(const UloRef<GZxDesignView>& view, const TQxScenePath& path);

  template <class Archive>
  void Fields(Archive& a) {
    YLxDVOccModifierOf::Fields(a);
    a.Since(1, elsewhere_, true);
  }

 private:
  YLxDVOccVisibilityModifier() = default;

  UloField<bool> elsewhere_;  // in views that say nothing of the object
};

// The colour of an object in a design view, by the name of a style; an empty one stands for the colour of the part.
class YLxDVOccColorModifier final : public YLxDVOccModifierOf<YLxDVOccColorModifier, std::wstring> {
  ULO_PERSISTENT(YLxDVOccColorModifier, YLxDVOccModifier, 0)

 public:
  using YLxDVOccModifierOf::YLxDVOccModifierOf;
  const std::wstring& GetColorName() const { return GetValue(); }
  bool IsAsDefault() const { return GetColorName().empty(); }
  UloRef<GZxRenderingStyle> GetRenderingStyle() const;  // null when the document has none of the name

 private:
  YLxDVOccColorModifier() = default;
};

class YLxDesignViewUtil {
 public:
  using View = UloRef<GZxDesignView>;
  using Modifier = UloRef<GZxDesignViewModifier>;

  // The master view, which the program itself keeps; made when the document has none.
  static View CreateSystemVisibilityDV(GZxSceneDoc* document, GZxDesignViewManager* manager, bool);
  // The name under which a document is asked for whichever view it opens with.
  static bool IsDefaultDVName(const std::wstring& name);

  // The mark that hides one occurrence of a body as long as the document is open, whatever its views say; null for one
  // that is not hidden. The path leads there from the scene root.
  static UloRef<YLxBodyVisibilityAttr> FindHiding(GZxSceneDoc* document, TQxScenePath path);
  static void EndHiding(GZxSceneDoc* document, const TQxScenePath& path);
  // Whether the user sees a node there: an assembly's view may hide it, or somebody that occurrence of it, else the
  // view says so, else the node itself.
  static bool IsEntityVisible(GZxSceneDoc* document, const QNxPassiveOccPath& occurrence, const UloRef<QNxNode>& node,
                              const View& view);
  // Shows or hides a node; of a feature, the bodies that come out of it. While a view of the user is active, what he
  // does holds only there. False when the view is locked and says otherwise. The browser hears of it.
  enum EWhere { E_ActiveView, E_AllViews };
  static bool SetEntityVisible(const UloRef<QNxNode>& node, bool visible, EWhere where = E_ActiveView);

  // Record a colour in a user's view; true when that changed it.
  static bool SetBodyColor(GZxSceneDoc* document, const UloRef<QNxBody>& body, const std::wstring& style,
                           const View& view, Modifier& modifier);
  // Whether and in which colour its document shows the body now; a null colour is that of the part.
  static bool IsShown(const UloRef<QNxBody>& body);
  static UloRef<GZxRenderingStyle> GetShownColor(const UloRef<QNxBody>& body);
  // The part takes the colour of its material when it is to look like that.
  static void UpdatePartColorIfAsMaterial(GZxSceneDoc* document, const UloRef<GZxRenderingStyle>& ofMaterial);
  static bool SetMeshFeatureColor(GZxSceneDoc* document, const UloRef<QNxNode>& mesh, const std::wstring& style,
                                  const View& view, Modifier& modifier);

  // Colours are asked of the styles each time, so there is nothing to bring up to date.
  static void RevDesignViewField(GZxSceneDoc*, int field) {}
  static void UpdateBodyColorIfAsPart(GZxSceneDoc*, const std::wstring& style, bool, const View&) {}
};
