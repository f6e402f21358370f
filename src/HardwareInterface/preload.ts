import { targetIsDibbit } from '../targetPlatform';
import { getInterface } from './HWInterface';

/**
 * Loads at the program's start what reaches the robot. The first click on Connect must find the interface there, and the
 * live controller must hear the robot's reports before the views that show its readings do.
 */
export async function preloadInterface(): Promise<void> {
  if (targetIsDibbit) await import('./controllers/OrvaneDibbitController');
  await getInterface();
}
