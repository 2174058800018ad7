/*
 * Writes a letter as a text file: a To line, a blank line and the text. The leading time sorts the
 * files by age.
 */
#include "host/outside/outbox.h"

#include "host/clock.h"
#include "host/data/files.h"
#include "host/language/format.h"

namespace host {

void Outbox::Post(std::string_view topic, std::string_view recipient, std::string_view text) const
{
    WriteFile(folder_ / Format("{0}-{1}.txt", clock().now().GetText("yyyy-MM-dd-HHmmss"), topic),
              Format("To: {0}\n\n{1}\n", recipient, text));
}

} // namespace host
