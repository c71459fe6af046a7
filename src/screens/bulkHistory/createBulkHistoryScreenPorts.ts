import type { ListingScreenDisconnection } from '#screens/catalogue/serverAnswers/listingScreenDisconnection.ts';
import { SelvioBulkHistoryScreenServer } from '#screens/server/bulkOperations/bulkHistoryScreenServer.ts';
import { connectServerPorts } from '#screens/server/connectServerPorts.ts';
import {
  type ConnectingHost,
  isScreenServerDisconnection,
} from '#screens/session/screenHost/connectScreenServer.ts';

export type BulkHistoryScreenPorts = {
  readonly serverPort: Pick<
    SelvioBulkHistoryScreenServer,
    'answerResumeQuestion' | 'readBulkOperationHistory'
  >;
  /** Null when this window has none. */
  readonly thisDeviceId: string | null;
};

export function createBulkHistoryScreenPorts(
  host: ConnectingHost,
): BulkHistoryScreenPorts | ListingScreenDisconnection {
  const connection = connectServerPorts(
    host,
    '[bulkHistoryScreen] サーバの答えが宣言の形でなかった',
  );
  if (isScreenServerDisconnection(connection)) return connection;
  return {
    serverPort: new SelvioBulkHistoryScreenServer(connection),
    thisDeviceId: connection.thisDevice?.deviceId ?? null,
  };
}
