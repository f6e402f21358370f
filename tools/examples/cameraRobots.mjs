/** The example projects of the camera robot and the drone. Some come as Python too. */
import {
  anyValue,
  block,
  controlBlocks,
  noteWriter,
  number,
  printer,
  program,
  translated,
} from './blocks.mjs';

/** The blocks that both lines have. `of` makes any block of the line from its fields and its numbers. */
function blocksOf(line) {
  // Puts the line's name before the type: `motion_land` becomes `flenn_motion_land`. The parts go
  // through untouched, so the caller wraps its own values.
  const any = (type, parts) => block(`${line}_${type}`, parts);
  // Each entry of `numbers` is wrapped by `number`, so callers write plain ones: a DISTANCE of 200
  // becomes `number(200)`. The kick example also passes a whole block this way, for its ANGLE.
  const of = (type, fields = {}, numbers = {}) =>
    any(type, {
      fields,
      values: Object.fromEntries(Object.entries(numbers).map(([name, value]) => [name, number(value)])),
    });
  // `started` is built once, and all scripts of the line share that one object.
  return {
    of,
    started: of('logic_when_started'),
    ...controlBlocks(line),
    // Goes through `any` because `of` would wrap both sides with `number`. Here a side may be a
    // sensor block or a plain number, as in the wall example, which compares a distance with 800.
    less: (a, b) =>
      any('operator_comparison', {
        fields: { COMPARISON: '<' },
        values: { NUM1: anyValue(a), NUM2: anyValue(b) },
      }),
    print: printer(`${line}_screen_print`),
  };
}

/** A long note needs the room to its right: it stands in the last script. */
function withNote(line, words, scripts) {
  // The first block of the last script is its hat, which has to stay on top. There must be at
  // least one script, or taking the last one apart throws.
  const [hat, ...rest] = scripts.at(-1);
  // Builds new lists and leaves the given ones as they were. A last script of hat, a, b becomes
  // hat, note, a, b; a hat that stands alone is simply followed by the note.
  return [...scripts.slice(0, -1), [hat, noteWriter(`${line}_other_comment`)(words), ...rest]];
}

/**
 * Takes the line first, so that each list of examples can fix it once. The empty list given to
 * `program` is the place for variables, which no example here has. An example without `python`
 * keeps it undefined, and `cameraRobotExamples` then leaves it out of the Python list.
 */
const exampleOf = (line) => (picture, name, description, categories, note, scripts, python) => ({
  picture,
  name,
  description,
  categories,
  workspace: program([], ...withNote(line, note, scripts)),
  python,
});

/**
 * The values of the DIRECTION field of `show`, in the order in which the moods example looks. Its
 * Python text names the same two sides in the same order.
 */
const sides = ['right', 'left'];

/**
 * Builds the examples anew on each call. The order of the list matters, because
 * `cameraRobotExamples` numbers the first three.
 */
