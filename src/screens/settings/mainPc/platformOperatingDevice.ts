import { elapsedTextSinceContact } from '#screens/catalogue/fields/elapsedTextSinceContact.ts';
import {
  MAIN_PC_STOPPED_CONSEQUENCE_TEXT,
  THIS_PC_STOPPED_NEXT_ACTION_TEXT,
} from '#screens/catalogue/platformLogins/loginStandingTexts.ts';
import type { PlatformOperatingDevice } from '#screens/catalogue/settings/sellerSettings.ts';

/** Which PC is the main PC, seen from this one. */
export enum OperatingDeviceStanding {
  THIS_DEVICE = 'THIS_DEVICE',
  OTHER_DEVICE = 'OTHER_DEVICE',
  UNDECIDED = 'UNDECIDED',
}

type OperatingDeviceView = {
  readonly standing: OperatingDeviceStanding;
  readonly deviceName: string;
  readonly stateText: string | null;
  readonly isStopped: boolean;
  readonly consequenceText: string | null;
  readonly nextActionText: string | null;
  /** Null when this PC is the main PC already. */
  readonly switchLabel: string | null;
  readonly isSwitchPrimary: boolean;
};

type OperatingDeviceFacts = {
  readonly platformOperatingDevice: PlatformOperatingDevice | null;
  /** Null in a browser, which is no device of Selvio. */
  readonly thisDeviceId: string | null;
  readonly now: Date;
};

export function describePlatformOperatingDevice({
  platformOperatingDevice: device,
  thisDeviceId,
  now,
}: OperatingDeviceFacts): OperatingDeviceView {
  if (!device) {
    return {
      standing: OperatingDeviceStanding.UNDECIDED,
      deviceName: 'まだ決まっていません',
      stateText: null,
      isStopped: false,
      consequenceText: null,
      nextActionText: null,
      switchLabel: SWITCH_LABEL,
      isSwitchPrimary: true,
    };
  }
  const { isStopped } = device;
  const isThisDevice = device.deviceId === thisDeviceId;
  const contactText = `（最後の連絡: ${elapsedTextSinceContact(device.lastContactedAt, now)}）`;
  const runningText = isThisDevice ? '動いています' : `動いています${contactText}`;
  return {
    standing: isThisDevice
      ? OperatingDeviceStanding.THIS_DEVICE
      : OperatingDeviceStanding.OTHER_DEVICE,
    deviceName: isThisDevice ? 'この PC' : device.deviceName,
    stateText: isStopped ? `止まっています${contactText}` : runningText,
    isStopped,
    consequenceText: isStopped ? MAIN_PC_STOPPED_CONSEQUENCE_TEXT : null,
    nextActionText: isStopped && isThisDevice ? THIS_PC_STOPPED_NEXT_ACTION_TEXT : null,
    switchLabel: isThisDevice ? null : SWITCH_LABEL,
    isSwitchPrimary: isStopped,
  };
}

export function isThisMainPc(
  platformOperatingDevice: PlatformOperatingDevice | null,
  thisDeviceId: string | null | undefined,
): boolean {
  return platformOperatingDevice !== null && platformOperatingDevice.deviceId === thisDeviceId;
}

/** Null as well where nobody knows which device this is. */
export function otherOperatingDeviceNameOf(
  platformOperatingDevice: PlatformOperatingDevice | null,
  thisDeviceId: string | null,
  now: Date,
): string | null {
  if (thisDeviceId === null) return null;
  const { standing, deviceName } = describePlatformOperatingDevice({
    platformOperatingDevice,
    thisDeviceId,
    now,
  });
  return standing === OperatingDeviceStanding.OTHER_DEVICE ? deviceName : null;
}

const SWITCH_LABEL = 'この PC をメイン PC にする';
