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

test('a created listing is told until the server has taken it, however Selvio ends', async () => {
  const deviceStorage = new LocalStorageDeviceStorage(newMemoryStorage());
  const told: string[] = [];
  const startSelvio = (response: ServerReportResponse | null) =>
    new ListingReportDelivery({
      deviceStorage,
      jobFailures: { reportUnexpectedJobFailure: () => {} },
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

  const answered = (httpStatus: number) =>
    ({ kind: ServerReportResponseKind.ANSWERED, httpStatus, isSkippedByServer: false }) as const;
  await startSelvio({ kind: ServerReportResponseKind.NOT_REACHED }).resendQueuedReports();
  // The seller's login to Selvio has ended, and then the server is being renewed.
  await startSelvio(answered(401)).resendQueuedReports();
  await startSelvio(answered(503)).resendQueuedReports();
  const taking = startSelvio(answered(200));
  await taking.resendQueuedReports();
  await taking.resendQueuedReports();
  expect(told).toEqual(['m1', 'm1', 'm1', 'm1', 'm1']);
  expect(await taking.readQueuedReports()).toMatchObject({
    queuedReports: [],
    takenReports: [{ externalItemId: 'm1' }],
  });
});
