#include "page_realm.h"

#include "client/stage/played_line.h"

PageRealm::PageRealm()
    : session([this](const std::string&) {
          return std::make_unique<PlayedLine>([this](const std::string& type, const Value&) {
              const auto answer = answers.find(type);
              return answer == answers.end() ? DirectorAnswer() : answer->second;
          });
      }) {
    session.director.connect();
    set_stepping(true);
}

PlayerAccount PageRealm::player(const std::string& name) {
    PlayerAccount account;
    account.id = "page-" + name;
    account.session_token = "page";
    account.display_name = name;
    account.character_seed = "5eed0fa11e11f005";
    account.under_13 = false;
    account.login_provider = "email";
    account.login_identity_email = "the.little.hedgewitch.of.the.valley@post.tev.example";
    return account;
}
