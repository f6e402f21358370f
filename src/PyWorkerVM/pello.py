"""The Pello construction kit, as its Python programs see it."""

from enum import Enum as _Enum

import pelmora_runtime as _runtime
from pello_instructions import INSTRUCTIONS as _INSTRUCTIONS
from pello_instructions import UNITS as _UNITS
from pelmora_runtime import Event, start_thread  # noqa: F401 - for the programs


class _Word(_Enum):
    def __str__(self):
        return self.name

    __repr__ = __str__


_WORDS = _Word(
    "Word",
    "FORWARD REVERSE LEFT RIGHT MM INCHES DEGREES TURNS PERCENT SECONDS MSEC BRAKE COAST HOLD CRASH OBJECT "
    "NONE RED GREEN BLUE BLACK ON OFF NEAR FAR BOOST DROP XAXIS YAXIS ZAXIS",
)
globals().update(_WORDS.__members__)

_MM_PER_INCH = 25.4

_DIRECTIONS = {"FORWARD": 1, "REVERSE": -1}
_SIDES = {"LEFT": -1, "RIGHT": 1}
_LENGTHS = {"MM": 1, "INCHES": _MM_PER_INCH}
_ANGLES = {"DEGREES": 1, "TURNS": 360}
_TIMES = {"SECONDS": 1000, "MSEC": 1}
_STOP_MODES = {"BRAKE": 1, "COAST": 2, "HOLD": 3}
_COLORS = {"NONE": 0, "RED": 1, "GREEN": 2, "BLUE": 3}


def _choose(word, table):
    if isinstance(word, _Word) and word.name in table:
        return table[word.name]
    raise ValueError(f"Expected {' or '.join(table)}, but got {word!r}.")


def _number(value):
    if isinstance(value, (int, float)) and value - value == 0:
        return value + 0
    raise TypeError(f"Expected a number, but got {value!r}.")


def _percent(value, units, least=0):
    _choose(units, {"PERCENT": None})
    return max(least, min(100, _number(value)))


class RobotError(Exception):
    """The robot did not do what it was told."""


def _ask(family, instruction, **param):
    # The page does not answer an instruction that it has no row for, and the program would wait for ever.
    if instruction not in _INSTRUCTIONS[family]:
        raise RobotError(f"Pello does not know {instruction}.")
    failure = _runtime.request(family, instruction=instruction, param=param)["error_name"]
    if failure:
        raise RobotError(failure["message"])


def _reading(group, name):
    """The robot's newest value; 0 before it has reported."""
    message = _runtime.latest("StatusUpdate")
    return (message and message["status"][group][name]) or 0


def _port_reading(port, name):
    message = _runtime.latest("StatusUpdate")
    ports = message["status"]["ports"] if message else ()
    return ((ports[port] if 0 <= port < len(ports) else None) or {}).get(name) or 0


class _Crashes:
    """A crash is over in an instant. It is kept until the program has asked for it."""

    happened = False

    def hear(self, message):
        self.happened = self.happened or message["status"]["inertial"]["crash"]

    def take(self):
        happened, self.happened = self.happened, False
        return happened


_crashes = _Crashes()
_runtime.on_message("StatusUpdate", _crashes.hear)


def wait(time, units=SECONDS):
    _runtime.sleep(_number(time) * _choose(units, _TIMES) / 1000)


def stop_program():
    # A program that merely runs out leaves the robot as it is; this one stops it.
    _runtime.send("StopProgram")
    _runtime.stop_program()


class Timer:
    def __init__(self):
        self._began = _runtime.now()
        _runtime.watch("timer", self.time)

    def time(self, units=SECONDS):
        return round((_runtime.now() - self._began) * 1000) / _choose(units, _TIMES)

    def reset(self):
        self._began = _runtime.now()

    def event(self, callback, time):
        ring = Event(callback)
        due = _number(time)

        def watch():
            # The timer may be reset meanwhile.
            while (left := due - self.time(MSEC)) > 0.001:
                _runtime.sleep(left / 1000)
            ring.broadcast()

        start_thread(watch)


class Console:
    def print(self, *values, precision=None):
        print(*(_runtime.printed(value, precision) for value in values), end="")

    def next_row(self):
        print()

    def clear(self):
        _runtime.clear_console()

    def set_print_color(self, color):
        _runtime.set_print_color(_choose(color, {name: name.lower() for name in ("BLACK", "RED", "GREEN", "BLUE")}))


