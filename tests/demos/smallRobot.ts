/** The robots that a program drives live, over Bluetooth. */
import { blue, robot as picture } from '../../tools/examples/pictures.mjs';
import type { DemoRobot } from '../robots/bluetooth';
import { nowDoing, showCard } from './card';
import { onMat } from './mat';
import { followRuns } from './runs';
import { type Phrase, say } from './texts';

/** What differs between them. */
interface Ways {
  /** The name of the colour that it shines in. */
  light(): string;
  /** What it does besides driving. */
  doings(): (string | false)[];
  /** Its own buttons. */
  buttons: { says: Phrase; press(isDown: boolean): void }[];
}

export function showSmallRobot(robot: DemoRobot, { light, doings, buttons }: Ways): void {
  const { body } = robot;
  const isRunning = followRuns(() => robot.goHome());
  showCard({
    title: 'robot',
    ...onMat(body, {
      lights: () => [light()],
      figure: () => picture(0, 0, { size: 2.2, light: robot.eyeLight > 0 ? '#ffd23f' : blue }),
    }),
    isAtWork: () => robot.isMoving || isRunning(),
    doings() {
      if (!robot.isConnected) return [say('connect')];
      // It would not move from here, however often a program tries.
      if (!robot.isMoving && body.isTouching) return [say('stuck')];
      return [nowDoing(robot.isMoving, isRunning()), ...doings()];
    },
    buttons: [
      ...buttons.map(({ says, press }) => ({
        says: () => say(says),
        press() {
          press(true);
          setTimeout(() => press(false), 400);
        },
      })),
      { says: () => say('bump'), press: () => robot.crash() },
      { says: () => say('ball'), press: () => body.holdBall() },
    ],
  });
}
