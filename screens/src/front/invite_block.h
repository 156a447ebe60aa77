// Where an invite is typed in. It opens below its button, and asks the site where the code leads.
#pragma once

#include <string>

#include "client/site/realm_directory.h"
#include "core/task.h"
#include "screens/forms/form_field.h"
#include "ui/button.h"
#include "ui/label.h"

class InviteBlock final : public Column {
public:
    InviteBlock(RealmDirectory& directory, bool dev);

    Signal<const std::string&, const std::string&> invite_entered;  // where it leads, and the code

    void open(bool begins_typing);
    void type(const std::string& code, const std::string& address);

private:
    class Disclosure;

    void _close();
    Task<> _go();
    void _refuse(const std::string& why, FormField& at_fault);
    void _enter(const std::string& director, const std::string& code);

    RealmDirectory& _directory;
    Column& _form;
    Disclosure* _disclosure;
    FormField* _code;
    FormField* _address = nullptr;  // for developers
    Label* _failure;
    bool _resolving = false;
    TaskOwner _tasks;
};
