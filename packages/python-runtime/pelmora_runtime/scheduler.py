"""One run of a program: its threads take turns, and between two turns the host's messages get in."""

import heapq
import itertools
import json
from collections import deque
from math import inf
from time import monotonic
from types import coroutine

from .twins import waiting

# Seconds. After this long a busy thread lets the others, and the host, have a turn.
TURN = 0.004
# Marks and printed text go out at most this often, watched values less often.
DRAW_INTERVAL = 0.025
VALUES_INTERVAL = 0.1

# For a program that lives in its host's time: for so many seconds at most the host may go on without asking.
LONGEST_REST = 0.5
# Threads that wake each other, or wait for no time at all, get so many turns in one of the host's moments.
MOST_PASSES = 40

# A program that prints or sends more than this between two drawings is slowed down, or the page would drown. The next flood also
# waits until the page has heard the last one.
FLOOD = 400

# Text goes out at once while there is little of it: a long step may follow, and until that is over nothing else gets out.
# So many pieces at first, and so many more with each drawing.
PROMPT_TEXTS, MORE_PROMPT_TEXTS = 40, 2

# The numbers of PyWorkerHighlightState.
UNMARKED, ACTIVE, QUEUED = range(3)


@coroutine
def suspend():
    """Gives up the turn. The thread goes on once somebody puts it among the ready ones."""
    yield


class Thread:
    def __init__(self, run, steps):
        self.run = run
        self.steps = steps
        self.is_done = False
        # It has used up its last turn.
        self.is_busy = False
        self.mark = None

    def stop(self):
        """Ends the thread where it is. A thread that stops itself ends at its next wait."""
        if not self.is_done:
            self.run.retire(self)
            # Python would run the `finally` parts of a coroutine that nobody holds, and these could move the robot.
            self.run.dropped.append(self.steps)


