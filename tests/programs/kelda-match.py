#region Pelmora Generated Robot Configuration
from orvane import *
import urandom
import math

# Brain should be defined by default
brain=Brain()

# Has the computer play one of the project's sounds
def play_pelmora_sound(name):
    print("PelmoraPlaySound:" + name)

# Robot configuration code
drivetrain_left = Motor(Ports.PORT1, GearSetting.RATIO_18_1, False)
drivetrain_right = Motor(Ports.PORT10, GearSetting.RATIO_18_1, True)
drivetrain_inertial = Inertial(Ports.PORT3)
drivetrain = SmartDrive(drivetrain_left, drivetrain_right, drivetrain_inertial, 319.19, 295, 130, MM, 1)
Lift = Motor(Ports.PORT8, GearSetting.RATIO_18_1, False)
controller_1 = Controller(PRIMARY)


# wait for rotation sensor to fully initialize
wait(30, MSEC)


# Make random actually random
def initializeRandomSeed():
    wait(100, MSEC)
    random = brain.battery.voltage(MV) + brain.battery.current(CurrentUnits.AMP) * 100 + brain.timer.system_high_res()
    urandom.seed(int(random))
      
# Set random seed 
initializeRandomSeed()


# The robot must stand still while its gyro is calibrated
def calibrate_drivetrain():
    wait(200, MSEC)
    brain.screen.print("Calibrating")
    drivetrain_inertial.calibrate()
    while drivetrain_inertial.is_calibrating():
        wait(25, MSEC)
    brain.screen.clear_screen()
    brain.screen.set_cursor(1, 1)

calibrate_drivetrain()

# The name of a colour
def convert_color_to_string(color):
    for name in ("red", "green", "blue", "black", "white", "yellow", "orange", "purple", "cyan", "transparent"):
        if color == getattr(Color, name.upper(), name):
            return name
    return "none"



# While this is on, the controller drives the robot as set in Devices
remote_control_code_enabled = True

def remote_control_loop():
    controller_1_is_driving = False
    controller_1_holds_left = False
    while True:
        # The joysticks drive the drivetrain
        controller_1_left_speed = controller_1.axis3.position()
        controller_1_right_speed = controller_1.axis2.position()
        if remote_control_code_enabled and (abs(controller_1_left_speed) > 5 or abs(controller_1_right_speed) > 5):
            drivetrain_left.set_velocity(controller_1_left_speed, PERCENT)
            drivetrain_left.spin(FORWARD)
            drivetrain_right.set_velocity(controller_1_right_speed, PERCENT)
            drivetrain_right.spin(FORWARD)
            controller_1_is_driving = True
        elif controller_1_is_driving:
            drivetrain_left.stop()
            drivetrain_right.stop()
            controller_1_is_driving = False

        # L1 and L2 spin Lift
        if remote_control_code_enabled and controller_1.buttonL1.pressing():
            Lift.spin(FORWARD)
            controller_1_holds_left = True
        elif remote_control_code_enabled and controller_1.buttonL2.pressing():
            Lift.spin(REVERSE)
            controller_1_holds_left = True
        elif controller_1_holds_left:
            Lift.stop()
            controller_1_holds_left = False

        wait(20, MSEC)

remote_control_thread = Thread(remote_control_loop)
#endregion Pelmora Generated Robot Configuration

controller_1_precision = 0

def when_started1():
    global controller_1_precision
    Lift.set_stopping(HOLD)
    drivetrain.set_drive_velocity(70, PERCENT)

def on_autonomous():
    global controller_1_precision
    # Raise the lift on the way to the goal
    Lift.spin_to_position(300, DEGREES, wait=False)
    drivetrain.drive_for(FORWARD, 24, INCHES)
    drivetrain.turn_to_heading(90, DEGREES)
    while not Lift.is_done():
        wait(5, MSEC)

def on_drivercontrol():
    global controller_1_precision
    while True:
        controller_1.screen.set_cursor(1, 1)
        controller_1.screen.print(brain.battery.capacity(), precision=controller_1_precision)
        wait(1, SECONDS)
        wait(5, MSEC)

def on_controller_1buttonA_pressed():
    global controller_1_precision
    Lift.spin_to_position(0, DEGREES)
    controller_1.rumble("....")

def autonomous_period():
    scripts = [Thread(on_autonomous)]
    while competition.is_autonomous() and competition.is_enabled():
        wait(10, MSEC)
    for script in scripts:
        script.stop()

def driver_control_period():
    scripts = [Thread(on_drivercontrol)]
    while competition.is_driver_control() and competition.is_enabled():
        wait(10, MSEC)
    for script in scripts:
        script.stop()

competition = Competition(driver_control_period, autonomous_period)

# Run these functions when their events happen
controller_1.buttonA.pressed(on_controller_1buttonA_pressed)

when_started1()
