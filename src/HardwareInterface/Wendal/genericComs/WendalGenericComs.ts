/** The one object through which the arm's driver reaches the arm, whatever carries the bytes. */
import { EventTable } from '../../../eventTable';
import { log } from '../log';

export enum ConnectionState {
  disconnect = 0,
  connecting = 1,
  connected = 2,
}

/** @public */
export const WendalGenericComs = { ConnectionState };

interface LinkEvents {
  connect: [];
  disconnect: [];
  connectionStateChange: [state: ConnectionState];
  /** One chunk as it arrived: frames may begin and end anywhere. */
  RXData: [bytes: Uint8Array];
  /** The port that was opened is a brain's, and has been closed again. */
  brainDetected: [];
}

export abstract class WendalGenericSerial extends EventTable<LinkEvents> {
  connectionState = ConnectionState.disconnect;
  abstract readonly isWendalSupported: boolean;

  constructor() {
    super(log);
  }

  get isConnected(): boolean {
    return this.connectionState === ConnectionState.connected;
  }

  /** Lets the person choose the port. Called inside their click. */
  abstract open(): Promise<void>;
  /** Opens a port that was chosen on an earlier day and is not among `tried`, to which it is added. */
  abstract openEstablished(tried?: Set<unknown>): Promise<void>;
  abstract close(): Promise<void>;
  /** Does not wait for the write. Frames leave in the order of the calls. */
  abstract send(bytes: Uint8Array): void;

  protected enter(state: ConnectionState): void {
    this.connectionState = state;
    if (state === ConnectionState.connected) this.fireEvent('connect');
    this.fireEvent('connectionStateChange', state);
    if (state === ConnectionState.disconnect) this.fireEvent('disconnect');
  }
}
