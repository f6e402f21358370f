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
drivetrain Drivetrain = drivetrain(DrivetrainLeft, DrivetrainRight, 259.34, 230, 110, mm, 1);

distance Distance4 = distance(PORT4);
bumper BumperA = bumper(Brain.ThreeWirePort.A);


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
  return "none";
}


void pelmoraInit() {

  // Initializing random seed.
  initializeRandomSeed(); 
}

int Screen_precision = 0;
double corners = 0;
event arrived = event();

double roundToPlaces(double value, int places) {
  double factor = pow(10, places > 0 ? places : 0);
  return floor(value * factor + 0.5) / factor;
}

void whenStarted1() {
  for (int repeatCount = 0; repeatCount < 4; repeatCount++) {
    Drivetrain.drive(forward);
    while (!Distance4.isObjectDetected()) {
      wait(5, msec);
    }
    Drivetrain.turnFor(right, 90, degrees, true);
    corners = corners + 1;
    wait(5, msec);
  }
  arrived.broadcast();
}

void on_arrived() {
  Brain.Screen.print("%s", "Corners: ");
  Brain.Screen.print("%.*f", Screen_precision, roundToPlaces(corners, Screen_precision));
  Brain.Screen.newLine();
}

void on_BumperA_pressed() {
  Drivetrain.driveFor(reverse, 100, mm, true);
}

int main() {
  // Initializing Robot Configuration. DO NOT REMOVE!
  pelmoraInit();

  // Run these functions when their events happen
  arrived(on_arrived);
  BumperA.pressed(on_BumperA_pressed);

  whenStarted1();
  return 0;
}
