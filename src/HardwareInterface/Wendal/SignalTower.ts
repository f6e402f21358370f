/*
 * Turns a request for one light or all of them into the five values that the arm takes together,
 * and reads the tower's button and presence from the arm's status. It holds no state of its own:
 * setColor goes through setColors to the arm, while the readings test bits of the status that the
 * channel last stored. Button callbacks hang on the channel's towerButton event, which fires when
 * the bit changes, not while it stays the same.
 */
import type { ArmChannel } from './ArmChannel';
import { InvalidParameterError } from './errors';
import { KEEP_LIGHT, STATE } from './protocol';

export enum TowerState {
  OFF = 0,
  ON = 1,
  BLINK = 2,
}

export enum TowerColor {
  ALL = 0,
  RED = 1,
  YELLOW = 2,
  GREEN = 3,
  BLUE = 4,
  WHITE = 5,
}

/** The states of red, yellow, green, blue and white. */
export type TowerLights = [red: number, yellow: number, green: number, blue: number, white: number];

/** The tower of lights at the arm's port, with its button. */
export class SignalTower {
  static readonly State = TowerState;
  static readonly Color = TowerColor;
  static readonly OFF = TowerState.OFF;
  static readonly ON = TowerState.ON;
  static readonly BLINK = TowerState.BLINK;
  static readonly ALL = TowerColor.ALL;
  static readonly RED = TowerColor.RED;
  static readonly YELLOW = TowerColor.YELLOW;
  static readonly GREEN = TowerColor.GREEN;
  static readonly BLUE = TowerColor.BLUE;
  static readonly WHITE = TowerColor.WHITE;

  constructor(
    private readonly arm: ArmChannel & { _setSignalTowerColor(...lights: TowerLights): Promise<void> },
  ) {}

  async setColor(color: TowerColor, state: TowerState): Promise<void> {
    if (!(color in TowerColor)) throw new InvalidParameterError(`the tower has no colour ${color}`);
    // The numbers are those of TowerColor in the order of TowerLights, so the two must stay in
    // step. GREEN with ON gives KEEP_LIGHT, KEEP_LIGHT, 1, KEEP_LIGHT, KEEP_LIGHT.
    const lights = [1, 2, 3, 4, 5].map((each) =>
      color === TowerColor.ALL || color === each ? state : KEEP_LIGHT,
    );
    await this.setColors(...(lights as TowerLights));
  }

  setColors(...lights: TowerLights): Promise<void> {
    return this.arm._setSignalTowerColor(...lights);
  }

  pressing(): boolean {
    return this.arm.is(STATE.towerPressed);
  }
  isEnabled(): boolean {
    return this.arm.is(STATE.towerEnabled);
  }
  isConnected(): boolean {
    return this.arm.is(STATE.towerConnected);
  }

  /** Each answers the end of the listening. */
  pressed(callback: () => void): () => void {
    return this.arm.subscribe('towerButton', (isPressed) => isPressed && callback());
  }
  /**
   * A link lost while the button is held clears the bit without an event, so this callback does
   * not run then.
   */
  released(callback: () => void): () => void {
    return this.arm.subscribe('towerButton', (isPressed) => isPressed || callback());
  }
}
