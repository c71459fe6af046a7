import { SelvioConfirmationServer } from '#executor/server/device/confirmationServer.ts';
import { SelvioLoginReportServer } from '#executor/server/device/loginReportServer.ts';
import { SelvioOperatingDeviceSignalServer } from '#executor/server/device/operatingDeviceSignalServer.ts';
import { SelvioPlatformOperatingDeviceServer } from '#executor/server/device/platformOperatingDeviceServer.ts';
import { SelvioBulkOperationItemSendingServer } from '#executor/server/readings/bulkOperationItemSendingServer.ts';
import { SelvioBulkOperationProgressServer } from '#executor/server/readings/bulkOperationProgressServer.ts';
import { SelvioListingSnapshotServer } from '#executor/server/readings/listingSnapshotServer.ts';
import { SelvioProductPriceReadingServer } from '#executor/server/readings/productPriceReadingServer.ts';
import { SelvioReconcileServer } from '#executor/server/readings/reconcileServer.ts';
import { SelvioSalesListReadingServer } from '#executor/server/readings/salesListReadingServer.ts';
import { SelvioImportRequestServer } from '#executor/server/tasks/importRequestServer.ts';
import { SelvioListingReportServer } from '#executor/server/tasks/listingReportServer.ts';
import { SelvioListingTaskServer } from '#executor/server/tasks/listingTaskServer.ts';
import { SelvioPageSyncTaskServer } from '#executor/server/tasks/pageSyncTaskServer.ts';
import { SelvioSaleIntakeServer } from '#executor/server/tasks/saleIntakeServer.ts';
import type { TaskServerPortParts } from '#executor/server/tasks/taskServerPort.ts';

export type ServerPorts = ReturnType<typeof serverPortsOf>;

/** The executor's own, so that what it can't say or read is no part of a simulation. */
export function serverPortsOf(parts: TaskServerPortParts) {
  const wait = { waitMilliseconds: async () => {} };
  return {
    bulkOperationItemSendingServer: new SelvioBulkOperationItemSendingServer(parts),
    bulkOperationProgressServer: new SelvioBulkOperationProgressServer(parts),
    productPriceReading: new SelvioProductPriceReadingServer(parts),
    confirmation: new SelvioConfirmationServer(parts),
    contact: new SelvioOperatingDeviceSignalServer(parts),
    imports: new SelvioImportRequestServer(parts),
    listingReports: new SelvioListingReportServer(parts),
    listingTasks: new SelvioListingTaskServer(parts),
    logins: new SelvioLoginReportServer(parts),
    operatingDevice: new SelvioPlatformOperatingDeviceServer(parts),
    pageSyncs: new SelvioPageSyncTaskServer(parts),
    reconcile: new SelvioReconcileServer(parts),
    saleIntakes: new SelvioSaleIntakeServer(parts),
    salesLists: new SelvioSalesListReadingServer({ ...parts, wait }),
    snapshots: new SelvioListingSnapshotServer(parts),
  };
}
