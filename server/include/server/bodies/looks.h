// Players who change their looks or their name, as the director tells it.
#pragma once

class AreaServer;

class Looks {
public:
    explicit Looks(AreaServer& area);
};
