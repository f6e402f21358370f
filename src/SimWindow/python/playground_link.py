"""The way to the playground: commands go out, readings and events come in."""

import math

from pelmora_runtime import Event, keep_running, latest, new_id, on_message, send, wait_until

_finished = set()
_events = {}


def snapshot():
    update = latest("RobotSensorUpdate")
    return update["data"] if update else {"timer": 0, "devices": {}}


def command(device, instruction, port=None, /, **param):
    """Goes on when the playground has finished the command. The readings then show what it has done."""
    own_id = new_id()
    send("RerozIommand", device=device, instruction=instruction, param=param, port=port, id=own_id)
    wait_until(lambda: own_id in _finished)
    _finished.discard(own_id)


def number(value):
    """Blocks may hand over a number as words."""
    try:
        result = float(value)
    except (TypeError, ValueError):
        raise TypeError(f"{value!r} is not a number.") from None
    if not math.isfinite(result):
        raise ValueError(f"The robot cannot work with {value!r}.")
    return result


def choice(value, choices):
    """What the table has for one of the constants."""
    if not isinstance(value, str) or value not in choices:
        raise ValueError(f"Use {' or '.join(choices)} here, not {value!r}.")
    return choices[value]


def tidy(value, decimals=2):
    """Whole numbers print without a point."""
    value = round(value, decimals)
    return int(value) if value == int(value) else value


class Device:
    kind = ""

    def __init__(self, name="", port=1):
        self.name, self.port = name, port

    def _reading(self, field):
        return snapshot()["devices"][str(self.port)][field]

    def _command(self, instruction, **param):
        command(self.kind, instruction, self.port, **param)

    def _on(self, event, callback, arguments=()):
        _events.setdefault((self.port, event), Event())(callback, arguments)
        keep_running()


def _on_feedback(message):
    event = _events.get((message["data"]["port"], message["data"]["event"]))
    if event:
        event.broadcast()


def _on_readings(message):
    # "Drive forward" as a program's last line drives on until Stop.
    is_moving = any(device.get("isMoving") for device in message["data"]["devices"].values())
    keep_running(bool(_events) or is_moving)


on_message("RerozIommandStatus", lambda message: _finished.add(message["id"]))
on_message("WorldFeedback", _on_feedback)
on_message("RobotSensorUpdate", _on_readings)
