#region Pelmora Generated Robot Configuration
from wendal import *
import math
import random

# Brain should be defined by default
brain = Brain()

# Robot configuration code
arm = Arm()
signal_tower = SignalTower()
#endregion Pelmora Generated Robot Configuration

screen_precision = 0
console_precision = 0

def when_started1():
    global screen_precision, console_precision
    signal_tower.set_color(SignalTower.GREEN, SignalTower.ON)
    arm.set_end_effector_type(MAGNET)
    if arm.can_arm_reach_to(120, 50, 30):
        arm.move_to(120, 50, 30)
        arm.set_end_effector_magnet(True)
        arm.move_inc(0 * 25.4, 0 * 25.4, 2 * 25.4)
        brain.print(arm.get_z(), precision=screen_precision)
        brain.new_line()

def on_signal_tower_pressed():
    global screen_precision, console_precision
    arm.set_control_stop(True)
    signal_tower.set_color(SignalTower.RED, SignalTower.BLINK)

# Run these functions when their events happen
signal_tower.pressed(on_signal_tower_pressed)

when_started1()
