"""The side that JavaScript talks to: loads a program with its robot's modules, gives it turns, reports its end."""

import ast
import builtins
import functools
import importlib.util
import itertools
import json
import math
import random  # Nearly every program imports it, and Start should not wait for that.
import sys
import time
import zipimport
from collections import deque
from types import BuiltinFunctionType, CoroutineType

from . import ending, on_message, sleep, stop_program
from .rewrite import TWIN_PREFIX, compile_waiting
from .scheduler import Run, active
from .twins import pair, pair_lambda, waiting, waits

# Programs for controllers import it under this name.
sys.modules["urandom"] = random

FILE_NAME = "main.py"
# The monitor shows no more of a list than this, and a traceback no more calls.
LONGEST_LIST = 200
LONGEST_TRACEBACK = 12


@functools.lru_cache(maxsize=64)
def _compile_module(name, source):
    return compile_waiting(ast.parse(source, f"{name}.py"), f"<{name}>", False)


class _RobotModules:
    """Lets `import` find the modules that came with the program."""

    sources = {}

    def find_spec(self, name, path=None, target=None):
        return importlib.util.spec_from_loader(name, self) if name in self.sources else None

    def create_module(self, spec):
        return None

    def exec_module(self, module):
        exec(_compile_module(module.__name__, self.sources[module.__name__]), module.__dict__)

    def use(self, sources):
        for name in sources:
            sys.modules.pop(name, None)
        self.sources = sources


class _Console:
    def write(self, text):
        for index, line in enumerate(text.split("\n")):
            if index:
                active.run.print({"action": "newline"})
            if line:
                active.run.print({"action": "print", "text": line})
        return len(text)

    def flush(self):
        pass


_modules = _RobotModules()
_typed_lines = deque()


@waits
async def _input(prompt=""):
    if not active.run.can_input:
        raise RuntimeError("input() does not work here: there is no keyboard to read from.")
    print(prompt, end="")
    active.run.send({"command": "InputWanted"})
    await active.run.wait_until(lambda: _typed_lines, None)
    return _typed_lines.popleft()


@waits
async def _highlight_block(block):
    await active.run.reach_block(block)


def _unhighlight_block(block):
    thread = active.run.current
    if thread.mark and thread.mark[0] == block:
        thread.mark = None


def _begin(run):
    active.run = run
    vars(builtins).update(
        __waiting__=waiting,
        __pair__=pair,
        __pair_lambda__=pair_lambda,
        __is_built_in__=lambda called: type(called) is BuiltinFunctionType or called is super,
        # Reading the clock costs more than a pass of a small loop, so only every 16th pass does.
        __due__=functools.partial(next, itertools.cycle([False] * 15 + [True])),
        __breathe__=run.breathe,
        input=_input,
        exit=lambda code=None: stop_program(),
        quit=lambda code=None: stop_program(),
        highlight_block=_highlight_block,
        unhighlight_block=_unhighlight_block,
    )


def _shown(value, depth=0):
    """The value as the monitor takes it; None for what it does not show."""
    if isinstance(value, (bool, str)):
        return value
    if isinstance(value, int):
        return value if value.bit_length() < 1000 else "Infinity"
    if isinstance(value, float):
        return value if math.isfinite(value) else str(value)
    if isinstance(value, (list, tuple)) and depth < 2:
        return [_shown(item, depth + 1) for item in value[:LONGEST_LIST]]
    return None


def _describe(error):
    """Only the program's own lines are named: the student did not write the rest."""
    calls = []
    is_at_entry = False
    trace = error.__traceback__
    while trace:
        code = trace.tb_frame.f_code
        if code.co_filename == FILE_NAME:
            is_at_entry = trace.tb_lineno == code.co_firstlineno
            name = code.co_name
            calls.append((trace.tb_lineno, name[len(TWIN_PREFIX) : -2] if name.startswith(TWIN_PREFIX) else name))
        trace = trace.tb_next
    # Python refuses a call where it stands. In a twin, the check at its beginning comes to that.
    if isinstance(error, RecursionError) and is_at_entry and len(calls) > 1:
        calls.pop()
    message = str(error)
    if isinstance(error, (NameError, AttributeError, ImportError)):
        import traceback  # It takes its time, which a start has not.

        # With Python's guess at the name that was meant.
        message = str(traceback.TracebackException.from_exception(error, limit=0))
    if isinstance(error, SyntaxError) and error.filename == FILE_NAME:
        message = error.msg
        calls.append((error.lineno, None))
    name = type(error).__name__
    lines = [
        f'  File "{FILE_NAME}", line {line}' + (f", in {function}" if function else "")
        for line, function in calls[-LONGEST_TRACEBACK:]
    ]
    return {
        "name": name,
        "message": message,
        "line": calls[-1][0] if calls else None,
        "traceback": "\n".join(["Traceback (most recent call last):", *lines, f"{name}: {message}" if message else name]),
    }


# Given back when a program has filled the memory: to tell of it takes some.
_reserve = bytearray(2**21)


def _guarded(action):
    try:
        action()
    except SystemExit:
        active.run.finish("finished")
    except BaseException as error:
        if isinstance(error, MemoryError):
            _reserve.clear()
        active.run.finish("error", _describe(error))


def prepare(sources):
    """Compiles modules ahead of the first run. A faulty one shows when a program imports it."""
    for name, source in json.loads(sources).items():
        try:
            _compile_module(name, source)
        except SyntaxError:
            pass


def start(settings):
    settings = json.loads(settings)
    run = Run(settings)
    _begin(run)
    _modules.use(settings.get("modules") or {})
    _typed_lines.clear()
    on_message("Input", lambda message: _typed_lines.append(message["text"]))

    def load():
        tree = ast.parse(settings["code"], FILE_NAME)
        # What Python refuses in the text as it stands, it says best about that text.
        compile(tree, FILE_NAME, "exec", dont_inherit=True)
        code = compile_waiting(tree, FILE_NAME, True)
        scope = run.names
        if settings.get("reportsValues"):
            stored = (node for node in ast.walk(tree) if isinstance(node, ast.Name))
            names = sorted({node.id for node in stored if isinstance(node.ctx, ast.Store)})
            run.read_variables = lambda: {
                name: shown for name in names if (shown := _shown(scope.get(name))) is not None
            }

        async def main():
            steps = eval(code, scope)
            if isinstance(steps, CoroutineType):
                await steps

        run.adopt(main())

    _guarded(load)


def receive(message):
    _guarded(lambda: active.run.receive(json.loads(message)))


def step(keeps_stepping):
    active.run.step(keeps_stepping)
    # The next pause is news again, however soon it comes.
    active.run.told_paused = False


def hear_now(tell):
    """What cannot wait for the end of the turn goes to this function, as text."""
    Run.tell_now = staticmethod(tell)


def stop():
    active.run.finish("stopped")


def turn():
    run = active.run
    if not run.end:
        _guarded(run.advance)
    delay = run.report()
    messages, run.outbox = ",".join(run.outbox), []
    state = json.dumps({"delay": delay, "end": run.end, "error": run.error})
    return f'{{"messages":[{messages}],{state[1:]}'


def forget():
    """To be called after the last turn."""
    with ending.last_moment():
        active.run.close()
        active.run = _nobody
        _modules.sources = {}


# Hears what comes between two programs.
_nobody = Run({})
_nobody.finish("finished")
_begin(_nobody)
time.sleep = sleep
sys.stdout = sys.stderr = _Console()
sys.meta_path.insert(0, _modules)
# Python's library lies in its archive as text, and each program imports it anew.
zipimport._get_module_code = functools.cache(zipimport._get_module_code)
ending.remember()
