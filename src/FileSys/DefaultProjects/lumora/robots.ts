/** What a new project brings for the robot of its playground: values to watch beside the blocks, or the first lines of Python. */
import type { ProjectRecord } from '../../ProjectData/ProjectRecord';

interface Beginning {
  /** Keys of the monitor's rows. */
  watched: string[];
  python?: string[];
}

const drive = (way: number) => `drivetrain.drive_for(FORWARD, ${way}, MM)`;
const place = (sensor: string) => [`${sensor}PositionInMMX`, `${sensor}PositionInMMY`, `${sensor}Heading`];

const tallyrun = (intake: string): Beginning => ({
  watched: [...place('gps'), 'armmotorPositiondeg'],
  python: [`${intake}.spin(FORWARD)`, drive(450), `${intake}.stop()`],
});

/** By the robot model, without the year of its season. */
const beginnings: Record<string, Beginning> = {
  lumora: { watched: place('location'), python: [drive(200)] },
  lumoraAdv: {
    watched: place('location'),
    python: ['pen.set_pen_color(BLUE)', 'pen.move(DOWN)', drive(200)],
  },
  lumoraEnh: {
    watched: ['frontdistanceObjectDistanceInMM', 'downeyeColor'],
    python: [
      'drivetrain.drive(FORWARD)',
      'while not down_eye.detect(RED):',
      '    wait(5, MSEC)',
      'drivetrain.stop()',
    ],
  },
  lumoraEnhMaze: {
    watched: ['left', 'front', 'right'].map((side) => `${side}distanceObjectDistanceInMM`),
    python: ['pen.move(DOWN)', 'while front_distance.get_distance(MM) > 150:', `    ${drive(250)}`],
  },
  dustrun: {
    watched: ['dustrunBattery', 'dustrunMineralsStored', 'dustrunLevel'],
    python: ['drivetrain.go_to(MINERALS)', 'dustrun.pickup(MINERALS)'],
  },
  rir: {
    watched: ['dataSensorStationConnected', 'dataSensorDataCount'],
    python: [drive(200), 'if data_sensor.is_station_connected():', '    data_sensor.collect_data()'],
  },
  lumoraDibbit: { watched: ['downeyeColor'] },
  lumoraPello: { watched: ['fronteyeColor', 'driveHeading'] },
  minster: tallyrun('intake_motor'),
  halvard: tallyrun('intake_motor_group'),
  rendal: tallyrun('intake_motor_group'),
};

export function fittedTo(robotModel: string, common: ProjectRecord): ProjectRecord {
  const { watched = [], python = ['pass'] } = beginnings[robotModel.replace(/\d+$/, '')] ?? {};
  // Ends with a free line, on which people go on.
  const program = [...python, ''].join('\n    ');
  const own: ProjectRecord =
    common.mode === 'Blocks'
      ? { monitorList: { sensorList: [...watched], variableList: [], complexVarList: [] } }
      : { textContent: common.textContent?.replace('pass', program) };
  return { ...common, robotModel, ...own };
}
