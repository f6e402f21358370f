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
drivetrain = DriveTrain(drivetrain_left, drivetrain_right, 319.19, 295, 130, MM, 1)
ai_vision_5 = AiVision(Ports.PORT5, AiVision.ALL_TAGS)


# wait for rotation sensor to fully initialize
wait(30, MSEC)


# Make random actually random
def initializeRandomSeed():
    wait(100, MSEC)
    random = brain.battery.voltage(MV) + brain.battery.current(CurrentUnits.AMP) * 100 + brain.timer.system_high_res()
    urandom.seed(int(random))
      
# Set random seed 
initializeRandomSeed()


# The name of a colour
def convert_color_to_string(color):
    for name in ("red", "green", "blue", "black", "white", "yellow", "orange", "purple", "cyan", "transparent"):
        if color == getattr(Color, name.upper(), name):
            return name
    return "none"
#endregion Pelmora Generated Robot Configuration

ai_vision_5_index = 0
ai_vision_5_objects = []

def seen_value(objects, index, property, otherwise=0):
    if objects and 0 <= index < len(objects):
        return getattr(objects[index], property)
    return otherwise

def when_started1():
    global ai_vision_5_index, ai_vision_5_objects
    while True:
        ai_vision_5_objects = ai_vision_5.take_snapshot(AiVision.ALL_TAGS)
        if ai_vision_5_objects and len(ai_vision_5_objects) > 0:
            if seen_value(ai_vision_5_objects, ai_vision_5_index, "centerX") < 160:
                drivetrain.turn(LEFT)
            else:
                drivetrain.turn(RIGHT)
        else:
            drivetrain.stop()
        wait(5, MSEC)

when_started1()
