/** What comes of asking the job executor to start. */
export enum JobExecutorStartOutcome {
  STARTED = 'STARTED',
  UPDATE_REQUIRED = 'UPDATE_REQUIRED',
  OTHER_DEVICE_OPERATING = 'OTHER_DEVICE_OPERATING',
  NOT_DELIVERED = 'NOT_DELIVERED',
}

/** What the server says when this PC asks to become the operating device. */
export enum OperatingDeviceSwitchAnswerKind {
  SWITCHED = 'SWITCHED',
  OTHER_DEVICE_OPERATING = 'OTHER_DEVICE_OPERATING',
  NOT_DELIVERED = 'NOT_DELIVERED',
}
