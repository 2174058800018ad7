// Hyperlink: a text whose links can be touched.

#include "host/device.h"
#include "host/widgets/text.h"

namespace {

/// Opens the link that is touched in the text beside it.
class InkwellHyperLinkHelper final : public host::Behaviour, public host::IPointerClick {
    void OnPointerClick(const host::Pointer& pointer) override
    {
        if (const std::string_view link = text_->LinkAt(pointer.position); !link.empty())
            host::device().OpenUrl(std::string(link));
    }
    host::Child<host::Text> text_{*this, "."};
};

HOST_BEHAVIOUR(InkwellHyperLinkHelper);

} // namespace
