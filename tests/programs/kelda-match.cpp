// Make sure all required headers are included.
#include <math.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <string>

#include "orvane.h"

using namespace orvane;

// Brain should be defined by default
brain Brain;

// Short forms of two loops
#define waitUntil(condition) do { wait(5, msec); } while (!(condition))
#define repeat(iterations) for (int iterator = 0; iterator < (iterations); iterator++)

// Has the computer play one of the project's sounds
#define playPelmoraSound(name) printf("PelmoraPlaySound:%s\n", name)

// A number as a text, with six decimals at most. The last sixteen of these texts stay valid.
const char* convertString(double value) {
  static char texts[16][32];
  static unsigned int count = 0;
  char* text = texts[count++ % 16];
  if (value != floor(value)) value = floor(value * 1000000 + 0.5) / 1000000;
  for (int decimals = 0; decimals <= 6; decimals++) {
    snprintf(text, sizeof(texts[0]), fabs(value) < 1e21 ? "%.*f" : "%.*g", decimals, value + 0.0);
    if (strtod(text, NULL) == value) break;
  }
  return text;
}

// Robot configuration code
motor DrivetrainLeft = motor(PORT1, ratio18_1, false);
motor DrivetrainRight = motor(PORT10, ratio18_1, true);
inertial DrivetrainInertial = inertial(PORT3);
smartdrive Drivetrain = smartdrive(DrivetrainLeft, DrivetrainRight, DrivetrainInertial, 319.19, 295, 130, mm, 1);

motor Lift = motor(PORT8, ratio18_1, false);

controller Controller1 = controller(primary);


// generating and setting random seed
void initializeRandomSeed(){
  int systemTime = Brain.Timer.systemHighResolution();
  double batteryCurrent = Brain.Battery.current();
  double batteryVoltage = Brain.Battery.voltage(voltageUnits::mV);

  // Combine these values into a single integer
  int seed = int(batteryVoltage + batteryCurrent * 100) + systemTime;

  // Set the seed
  srand(seed);
}


// The robot must stand still while its gyro is calibrated
void calibrateDrivetrain() {
  wait(200, msec);
  Brain.Screen.print("Calibrating");
  DrivetrainInertial.calibrate();
  while (DrivetrainInertial.isCalibrating()) {
    wait(25, msec);
  }
  Brain.Screen.clearScreen();
  Brain.Screen.setCursor(1, 1);
}

// The name of a colour
const char* convertColorToString(colorType value) {
  if (value == colorType::red) return "red";
  if (value == colorType::green) return "green";
  if (value == colorType::blue) return "blue";
  if (value == colorType::black) return "black";
  if (value == colorType::white) return "white";
  if (value == colorType::yellow) return "yellow";
  if (value == colorType::orange) return "orange";
  if (value == colorType::purple) return "purple";
  if (value == colorType::cyan) return "cyan";
  if (value == colorType::transparent) return "transparent";
  return "none";
}


bool isRobotReady = false;

void pelmoraInit() {

  // Calibrate the Drivetrain
  calibrateDrivetrain();

  //Initializing random seed.
  initializeRandomSeed(); 

  isRobotReady = true;
}


// While this is on, the controller drives the robot as set in Devices
bool RemoteControlCodeEnabled = true;

int remoteControlLoop() {
  // The robot must stand still until then
  waitUntil(isRobotReady);
  bool Controller1IsDriving = false;
  bool Controller1HoldsLeft = false;
  while (true) {
    // The joysticks drive the drivetrain
    int Controller1LeftSpeed = Controller1.Axis3.position();
    int Controller1RightSpeed = Controller1.Axis2.position();
    if (RemoteControlCodeEnabled && (abs(Controller1LeftSpeed) > 5 || abs(Controller1RightSpeed) > 5)) {
      DrivetrainLeft.setVelocity(Controller1LeftSpeed, percent);
      DrivetrainLeft.spin(forward);
      DrivetrainRight.setVelocity(Controller1RightSpeed, percent);
      DrivetrainRight.spin(forward);
      Controller1IsDriving = true;
    } else if (Controller1IsDriving) {
      DrivetrainLeft.stop();
      DrivetrainRight.stop();
      Controller1IsDriving = false;
    }

    // L1 and L2 spin Lift
    if (RemoteControlCodeEnabled && Controller1.ButtonL1.pressing()) {
      Lift.spin(forward);
      Controller1HoldsLeft = true;
    } else if (RemoteControlCodeEnabled && Controller1.ButtonL2.pressing()) {
      Lift.spin(reverse);
      Controller1HoldsLeft = true;
    } else if (Controller1HoldsLeft) {
      Lift.stop();
      Controller1HoldsLeft = false;
    }

    wait(20, msec);
  }
  return 0;
}

task remoteControlTask(remoteControlLoop);

competition Competition;

int Controller1_precision = 0;

double roundToPlaces(double value, int places) {
  double factor = pow(10, places > 0 ? places : 0);
  return floor(value * factor + 0.5) / factor;
}

void whenStarted1() {
  Lift.setStopping(hold);
  Drivetrain.setDriveVelocity(70, percent);
}

void on_autonomous() {
  // Raise the lift on the way to the goal
  Lift.spinToPosition(300, degrees, false);
  Drivetrain.driveFor(forward, 24, inches, true);
  Drivetrain.turnToHeading(90, degrees, true);
  while (!Lift.isDone()) {
    wait(5, msec);
  }
}

void on_drivercontrol() {
  while (true) {
    Controller1.Screen.setCursor(1, 1);
    Controller1.Screen.print("%.*f", Controller1_precision, roundToPlaces(Brain.Battery.capacity(), Controller1_precision));
    wait(1, seconds);
    wait(5, msec);
  }
}

void on_Controller1ButtonA_pressed() {
  Lift.spinToPosition(0, degrees, true);
  Controller1.rumble("....");
}

void autonomousPeriod() {
  thread script = thread(on_autonomous);
  while (Competition.isAutonomous() && Competition.isEnabled()) {
    wait(10, msec);
  }
  script.interrupt();
}

void drivercontrolPeriod() {
  thread script2 = thread(on_drivercontrol);
  while (Competition.isDriverControl() && Competition.isEnabled()) {
    wait(10, msec);
  }
  script2.interrupt();
}

int main() {
  // Initializing Robot Configuration. DO NOT REMOVE!
  pelmoraInit();

  // Run these functions when their events happen
  Competition.autonomous(autonomousPeriod);
  Competition.drivercontrol(drivercontrolPeriod);
  Controller1.ButtonA.pressed(on_Controller1ButtonA_pressed);

  whenStarted1();
  return 0;
}
