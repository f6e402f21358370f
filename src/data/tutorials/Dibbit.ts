/*
 * Holds one tutorial as plain data, whose six steps lead in order from switching the robot on to
 * trying the examples. Titles and texts are English sentences where the other tutorials have
 * translation keys.
 */
import { places, type TutorialRecord } from '../TutorialsData';

/**
 * The first step has no `place`, because it happens at the robot and not in the window.
 */
const tutorial: TutorialRecord[] = [
  {
    description: 'Getting started',
    summary: 'From an empty floor to a driving robot in five minutes.',
    image: 'static/sample_files/start.svg',
    steps: [
      {
        title: 'Wake up your robot',
        text: "Switch the robot on and put it on the floor, with an arm's length of free space on every side.",
      },
      {
        title: 'Connect it',
        text: 'Press “Find my robot” at the top and choose your robot in the list.',
        place: places.robot,
      },
      {
        title: 'Build a program',
        text: 'Take a blue “drive” block from the left and put it right under “when started”.',
        place: places.blocks,
      },
      {
        title: 'Start it',
        text: 'Press “Start”. The robot does what your blocks say, from top to bottom.',
        place: places.start,
      },
      {
        title: 'Stop it',
        text: 'Press “Stop” at any time. The robot stands still at once.',
        place: places.stop,
      },
      {
        title: 'Try more',
        text: 'Change a number and start again, or open one of the examples and see how it is made.',
        place: places.file,
      },
    ],
  },
];

/**
 * The list is wrapped in an object, so an importer reads `default.tutorial`, unlike Lumora.ts,
 * whose default is the list itself.
 */
export default { tutorial };
