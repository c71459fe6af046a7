import { browserBridgeOf } from '#renderer/webScreen/browserBridge.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';

/** The bridge members that speak to the Selvio server, for a page that has no host process. */
export function serverBridgeOf(serverAddress: string): WindowBridge {
  return browserBridgeOf(serverAddress, '1.0.0');
}
