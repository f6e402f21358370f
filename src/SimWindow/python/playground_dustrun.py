"""The Dustrun robot's own actions and senses."""

from playground_link import Device, choice, number, tidy
from playground_motion import MILLIMETRES

__all__ = ["Dustrun"]

_names = {"MINERALS": "Minerals", "ENEMY": "Hostile", "BASE": "Base", "OBSTACLE": "Obstacle", "HAZARD": "Hazard"}
_axes = {"X": "X", "Y": "Y"}
# How far the robot sees: what is in the way is at least this far off while none is in sight.
_SIGHT = 1000


class Dustrun(Device):
    kind = "Dustrun"

    def pickup(self, thing="MINERALS"):
        self._command("pickup")

    def drop(self, thing="MINERALS"):
        self._command("drop")

    def use(self, thing="MINERALS"):
        self._command("use")

    def absorb_radiation(self, thing="ENEMY"):
        self._command("absorb")

    def standby(self, battery):
        self._command("hibernate", battery=number(battery))

    def _nearest(self, sense, thing):
        """The playground lists the nearest first."""
        name = choice(thing, _names)
        found = [each for each in self._reading(sense)["objectsDetected"] if each["Name"] == name]
        return found[0] if found else {}

    def _known(self, thing):
        return self._reading("base") if thing == "BASE" else self._nearest("vision", thing)

    def sees(self, thing):
        return bool(self._nearest("vision", thing))

    def smells(self, thing):
        return bool(self._nearest("smell", thing))

    def smell_direction(self, thing):
        return self._nearest("smell", thing).get("Angle", 0)

    def angle(self, thing):
        return self._known(thing).get("Angle", 0)

    def get_distance(self, thing, units="MM"):
        unseen = _SIGHT if thing in ("OBSTACLE", "HAZARD") else 0
        return tidy(self._known(thing).get("Distance", unseen) / choice(units, MILLIMETRES))

    def location(self, thing, axis, units="MM"):
        place = self._reading("player") if thing == "DUSTRUN" else self._known(thing)
        return tidy(place.get(choice(axis, _axes), 0) / choice(units, MILLIMETRES))

    def battery(self):
        return self._reading("battery")

    def minerals_stored(self):
        return self._reading("mineralsStored")

    def storage_capacity(self):
        return self._reading("capacity")

    def level(self):
        return self._reading("level")

    def exp(self):
        return self._reading("exp")

    def under_attack(self):
        return self._reading("isUnderAttack")

    def enemy_level(self):
        return self._known("ENEMY").get("level", 0)

    def enemy_radiation(self):
        return self._known("ENEMY").get("health", 0)

    def on_under_attack(self, callback, arguments=()):
        self._on("underAttack", callback, arguments)

    def on_level_up(self, callback, arguments=()):
        self._on("levelUp", callback, arguments)
