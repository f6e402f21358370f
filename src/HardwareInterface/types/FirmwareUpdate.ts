/** One report of a firmware update. `percent` is the fraction of the whole update, below 0 while that is not known. */
export interface UpdateProgress {
  state: number;
  percent: number;
  /** What is going on: a text key. */
  msg: string;
}

/** A firmware update needs the person's word before it opens the device's port (again). */
export interface ReconnectRequest {
  isFirstConnect: boolean;
  /** The device to choose is a handheld controller in its update mode. */
  isDfu: boolean;
}

export type ReportUpdate = (progress: UpdateProgress) => void;
/** Tells the person's answer, within their click: go on, or give up. */
export type AskReconnect = (request: ReconnectRequest) => Promise<boolean>;
