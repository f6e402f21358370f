# Follows the recorder where a robot stands behind the module: it does what the calls ask, takes its time, and answers.
from types import SimpleNamespace as _Thing

Event = _runtime.Event
Thread = _runtime.start_thread
# What the program wants to hear of, by the name of the call that said so: an event for each function.
_events = {}
_is_busy = False


def _plain_value(value):
    return value if isinstance(value, (int, float, str)) else _shown(value)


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
    if "." not in title or title == type(itself).__name__:
        return _runtime.send("RecordedCall", call=text)
    answer = _runtime.request(
        "RecordedCall",
        call=text,
        title=title,
        device=getattr(itself, "_made", ""),
        values=[_plain_value(value) for value in values],
        keywords={key: _plain_value(value) for key, value in keywords.items()},
    )["answer"]
    if answer is None:
        returns = row.get("returns", "void")
        return False if returns == "boolean" else _sample(returns, title)
    if isinstance(answer, list):
        return [_Thing(matches=lambda *kinds: True, **each) for each in answer]
    return _constants.get(answer, answer)
