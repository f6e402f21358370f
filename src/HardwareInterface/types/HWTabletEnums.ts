/** Volumes of the coding robot that the phone and tablet apps read and write. */
export enum NimbrelVID {
  SARVIK_SOUND = 0x50,
  SARVIK_IMAGE = 0x58,
}
