import type { BRIDGE_MEMBERS, BridgeFunctionsOf } from './bridgeMembers.ts';

/** What the host process gives the executor window alone. */
export type ExecutorWindowBridge = BridgeFunctionsOf<typeof BRIDGE_MEMBERS.executorWindow>;

/**
 * What a page of ours reaches of the host process. Any member may be missing: in the other window,
 * and where the page is served to a browser.
 */
export type WindowBridge = Partial<
  {
    /** Null also where it wasn't known yet when the window opened. */
    readonly deviceId: string | null;
    readonly clientVersion: { readonly header: string; readonly value: string } | null;
    readonly serverBaseUrl: string | null;
    /** JSON text, see `marketplaceOriginsOf`. */
    readonly marketplaceOrigins: string | null;
    readonly operatingSystem: {
      readonly operatingSystemName: string;
      readonly operatingSystemVersion: string;
    };
  } & BridgeFunctionsOf<typeof BRIDGE_MEMBERS>
>;

/** The name under which the preload script places the bridge. */
export const WINDOW_BRIDGE_GLOBAL_NAME = 'selvioBridge';

export function windowBridge(): WindowBridge {
  const placed = (globalThis as { selvioBridge?: WindowBridge }).selvioBridge; // placed by the preload script
  return placed ?? {};
}