class _Gyro:
    """The drivetrain steers by the brain's own motion sensor: both tell the same."""

    def get_heading(self):
        return _reading("inertial", "heading")

    def get_rotation(self):
        return _reading("inertial", "rotation")

    def get_yaw(self):
        return _reading("inertial", "yaw")

    def get_roll(self):
        return _reading("inertial", "roll")

    def get_pitch(self):
        return _reading("inertial", "pitch")

    def get_crashed(self):
        return _crashes.take()


class Inertial(_Gyro):
    def calibrate(self):
        _ask("PelloInertial", "calibrate")

    def reset_heading(self):
        _ask("PelloInertial", "reset_heading")

    def set_heading(self, heading):
        _ask("PelloInertial", "set_heading", heading=_number(heading))

    def set_rotation(self, rotation):
        _ask("PelloInertial", "set_heading", heading=_number(rotation))

    def get_acceleration(self, axis):
        return _reading("inertial", _choose(axis, {"XAXIS": "accelXG", "YAXIS": "accelYG", "ZAXIS": "accelZG"}))


class Drivetrain(_Gyro):
    def __init__(self, name="Drivetrain", left_port=0, right_port=3, gear_ratio=1):
        self._ports = {"leftMotorPort": left_port, "rightMotorPort": right_port}
        self._ratio = _number(gear_ratio)
        self._drive_velocity = self._turn_velocity = _UNITS["driveVelocity"]
        self._stop_mode = 0

    def _ask(self, instruction, **param):
        _ask("PelloDrivetrain", instruction, **param)

    def drive(self, direction):
        self._ask("drive", velocity=_choose(direction, _DIRECTIONS) * self._drive_velocity)

    def drive_for(self, direction, distance, units=MM, wait=True):
        mm = _choose(direction, _DIRECTIONS) * _number(distance) * _choose(units, _LENGTHS)
        degrees = mm * self._ratio * _UNITS["wheelDegreesPerMm"]
        self._ask("drive_for", distance=degrees, velocity=self._drive_velocity, wait=bool(wait))

    def drive_until(self, obstacle, wait=True, direction=FORWARD):
        event = _choose(obstacle, {"CRASH": 1, "OBJECT": 2})
        # As with "drive", a velocity below zero turns the direction round.
        sign = _choose(direction, _DIRECTIONS) * (-1 if self._drive_velocity < 0 else 1)
        self._ask("drive_until", obstacle=event, velocity=self._drive_velocity, sign=sign, wait=bool(wait))

    def turn(self, direction):
        self._ask("turn", velocity=_choose(direction, _SIDES) * self._turn_velocity)

    def turn_for(self, direction, angle, units=DEGREES, wait=True):
        degrees = _choose(direction, _SIDES) * _number(angle) * _choose(units, _ANGLES)
        self._ask("turn_for", amount=degrees, velocity=self._turn_velocity, wait=bool(wait))

    def turn_to_heading(self, heading, wait=True):
        self._ask("turn_to_heading", heading=_number(heading), velocity=self._turn_velocity, wait=bool(wait))

    def turn_to_rotation(self, rotation, wait=True):
        self._ask("turn_to_rotation", rotation=_number(rotation), velocity=self._turn_velocity, wait=bool(wait))

    def stop(self):
        self._ask("stop", mode=self._stop_mode)

    def set_drive_velocity(self, velocity, units=PERCENT):
        self._drive_velocity = _percent(velocity, units, -100) * _UNITS["driveScale"]
        self._ask("set_drive_velocity", velocity=self._drive_velocity)

    def set_turn_velocity(self, velocity, units=PERCENT):
        self._turn_velocity = _percent(velocity, units, -100) * _UNITS["driveScale"]
        self._ask("set_turn_velocity", velocity=self._turn_velocity)

    def set_stopping(self, mode):
        self._stop_mode = _choose(mode, _STOP_MODES)
        self._ask("set_stopping", mode=self._stop_mode, **self._ports)

    def set_timeout(self, time, units=SECONDS):
        self._ask("set_timeout", timeoutMS=_number(time) * _choose(units, _TIMES))

    def set_heading(self, heading):
        self._ask("set_heading", heading=_number(heading))

    def set_rotation(self, rotation):
        self._ask("set_rotation", rotation=_number(rotation))

    def is_stopped(self):
        return not self.is_moving()

    def is_moving(self):
        return self.get_velocity() != 0

    def get_velocity(self):
        return _reading("drivetrain", "velocityPercent")

    def get_current(self):
        return _reading("drivetrain", "current")


