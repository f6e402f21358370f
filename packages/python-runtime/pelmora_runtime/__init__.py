"""What a robot's Python module builds on. Such a module is ordinary Python: calls that wait just look blocking.

Its top level runs anew at each run, inside an import, and cannot wait. Conditions and message listeners cannot
wait either; they start a thread or broadcast an event instead.
"""

import itertools
from math import floor

from .scheduler import active
from .twins import waiting, waits

# The names of PyWorkerPrintColorEnum, in its order.
PRINT_COLORS = ("black", "red", "green", "blue", "white", "yellow", "orange", "purple", "cyan")

# Never begins anew, so that the late answer to an earlier run's request fits none of this run.
_ids = itertools.count(1)


def new_id():
    return next(_ids)


# Time and threads.


def now():
    """Seconds since the run began."""
    return active.run.now()


@waits
async def sleep(seconds):
    await active.run.sleep(max(0, seconds))


@waits
async def wait_until(condition, timeout=None):
    """Looks at the condition after every message and every turn. Answers False when the seconds ran out."""
    return await active.run.wait_until(condition, timeout)


def start_thread(function, arguments=()):
    """Answers the thread, which has `stop()` and `is_done`. It begins when its starter next waits."""
    if not callable(function):
        raise TypeError("A thread needs the name of a function, without parentheses after it.")
    return active.run.spawn(function, arguments)


def call_later(seconds, function, arguments=()):
    async def later():
        await active.run.sleep(max(0, seconds))
        await waiting(function)(*arguments)

    return start_thread(waits(later))


def keep_running(keeps=True):
    """The run goes on after its last thread, until Stop: a handler waits for its event, or a motor still turns."""
    active.run.keeps_running = keeps


def stop_program():
    """Ends the run. Nothing that the program does afterwards, in an `except` or `finally`, gets out."""
    active.run.finish("finished")
    raise SystemExit


class _Handler:
    def __init__(self, function, arguments):
        self.function, self.arguments = function, arguments
        self.thread = None
        self.is_due = False

    def fire(self):
        self.is_due = True
        if self.is_idle():
            self.thread = start_thread(self.serve)

    def is_idle(self):
        return self.thread is None or self.thread.is_done

    @waits
    async def serve(self):
        while self.is_due:
            self.is_due = False
            await waiting(self.function)(*self.arguments)
            if self.is_due:
                await active.run.sleep(0.001)


class Event:
    """Each handler runs in a thread of its own. One that is still busy runs once more when it is through."""

    def __init__(self, function=None, arguments=()):
        self._handlers = []
        if function is not None:
            self(function, arguments)

    def __call__(self, function, arguments=()):
        if not callable(function):
            raise TypeError("An event needs the name of a function, without parentheses after it.")
        self._handlers.append(_Handler(function, arguments))

    def broadcast(self):
        for handler in self._handlers:
            handler.fire()

    @waits
    async def broadcast_and_wait(self):
        self.broadcast()
        others = [handler for handler in self._handlers if handler.thread is not active.run.current]
        await active.run.wait_until(lambda: all(handler.is_idle() for handler in others), None)


# Messages. Each is a record whose field "command" names its kind.


def send(command, /, **fields):
    active.run.send({**fields, "command": command})


@waits
async def request(command, /, **fields):
    """Sends the message with a fresh "uuid", and answers the message that comes back with the same one."""
    run, uuid = active.run, str(new_id())
    send(command, uuid=uuid, **fields)
    run.replies[uuid] = None
    await run.wait_until(lambda: run.replies[uuid] is not None, None)
    return run.replies.pop(uuid)


def on_message(command, listener):
    active.run.listeners.setdefault(command, []).append(listener)


def latest(command):
    """The newest message of this kind, or None."""
    return active.run.latest.get(command)


def watch(name, read):
    """The host gets `read()` under this name among the readings of each "ValuesUpdate"."""
    active.run.readings[name] = read


# The console. Text goes there by `print`.


def printed(value, precision=None):
    """A value as the robots print it: truth in capitals, a number with so many decimals."""
    if isinstance(value, bool):
        return "TRUE" if value else "FALSE"
    if isinstance(value, (int, float)) and precision is not None:
        decimals = precision if precision >= 0 else 6
        size = value * 10**decimals
        # Halves go up, as where blocks run without Python, which takes them to the even side.
        if abs(size) < 2**52:
            value = floor(size + 0.5) / 10**decimals
        return f"{value:.{decimals}f}"
    return value


def set_print_color(name):
    active.run.print({"action": "color", "color": PRINT_COLORS.index(name)})


def clear_console():
    active.run.print({"action": "clear"})
