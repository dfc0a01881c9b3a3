#pragma once

#include <vector>

#include "ulo/UloEvent.h"
#include "wrg/BBox.h"

class QNxFeature;
class QNxPart;
class QNxTemplate;

// The lines and points that the first releases kept with a feature to draw it by itself.
struct QNxFeatureRep {
  using Lines = std::vector<std::vector<WrgPoint3d>>;

  BBox box;
  Lines curves;
  Lines points;

  template <class Visit>
  void Members(Visit visit) {
    visit(box);
    visit(curves);
    visit(points);
  }
};

// Holds such representations between the loading of a part and their migration.
namespace QNxFeatureRepMigration {
void Keep(const UloRef<QNxFeature>& feature, QNxFeatureRep rep);
const QNxFeatureRep* GetFeatureRep(const UloRef<QNxFeature>& feature);  // null for none
void Clear();
}  // namespace QNxFeatureRepMigration

// Tells that a feature of an earlier release was loaded. Those who look after its kind give it what it lacks.
class QNxFeatureMigrateEvent : public UloEvent {
 public:
  QNxFeatureMigrateEvent(const UloRef<QNxFeature>& feature, uint32_t revision);

  UloRef<QNxFeature> Feature() const;
  UloRef<QNxTemplate> Template() const;
  uint32_t Revision() const { return revision_; }  // with which it was stored
  std::unique_ptr<UloEvent> Clone() const override { return std::make_unique<QNxFeatureMigrateEvent>(*this); }

 private:
  uint32_t revision_;
};

// Asks to turn the representations of a part's features into what shows them today.
class QNxFeatureRepMigrateEvent : public UloEvent {
 public:
  // The source is one of the features: whoever observes these hears it.
  QNxFeatureRepMigrateEvent(const UloRef<QNxFeature>& feature, const UloRef<QNxPart>& part);

  const UloRef<QNxPart>& Part() const { return part_; }
  std::unique_ptr<UloEvent> Clone() const override { return std::make_unique<QNxFeatureRepMigrateEvent>(*this); }

 private:
  UloRef<QNxPart> part_;
};
