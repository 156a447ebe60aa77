// Where all sockets of the process are at work.
#pragma once

#include <boost/asio/io_context.hpp>
#include <boost/asio/thread_pool.hpp>

namespace Net {

boost::asio::io_context& loop();

// For what may take long: names are looked up here.
boost::asio::thread_pool& helpers();

}  // namespace Net
