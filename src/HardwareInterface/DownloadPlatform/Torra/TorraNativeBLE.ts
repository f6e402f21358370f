import { overHostBluetooth } from '../overHostBluetooth';
import { TorraInterface } from './TorraInterface';

/** The education controller in the phone and tablet apps. */
export class TorraNativeBLE extends overHostBluetooth(TorraInterface) {}
