import type { ListingScreenDisconnection } from '#screens/catalogue/serverAnswers/listingScreenDisconnection.ts';
import { SelvioBulkOperationDetailScreenServer } from '#screens/server/bulkOperations/bulkOperationDetailScreenServer.ts';
import { connectServerPorts } from '#screens/server/connectServerPorts.ts';
import {
  type ConnectingHost,
  isScreenServerDisconnection,
} from '#screens/session/screenHost/connectScreenServer.ts';

export type BulkOperationDetailScreenPorts = {
  readonly serverPort: Pick<
    SelvioBulkOperationDetailScreenServer,
    'previewFailedItemsResend' | 'readBulkOperationItems' | 'resendFailedItems'
  >;
};

export function createBulkOperationDetailScreenPorts(
  host: ConnectingHost,
): BulkOperationDetailScreenPorts | ListingScreenDisconnection {
  const connection = connectServerPorts(
    host,
    '[bulkOperationDetailScreen] サーバの答えが宣言の形でなかった',
  );
  if (isScreenServerDisconnection(connection)) return connection;
  return { serverPort: new SelvioBulkOperationDetailScreenServer(connection) };
}
