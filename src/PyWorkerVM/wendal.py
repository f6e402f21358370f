"""The workcell's arm, as its Python programs see it. Lengths are millimetres, angles degrees."""

from enum import Enum as _Enum

import pelmora_runtime as _runtime
from pelmora_runtime import Event

TimeUnits = _Enum("TimeUnits", {"SECONDS": 1000, "MSEC": 1})
EndEffectorType = _Enum("EndEffectorType", {"MAGNET": 1, "PEN": 7})
SECONDS, MSEC = TimeUnits
MAGNET, PEN = EndEffectorType


class ArmError(Exception):
    """The arm did not do what it was told."""


# By the name that the page gives the failure.
_ADVICE = {
    "InvalidPositionError": "The arm cannot reach this place.",
    "InvalidPathError": "The arm cannot get there in a straight line. Move to a place in between first.",
    "ControlStopError": "The arm has been stopped for safety.",
    "ZeroNeededError": "The arm must be zeroed before it can move.",
    "CommandFailedError": "The arm could not finish this.",
    "CommandFailedToStartError": "The arm could not begin this.",
    "InvalidParameterError": "This value is too large or too small for the arm.",
    "InvalidPoseTransition": "The arm cannot turn its tool that far.",
}
for _name in _ADVICE:
    _base = globals()["CommandFailedError"] if _name == "CommandFailedToStartError" else ArmError
    globals()[_name] = type(_name, (_base,), {})


def _number(value):
    if isinstance(value, (int, float)) and value - value == 0:
        return value + 0
    raise TypeError(f"Expected a number, but got {value!r}.")


def _value(word, kind):
    if isinstance(word, kind):
        return word.value
    raise ValueError(f"Expected {' or '.join(kind.__members__)}, but got {word!r}.")


def _ask(command, **fields):
    reply = _runtime.request(command, **fields)
    if reply["completed"]:
        return reply.get("value") == "1"
    # A failure of the page itself comes as a whole record, which names none of the arm's errors.
    name = str(reply["error_name"])
    raise globals()[name](_ADVICE[name]) if name in _ADVICE else ArmError("The arm does not answer.")


def _status():
    return _runtime.latest("StatusUpdate")["status"]


def _when(command, callback, arguments=()):
    event = Event(callback, arguments)
    _runtime.on_message(command, lambda _: event.broadcast())
    _runtime.keep_running()


def _place(x, y, z):
    return {"x": _number(x), "y": _number(y), "z": _number(z)}


def _angles(yaw, roll, pitch):
    return {"yaw": _number(yaw), "roll": _number(roll), "pitch": _number(pitch)}


def wait(time, units=SECONDS):
    _runtime.sleep(_number(time) * _value(units, TimeUnits) / 1000)


class Thread:
    def __init__(self, callback, arguments=()):
        self._thread = _runtime.start_thread(callback, arguments)

    def stop(self):
        self._thread.stop()


wendal_thread = Thread


class Timer:
    def __init__(self):
        self.clear()

    def time(self, units=SECONDS):
        return round((_runtime.now() - self._began) * 1000) / _value(units, TimeUnits)

    def clear(self):
        self._began = _runtime.now()

    def system(self):
        return int(_runtime.now() * 1000)

    def system_high_res(self):
        return int(_runtime.now() * 1_000_000)

    def event(self, callback, time):
        ring, due = Event(callback), _number(time)

        def watch():
            # The timer may be cleared meanwhile.
            while (left := due - self.time(MSEC)) > 0.001:
                _runtime.sleep(left / 1000)
            ring.broadcast()

        _runtime.start_thread(watch)


class Brain:
    """The arm has no brain of its own: this is the program's console and timer."""

    def __init__(self):
        self.timer = Timer()
        _runtime.watch("timer", self.timer.time)

    def print(self, *values, precision=None):
        print(*(_runtime.printed(value, precision) for value in values), end="")

    def new_line(self):
        print()

    def clear_console(self):
        _runtime.clear_console()

    def timer_event(self, callback, time):
        self.timer.event(callback, time)

    def program_stop(self):
        # A program that merely runs out lets the arm finish its move; this one stops it.
        _runtime.send("StopProgram")
        _runtime.stop_program()


