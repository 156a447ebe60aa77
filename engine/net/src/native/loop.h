// Where all sockets of the process are at work.
#pragma once

#include <boost/asio/io_context.hpp>
#include <boost/asio/thread_pool.hpp>
#include <functional>

namespace Net {

boost::asio::io_context& loop();

// What lies ready is heard, and what has come through is done. Nobody is kept waiting for long.
void turn();

// Done first thing in the next `wait`: what is said to a peer within a tick leaves together, and after it.
void before_waiting(std::function<void()> work);

// For what may take long: names are looked up here.
boost::asio::thread_pool& helpers();

}  // namespace Net
