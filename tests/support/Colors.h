/*
 * Gives colours to features and faces and reads back what is shown. The named styles live in the
 * document's rendering collection, where AddStyles puts three of them. ColorFeature passes the
 * name of a style in a change request; ShownColors asks for the style of each face, in a design
 * view if one is given, and counts the faces by style name.
 */
#pragma once

#include <map>
#include <string>

#include "Main/Document/KVxPartDoc.h"
#include "Request/Appearance/FaceColorReq.h"
#include "gz/GZxDesignView.h"
#include "gz/GZxRenderingStyle.h"
#include "gz/GZxStylesCollection.h"
#include "gz/OWxStylesManager.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxText.h"
#include "others/ifx/IFxPartDesignViewUtil.h"
#include "qn/body/QNxBody.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "zo/entities/Entities.h"

inline UloRef<GZxStylesCollection> Looks(KVxPartDoc* document) {
  return document->GetLocalStylesManager()->GetStylesCollection(OWxStylesManager::c_RenderingCollection);
}
inline UloRef<GZxRenderingStyle> Style(KVxPartDoc* document, const std::wstring& name) {
  return UloRef<GZxRenderingStyle>(Looks(document)->GetStyleByName(name));
}
inline void AddStyles(KVxPartDoc* document) {
  for (const wchar_t* name : {L"Red", L"Green", L"Blue"}) {
    // The style is created in the segment of the collection that takes it.
    Looks(document)->AddStyle(UloRef<GZxStyle>(GZxRenderingStyle::CreateStyle(Looks(document).Segment(), name)));
  }
}
// Colours a feature, or the faces when there are any.
inline HWxResult ColorFeature(KVxPartDoc* document, const UloRef<QNxFeature>& feature, const std::wstring& name,
                              const std::vector<ZOxFACE>& faces = {}, bool align = false) {
  auto* data = new FFColorData;
  FFColorInfo* info = nullptr;
  // Without faces the colour is meant for the whole feature; with them it is of the face kind, and
  // the selection set filled below says which faces.
  FFColorInfo::make(faces.empty() ? E_FeatureColor : E_FaceColor, name, info);
  data->SetFFColorInfo(info);
  data->SetComponent(document->GetPart());
  data->SetFeature(feature);
  data->SetAlignsTexture(align);
  for (const ZOxFACE& face : faces) {
    data->GetFaceSelectionSet()->Add(
        SmartPtr<GZxSelection>(new KVxFaceSelection(nullptr, face, 0, {}, {}, {}, {}, {})));
  }
  return document->ProcessChangeRequest(new KVxFFColorChangeReq(data));
}

// How many faces of a body show which colour: "Blue 1, Red 5"; "-" is that of a part without any.
inline std::string ShownColors(KVxPartDoc* document, const UloRef<QNxBody>& body,
                               const UloRef<GZxDesignView>& view = {}) {
  auto& colors = *Ulo::StaticInterfaceSet()->Find<IFxPartDesignViewUtil>(HWxGuidForIFxPartDesignViewUtil());
  std::map<std::string, int> counts;
  for (const ZOxFACE& face : zox::get_all_faces(body->GetModelerBody())) {
    const UloRef<GZxRenderingStyle> style = colors.GetFaceColor(document, face, view);
    // No style and the default style both count as "-", so only a colour that differs from the
    // default gets a name here.
    ++counts[style && style != Looks(document)->GetDefaultStyle() ? HWxText::ToUtf8(style->GetStyleName()) : "-"];
  }
  std::string shown;
  // The map is ordered by name, so the text doesn't depend on the order of the faces, and "-"
  // comes before any letter.
  for (const auto& [name, count] : counts) {
    shown += (shown.empty() ? "" : ", ") + name + ' ' + std::to_string(count);
  }
  return shown;
}