class Arm:
    def __init__(self, port=None):
        """The arm is on its own cable, whatever port is named."""

    def initialize_arm(self):
        _ask("InitializeArm")

    def move_to_safe_position(self):
        _ask("ArmMoveToSafePosition")

    def move_to(self, x, y, z, wait=True):
        _ask("ArmMoveTo", **_place(x, y, z), wait=bool(wait))

    def move_inc(self, x, y, z, wait=True):
        _ask("ArmMoveInc", **_place(x, y, z), wait=bool(wait))

    def move_end_effector_to(self, yaw, roll=0, pitch=0, wait=True):
        _ask("EndEffectorMoveTo", **_angles(yaw, roll, pitch), wait=bool(wait))

    def move_end_effector_inc(self, yaw, roll=0, pitch=0, wait=True):
        _ask("EndEffectorMoveInc", **_angles(yaw, roll, pitch), wait=bool(wait))

    def set_speed(self, speed):
        _ask("SetSpeed", speed=_number(speed))

    def set_control_stop(self, stopped):
        _ask("ArmSetControlledStop", stopped=bool(stopped))

    def set_end_effector_type(self, tool):
        _ask("ArmSetEndEffectorType", endEffectorType=_value(tool, EndEffectorType))

    def set_end_effector_magnet(self, engaged):
        _ask("ArmSetMagnet", engaged=bool(engaged))

    def set_pen_offset(self, offset):
        _ask("PenOffset", offset=_number(offset))

    def enable_manual_movement(self):
        _ask("ArmEnableManualMovement")

    def can_arm_reach_to(self, x, y, z):
        return _ask("CanMoveTo", **_place(x, y, z))

    def can_arm_reach_inc(self, x, y, z):
        return _ask("CanMoveInc", **_place(x, y, z))

    def can_end_effector_reach_to(self, yaw, roll=0, pitch=0):
        return _ask("CanEndEffectorMoveTo", **_angles(yaw, roll, pitch))

    def can_end_effector_reach_inc(self, yaw, roll=0, pitch=0):
        return _ask("CanEndEffectorMoveInc", **_angles(yaw, roll, pitch))

    def get_x(self):
        return _status()["x"]

    def get_y(self):
        return _status()["y"]

    def get_z(self):
        return _status()["z"]

    def get_yaw(self):
        return _status()["yaw"]

    def get_roll(self):
        return _status()["roll"]

    def get_pitch(self):
        return _status()["pitch"]

    def is_done(self):
        return _status()["is_done"]

    def control_stopped(self, callback, arguments=()):
        _when("ArmControlStopped", callback, arguments)


class SignalTower:
    OFF, ON, BLINK = range(3)
    ALL, RED, YELLOW, GREEN, BLUE, WHITE = range(6)

    def __init__(self, port=None):
        """The tower has a socket of its own at the arm."""

    def _state(self, state):
        if state in (self.OFF, self.ON, self.BLINK):
            return int(state)
        raise ValueError(f"Expected SignalTower.ON, SignalTower.OFF or SignalTower.BLINK, but got {state!r}.")

    def _show(self, command, **fields):
        _runtime.send(command, **fields)
        # These get no reply: a loop of them would fill the arm's queue faster than the arm empties it.
        _runtime.sleep(0.01)

    def set_color(self, color, state):
        if color not in range(6):
            raise ValueError(f"Expected a colour such as SignalTower.GREEN, but got {color!r}.")
        self._show("SignalTowerSetColor", led=int(color), state=self._state(state))

    def set_colors(self, red, yellow, green, blue, white):
        lights = {"red": red, "yellow": yellow, "green": green, "blue": blue, "white": white}
        self._show("SignalTowerSetColors", **{name: self._state(state) for name, state in lights.items()})

    def pressing(self):
        return _status()["signal_tower"]["pressing"]

    def pressed(self, callback, arguments=()):
        _when("SignalTowerPressed", callback, arguments)

    def released(self, callback, arguments=()):
        _when("SignalTowerReleased", callback, arguments)
