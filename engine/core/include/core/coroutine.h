// The language's coroutine support, also where the standard library has none yet (the browser's toolchain).
#pragma once

#if __has_include(<coroutine>)
#include <coroutine>
#else

#include <cstddef>

// The compiler looks for these names in std, and lowers them through its own builtins.
namespace std {

template <class Result, class... Args>
struct coroutine_traits {
    using promise_type = typename Result::promise_type;
};

template <class Promise = void>
class coroutine_handle;

template <>
class coroutine_handle<void> {
public:
    constexpr coroutine_handle() noexcept = default;
    constexpr coroutine_handle(nullptr_t) noexcept {}

    static constexpr coroutine_handle from_address(void* address) noexcept {
        coroutine_handle handle;
        handle._frame = address;
        return handle;
    }
    constexpr void* address() const noexcept { return _frame; }
    constexpr explicit operator bool() const noexcept { return _frame != nullptr; }

    bool done() const noexcept { return __builtin_coro_done(_frame); }
    void resume() const { __builtin_coro_resume(_frame); }
    void operator()() const { resume(); }
    void destroy() const { __builtin_coro_destroy(_frame); }

    friend constexpr bool operator==(coroutine_handle a, coroutine_handle b) noexcept { return a._frame == b._frame; }

private:
    void* _frame = nullptr;
};

template <class Promise>
class coroutine_handle : public coroutine_handle<> {
public:
    using coroutine_handle<>::coroutine_handle;

    static coroutine_handle from_promise(Promise& promise) noexcept {
        return from_address(__builtin_coro_promise(const_cast<void*>(static_cast<const volatile void*>(&promise)),
                                                   alignof(Promise), true));
    }
    static constexpr coroutine_handle from_address(void* address) noexcept {
        coroutine_handle handle;
        static_cast<coroutine_handle<>&>(handle) = coroutine_handle<>::from_address(address);
        return handle;
    }
    Promise& promise() const noexcept {
        return *static_cast<Promise*>(__builtin_coro_promise(address(), alignof(Promise), false));
    }
};

struct suspend_never {
    constexpr bool await_ready() const noexcept { return true; }
    constexpr void await_suspend(coroutine_handle<>) const noexcept {}
    constexpr void await_resume() const noexcept {}
};

struct suspend_always {
    constexpr bool await_ready() const noexcept { return false; }
    constexpr void await_suspend(coroutine_handle<>) const noexcept {}
    constexpr void await_resume() const noexcept {}
};

}  // namespace std

#endif
