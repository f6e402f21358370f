"""Finds the async twin of whatever a program calls."""

from functools import partial, wraps
from types import BuiltinFunctionType, FunctionType, MethodType, coroutine


def pair(twin):
    def attach(plain):
        twin.__defaults__ = plain.__defaults__
        twin.__kwdefaults__ = plain.__kwdefaults__
        twin.__qualname__ = plain.__qualname__
        # Not under a fixed name: functools.wraps would copy it onto a wrapper, whose own twin it would replace.
        plain.__dict__[f"twin {id(plain)}"] = twin
        return plain

    return attach


def pair_lambda(plain, twin):
    return pair(coroutine(twin))(plain)


def waits(twin):
    """Makes a call that looks blocking out of an async function."""

    @wraps(twin)
    def plain(*arguments, **keywords):
        raise RuntimeError(
            "This command has to wait, and cannot do so here (in a generator, a property or a sort key). "
            "Move it into an ordinary function."
        )

    plain.__dict__[f"twin {id(plain)}"] = twin
    return plain


def _twin_of(function):
    return function.__dict__.get(f"twin {id(function)}") if type(function) is FunctionType else None


async def _call_plain(function, /, *arguments, **keywords):
    return function(*arguments, **keywords)


async def _construct(cls, initialise, /, *arguments, **keywords):
    instance = cls.__new__(cls, *arguments, **keywords)
    if isinstance(instance, cls):
        await initialise(instance, *arguments, **keywords)
    return instance


def waiting(callee):
    """What to call in place of `callee` to get something to await."""
    kind = type(callee)
    if kind is FunctionType:
        if twin := _twin_of(callee):
            return twin
    elif kind is MethodType:
        if twin := _twin_of(callee.__func__):
            return MethodType(twin, callee.__self__)
    elif kind is partial:
        return partial(waiting(callee.func), *callee.args, **callee.keywords)
    elif kind is not BuiltinFunctionType:
        if twin := _twin_of(kind.__call__):
            return MethodType(twin, callee)
        if isinstance(callee, type) and kind.__call__ is type.__call__ and (twin := _twin_of(callee.__init__)):
            return partial(_construct, callee, twin)
    return partial(_call_plain, callee)