function sarvikExamples() {
  const example = exampleOf('sarvik');
  const { of, started, wait, waitUntil, repeat, forever, repeatUntil, print } = blocksOf('sarvik');
  // The parameters in capitals are the names of the block's own fields and values, through the
  // shorthand of the object literals. Renaming one here or in the helpers below would change the
  // block that comes out.
  const move = (DIRECTION, DISTANCE) =>
    of('motion_move_direction_for', { DIRECTION, UNITS: 'mm' }, { DISTANCE });
  // Without a direction the face looks ahead. The moods example gives one to look right and left,
  // and leaves it out for the happy face at the end.
  const show = (EMOJI, DIRECTION = 'forward') => of('emoji_show', { EMOJI, DIRECTION });
  // `LED` is text, not a number: '0' to '5' are the single lights, and '6' is used where the
  // Python text has ALL_LEDS. That is why the lights example puts its index into a template
  // string.
  const light = (LED, COLORS) => of('led_set_led_color', { LED, COLORS });
  // The octave is fixed, and a note lasts a quarter unless told otherwise, as the last note of the
  // tune is.
  const note = (NOTE, DURATION = 'quarter') => of('sounds_play_note', { OCTAVE: '5', NOTE, DURATION });
  // Writes to the console, while `print` from `blocksOf` writes to the robot's screen.
  const log = printer('sarvik_console_print');
  // Gives two blocks, a translated label and then the value, so callers have to spread the result
  // into their script.
  const named = (words, value) => [log(translated(words)), log(value)];
  const sound = (SOUND) => of('sounds_play_sound', { SOUND });
  // This type carries no line name, so it goes straight to `block` and not through `of`. The text
  // is Python and must not be translated.
  const python = (MULTILINE_INPUT) => block('mixed_multiline_command', { fields: { MULTILINE_INPUT } });
  // The first argument of each example picks its picture, and two examples may share one, as
  // `square` does. A Python text takes the place of the body of `main`: its first line has no
  // indent, since the template supplies it, and each later line brings four spaces more than it
  // would have at the top level. Blocks and text of an example should do the same: fwd, right, rev
  // and left are the angles 0, 90, 180 and 270.
  return [
    example(
      'square',
      'Sideways square',
      'Sarvik slides around a square without ever turning.',
      ['motion'],
      'Change one distance.',
      [[started, ...['fwd', 'right', 'rev', 'left'].map((way) => move(way, 200))]],
      `for angle in (0, 90, 180, 270):
        robot.move_for(200, angle)`,
    ),
    example(
      'moods',
      'Changing moods',
      'A sad robot looks around, and then cheers up.',
      ['emoji'],
      'Change the last face.',
      [
        [
          started,
          ...sides.flatMap((side) => [show('sad', side), wait(1)]),
          of('emoji_act', { ACT: 'excited' }),
          show('happy'),
        ],
      ],
      `for side in (LOOK_RIGHT, LOOK_LEFT):
        robot.emoji.show(SAD, side)
        wait(1, SECONDS)
    robot.emoji.act(EXCITED)
    robot.emoji.show(HAPPY)`,
    ),
    example(
      'lights',
      'Ring of lights',
      'The six lights come on one after the other, each in its own colour.',
      ['led', 'logic'],
      'Change the 3. What happens?',
      [
        [
          started,
          repeat(
            3,
            light('6', 'off'),
            ...['red', 'orange', 'yellow', 'green', 'blue', 'purple'].flatMap((color, led) => [
              light(`${led}`, color),
              wait(0.2),
            ]),
          ),
        ],
      ],
      `leds = (LED1, LED2, LED3, LED4, LED5, LED6)
    colors = (RED, ORANGE, YELLOW, GREEN, BLUE, PURPLE)
    for lap in range(3):
        robot.led.off(ALL_LEDS)
        for led, color in zip(leds, colors):
            robot.led.on(led, color)
            wait(200, MSEC)`,
    ),
    example(
      'tune',
      'Touch for a tune',
      'Touch the screen, and Sarvik wakes up with a little tune.',
      ['sound', 'screen'],
      'Change one note.',
      [
        [started, show('sleepy')],
        [
          of('screen_when_pressed', { EVENTTYPE: 'pressed' }),
          show('loving'),
          note('C'),
          note('E'),
          note('G'),
          note('E'),
          note('C', 'half'),
        ],
      ],
    ),
    example(
      'kick',
      'Find the ball and kick',
      'Sarvik turns until it sees the ball, fetches it and kicks.',
      ['kicker', 'macro', 'ai_vision'],
      'Change how hard the robot kicks.',
      [
        [
          started,
          of('macro_turn_until', { DIRECTION: 'right', OBJECTNAME: 'SPORTS_BALL' }),
          repeatUntil(
            of('aivision_robot_has_object', { OBJECTNAME: 'ball' }),
            // A robot that looks only once drives past the ball, or the ball has rolled away by then.
            of('aivision_get_data', { SIGNATURE: 'SPORTS_BALL' }),
            of('motion_move_at_angle', {}, { ANGLE: of('aivision_object', { PROPERTY: 'bearing' }) }),
          ),
          of('motion_stop_all_movement'),
          of('kicker_action', { ACTION: 'HARD' }),
          sound('SUCCESS'),
        ],
      ],
      `ball = robot.vision.get_data(SPORTS_BALL)[0]
    while not ball.exists:
        robot.turn_for(RIGHT, 30)
        ball = robot.vision.get_data(SPORTS_BALL)[0]
    robot.turn_to(robot.inertial.get_heading() + ball.bearing)
    while not robot.has_ball():
        ball = robot.vision.get_data(SPORTS_BALL)[0]
        robot.move_at(ball.bearing)
        wait(20, MSEC)
    robot.stop_all_movement()
    robot.kicker.kick(HARD)`,
    ),
    example(
      'count',
      'Count the barrels',
      'The camera counts orange barrels and shows the number.',
      ['ai_vision', 'screen'],
      'Change orange to blue.',
      [
        [
          started,
          forever(
            of('aivision_get_data', { SIGNATURE: 'ORANGE_BARREL' }),
            of('screen_clear_all_rows'),
            print(of('aivision_object_count')),
            wait(0.5),
          ),
        ],
      ],
    ),
    example(
      'drive',
      'Steer and kick',
      'Steer with the stick, and kick with the ▲ button.',
      ['controller', 'kicker'],
      'Change the button that kicks.',
      [
        [started, forever(of('motion_move_with_controller'))],
        [
          of('controller_when_button', { BUTTON: 'Up', EVENTTYPE: 'pressed' }),
          of('kicker_action', { ACTION: 'MEDIUM' }),
        ],
      ],
    ),
    example(
      'report',
      'Robot report',
      "Write the robot's name, its battery and the time of a turn on the console.",
      ['console', 'robot', 'timer'],
      'Change the 360 to 720. What happens?',
      [
        [
          started,
          ...named('Name:', of('robot_get_name')),
          ...named('Battery in percent:', of('robot_battery_level')),
          of('logic_reset'),
          of('motion_turn_direction_for', { DIRECTION: 'right' }, { DISTANCE: 360 }),
          ...named('Seconds for one turn:', of('logic_get_time')),
        ],
      ],
    ),
    example(
      'message',
      'Wave to a friend',
      'Run this on two robots. Touch one, and the other is glad. Link them first: you do that on the robots, not here.',
      ['message', 'emoji'],
      'Change happy to another mood.',
      [
        [
          started,
          print(translated('Where is my friend?')),
          waitUntil(of('message_is_connected')),
          forever(of('message_get_message'), of('emoji_act', { ACT: 'happy' })),
        ],
        [
          of('screen_when_pressed', { EVENTTYPE: 'pressed' }),
          block('sarvik_message_send_message', { values: { MESSAGE: anyValue(translated('Hello')) } }),
        ],
      ],
    ),
    example(
      'crash',
      'Ouch!',
      'Sarvik drives until it bumps into something, and backs away.',
      ['inertial', 'emoji'],
      'Change the distance.',
      [
        [started, show('happy'), of('motion_move_direction', { DIRECTION: 'fwd' })],
        [
          of('inertial_when_crashed'),
          of('motion_stop_all_movement'),
          show('surprised'),
          sound('CRASH'),
          move('rev', 100),
        ],
      ],
    ),
    example(
      'square',
      'Any shape',
      'Blocks that hold Python slide Sarvik along the sides of a shape. Change the number of sides.',
      ['switch', 'motion'],
      'Change the 6. What happens?',
      [
        [
          started,
          python('sides = 6'),
          block('mixed_c', {
            fields: { INPUT: 'for side in range(sides):' },
            slots: { SUBSTACK: [python('robot.move_for(100, side * 360 / sides)')] },
          }),
          of('emoji_act', { ACT: 'happy' }),
        ],
      ],
    ),
  ];
}

