#include "app/text_key.h"

#include "host/record.h"

void DescribeValue(host::Fields& fields, TextKey& text)
{
    std::string path = text.isEmpty() ? std::string() : text.Table + "/" + text.Key;
    fields.Value(path);
    if (!fields.isReading()) return;
    const size_t slash = path.find('/');
    if (slash == path.npos && !path.empty()) fields.Fail("expected a text like \"Table/Key\"");
    text = path.empty() ? TextKey() : TextKey{path.substr(0, slash), path.substr(slash + 1)};
}
