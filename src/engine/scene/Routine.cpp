#include "engine/scene/Component.h"

bool Routine::Step(Handle handle)
{
    auto& promise = handle.promise();
    if (promise.Inner && Step(promise.Inner))
        return true;
    promise.Inner = {};
    if (!promise.Waiting.IsOver())
        return true;
    promise.Waiting = NextFrame();
    handle.resume();
    return !handle.done();
}

std::exception_ptr Routine::Error() const { return _handle.promise().Error; }
Component& Routine::Owner() const { return _handle.promise().Owner; }

bool Routine::promise_type::Inside::await_ready()
{
    if (&Inner.Owner() != &Outer.Owner)
    {
        auto elsewhere = Outer.Owner.StartRoutine(std::move(Inner));
        Outer.Waiting = Ended(elsewhere);
        return !elsewhere;
    }
    if (!Inner.Step())
        return true;
    Outer.Inner = Inner._handle;
    return false;
}

void Routine::promise_type::Inside::await_resume()
{
    if (Inner._handle && Inner.Error())
        std::rethrow_exception(Inner.Error());
}
