#region Pelmora Generated Robot Configuration
from orvane import *
from wendal import *
import urandom
import math

# Brain should be defined by default
brain = Brain()

# Robot configuration code
brain_inertial = Inertial()
arm10 = Arm(Ports.PORT10)
signal_tower_6 = SignalTower(Ports.PORT6)
pneumatic_3 = Pneumatic(Ports.PORT3)



# generating and setting random seed
def initializeRandomSeed():
    wait(100, MSEC)
    xaxis = brain_inertial.acceleration(XAXIS) * 1000
    yaxis = brain_inertial.acceleration(YAXIS) * 1000
    zaxis = brain_inertial.acceleration(ZAXIS) * 1000
    systemTime = brain.timer.system() * 100
    urandom.seed(int(xaxis + yaxis + zaxis + systemTime)) 
    
# Initialize random seed 
initializeRandomSeed()


# The name of a colour
def convert_color_to_string(color):
    for name in ("red", "green", "blue", "black", "white", "yellow", "orange", "purple", "cyan", "transparent"):
        if color == getattr(Color, name.upper(), name):
            return name
    return "none"


# Bring the arm into its start position
arm10.initialize_arm()
#endregion Pelmora Generated Robot Configuration

screen_precision = 0
console_precision = 0

def when_started1():
    global screen_precision, console_precision
    signal_tower_6.set_color(SignalTower.GREEN, SignalTower.ON)
    arm10.set_end_effector_type(MAGNET)
    if arm10.can_arm_reach_to(120, 50, 30):
        arm10.move_to(120, 50, 30)
        arm10.set_end_effector_magnet(True)
        arm10.move_inc(0 * 25.4, 0 * 25.4, 2 * 25.4)
        pneumatic_3.extend(CYLINDER1)

def on_signal_tower_6_pressed():
    global screen_precision, console_precision
    arm10.set_control_stop(True)
    signal_tower_6.set_color(SignalTower.RED, SignalTower.BLINK)

# Run these functions when their events happen
signal_tower_6.pressed(on_signal_tower_6_pressed)

when_started1()
