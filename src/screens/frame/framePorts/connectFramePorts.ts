import { connectServerPorts } from '#screens/server/connectServerPorts.ts';
import type { ScreenServerPortParts } from '#screens/server/screenServerPort.ts';
import {
  type ConnectingHost,
  isScreenServerDisconnection,
  type ScreenServerConnection,
} from '#screens/session/screenHost/connectScreenServer.ts';

/**
 * Null where the server can't be asked: the frame then leaves that part out, and the screen in it tells
 * why. `answerName` says in the log whose answer was off the contract.
 */
export function connectFramePorts<Ports>(
  host: ConnectingHost,
  answerName: string,
  createPorts: (connection: ScreenServerConnection & ScreenServerPortParts) => Ports,
): Ports | null {
  const connection = connectServerPorts(host, `[screenFrame] ${answerName}が宣言の形でなかった`);
  return isScreenServerDisconnection(connection) ? null : createPorts(connection);
}