class Run:
    # Hands a message on in the middle of a turn. Set by the host.
    tell_now = None

    def __init__(self, settings):
        self.is_stepping = bool(settings.get("stepping"))
        self.can_input = bool(settings.get("canInput"))
        self.virtual_clock = 0.0 if settings.get("virtualTime") else None
        self.skips_waits = settings.get("virtualTime") is True
        # Up to where virtual time may go on. When it is the host's, each of its moments moves this on.
        self.horizon = 0.0 if settings.get("virtualTime") == "host" else inf
        self.moment = None
        # The host's time goes on. What it tells meanwhile is heard, but nobody runs before it has told how far: a wait that began
        # now would begin in the past.
        self.awaits_moment = False
        self.passes = 0
        self.is_busy = False
        self.time_limit = settings.get("timeLimit")
        self.began = monotonic()
        self.turn_ends = 0.0
        # A busy thread gets its time once for each of the host's steps. Many answers may come between two of them.
        self.busy_turn = TURN

        self.threads = set()
        self.dropped = []
        self.current = None
        self.ready = deque()
        self.asleep = []  # a heap of (when, order, thread)
        self.watching = []  # (thread, condition, deadline)
        self.held = []  # before a block, until the next step
        self.order = itertools.count()
        self.keeps_running = False
        self.end = None
        self.error = None

        self.listeners = {}
        self.latest = {}
        self.replies = {}
        self.outbox = []
        self.printed = []
        self.traffic = 0
        self.has_listener = bool(settings.get("hasListener"))
        self.is_unheard = False
        self.prompt_texts = PROMPT_TEXTS
        self.marks = {}
        self.readings = {}
        self.read_variables = None
        # The program's globals. Python's library remembers some functions and classes, and these lead here.
        self.names = {"__name__": "__main__"}
        self.next_drawing = 0.0
        self.next_values = 0.0
        self.told_paused = False
        self.told_standstill = False

    def now(self):
        return monotonic() - self.began if self.virtual_clock is None else self.virtual_clock

    # Threads.

    def spawn(self, function, arguments=()):
        async def steps():
            await waiting(function)(*arguments)

        return self.adopt(steps())

    def adopt(self, steps):
        thread = Thread(self, steps)
        self.threads.add(thread)
        self.ready.append(thread)
        return thread

    def retire(self, thread):
        thread.is_done = True
        self.threads.discard(thread)

    async def sleep(self, seconds):
        heapq.heappush(self.asleep, (self.now() + seconds, next(self.order), self.current))
        await suspend()

    async def wait_until(self, condition, timeout):
        if not condition():
            self.watching.append((self.current, condition, None if timeout is None else self.now() + timeout))
            await suspend()
            return bool(condition())
        await self.breathe()
        return True

    async def breathe(self):
        # 16 passes of a loop count as four turns, on a slow computer too.
        self.passes += 4
        if self.traffic > FLOOD or monotonic() > self.turn_ends:
            if self.skips_waits:
                self.virtual_clock += TURN
            self.current.is_busy = True
            self.ready.append(self.current)
            await suspend()

    async def reach_block(self, block):
        thread = self.current
        if self.is_stepping:
            thread.mark = (block, QUEUED)
            self.held.append(thread)
            await suspend()
        thread.mark = (block, ACTIVE)

    def step(self, keeps_stepping):
        self.is_stepping = keeps_stepping
        self.ready.extend(self.held)
        self.held.clear()

    def finish(self, end, error=None):
        if self.end is None:
            self.end, self.error = end, error

    def close(self):
        for steps in (*self.dropped, *(thread.steps for thread in self.threads)):
            steps.close()
        self.names.clear()

    # Messages.

    def send(self, message):
        if self.end is None:
            text = json.dumps(message, allow_nan=False)
            self.flush_printed()
            self.outbox.append(text)
            self.traffic += 1

    def print(self, action):
        if self.end is None:
            self.printed.append(action)
            self.traffic += 1
            # What was sent before must arrive before.
            if self.prompt_texts and self.tell_now and not self.outbox:
                self.prompt_texts -= 1
                self.flush_printed()
                self.tell_now(self.outbox.pop())

    def receive(self, message):
        kind = message["command"]
        if kind == "Moment":
            was_awaited, self.awaits_moment = self.awaits_moment, False
            self.moment, self.passes = message["id"], 0
            self.busy_turn = TURN if message["seconds"] > 0 else 0
            self.horizon += message["seconds"]
            # Who goes on with an answer begins its next wait at the time of the answer, not at that of its question.
            if was_awaited or not self.ready:
                self.let_time_pass()
            return
        if kind == "Heard":
            self.is_unheard = False
            return
        self.latest[kind] = message
        if message.get("uuid") in self.replies:
            self.replies[message["uuid"]] = message
        for listener in list(self.listeners.get(kind, ())):
            listener(message)

    def tell(self, command, **fields):
        self.outbox.append(json.dumps({"command": command, **fields}))

    def flush_printed(self):
        if self.printed:
            self.tell("PrintUpdate", actions=self.printed)
            self.printed = []

    def current_marks(self):
        return {} if self.end else dict(thread.mark for thread in self.threads if thread.mark)

    def draw(self):
        self.flush_printed()
        marks = self.current_marks()
        updates = [{"id": block, "state": UNMARKED} for block in self.marks if block not in marks]
        updates += [{"id": block, "state": state} for block, state in marks.items() if self.marks.get(block) != state]
        if updates:
            self.tell("HighlightUpdates", updates=updates)
        self.marks = marks
        if not self.is_unheard:
            self.is_unheard = self.has_listener and self.traffic > FLOOD
            if self.is_unheard:
                self.tell("Flood")
            self.traffic = 0
        self.prompt_texts = min(PROMPT_TEXTS, self.prompt_texts + MORE_PROMPT_TEXTS)

    def report_values(self):
        if self.read_variables:
            readings = {name: read() for name, read in self.readings.items()}
            self.tell("ValuesUpdate", variables=self.read_variables(), readings=readings)

    # Turns.

    def wake(self):
        now = self.now()
        while self.asleep and self.asleep[0][0] <= now:
            self.ready.append(heapq.heappop(self.asleep)[2])
        watching, self.watching = self.watching, []
        for entry in watching:
            thread, condition, deadline = entry
            if thread.is_done:
                continue
            if condition() or (deadline is not None and deadline <= now):
                self.ready.append(thread)
            else:
                self.watching.append(entry)

    def next_wake(self):
        times = [deadline for _, _, deadline in self.watching if deadline is not None]
        if self.asleep:
            times.append(self.asleep[0][0])
        if self.time_limit is not None:
            times.append(self.time_limit)
        return min(times, default=inf)

    def let_time_pass(self):
        when = min(self.next_wake(), self.horizon)
        if self.virtual_clock < when < inf:
            # All that was reckoned before has led to a wait.
            self.virtual_clock, self.passes = when, 0

    def gives_turns(self):
        return self.traffic <= FLOOD and not self.awaits_moment

    def advance(self):
        """Every thread that is ready runs up to its next wait."""
        self.passes += 1
        self.wake()
        if self.virtual_clock is not None and not self.ready:
            self.let_time_pass()
            self.wake()
        if self.time_limit is not None and self.now() >= self.time_limit:
            self.finish("timeLimit")
        for _ in range(len(self.ready) if self.gives_turns() else 0):
            thread = self.current = self.ready.popleft()
            if self.end or thread.is_done:
                continue
            self.turn_ends = monotonic() + (self.busy_turn if thread.is_busy else TURN)
            thread.is_busy = False
            try:
                thread.steps.send(None)
            except StopIteration:
                self.retire(thread)
        self.wake()
        # Reckoning that has led to a wait is over, however much there was of it.
        self.is_busy = self.traffic > FLOOD or (self.passes > MOST_PASSES and bool(self.ready))
        if not self.threads and not self.keeps_running:
            self.finish("finished")

    def report(self):
        """Tells the host what is due. Answers the seconds until the next turn, or None to wait for a message."""
        clock = monotonic()
        is_paused = bool(self.held) and not self.end
        if self.end or is_paused != self.told_paused or clock >= self.next_drawing or self.skips_waits:
            self.draw()
            self.next_drawing = clock + DRAW_INTERVAL
        if self.end or clock >= self.next_values:
            self.report_values()
            self.next_values = clock + VALUES_INTERVAL
        if is_paused != self.told_paused and not self.end:
            self.told_paused = is_paused
            self.tell("Paused" if is_paused else "Resumed")
        # While one thread waits for its next step, another may still wait for the robot.
        is_standstill = is_paused and self.threads <= set(self.held)
        if is_standstill != self.told_standstill and not self.end:
            self.told_standstill = is_standstill
            self.tell("Standstill", isOn=is_standstill)
        if self.moment is not None:
            self.end_moment()

        delays = []
        if self.ready and self.gives_turns():
            delays.append(0)
        if self.traffic or self.current_marks() != self.marks:
            delays.append(self.next_drawing - clock)
        if self.read_variables:
            delays.append(self.next_values - clock)
        when = min(self.next_wake(), self.horizon)
        if when < inf and (self.virtual_clock is None or self.virtual_clock < when):
            delays.append(when - self.now() if self.virtual_clock is None else 0)
        return max(0, min(delays)) if delays else None

    def end_moment(self):
        """Told after all that the threads have sent in it. Who is always busy does not hold up the time."""
        if self.end or (not self.is_busy and (self.ready or self.virtual_clock < self.horizon)):
            return
        self.virtual_clock = self.horizon
        # Who waits for a step may go on at any time. Who waits for an answer, or for a time, does not look at anything before.
        rest = 0 if self.is_busy or self.held else min(self.next_wake() - self.horizon, LONGEST_REST)
        self.tell("MomentOver", id=self.moment, rest=rest)
        self.moment, self.awaits_moment = None, True


class _Active:
    run = None


active = _Active()
