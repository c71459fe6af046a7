import type { ListingScreenDisconnection } from '#screens/catalogue/serverAnswers/listingScreenDisconnection.ts';
import {
  type ConnectingHost,
  connectScreenServer,
  isScreenServerDisconnection,
  type ScreenServerConnection,
} from '#screens/session/screenHost/connectScreenServer.ts';
import type { ScreenServerPortParts } from './screenServerPort.ts';

/** What a screen builds its server ports from. `mismatchLine` is logged before an answer off the contract. */
export function connectServerPorts(
  host: ConnectingHost,
  mismatchLine: string,
): (ScreenServerConnection & ScreenServerPortParts) | ListingScreenDisconnection {
  const connection = connectScreenServer(host);
  if (isScreenServerDisconnection(connection)) return connection;
  return {
    ...connection,
    contractMismatches: { logContractMismatch: (failure) => console.error(mismatchLine, failure) },
  };
}
