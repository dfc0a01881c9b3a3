#pragma once

#include <functional>
#include <string>
#include <vector>

#include "hwx/HWxResult.h"
#include "wrg/BBox.h"
#include "zo/handles/ZOxENTITY.h"
#include "zo/handles/ZOxPartition.h"

class WrgMatrix3d;

// Operations on whole bodies by their handles. One that fails leaves its bodies as they were.
namespace zox {

// Makes a body of its own with this shape; a null handle for no shape.
ZOxBODY make_body(TopologyPtr shape, const ZOxPartition& partition = ZOxSetActivePartition::Active());
HWxResult copy_body(const ZOxENTITY& source, ZOxBODY& copy, const ZOxPartition& partition, bool = true, bool = true);
HWxResult transform_body(const WrgMatrix3d& matrix, const ZOxENTITY& body);
HWxResult translate_body(const ZOxENTITY& body, const WrgVector3d& by);
// Deletes a body: its handles are null afterwards.
HWxResult delete_entity(const ZOxENTITY& body);

// A cuboid has its centre at the point, a cylinder stands on it along z.
HWxResult make_cuboid(double x, double y, double z, ZOxBODY& made, const WrgPoint3d& at = {});
HWxResult make_cylinder(double radius, double height, ZOxBODY& made, const WrgPoint3d& at = {});

// Adds the tool to the blank, and uses it up.
HWxResult unite(const ZOxENTITY& tool, const ZOxENTITY& blank, bool = false, bool = false, bool = false);
// Unites, but faces of the tool stay apart from those of the blank that lie on the same surface, also in the next cuts.
HWxResult unite_with_seams(const ZOxENTITY& tool, const ZOxENTITY& blank);
HWxResult subtract(const ZOxENTITY& tool, const ZOxENTITY& blank);
HWxResult intersect(const ZOxENTITY& tool, const ZOxENTITY& blank);

// The box around an entity, empty when there is nothing with an extent
BBox get_entity_box(const ZOxENTITY& entity);
template <class Entity>
BBox get_entity_box(const std::vector<Entity>& entities) {
  BBox all;
  for (const ZOxENTITY& entity : entities) all.AddBox(get_entity_box(entity));
  return all;
}

// `checked` becomes true; `sound` is false for a sick body, whose faulty entities are in `bad`.
HWxResult check_entity_quality(const ZOxENTITY& body, std::vector<ZOxENTITY>& bad, bool& checked, bool& sound);
bool is_entity_WVE_quality_attrib_set(const ZOxENTITY& body, bool& set, bool& checked, bool& sound);
inline int entity_quality_attrib_type() { return static_cast<int>(Mark::EntityQuality); }
// Takes all marks of a type off the body and its entities.
void strip_attribs(const ZOxENTITY& body, int mode, int type);
void set_render_attrib(const ZOxENTITY& body);
void add_no_merge_attributes(const ZOxENTITY& body);  // faces on one surface stay apart
void get_uv_inconsistent_faces(const std::vector<ZOxFACE>& faces, std::vector<ZOxFACE>& inconsistent);

// Marks of single entities, undone with the body. To set many, change them all at once; `change` answers false to leave
// them as they were.
bool change_marks(const ZOxENTITY& body, const std::function<bool(Marks&)>& change);
const MarkValue* get_mark(const ZOxENTITY& entity, Mark mark, const std::wstring& key = {});
bool set_mark(const ZOxENTITY& entity, Mark mark, MarkValue value = {}, const std::wstring& key = {});
bool remove_mark(const ZOxENTITY& entity, Mark mark, const std::wstring& key = {});

}  // namespace zox
