import { expect, test } from 'vitest';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { LocalStorageDeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { ListingReportDelivery } from './listingReportDelivery.ts';
import {
  type ServerReportResponse,
  ServerReportResponseKind,
} from './listingReportOutboxPolicy.ts';

const report = {
  listingTaskId: '7',
  claimId: 'claim',
  claimedAt: '2026-04-01T00:00:00Z',
  externalItemId: 'm1',
  urlId: null,
  listedVariations: [{ listingSwitchId: 5, externalVariantId: null }],
  crossListingCheck: null,
};

const answered = (httpStatus: number) =>
  ({ kind: ServerReportResponseKind.ANSWERED, httpStatus, isSkippedByServer: false }) as const;

test('a created listing is told until the server has taken it, however Selvio ends', async () => {
  const deviceStorage = new LocalStorageDeviceStorage(newMemoryStorage());
  const told: string[] = [];
  const forgotten: string[] = [];
  const startSelvio = (response: ServerReportResponse | null) =>
    new ListingReportDelivery({
      deviceStorage,
      jobFailures: { reportUnexpectedJobFailure: () => {} },
      sendingNotes: { forgetSending: async (listingTaskId) => forgotten.push(listingTaskId) },
      reportLosses: { logUndeliveredReport: () => {}, logUnreadableStoredPart: () => {} },
      listingReportServer: {
        sendListingSuccessReport: ({ externalItemId }) => {
          told.push(externalItemId);
          return response ? Promise.resolve(response) : new Promise(() => {});
        },
      },
    });
  void startSelvio(null).queueAndSendReport(report);
  await expect.poll(() => told).toEqual(['m1']);

  await startSelvio({ kind: ServerReportResponseKind.NOT_REACHED }).resendQueuedReports();
  // The seller's login to Selvio has ended, and then the server is being renewed.
  await startSelvio(answered(401)).resendQueuedReports();
  await startSelvio(answered(503)).resendQueuedReports();
  expect(forgotten).toEqual([]);
  const taking = startSelvio(answered(200));
  await taking.resendQueuedReports();
  await taking.resendQueuedReports();
  expect(told).toEqual(['m1', 'm1', 'm1', 'm1', 'm1']);
  expect(await taking.readQueuedReports()).toMatchObject({
    queuedReports: [],
    takenReports: [{ externalItemId: 'm1' }],
  });
  // A note that stayed would leave an uncertain listing with the same title to the seller.
  expect(forgotten).toEqual(['7']);
});

test('a report that a gateway turns away for ever holds up no other', async () => {
  const told: string[] = [];
  let isServerReached = false;
  const delivery = new ListingReportDelivery({
    deviceStorage: new LocalStorageDeviceStorage(newMemoryStorage()),
    jobFailures: { reportUnexpectedJobFailure: () => {} },
    sendingNotes: { forgetSending: async () => {} },
    reportLosses: { logUndeliveredReport: () => {}, logUnreadableStoredPart: () => {} },
    listingReportServer: {
      sendListingSuccessReport: async ({ externalItemId }) => {
        if (!isServerReached) return { kind: ServerReportResponseKind.NOT_REACHED };
        told.push(externalItemId);
        return externalItemId === 'm1'
          ? { kind: ServerReportResponseKind.TURNED_AWAY, httpStatus: 403 }
          : answered(200);
      },
    },
  });
  for (const externalItemId of ['m1', 'm2', 'm3']) {
    await delivery.queueAndSendReport({ ...report, claimId: externalItemId, externalItemId });
  }
  isServerReached = true;
  await delivery.resendQueuedReports();
  expect(told).toEqual(['m1', 'm2', 'm3']);
  expect(await delivery.readQueuedReports()).toMatchObject({
    queuedReports: [{ externalItemId: 'm1' }],
  });
});
