// The client's tests have it, too.
#include "client/link/test_realm.cpp"