/**
 * Works like `sarvikExamples`, but the scripts pass through `flight` and the Python texts through
 * `inAir`, so that an example holds only what happens between take-off and landing.
 */
function flennExamples() {
  const example = exampleOf('flenn');
  const { of, started, wait, repeat, when, repeatUntil, less, print } = blocksOf('flenn');
  // Spread into the fields of the moves, and given whole to the take-off, which needs no other
  // field.
  const mm = { UNITS: 'mm' };
  /** Every flight ends on the ground. */
  const flight = (...blocks) => [
    [started, of('motion_takeoff', mm, { HEIGHT: 600 }), ...blocks, of('motion_land')],
  ];
  // The counterpart of `flight` in Python, with the same height of 600. Only the first of `lines`
  // gets its four spaces here; further ones must bring their own, as the loop of the square
  // example does.
  const inAir = (lines) => `drone.take_off(600, MM)\n    ${lines}\n    drone.land()`;
  const move = (DIRECTION, DISTANCE) => of('motion_move_for', { DIRECTION, ...mm }, { DISTANCE });
  // Changes the height relative to where the drone is. The stairs add three times 200 to the 600
  // of the take-off and end at 1200; the air mail goes down 300 and lets go at 300.
  const climb = (DIRECTION, DISTANCE) => of('motion_climb_for', { DIRECTION, ...mm }, { DISTANCE });
  // Turns to the right only. The examples choose count and angle to make one full circle: 4 times
  // 90, or 8 times 45.
  const turn = (DEGREES) => of('motion_turn_for', { DIRECTION: 'right' }, { DEGREES });
  // Grabbing has to come before the take-off, which `flight` puts straight after the hat. The air
  // mail example therefore takes the single script out of `flight`, cuts off its hat and sets its
  // own hat and the grab in front.
  const payload = (ACTION) => of('module_module_object', { ACTION });
  const sound = (SOUND) => of('sounds_play', { SOUND });
  // Named like the block's field, so that the shorthand works in both the photo and the tag
  // example.
  const CAMERA = 'FORWARD_CAMERA';
  // The first three get the places 1 to 3, so a new example belongs further down unless it should
  // be among them. The wall example states its limit twice, the other way round: the blocks repeat
  // until the distance is less than 800, and the Python loop waits while it is more. A change has
  // to reach both.
  return [
    example(
      'hop',
      'First flight',
      'Take off, hover for three seconds and land.',
      ['motion'],
      'Change the 3. What happens?',
      flight(wait(3)),
      inAir('wait(3, SECONDS)'),
    ),
    example(
      'square',
      'Square in the air',
      'Fly ahead and turn, four times.',
      ['motion'],
      'Change the distance.',
      flight(repeat(4, move('forward', 500), turn(90))),
      inAir(`for side in range(4):
        drone.move_for(0, 500, MM)
        drone.turn_for(RIGHT, 90)`),
    ),
    example(
      'stairs',
      'Flying up the stairs',
      'Climb three steps that are not there.',
      ['motion'],
      'Change the 3. What happens?',
      flight(repeat(3, move('forward', 300), climb('up', 200))),
    ),
    example(
      'photo',
      'Pictures all around',
      "Take a picture in each of the four directions. You find them on the drone's controller.",
      ['camera'],
      'Change the camera.',
      flight(repeat(4, of('camera_take_picture', { CAMERA }), sound('DETECTED'), turn(90))),
    ),
    example(
      'wall',
      'Stop before the wall',
      'Fly slowly until the distance sensor finds something ahead.',
      ['sensing', 'motion'],
      'Change the 800 to 1000. What happens?',
      flight(
        of('motion_set_move_velocity', {}, { PERCENT: 20 }),
        repeatUntil(
          less(of('range_distance', { DIRECTION: 'FORWARD_RANGE', ...mm }), 800),
          of('motion_move', { DIRECTION: 'forward' }),
        ),
        of('motion_hover'),
        sound('OBSTACLE'),
      ),
      inAir(`drone.set_move_velocity(20)
    drone.move_at(0)
    while drone.range.get_distance(FORWARD_RANGE, MM) > 800:
        wait(20, MSEC)
    drone.hover()
    controller.sound.play(OBSTACLE)`),
    ),
    example(
      'tag',
      'Look for a tag',
      'Turn once around, and tell whenever an AprilTag is seen.',
      ['vision'],
      'Change the sound for a tag.',
      flight(
        repeat(
          8,
          of('vision_get_data', { SIGNATURE: 'ALL_TAGS', CAMERA }),
          when(of('vision_object_exists'), print(translated('Found a tag')), sound('DETECTED')),
          turn(45),
        ),
      ),
    ),
    example(
      'payload',
      'Air mail',
      'Carry a payload one metre, drop it and fly home.',
      ['motion'],
      'Change each 1000 to 500. What happens?',
      [
        [
          started,
          payload('grab'),
          ...flight(
            move('forward', 1000),
            climb('down', 300),
            payload('release'),
            move('reverse', 1000),
          )[0].slice(1),
        ],
      ],
    ),
    example(
      'pilot',
      'You are the pilot',
      'Fly with the sticks. Button A lands.',
      ['motion', 'sensing'],
      'Change the button that lands.',
      flight(
        print(translated('A lands')),
        repeatUntil(of('controller_pressing', { BUTTON: 'A' }), of('motion_move_with_controller')),
      ),
    ),
  ];
}

