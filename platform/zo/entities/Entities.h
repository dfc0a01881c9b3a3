#pragma once

#include <vector>

#include "hwx/HWxResult.h"
#include "wrg/WrgPoint3d.h"
#include "zo/handles/ZOxENTITY.h"
#include "zo/names/Names.h"

// Questions about the entities of bodies. A null or vanished entity gives null, false, zero or an empty list.
namespace zox {

ZOxBODY get_body(const ZOxENTITY& entity);
inline ZOxBODY find_owning_entity(const ZOxENTITY& entity) { return get_body(entity); }
inline ZOxBODY get_owner_entity(const ZOxENTITY& entity) { return get_body(entity); }
std::uint32_t find_node_id(const ZOxENTITY& entity);  // of the document's body; 0 for any other

ZOxLUMP get_lump(const ZOxENTITY& entity);  // the lump that holds it; of a body the first
std::vector<ZOxLUMP> get_all_lumps(const ZOxENTITY& body);
ZOxSHELL get_shell(const ZOxENTITY& entity);  // the shell that holds it; of a lump or body the first
std::vector<ZOxSHELL> get_all_shells(const ZOxENTITY& bodyOrLump);
bool is_shell_external(const ZOxSHELL& shell);  // false for the shell of a void

std::vector<ZOxFACE> get_all_faces(const ZOxENTITY& entity);  // in or around it
ZOxFACE get_face(const ZOxENTITY& coedgeOrLoop);

std::vector<ZOxLOOP> get_all_loops(const ZOxENTITY& entity);  // of a face, or through an edge
bool is_loop_external(const ZOxLOOP& loop);                   // both loops of a cylinder wall are

std::vector<ZOxCOEDGE> get_all_coedges(const ZOxENTITY& entity);
ZOxCOEDGE get_coedge(const ZOxEDGE& edge);  // the first one
ZOxCOEDGE get_partner_coedge(const ZOxCOEDGE& coedge);
ZOxCOEDGE find_coedge(const ZOxEDGE& edge, const ZOxFACE& face);
bool is_ReverseCoedge(const ZOxCOEDGE& coedge);

std::vector<ZOxEDGE> get_all_edges(const ZOxENTITY& entity);
ZOxEDGE get_edge(const ZOxCOEDGE& coedge);
bool is_boundary_edge(const ZOxEDGE& edge);  // only one face
// The faces of the first and the next coedge
void get_manifold_adjacent_faces(const ZOxEDGE& edge, ZOxFACE& first, ZOxFACE& second);
bool get_ordered_faces_on_edge(const ZOxEDGE& edge, std::vector<ZOxFACE>& faces);

std::vector<ZOxVERTEX> get_all_vertices(const ZOxENTITY& entity);
ZOxVERTEX get_start_vertex(const ZOxENTITY& edgeOrCoedge);
ZOxVERTEX get_end_vertex(const ZOxENTITY& edgeOrCoedge);
WrgPoint3d get_position(const ZOxVERTEX& vertex);

ZOxWIRE get_wire(const ZOxENTITY& body);  // the first one
bool is_closed_wire(const ZOxENTITY& body);
HWxResult find_wire_start_end(const ZOxENTITY& body, WrgPoint3d& start, WrgPoint3d& end);
bool is_WireBody(const ZOxENTITY& entity);
inline bool is_FACE(const ZOxENTITY& entity) { return entity.Kind() == EntityKind::Face; }
bool is_solid_body_comprehensive_test(const ZOxENTITY& body);  // has a lump and no free edge

}  // namespace zox
