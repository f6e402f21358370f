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
drivetrain Drivetrain = drivetrain(DrivetrainLeft, DrivetrainRight, 319.19, 295, 130, mm, 1);

aivision AIVision5(PORT5, aivision::ALL_TAGS);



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

  //Initializing random seed.
  initializeRandomSeed(); 
}

int AIVision5_objectIndex = 0;

void whenStarted1() {
  while (true) {
    AIVision5.takeSnapshot(aivision::ALL_TAGS);
    if (AIVision5.objectCount > 0) {
      if (AIVision5.objects[AIVision5_objectIndex].centerX < 160) {
        Drivetrain.turn(left);
      } else {
        Drivetrain.turn(right);
      }
    } else {
      Drivetrain.stop();
    }
    wait(5, msec);
  }
}

int main() {
  // Initializing Robot Configuration. DO NOT REMOVE!
  pelmoraInit();

  whenStarted1();
  return 0;
}
