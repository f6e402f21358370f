#region Pelmora Generated Robot Configuration
from orvane import *
import urandom
import math

# Brain should be defined by default
brain=Brain()

# Robot configuration code
brain_inertial = Inertial()
drivetrain_left = Motor(Ports.PORT1, False)
drivetrain_right = Motor(Ports.PORT6, True)
drivetrain = SmartDrive(drivetrain_left, drivetrain_right, brain_inertial, 200, 173, 76, MM, 1)
touchled_2 = Touchled(Ports.PORT2)
color_3 = ColorSensor(Ports.PORT3)
Claw = Motor(Ports.PORT4, False)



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
    for name in ("red", "green", "blue", "black", "white", "yellow", "orange", "purple", "cyan", "transparent", "red_violet", "violet", "blue_violet", "blue_green", "yellow_green", "yellow_orange", "red_orange"):
        if color == getattr(Color, name.upper(), name):
            return name
    return "none"


# The robot must stand still while its gyro is calibrated
def calibrate_drivetrain():
    wait(200, MSEC)
    brain.screen.print("Calibrating")
    brain_inertial.calibrate()
    while brain_inertial.is_calibrating():
        wait(25, MSEC)
    brain.screen.clear_screen()
    brain.screen.set_cursor(1, 1)

calibrate_drivetrain()
#endregion Pelmora Generated Robot Configuration

screen_precision = 0

def when_started1():
    global screen_precision
    touchled_2.set_color(Color.GREEN)
    Claw.set_timeout(2, SECONDS)

def on_touchled_2_pressed():
    global screen_precision
    drivetrain.drive(FORWARD)
    while not color_3.is_near_object():
        wait(5, MSEC)
    drivetrain.stop()
    brain.screen.print(convert_color_to_string(color_3.color()))
    brain.screen.next_row()
    if color_3.is_near_object() and color_3.color() == Color.RED:
        Claw.spin_for(FORWARD, 90, DEGREES)
        touchled_2.set_color(Color.RED)

# Run these functions when their events happen
touchled_2.pressed(on_touchled_2_pressed)

when_started1()