class _PortDevice:
    def __init__(self, name, port):
        self._port = port

    def _ask(self, instruction, **param):
        _ask(self._family, instruction, port=self._port, **param)


class Motor(_PortDevice):
    _family = "PelloMotor"
    _velocity = _UNITS["motorVelocity"]
    _stop_mode = 0

    def spin(self, direction):
        self._ask("spin", velocity=_choose(direction, _DIRECTIONS) * self._velocity)

    def spin_for(self, direction, amount, units=DEGREES, wait=True):
        degrees = _choose(direction, _DIRECTIONS) * _number(amount) * _choose(units, _ANGLES)
        self._ask("spin_for", degrees=degrees, wait=bool(wait))

    def spin_to_position(self, position, units=DEGREES, wait=True):
        self._ask("spin_to_position", position=_number(position) * _choose(units, _ANGLES), wait=bool(wait))

    def stop(self):
        self._ask("stop", brakeMode=self._stop_mode)

    def set_position(self, position, units=DEGREES):
        self._ask("set_position", position=_number(position) * _choose(units, _ANGLES))

    def set_velocity(self, velocity, units=PERCENT):
        self._velocity = _percent(velocity, units, -100) * _UNITS["motorScale"]
        self._ask("set_velocity", velocity=self._velocity)

    def set_stopping(self, mode):
        self._stop_mode = _choose(mode, _STOP_MODES)
        self._ask("set_stopping", mode=self._stop_mode)

    def set_max_torque(self, torque, units=PERCENT):
        self._ask("set_max_torque", torque=_percent(torque, units))

    def set_timeout(self, time, units=SECONDS):
        self._ask("set_timeout", timeout=max(0, _number(time)) * _choose(units, _TIMES))

    def is_stopped(self):
        return bool(_port_reading(self._port, "isDone"))

    def is_moving(self):
        return bool(_port_reading(self._port, "isSpinning"))

    def get_position(self, units=DEGREES):
        return _port_reading(self._port, _choose(units, {"DEGREES": "position", "TURNS": "positionTurns"}))

    def get_velocity(self):
        return _port_reading(self._port, "velocity")

    def get_current(self):
        return _port_reading(self._port, "current")


class LEDBumper(_PortDevice):
    _family = "PelloBumper"
    # The light's power is their product: positive is green, negative red.
    _color = 0
    _brightness = 100

    def set_color(self, color):
        self._color = _choose(color, {"GREEN": 1, "RED": -1, "OFF": 0})
        self._ask("set_color", color=self._color * self._brightness)

    def set_brightness(self, brightness, units=PERCENT):
        self._brightness = _percent(brightness, units)
        self._ask("set_brightness", brightness=self._color * self._brightness)

    def is_pressed(self):
        return bool(_port_reading(self._port, "bumperPressed"))


class Magnet(_PortDevice):
    _family = "PelloMagnet"

    def energize(self, action):
        self._ask("energize", mode=_choose(action, {"BOOST": "boost", "DROP": "drop"}))


class Eye:
    def __init__(self, port=None):
        """The eye has a socket of its own, whatever port is named."""

    def set_light(self, mode):
        _ask("PelloEye", "set_light", mode=_choose(mode, {"ON": 1, "OFF": 0}))

    def set_light_power(self, power, units=PERCENT):
        _ask("PelloEye", "set_light_power", power=_percent(power, units))

    def set_range(self, distance):
        _ask("PelloEye", "set_range", mode=_choose(distance, {"NEAR": 0, "FAR": 2}))

    def is_object_detected(self):
        return bool(_reading("eye", "foundObject"))

    def is_color_detected(self, color):
        return _reading("eye", "color") == _choose(color, _COLORS)

    def get_color(self):
        return next(_WORDS[name] for name, number in _COLORS.items() if number == _reading("eye", "color"))

    def get_distance(self, units=MM):
        return _reading("eye", "distance") / _choose(units, _LENGTHS)

    def get_hue(self):
        return _reading("eye", "hue")

    def get_brightness(self):
        return _reading("eye", "brightness")
