#include "page_fields.h"

PageFields::PageFields(Screen& screen) : _screen(screen) {}
PageFields::~PageFields() = default;
void PageFields::follow() { (void)_screen; }
