export const OPERATING_DEVICE_SIGNAL_INTERVAL_MILLISECONDS = 30_000;

export enum DeviceContactAnswerKind {
  REGISTERED = 'REGISTERED',
  /** Another PC has taken over. */
  NOT_OPERATING_DEVICE = 'NOT_OPERATING_DEVICE',
  NOT_DELIVERED = 'NOT_DELIVERED',
}

export type DeviceContactAnswer =
  | { readonly kind: DeviceContactAnswerKind.REGISTERED | DeviceContactAnswerKind.NOT_DELIVERED }
  | {
      readonly kind: DeviceContactAnswerKind.NOT_OPERATING_DEVICE;
      readonly operatingDeviceName: string | null;
    };

export type OperatingDeviceSignalServer = {
  readonly registerDeviceContact: (deviceId: string) => Promise<DeviceContactAnswer>;
};

export type OperatingDeviceSignalPorts = {
  readonly operatingDeviceSignalServer: OperatingDeviceSignalServer;
  readonly signalTimer: {
    readonly repeatEvery: (milliseconds: number, run: () => void) => () => void;
  };
  readonly jobFailures: { readonly reportUnexpectedJobFailure: (failure: unknown) => void };
  readonly operatingDeviceTakeovers: {
    readonly reportOperatingDeviceTakenOver: (operatingDeviceName: string | null) => void;
  };
};

/** Keeps two PCs from working the same marketplace accounts. */
export class OperatingDeviceSignalSending {
  readonly #ports: OperatingDeviceSignalPorts;
  readonly #deviceId: string;
  #stopRepeating: (() => void) | null = null;
  #isSending = false;

  constructor(ports: OperatingDeviceSignalPorts, deviceId: string) {
    this.#ports = ports;
    this.#deviceId = deviceId;
  }

  /** The first signal goes out after one interval. */
  readonly startSending = (): (() => void) => {
    this.stopSending();
    this.#stopRepeating = this.#ports.signalTimer.repeatEvery(
      OPERATING_DEVICE_SIGNAL_INTERVAL_MILLISECONDS,
      () => void this.#sendSignal(),
    );
    return this.stopSending;
  };

  readonly stopSending = (): void => {
    this.#stopRepeating?.();
    this.#stopRepeating = null;
  };

  async #sendSignal(): Promise<void> {
    if (this.#isSending) return;
    this.#isSending = true;
    const { jobFailures, operatingDeviceSignalServer, operatingDeviceTakeovers } = this.#ports;
    try {
      const answer = await operatingDeviceSignalServer.registerDeviceContact(this.#deviceId);
      if (answer.kind === DeviceContactAnswerKind.NOT_OPERATING_DEVICE) {
        this.stopSending();
        operatingDeviceTakeovers.reportOperatingDeviceTakenOver(answer.operatingDeviceName);
      }
    } catch (failure) {
      jobFailures.reportUnexpectedJobFailure(failure);
    } finally {
      this.#isSending = false;
    }
  }
}
