"""The sensors. They read the playground's latest report and never wait for it."""

from types import SimpleNamespace

from playground_link import Device, choice, number, tidy
from playground_motion import DEGREES, MILLIMETRES
from playground_words import Color, ObjectSizeType

__all__ = ["AiVision", "Bumper", "DataSensor", "Distance", "Location", "Optical", "Rotation"]


class Bumper(Device):
    def pressing(self):
        return self._reading("state") == 1

    def on_pressed(self, callback, arguments=()):
        self._on("pressed", callback, arguments)

    def on_released(self, callback, arguments=()):
        self._on("released", callback, arguments)

    pressed, released = on_pressed, on_released


class Distance(Device):
    def found_object(self):
        return self._reading("isObjectFound") == 1

    def get_distance(self, units="MM"):
        return tidy(self._reading("distance") / choice(units, MILLIMETRES))

    def object_velocity(self):
        return self._reading("velocity")

    def object_size(self):
        return getattr(ObjectSizeType, ("NONE", "SMALL", "MEDIUM", "LARGE")[self._reading("size")])

    is_object_detected, object_distance, distance = found_object, get_distance, get_distance


# In the order of the playground's colour codes.
_colors = ("NONE", "RED", "GREEN", "BLUE", "YELLOW", "ORANGE", "PURPLE", "CYAN", "WHITE")


def _channels(color):
    """Of a colour that is written "#RRGGBB"."""
    return [int(color[start : start + 2], 16) for start in (1, 3, 5)]


class Optical(Device):
    kind = "optical"
    _power = 100
    _is_lit = False

    def near_object(self):
        return self._reading("isNearObject") == 1

    is_near_object = near_object

    def color(self):
        return getattr(Color, _colors[self._reading("color")])

    def detect(self, color):
        return self.color() == color

    def detect_between(self, one, other):
        """Whether each of red, green and blue lies between those of the two colours."""
        limits = zip(_channels(one), self._reading("rgb"), _channels(other))
        return all([min(a, b) <= seen <= max(a, b) for a, seen, b in limits])

    def rgb_value_of(self, channel):
        return self._reading("rgb")[choice(channel, {"RED": 0, "GREEN": 1, "BLUE": 2})]

    def brightness(self, units="PERCENT"):
        return self._reading("brightness")

    def hue(self):
        return self._reading("hue")

    def set_light(self, state):
        self._is_lit = choice(state, {"ON": True, "OFF": False})
        self._command("setLight", power=self._power if self._is_lit else 0)

    def set_light_power(self, power, units="PERCENT"):
        self._power = number(power)
        self.set_light("ON" if self._is_lit else "OFF")

    def object_detected(self, callback, arguments=()):
        self._on("detected", callback, arguments)

    def object_lost(self, callback, arguments=()):
        self._on("lost", callback, arguments)


class Location(Device):
    def position(self, axis, units="MM"):
        return tidy(self._reading(choice(axis, {"X": "x", "Y": "y"})) / choice(units, MILLIMETRES))

    def x_position(self, units="MM"):
        return self.position("X", units)

    def y_position(self, units="MM"):
        return self.position("Y", units)

    def position_angle(self, units="DEGREES"):
        return tidy(self._reading("angle") / choice(units, DEGREES))

    heading = position_angle


class Rotation(Device):
    kind = "rotation"

    def set_position(self, position, units="DEGREES"):
        self._command("setPosition", position=number(position) * choice(units, DEGREES))

    def position(self, units="DEGREES"):
        return tidy(self._reading("position") / choice(units, DEGREES))

    def angle(self, units="DEGREES"):
        return tidy(self._reading("angle") / choice(units, DEGREES))

    def velocity(self, units="RPM"):
        return tidy(self._reading("velocity") / choice(units, {"RPM": 6, "DPS": 1}))


class _Objects(list):
    """Asked for an object that it does not hold, it answers one of no size, so that an empty picture ends no program."""

    def __getitem__(self, index):
        if isinstance(index, slice):
            return list(self)[index]
        if 0 <= index < len(self):
            return list.__getitem__(self, int(index))
        return SimpleNamespace(id=None, exists=False, width=0, height=0, centerX=0, centerY=0, originX=0, originY=0)


class AiVision(Device):
    kind = "aiVision"
    ALL_AIOBJS = "ALL_AIOBJS"
    NO_OBJECTS = _Objects()

    def take_snapshot(self, kind=ALL_AIOBJS):
        self._command("takeSnapshot", delay=20)
        return _Objects([SimpleNamespace(exists=True, **seen) for seen in self._reading("objects")])


class DataSensor(Device):
    kind = "dataSensor"

    def collect_data(self):
        self._command("collect")

    def is_station_connected(self):
        return self._reading("is_station_connected")

    def data_count(self):
        return self._reading("data_count")

    def station_type(self):
        return self._reading("station_type")

    @property
    def data_point(self):
        return _Points(self._reading("data_point"))


class _Points(list):
    """Blocks count with numbers that may have a point, and "point 0" is not the last one."""

    def __getitem__(self, index):
        if isinstance(index, slice):
            return list(self)[index]
        if not 0 <= index < len(self):
            raise IndexError(f"There is no such data point: {len(self)} have been collected.")
        return list.__getitem__(self, int(index))
