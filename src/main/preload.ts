import { contextBridge, ipcRenderer } from 'electron';
import {
  type AskingMember,
  BRIDGE_MEMBERS,
  type HearingMember,
  type TellingMember,
} from '#shared/windowBridge/bridgeMembers.ts';
import { readWindowProcessArguments } from '#shared/windowBridge/processArguments.ts';
import { WINDOW_BRIDGE_GLOBAL_NAME } from '#shared/windowBridge/windowBridge.ts';

const given = readWindowProcessArguments(process.argv);
const windowRole = given.isExecutorWindow ? 'executor' : 'main';

contextBridge.exposeInMainWorld(WINDOW_BRIDGE_GLOBAL_NAME, {
  deviceId: given.deviceId,
  clientVersion: given.appVersion ? { header: 'X-Selvio-Version', value: given.appVersion } : null,
  serverBaseUrl: given.apiBaseUrl,
  marketplaceOrigins: given.marketplaceOrigins,
  operatingSystem: {
    operatingSystemName: process.platform,
    operatingSystemVersion: operatingSystemVersion(),
  },
  ...functionsOfThisWindow(BRIDGE_MEMBERS),
});

type Members = {
  readonly [name: string]: AskingMember | TellingMember | HearingMember | Members;
};
type Listener = (...values: unknown[]) => void;

/** Leaves out what only the other window has. */
function functionsOfThisWindow(members: Members): Readonly<Record<string, unknown>> {
  return Object.fromEntries(
    Object.entries(members).flatMap(([name, member]) => {
      if (!isMember(member)) {
        const group = functionsOfThisWindow(member);
        return Object.keys(group).length > 0 ? [[name, group]] : [];
      }
      return member.windows.includes(windowRole) ? [[name, functionOf(member)]] : [];
    }),
  );
}

function isMember(member: Members[string]): member is AskingMember | TellingMember | HearingMember {
  return typeof member.channel === 'string';
}

function functionOf({ channel, way }: AskingMember | TellingMember | HearingMember): unknown {
  switch (way) {
    case 'ASKS':
      return (...values: unknown[]): Promise<unknown> => ipcRenderer.invoke(channel, ...values);
    case 'TELLS':
      return (...values: unknown[]): void => ipcRenderer.send(channel, ...values);
    case 'HEARS':
      return hearing(channel);
    case 'HEARS_ALSO_EARLIER':
      return hearingAlsoEarlier(channel);
  }
}

function hearing(channel: string) {
  return (listener: Listener) => {
    const hear = (_event: unknown, ...values: unknown[]) => listener(...values);
    ipcRenderer.on(channel, hear);
    return () => {
      ipcRenderer.removeListener(channel, hear);
    };
  };
}

/** The first listener also gets the last notice that came before it. */
function hearingAlsoEarlier(channel: string) {
  const hear = hearing(channel);
  let earlier: readonly unknown[] | null = null;
  const stopKeeping = hear((...values) => {
    earlier = values;
  });
  return (listener: Listener) => {
    stopKeeping();
    const removal = hear(listener);
    if (earlier) listener(...earlier);
    earlier = null;
    return removal;
  };
}

function operatingSystemVersion(): string {
  try {
    return process.getSystemVersion();
  } catch {
    return '';
  }
}
