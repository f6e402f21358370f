# Follows the recorder where a robot stands behind the module: it does what the calls ask, takes its time, and answers.
from time import monotonic as _now
from types import SimpleNamespace as _Thing

Event = _runtime.Event
Thread = _runtime.start_thread
# What the program wants to hear of, by the name of the call that said so: an event for each function.
_events = {}
_is_busy = False
# When the robot answered last, in seconds.
_answered = 0.0


def _named(owner, get, title):
    value = get(owner)
    if hasattr(value, "__dict__"):
        value._made = getattr(owner, "_made", "") + title
    return value


# A class's own fields have no values that tell them apart: a number becomes one of its own, the others go by their names.
for _kind in set(_types.values()):
    for _name, _value in list(vars(_kind).items()):
        _title = _kind.__name__ + "." + _name
        if type(_value) is int:
            _constants[_title] = _number = len(_constants)
            setattr(_kind, _name, _number)
        elif type(_value) in _types.values() and not isinstance(_value, (_Constant, str)):
            _value._made = _title
        elif isinstance(_value, property):
            # Devices are told apart by the port that they were made with.
            setattr(_kind, _name, property(lambda itself, get=_value.fget, title=_title: _named(itself, get, title)))


def _plain_value(value):
    return value if isinstance(value, (int, float, str)) else getattr(value, "_made", None) or _shown(value)


class _Seen(_Thing):
    def __init__(self, values):
        super().__init__(**{key: _constants.get(value, value) if isinstance(value, str) else value for key, value in values.items()})

    def matches(self, kind):
        return _plain_value(kind) in self.kinds


def _nothing(returns):
    """What a robot answers that has no such device."""
    return [] if returns.endswith("[]") else {"number": 0, "count": 0, "boolean": False, "text": ""}.get(returns)


def _stay():
    """The program goes on while its robot does, and while it listens for something."""
    _runtime.keep_running(_is_busy or bool(_events))


def _hear(message):
    global _is_busy
    _is_busy = message["isBusy"]
    _stay()
    for title in message["events"]:
        events = _events.get(title, [])
        if events and "turn" in message:
            events = [events[message["turn"] % len(events)]]
        for event in events:
            event.broadcast()


_runtime.on_message("RobotNews", _hear)


def _perform(text, title, itself, values, keywords, row):
    global _answered
    if itself is not None and title == type(itself).__name__:
        # Two motors that turn as one are known by the first.
        itself._made = text + "".join(getattr(value, "_made", "") for value in values)
    for value in values:
        if callable(value):
            event = _runtime.Event()
            event(value)
            _events.setdefault(title, []).append(event)
            _stay()
            # Of a match's two periods the driver's comes first, and is on where no field says otherwise.
            if title == "Competition":
                Thread(value)
            break
    if title.endswith(".program_stop"):
        _runtime.stop_program()
    if "." not in title or title == type(itself).__name__:
        return _runtime.send("RecordedCall", call=text)
    answer = _runtime.request(
        "RecordedCall",
        call=text,
        title=title,
        device=getattr(itself, "_made", ""),
        values=[_plain_value(value) for value in values],
        keywords={key: _plain_value(value) for key, value in keywords.items()},
        pause=1000 * (_now() - _answered),
    )["answer"]
    _answered = _now()
    if answer is None:
        return _nothing(row.get("returns", "void"))
    if isinstance(answer, list):
        return [_Seen(each) for each in answer]
    return _Seen(answer) if isinstance(answer, dict) else _constants.get(answer, answer)
