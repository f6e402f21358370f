#region Pelmora Generated Robot Configuration
from orvane import *
import urandom
import math

# Brain should be defined by default
brain = Brain()

# Robot configuration code
brain_inertial = Inertial()
drivetrain_left = Motor(Ports.PORT1, False)
drivetrain_right = Motor(Ports.PORT6, True)
drivetrain = DriveTrain(drivetrain_left, drivetrain_right, 259.34, 230, 110, MM, 1)
distance_4 = Distance(Ports.PORT4)
bumper_a = Bumper(brain.three_wire_port.a)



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
#endregion Pelmora Generated Robot Configuration

screen_precision = 0
corners = 0
arrived = Event()

def when_started1():
    global corners, arrived, screen_precision
    for repeat_count in range(4):
        drivetrain.drive(FORWARD)
        while not distance_4.is_object_detected():
            wait(5, MSEC)
        drivetrain.turn_for(RIGHT, 90, DEGREES)
        corners = corners + 1
        wait(5, MSEC)
    arrived.broadcast()

def on_arrived():
    global corners, arrived, screen_precision
    brain.screen.print("Corners: ", precision=screen_precision)
    brain.screen.print(corners, precision=screen_precision)
    brain.screen.next_row()

def on_bumper_a_pressed():
    global corners, arrived, screen_precision
    drivetrain.drive_for(REVERSE, 100, MM)

# Run these functions when their events happen
arrived(on_arrived)
bumper_a.pressed(on_bumper_a_pressed)

when_started1()
