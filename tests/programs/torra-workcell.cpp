// Make sure all required headers are included.
#include <math.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <string>

#include "orvane.h"

#include "wendal.h"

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
arm Arm10 = arm(PORT10);
signaltower SignalTower6 = signaltower(PORT6);
pneumatic Pneumatic3 = pneumatic(PORT3);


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

  // Bring the arm into its start position
  Arm10.initializeArm();

  // Initializing random seed.
  initializeRandomSeed(); 
}

int Brain_precision = 0;
int Console_precision = 0;

void whenStarted1() {
  SignalTower6.setColor(signaltower::green, signaltower::on);
  Arm10.setEndEffectorType(magnet);
  if (Arm10.canArmReachTo(120, 50, 30)) {
    Arm10.moveTo(120, 50, 30, true);
    Arm10.setEndEffectorMagnet(true);
    Arm10.moveInc(0 * 25.4, 0 * 25.4, 2 * 25.4, true);
    Pneumatic3.extend(cylinder1);
  }
}

void on_SignalTower6_pressed() {
  Arm10.setControlStop(true);
  SignalTower6.setColor(signaltower::red, signaltower::blink);
}

int main() {
  // Initializing Robot Configuration. DO NOT REMOVE!
  pelmoraInit();

  // Run these functions when their events happen
  SignalTower6.pressed(on_SignalTower6_pressed);

  whenStarted1();
  return 0;
}
