// What clients report of a connection that failed: each report is a file in the realm's folder.
#pragma once

class LocalRealm;

class Reports {
public:
    explicit Reports(LocalRealm& realm);
};
