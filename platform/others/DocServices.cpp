/*
 * Connects the document layer with the libraries for file records, properties and colours. A
 * single object, made during static initialization, installs itself as the document services and
 * fills static function pointers of other classes. Calls for a document then go through its
 * database, where the file record and the property managers are looked up.
 */
#include "gz/GZxDocServices.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/ow/OWxPropertyManager.h"
#include "others/ufr/UFRx.h"
#include "others/xt/XTxFFColorUtil.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxEntityCopy.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/YLxPartDeselUtil.h"

namespace {
// What every document has from these libraries: the records of its file and its properties.
class DocServices final : public GZxDocServices {
 public:
  DocServices() {
    Install(this);
    YLxPartDeselUtil::s_tellFactoryRows = [](GZxSceneDoc* document, std::vector<std::wstring> names) {
      // Names for a document without a file record are dropped.
      if (UFRxDocument* file = UFRx::DocumentOf(document->GetUloDb())) file->SetFactoryRows(std::move(names));
    };
    QNxBodyCopy::s_pCopyColorsFn = &XTxFFColorUtil::CopyColors;
    QNxBodyCopy::s_pLookFn = &XTxFFColorUtil::LookOf;
    QNxBodyCopy::s_pCopyStylesFn = &XTxFFColorUtil::CopyStyles;
    QNxComponentDef::s_pOpenComponentFn = [](const UloRef<UFRxInstance>& file) -> UloRef<QNxComponent> {
      // A null file, or one whose referred document is not there, gives a null component.
      const UFRxDocument* open = file ? file->RefdDocument() : nullptr;
      return open ? UloRef<QNxComponent>(SVxDocUtil::DocumentOf(open)->GetPrimaryDesignUnit()) : nullptr;
    };
  }

  void DocumentComes(GZxSceneDoc* document, bool isNew) override {
    UloDatabase* database = document->GetUloDb();
    // Both are looked up before they are made, so existing ones are kept; isNew plays no part, and
    // an older document that lacks one gets it as well.
    if (!UFRxRep::Find(database)) UFRxRep::Create(database);
    if (!OWxPropertyManager::Find(database, {})) OWxPropertyManager::CreateDefault(database);
  }

  void WillBeAt(GZxSceneDoc* document, const std::wstring& path) override {
    if (UFRxRep* files = GetUFRxRep(document)) files->ReferFrom(path);
  }

  UFRxRep* GetUFRxRep(GZxSceneDoc* document) override { return UFRxRep::Find(document->GetUloDb()); }
  UFRxCompSettings* GetCompSettings(GZxSceneDoc* document) override { return UFRx::ComponentOf(document->GetUloDb()); }
  OWxPropertyManager* GetPropertyManager(GZxSceneDoc* document, const std::wstring& name) override {
    return OWxPropertyManager::Find(document->GetUloDb(), name);
  }
};

// Nothing here deletes the object, so the installed pointer does not dangle while other statics
// are destroyed at exit.
[[maybe_unused]] DocServices* const services = new DocServices;
}  // namespace
