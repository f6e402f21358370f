"""The constants of the virtual robots. Each is its own name."""


class _Word(str):
    @property
    def value(self):
        return self


def _group(name, words):
    """A class that has the words as its members."""
    made = {word: _Word(word) for word in words.split()}
    globals()[name] = type(name, (), made)
    return made


def _define(name, words):
    """These also stand alone."""
    globals().update(_group(name, words))


_define("DirectionType", "FORWARD REVERSE")
_define("TurnType", "LEFT RIGHT")
_define("DistanceUnits", "MM INCHES STEPS")
_define("RotationUnits", "DEGREES TURNS")
_define("VelocityUnits", "PERCENT RPM DPS VOLT")
_define("TimeUnits", "SECONDS MSEC")
_define("CurrentUnits", "AMP")
_define("BrakeType", "BRAKE COAST HOLD")
_define("Color", "NONE RED GREEN BLUE YELLOW ORANGE PURPLE CYAN WHITE BLACK")
_define("Axis", "X Y")
_define("Until", "OBJECT CRASH")
_define("PenPosition", "UP DOWN")
_define("PenWidth", "EXTRA_THIN THIN MEDIUM WIDE EXTRA_WIDE")
_define("MagnetState", "BOOST DROP")
_define("Sound", "HONK DOORBELL CRASH CHIME TADA")
_define("GameObject", "MINERALS ENEMY BASE OBSTACLE HAZARD DUSTRUN")
_group("LedStateType", "ON OFF")
_group("ObjectSizeType", "NONE SMALL MEDIUM LARGE")
_group(
    "GameElements",
    "MOBILE_GOAL RED_RING BLUE_RING BEAM BLUE_PIN RED_PIN ORANGE_PIN BLUE_BLOCK RED_BLOCK",
)
