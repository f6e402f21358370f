"""Lets go of a program that has ended, with all that it holds, and leaves Python as it was before.

Python runs code of what nobody holds any more: each `finally`, the ends of `with` blocks and of generators, and `__del__`. It could
move the robot, print into the next run, or never end. So in this last moment nothing of the program gets beyond its start.
"""

import gc
import random
import sys
from asyncio import Handle
from contextlib import contextmanager
from operator import is_not
from os.path import dirname
from types import ModuleType

_monitoring = sys.monitoring
_TOOL = _monitoring.DEBUGGER_ID
_EVENTS = _monitoring.events
_WATCHED = (_EVENTS.PY_START, _EVENTS.PY_RESUME, _EVENTS.INSTRUCTION)

# Python's own library and this package may go on: they keep their records right, and what they send gets nowhere.
_TRUSTED = ("/lib/", "<frozen ", dirname(__file__))

_RECURSION_LIMIT = sys.getrecursionlimit()
_modules = {}
_contents = []


def remember():
    """What there is now is what each program begins with."""
    sys.unraisablehook = _tell
    _modules.update(sys.modules)
    _contents.extend((vars(module), dict(vars(module))) for module in _modules.values() if type(module) is ModuleType)
    # It stays for good, so nobody needs to look again and again whether it is still wanted.
    gc.freeze()


def _restore():
    for name in sys.modules.keys() - _modules.keys():
        del sys.modules[name]
    sys.modules.update(_modules)
    for names, before in _contents:
        if len(names) != len(before) or any(map(is_not, names.values(), before.values())):
            for name in names.keys() - before.keys():
                del names[name]
            names.update(before)
    sys.setrecursionlimit(_RECURSION_LIMIT)
    random.seed()


def _refuse(code, *_):
    if not code.co_filename.startswith(_TRUSTED):
        # The one exception that Python takes for the end of a coroutine, and tells nobody about.
        raise GeneratorExit


def _tell(failure):
    """Python describes each `__del__` that fails. For thousands that are refused it would take seconds, and the next Start waits."""
    if failure.exc_type is not GeneratorExit:
        sys.__unraisablehook__(failure)


@contextmanager
def last_moment():
    """In here, whoever leads to the program gives it up."""
    sys.settrace(None)
    sys.setprofile(None)
    # Python would also look for what is lost in the middle of `_refuse`, which nothing watches.
    gc.disable()
    _monitoring.use_tool_id(_TOOL, __name__)
    for event in _WATCHED:
        _monitoring.register_callback(_TOOL, event, _refuse)
    _monitoring.set_events(_TOOL, sum(_WATCHED))
    yield
    _restore()
    gc.collect()
    # The computer's clock still has these.
    for each in gc.get_objects():
        if isinstance(each, Handle):
            each.cancel()
    _monitoring.free_tool_id(_TOOL)
    gc.enable()
