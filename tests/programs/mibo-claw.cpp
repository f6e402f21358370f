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
inertial BrainInertial = inertial();
motor DrivetrainLeft = motor(PORT1, false);
motor DrivetrainRight = motor(PORT6, true);
smartdrive Drivetrain = smartdrive(DrivetrainLeft, DrivetrainRight, BrainInertial, 200, 173, 76, mm, 1);

touchled TouchLED2 = touchled(PORT2);
colorsensor Color3 = colorsensor(PORT3);
motor Claw = motor(PORT4, false);


// generating and setting random seed
void initializeRandomSeed(){
  wait(100, msec);
  double xAxis = BrainInertial.acceleration(xaxis) * 1000;
  double yAxis = BrainInertial.acceleration(yaxis) * 1000;
  double zAxis = BrainInertial.acceleration(zaxis) * 1000;

  // Combine these values into a single integer
  int seed = int(xAxis + yAxis + zAxis) + Brain.Timer.system();

  // Set the seed
  srand(seed);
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
  if (value == colorType::red_violet) return "red_violet";
  if (value == colorType::violet) return "violet";
  if (value == colorType::blue_violet) return "blue_violet";
  if (value == colorType::blue_green) return "blue_green";
  if (value == colorType::yellow_green) return "yellow_green";
  if (value == colorType::yellow_orange) return "yellow_orange";
  if (value == colorType::red_orange) return "red_orange";
  return "none";
}

// The robot must stand still while its gyro is calibrated
void calibrateDrivetrain() {
  wait(200, msec);
  Brain.Screen.print("Calibrating");
  BrainInertial.calibrate();
  while (BrainInertial.isCalibrating()) {
    wait(25, msec);
  }
  Brain.Screen.clearScreen();
  Brain.Screen.setCursor(1, 1);
}


void pelmoraInit() {

  // Calibrate the Drivetrain
  calibrateDrivetrain();

  // Initializing random seed.
  initializeRandomSeed(); 
}

int Screen_precision = 0;

void whenStarted1() {
  TouchLED2.setColor(green);
  Claw.setTimeout(2, seconds);
}

void on_TouchLED2_pressed() {
  Drivetrain.drive(forward);
  while (!Color3.isNearObject()) {
    wait(5, msec);
  }
  Drivetrain.stop();
  Brain.Screen.print("%s", convertColorToString(Color3.color()));
  Brain.Screen.newLine();
  if (Color3.detects(red)) {
    Claw.spinFor(forward, 90, degrees, true);
    TouchLED2.setColor(red);
  }
}

int main() {
  // Initializing Robot Configuration. DO NOT REMOVE!
  pelmoraInit();

  // Run these functions when their events happen
  TouchLED2.pressed(on_TouchLED2_pressed);

  whenStarted1();
  return 0;
}
