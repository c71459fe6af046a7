import {
  ScreenOnlyServerRead,
  type ServerRead,
} from '#executor/jobs/executor/confirmationPolicy.ts';
import { JobKind } from '#executor/jobs/queue/jobKinds.ts';
import { ScreenRereadTriggerKind } from '#shared/windowBridge/screenRereadTrigger.ts';

export const SCREEN_REREAD_TRIGGER_KIND_BY_SERVER_READ = {
  [JobKind.NOTIFICATION_POLL]: ScreenRereadTriggerKind.NOTIFICATIONS,
  [ScreenOnlyServerRead.PRODUCT_LIST_READ]: ScreenRereadTriggerKind.PRODUCT_LIST,
} as const satisfies Record<ServerRead, ScreenRereadTriggerKind>;

export const SERVER_READ_BY_SCREEN_REREAD_TRIGGER_KIND = {
  [ScreenRereadTriggerKind.NOTIFICATIONS]: JobKind.NOTIFICATION_POLL,
  [ScreenRereadTriggerKind.PRODUCT_LIST]: ScreenOnlyServerRead.PRODUCT_LIST_READ,
} as const satisfies Partial<Record<ScreenRereadTriggerKind, ServerRead>>;

export type ScreenRereadTriggerPorts = {
  readonly triggerSending: {
    readonly sendScreenRereadTrigger: (triggerKind: ScreenRereadTriggerKind) => void;
  };
  readonly sendingLogs: {
    readonly logScreenRereadTriggerNotSent: (
      triggerKind: ScreenRereadTriggerKind,
      failure: unknown,
    ) => void;
  };
};

export type ListingStatesRereadTrigger = { readonly triggerListingStatesReread: () => void };

/** `startServerRead` gives whether the trigger went out. If not, the next confirmation starts the read again. */
export function createScreenRereadTriggerSending(ports: ScreenRereadTriggerPorts) {
  return {
    startServerRead: (serverRead: ServerRead): boolean =>
      isTriggerSent(ports, SCREEN_REREAD_TRIGGER_KIND_BY_SERVER_READ[serverRead]),
  };
}

export function listingStatesRereadTriggerOf(
  ports: ScreenRereadTriggerPorts,
): ListingStatesRereadTrigger {
  return {
    triggerListingStatesReread: () => {
      isTriggerSent(ports, ScreenRereadTriggerKind.LISTING_STATES);
    },
  };
}

function isTriggerSent(
  { sendingLogs, triggerSending }: ScreenRereadTriggerPorts,
  triggerKind: ScreenRereadTriggerKind,
): boolean {
  try {
    triggerSending.sendScreenRereadTrigger(triggerKind);
    return true;
  } catch (failure) {
    sendingLogs.logScreenRereadTriggerNotSent(triggerKind, failure);
    return false;
  }
}
