// One HTTP GET, by the page's fetch.
#include "net/http_get.h"

#include <emscripten.h>

#include "core/json.h"

// Runs one GET through the page's Module.net, which keeps the running fetch under a number. The
// constructor checks the address and starts it, and poll() asks whether it is over. On the first
// yes poll() copies error, status and body to this side, where the getters read them. Number 0
// means that nothing was started, and must not be looked up on the page.
EM_JS(int, net_get,
      (const char* url, const char* headers, int follow, double timeout_ms, double standstill_ms, double largest), {
          return Module.net.get(UTF8ToString(url), JSON.parse(UTF8ToString(headers)), follow, timeout_ms, standstill_ms,
                                largest);
      });
// The fetch is aborted first, while its number can still be looked up.
EM_JS(void, net_drop_get, (int get), {
    Module.net.look(get).stop.abort();
    Module.net.drop(get);
});
// Number() makes 1 of true and 0 of false. A double also carries sizes beyond an int, such as
// 3000000000 bytes.
EM_JS(double, net_number, (int get, const char* name), { return Number(Module.net.look(get)[UTF8ToString(name)]); });
EM_JS(void, net_led_to, (int get, char* place, int size), { stringToUTF8(Module.net.look(get).led_to, place, size); });
EM_JS(void, net_take_body, (int get, char* place), { Module.net.take_body(get, place); });

struct HttpGet::Transfer {
    explicit Transfer(Request given) : wanted(std::move(given)) {}

    Request wanted;
    int id = 0;
    bool over = false;
    Net::Error error = Net::Error::NONE;
    int status = 0;
    std::string body;

    std::int64_t number(const char* name) const { return static_cast<std::int64_t>(net_number(id, name)); }
};

HttpGet::HttpGet(Request request) : _transfer(std::make_shared<Transfer>(std::move(request))) {
    const Request& wanted = _transfer->wanted;
    // Refused here, the transfer is over at once and its id stays 0, so the page never hears of
    // it.
    if (!wanted.url.starts_with("http://") && !wanted.url.starts_with("https://")) {
        _transfer->over = true;
        _transfer->error = Net::Error::BAD_ADDRESS;
        return;
    }
    Value headers = Value::object();
    for (const auto& [name, value] : wanted.headers) headers.set(name, value);
    _transfer->id = net_get(wanted.url.c_str(), Json::write(headers).c_str(), wanted.may_go_to != nullptr,
                            static_cast<double>(wanted.timeout_ms), static_cast<double>(wanted.standstill_ms),
                            static_cast<double>(wanted.largest));
}

HttpGet::~HttpGet() {
    if (_transfer->id) net_drop_get(_transfer->id);
}

bool HttpGet::poll() {
    Transfer& transfer = *_transfer;
    // `over` is tested first: it spares the page a question about id 0, and the result is copied
    // only once.
    if (transfer.over || !transfer.number("over")) return transfer.over;
    transfer.over = true;
    transfer.error = static_cast<Net::Error>(transfer.number("error"));
    transfer.status = static_cast<int>(transfer.number("status"));
    // Room for 2047 bytes and the closing zero, which stringToUTF8 always writes and by which the
    // string is then trimmed.
    std::string place(2048, '\0');
    net_led_to(transfer.id, place.data(), static_cast<int>(place.size()));
    place.resize(place.find('\0'));
    // An empty may_go_to must not be called; this relies on `place` being empty when following was
    // not allowed.
    if (!place.empty() && !transfer.wanted.may_go_to(place)) {
        transfer.status = 302;  // the page went there by itself, and what it brought is not wanted
    } else if (transfer.error == Net::Error::NONE) {
        // The page writes straight into the string, so it needs its full size beforehand. After an
        // error the body stays empty.
        transfer.body.resize(static_cast<std::size_t>(received()));
        net_take_body(transfer.id, transfer.body.data());
    }
    return true;
}

Net::Error HttpGet::error() const { return _transfer->error; }
int HttpGet::status() const { return _transfer->status; }
const std::string& HttpGet::body() const { return _transfer->body; }
// Moves the body out, so body() is of no use afterwards.
std::string HttpGet::take_body() { return std::move(_transfer->body); }
std::int64_t HttpGet::received() const { return _transfer->id ? _transfer->number("received") : 0; }
std::int64_t HttpGet::announced() const { return _transfer->id ? _transfer->number("announced") : -1; }
