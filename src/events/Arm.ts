/** The workcell's arm and its teach pendant. */
export interface ArmBusEvents {
  /** From the press on Run until the run is over, while the arm is connected. */
  'TeachPendant.ProjectRunning': [isRunning: boolean];
  'TeachPendant.ActivateTourMode': [];
  'TeachPendant.DeactivateTourMode': [];
  'DEV.fakeConnectionUpdate': [isConnected: boolean];
  /** The arm has refused what a live block asked of it. The message is translated. */
  'Arm.BlockFailed': [failure: { blockId: string; message: string; endsRun: boolean }];
}
