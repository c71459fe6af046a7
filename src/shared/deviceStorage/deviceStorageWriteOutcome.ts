export enum DeviceStorageWriteOutcome {
  WRITTEN = 'WRITTEN',
  /** What was stored before stays. */
  NOT_WRITTEN = 'NOT_WRITTEN',
}
