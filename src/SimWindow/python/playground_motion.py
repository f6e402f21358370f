"""What moves: the drivetrain, motors, the pen and the magnet."""

from playground_link import Device, choice, number, tidy
from playground_program import seconds

__all__ = ["Drivetrain", "Electromagnet", "Magnet", "Motor", "Pen", "brain_inertial"]

# A step is one tile of the Dibbit playground.
MILLIMETRES = {"MM": 1, "INCHES": 25.4, "STEPS": 200}
DEGREES = {"DEGREES": 1, "TURNS": 360}
# Each unit of speed in percent: at full speed a motor makes 100 turns a minute, on 12 volts.
PERCENT = {"PERCENT": 1, "RPM": 1, "DPS": 1 / 6, "VOLT": 100 / 12}

_directions = {"FORWARD": "forward", "REVERSE": "reverse"}
_sides = {"LEFT": "left", "RIGHT": "right"}
_objects = {"MINERALS": "minerals", "ENEMY": "enemy", "BASE": "base"}


def _in(table, value, units):
    return number(value) * choice(units, table)


class _Mover(Device):
    def stop(self, mode=None):
        if mode is not None:
            self.set_stopping(mode)
        self._command("stop")

    def set_stopping(self, mode):
        self._command("setStopping", mode=choice(mode, {"BRAKE": "brake", "COAST": "coast", "HOLD": "hold"}))

    def set_timeout(self, time, units="MSEC"):
        self._command("setTimeout", seconds=seconds(time, units))

    def velocity(self, units="PERCENT"):
        return tidy(self._reading("velocity") / choice(units, PERCENT))

    def is_done(self):
        return self._reading("isDone")

    def is_moving(self):
        return self._reading("isMoving")


class Drivetrain(_Mover):
    kind = "drivetrain"

    def drive(self, direction):
        self._command("drive", direction=choice(direction, _directions))

    def drive_for(self, direction, distance, units="MM", wait=True):
        way = _in(MILLIMETRES, distance, units)
        self._command("driveFor", direction=choice(direction, _directions), distance=way, wait=bool(wait))

    def drive_until(self, direction, event, wait=True):
        until = choice(event, {"OBJECT": "object", "CRASH": "crash"})
        self._command("driveUntil", direction=choice(direction, _directions), event=until, wait=bool(wait))

    def turn(self, direction):
        self._command("turn", direction=choice(direction, _sides))

    def turn_for(self, direction, angle, units="DEGREES", wait=True):
        degrees = _in(DEGREES, angle, units)
        self._command("turnFor", direction=choice(direction, _sides), degrees=degrees, wait=bool(wait))

    def turn_to_heading(self, heading, units="DEGREES", wait=True):
        self._command("turnToHeading", heading=_in(DEGREES, heading, units), wait=bool(wait))

    def turn_to_rotation(self, rotation, units="DEGREES", wait=True):
        self._command("turnToRotation", rotation=_in(DEGREES, rotation, units), wait=bool(wait))

    def drive_to(self, thing, wait=True):
        self._command("driveTo", object=choice(thing, _objects), wait=bool(wait))

    def turn_to(self, thing, units="DEGREES", wait=True):
        self._command("turnTo", object=choice(thing, _objects), wait=bool(wait))

    def go_to(self, thing, wait=True):
        self._command("goTo", object=choice(thing, _objects), wait=bool(wait))

    def set_drive_velocity(self, velocity, units="PERCENT"):
        self._command("driveSpeed", speed=_in(PERCENT, velocity, units))

    def set_turn_velocity(self, velocity, units="PERCENT"):
        self._command("turnSpeed", speed=_in(PERCENT, velocity, units))

    def set_heading(self, heading, units="DEGREES"):
        self._command("setHeading", heading=_in(DEGREES, heading, units))

    def set_rotation(self, rotation, units="DEGREES"):
        self._command("setRotation", rotation=_in(DEGREES, rotation, units))

    def heading(self, units="DEGREES"):
        return tidy(self._reading("heading") / choice(units, DEGREES))

    def rotation(self, units="DEGREES"):
        return tidy(self._reading("rotation") / choice(units, DEGREES))


# A Mibo controller's own gyro is what its drivetrain steers by. Every robot has its drivetrain on the first port.
brain_inertial = Drivetrain("BrainInertial", 1)


class Motor(_Mover):
    kind = "motor"

    def spin(self, direction, velocity=None, units="PERCENT"):
        if velocity is not None:
            self.set_velocity(velocity, units)
        self._command("spin", direction=choice(direction, _directions))

    def spin_for(self, direction, angle, units="DEGREES", wait=True):
        degrees = _in(DEGREES, angle, units)
        self._command("spinFor", direction=choice(direction, _directions), degrees=degrees, wait=bool(wait))

    def spin_to_position(self, angle, units="DEGREES", wait=True):
        self._command("spinTo", degrees=_in(DEGREES, angle, units), wait=bool(wait))

    def set_velocity(self, velocity, units="PERCENT"):
        self._command("setVelocity", velocity=_in(PERCENT, velocity, units))

    def set_position(self, position, units="DEGREES"):
        self._command("setPosition", position=_in(DEGREES, position, units))

    def set_max_torque(self, torque, units="PERCENT"):
        self._command("setTorque", torque=number(torque))

    def position(self, units="DEGREES"):
        return tidy(self._reading("position") / choice(units, DEGREES))

    def current(self, units="AMP"):
        # A motor draws 2.5 A at most.
        return tidy(self._reading("current") * choice(units, {"AMP": 1, "PERCENT": 40}))

    def is_spinning(self):
        return self.is_moving()


_pen_widths = {"EXTRA_THIN": 6, "THIN": 14, "MEDIUM": 24, "WIDE": 40, "EXTRA_WIDE": 70}
_pen_colors = {"BLACK": (20, 20, 20), "RED": (229, 50, 55), "GREEN": (35, 170, 75), "BLUE": (40, 100, 235)}


class Pen(Device):
    kind = "pen"

    def move(self, position):
        self._command("move", position=choice(position, {"UP": "up", "DOWN": "down"}))

    def set_pen_width(self, width):
        self._command("setWidth", width=choice(width, _pen_widths))

    def set_pen_color(self, color):
        self.set_pen_color_rgb(*choice(color, _pen_colors))

    def set_pen_color_rgb(self, red, green, blue, opacity=100):
        self._command("setColor", r=number(red), g=number(green), b=number(blue), a=number(opacity))

    def fill(self, red, green, blue, opacity=100):
        self._command("fill", r=number(red), g=number(green), b=number(blue), a=number(opacity))


class Electromagnet(Device):
    kind = "magnet"

    def energize(self, state):
        self._command("energize", state=choice(state, {"BOOST": "boost", "DROP": "drop"}))


Magnet = Electromagnet