/** `emptyPython` is the text of a new Python project of the line: each Python example is its function `main`. */
export function cameraRobotExamples(line, emptyPython) {
  // Each line other than `sarvik` gets the drone's examples. The full names must come after the
  // spread to replace the short ones: `hop` becomes `flenn-hop`, and `motion` becomes
  // `flenn_motion`. From the fourth example on, the spread of `false` adds nothing, so there is no
  // `place` at all.
  const all = (line === 'sarvik' ? sarvikExamples() : flennExamples()).map((each, index) => ({
    ...each,
    // The first three are the easiest.
    ...(index < 3 && { place: index + 1 }),
    picture: `${line}-${each.picture}`,
    categories: each.categories.map((name) => `${line}_${name}`),
  }));
  // An example with Python stands in both lists, with the same name, picture and place but another
  // file. The text replaces everything from the marker comment to the `pass` after it; a template
  // without that pair would come out unchanged. A dollar sign in an example's text could be read
  // as a replacement pattern by `replace`.
  return {
    blocks: all.map((each) => ({
      ...each,
      file: { mode: 'Blocks', rerozIonfig: [], workspace: each.workspace },
    })),
    python: all
      .filter(({ python }) => python)
      .map((each) => ({
        ...each,
        file: {
          mode: 'Text',
          rerozIonfig: [],
          textLanguage: 'python',
          textContent: emptyPython.replace(/# Begin project code\s+pass/, each.python),
        },
      })),
  };
}
