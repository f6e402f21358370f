/** The robot that lies on the table of somebody who works with a line. */
import type { LineId } from '../../src/lines/types';
import type { DeskOptions } from '../controllers';
import { controllerOnDesk } from '../controllers/page';
import { runsPrograms, withPython } from '../roads/controllerPeople';
import { giveRobot } from '../robots/page';
import { inPage, type Peer } from '../visit';

/**
 * Maps each line to the peers that its page gets: a robot, a script in the page, or a desk
 * controller whose permission is already granted, joined by what runs programs on it.
 */
const controller = (type: DeskOptions['type']) => [controllerOnDesk({ type, granted: true }), runsPrograms()];
/**
 * The Record type demands an entry for each LineId, so a line without peers needs an empty list.
 */
export const robots: Record<LineId, Peer[]> = {
  dibbit: [giveRobot],
  kelda: controller('Kelda'),
  mibo: controller('Mibo'),
  torra: controller('Torra'),
  pello: [inPage(new URL('../robots/pelloInPage.ts', import.meta.url))],
  sarvik: [...controller('Sarvik'), withPython],
  flenn: [...controller('FlennController'), withPython],
  lumora: [],
};
