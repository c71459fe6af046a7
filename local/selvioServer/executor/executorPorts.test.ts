import { afterEach, beforeEach, expect, test } from 'vitest';
import { ImportedListingState } from '#executor/jobs/adapterPorts/importPorts.ts';
import { InboxListKind } from '#executor/jobs/adapterPorts/messagePorts.ts';
import { AppMetricKind } from '#executor/jobs/appMetrics/appMetric.ts';
import { BulkOperationItemSendingAnswerKind } from '#executor/jobs/bulkOperationSending/bulkOperationSendingPolicy.ts';
import { ImportDetailsReportKind } from '#executor/jobs/importDetails/importDetailsPolicy.ts';
import { SalesListKind, TradeState } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import { ListingStateInSellingList } from '#executor/jobs/marketplaceLists/sellingListSteps.ts';
import {
  SaleIntakeConfirmationReportKind,
  SalesWriteOutcomeKind,
} from '#executor/jobs/saleIntake/saleIntakeConfirmationPolicy.ts';
import { TaskClaimAnswerKind } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import {
  ExpiryTimeClueKind,
  ReconcileListKind,
  ReconcileReportSourceKind,
} from '#executor/jobs/shared/reconcileRecords.ts';
import { CandidateCountKind } from '#executor/jobs/shared/uncertainListingSearch.ts';
import { SelvioAppMetricsServer } from '#executor/server/device/appMetricsServer.ts';
import { SelvioConfirmationServer } from '#executor/server/device/confirmationServer.ts';
import { SelvioExecutorSettingsServer } from '#executor/server/device/executorSettingsServer.ts';
import { SelvioLoginReportServer } from '#executor/server/device/loginReportServer.ts';
import { SelvioOperatingDeviceSignalServer } from '#executor/server/device/operatingDeviceSignalServer.ts';
import { SelvioPlatformOperatingDeviceServer } from '#executor/server/device/platformOperatingDeviceServer.ts';
import { SelvioBulkOperationItemSendingServer } from '#executor/server/readings/bulkOperationItemSendingServer.ts';
import { SelvioBulkOperationProgressServer } from '#executor/server/readings/bulkOperationProgressServer.ts';
import { SelvioInboxReadServer } from '#executor/server/readings/inboxReadServer.ts';
import { SelvioListingAwaitingItemIdServer } from '#executor/server/readings/listingAwaitingItemIdServer.ts';
import { SelvioListingSnapshotServer } from '#executor/server/readings/listingSnapshotServer.ts';
import { SelvioProductImageUrlsServer } from '#executor/server/readings/productImageUrlsServer.ts';
import { SelvioProductPriceReadingServer } from '#executor/server/readings/productPriceReadingServer.ts';
import { SelvioReconcileServer } from '#executor/server/readings/reconcileServer.ts';
import { SelvioSalesListReadingServer } from '#executor/server/readings/salesListReadingServer.ts';
import { SelvioSettlementImportServer } from '#executor/server/readings/settlementImportServer.ts';
import { SelvioImportRequestServer } from '#executor/server/tasks/importRequestServer.ts';
import { SelvioSaleIntakeServer } from '#executor/server/tasks/saleIntakeServer.ts';
import { bulkOperationsOf, startBulkOperation } from '../bulkOperations/startBulkOperation.ts';
import { snapshotsInUseOf } from '../imports/listingSnapshots.ts';
import { listingsAwaitingItemIdOf } from '../imports/listingsAwaitingItemId.ts';
import { bundleRequestsOf } from '../messages/bundleRequests.ts';
import { productOf } from '../products/productLookup.ts';
import { accountInUseOf } from '../seller/platformAccounts.ts';
import { sellerOf } from '../sellerState.ts';
import { type SelvioServer, startSelvioServer } from '../selvioServer.ts';
import { putProduct, sellOn } from '../startContent/putProduct.ts';
import { portPartsOf } from '../testing/portPartsOf.ts';

let server: SelvioServer;

beforeEach(async () => {
  server = await startSelvioServer();
});

afterEach(() => server.close());

test('the executor learns from the server that another PC is the main PC', async () => {
  const parts = portPartsOf(server);
  const switching = new SelvioPlatformOperatingDeviceServer(parts);
  const laptop = { deviceId: 'pc-2', deviceName: 'Laptop', shouldTakeOver: false };
  await switching.switchPlatformOperatingDevice({
    ...laptop,
    deviceId: 'pc-1',
    deviceName: 'Desk',
  });
  expect(await switching.switchPlatformOperatingDevice(laptop)).toBe('OTHER_DEVICE_OPERATING');
  expect(await new SelvioOperatingDeviceSignalServer(parts).registerDeviceContact('pc-2')).toEqual({
    kind: 'NOT_OPERATING_DEVICE',
    operatingDeviceName: 'Desk',
  });
});

test('the server takes the metrics of the executor and those of the main window', async () => {
  const metrics = new SelvioAppMetricsServer(portPartsOf(server));
  const time = '2026-04-01T00:00:00.000Z';
  const ofMainWindow = {
    aggregatedFrom: time,
    aggregatedUntil: time,
    countedMetrics: [
      {
        metricKind: AppMetricKind.MAIN_WINDOW_FAILURE,
        platformCode: null,
        outcomeKind: null,
        errorNumber: null,
        occurrenceCount: 1,
      },
    ],
  };
  expect(await metrics.sendAppMetricsAggregate(ofMainWindow)).toBe('SENT');
  const start = {
    sessionId: 's-1',
    deviceId: null,
    operatingSystem: 'darwin',
    operatingSystemVersion: '25.1',
    startedAt: time,
  };
  const heartbeat = {
    sequenceNumber: 1,
    windowSeconds: 900,
    foregroundSeconds: 0,
    sleepSeconds: 0,
    jobFailureCount: 0,
    jobRuns: [{ jobKind: 'LISTING_TASKS', runCount: 1 }],
    platformActivities: [
      { platformCode: 'RAKUMA', loggedInSeconds: 900, hasFailedHealthCheck: false },
    ],
  };
  const appEvents = [{ eventId: 'e-1', name: 'login', parameters: { count: 1 }, occurredAt: time }];
  const appSession = { start, ending: null, heartbeat, appEvents };
  expect(await metrics.sendAppMetricsAggregate({ ...ofMainWindow, appSession })).toBe('SENT');
});

test('the server takes all that the executor can tell of a listing', async () => {
  const parts = portPartsOf(server);
  const externalItemId = server.change((state) => {
    sellOn(state, 'MERCARI');
    const coat = putProduct(state, { name: 'コート', listedOn: ['MERCARI'] });
    return coat.listingSettings.flatMap(({ pages }) => pages)[0]?.externalItemId ?? '';
  });
  const confirmationServer = new SelvioConfirmationServer(parts);
  const first = await confirmationServer.confirm({ requestedReconcileLists: [] });
  const [account] = first.isDelivered ? first.answer.platformAccounts : [];
  if (!account) throw new Error('The seller has no account.');
  const { externalAccountId, platformAccountId, platformCode } = account;
  const login = { platformCode, externalAccountId: externalAccountId ?? '' };
  expect(await new SelvioLoginReportServer(parts).reportLogins([login])).toMatchObject({
    outcomes: [{ outcomeKind: 'REGISTERED' }],
  });

  const selling = { platformAccountId, reconcileListKind: ReconcileListKind.SELLING };
  const second = await confirmationServer.confirm({ requestedReconcileLists: [selling] });
  const [assignment] = second.isDelivered ? second.answer.reconcileJobs : [];
  if (!assignment) throw new Error('No list was assigned.');
  const reconcileServer = new SelvioReconcileServer(parts);
  expect(
    await reconcileServer.readPagesToReconcile(platformAccountId, [ReconcileListKind.SELLING]),
  ).toMatchObject({ pagesOfAccount: { pagesToReconcile: [{ externalItemId }] } });
  const shipping = { payer: 'SELLER', duration: 'WITHIN_1_2_DAYS', originPrefecture: 'TOKYO' };
  const report = {
    ...assignment,
    sourceKind: ReconcileReportSourceKind.PAGE_LOOKUP,
    pageObservations: [
      {
        externalItemId,
        observationKind: PageObservationKind.OPEN,
        endedPublicPage: null,
        observedPrices: [{ externalVariantId: '', price: 1000 }],
        reactionIndicators: { likeCount: 1, viewCount: null, commentCount: 0 },
        expiryTimeClue: { kind: ExpiryTimeClueKind.SECONDS_LEFT, secondsLeft: 0.5 },
        crossListingMark: true,
        observedListingFields: {},
        observedShipping: shipping,
        listedAt: new Date('2026-04-01T00:00:00Z'),
        urlId: 'u-1',
        listingDetails: { title: null, description: null, price: null, condition: null, shipping },
        observedTradeStates: [],
        bundleSourceExternalItemIds: ['m-2'],
      },
    ],
    uncertainListingSearchReports: [
      {
        listingTaskId: '1',
        candidateCount: CandidateCountKind.TWO_OR_MORE,
        candidateExternalItemIds: ['m-3', 'm-4'],
        shouldLeaveCandidatesToSeller: true,
      },
    ],
    bundleCandidateItemIdsWithUnreadableDetails: ['m-5'],
    awaitingUrlIdsLookedUp: ['u-6'],
  } as const;
  expect(await reconcileServer.sendReconcileObservations(report)).toBe('ANSWERED');
  expect(await reconcileServer.finishReconcileRead(assignment)).toBe('ANSWERED');
  expect(await reconcileServer.sendReconcileObservations(report)).toBe('SKIPPED');
});

test('a sale that the executor reads and confirms takes its piece from the stock, once', async () => {
  const parts = portPartsOf(server);
  const { externalItemId, productId } = server.change((state) => {
    const { listingSettings, productId } = putProduct(state, {
      name: 'コート',
      listedOn: ['RAKUMA', 'YAHOO_FURIMA'],
    });
    const page = listingSettings.find((one) => one.platformCode === 'YAHOO_FURIMA')?.pages[0];
    return { externalItemId: page?.externalItemId ?? '', productId };
  });
  const stockOf = () => productOf(sellerOf(server.state), productId).variations[0]?.stock;
  const platformAccountId = String(
    accountInUseOf(sellerOf(server.state), 'YAHOO_FURIMA')?.platformAccountId,
  );
  await makeMainPc(parts);
  const lists = new SelvioSalesListReadingServer({
    ...parts,
    wait: { waitMilliseconds: async () => {} },
  });
  const salesListSpec = { platformCode: 'YAHOO_FURIMA', listKind: SalesListKind.HISTORY };
  const salesList = { platformAccountId, salesListSpec, readingIntervalSeconds: 120 };
  const soldListing = (itemId: string) => ({
    idInSalesList: itemId,
    updateMarker: null,
    externalSaleIds: [],
    externalItemId: itemId,
    externalVariantId: itemId,
    quantity: 1,
    soldPrice: 1000,
    tradeState: TradeState.IN_PROGRESS,
    urlId: null,
    listedAt: null,
  });
  const read = async (readStartedAt: string | null) =>
    lists.acceptSalesListPage({
      salesList,
      readStartedAt,
      nextPagePosition: '2',
      pageContent: {
        // What was sold before Selvio knew the account asks the seller nothing.
        soldListings: [soldListing(externalItemId), soldListing('sold-long-ago')],
        emptyMessageShown: false,
      },
    });
  const first = await read(null);
  const readStartedAt = ('acceptance' in first && first.acceptance.readStartedAt) || '';
  // A reading that broke off has not seen what is behind this page.
  expect(await read(null)).toMatchObject({ acceptance: { shouldStopReading: false } });
  expect(stockOf()).toBe(1);

  const sales = new SelvioSaleIntakeServer({
    ...parts,
    clock: { now: () => new Date() },
    deviceId: 'pc-1',
  });
  const claim = await sales.claimSaleIntakes(platformAccountId);
  const [intake] = claim.kind === TaskClaimAnswerKind.CLAIMED ? claim.claimed : [];
  if (!intake) throw new Error('No sale was claimed.');
  const sold = {
    kind: SaleIntakeConfirmationReportKind.SOLD,
    externalSaleId: 's-1',
    isTradeCancelled: false,
  } as const;
  expect(await sales.sendConfirmationReport(intake, sold)).toBe(SalesWriteOutcomeKind.WRITTEN);
  expect(stockOf()).toBe(0);
  expect(await sales.sendConfirmationReport(intake, sold)).toBe(
    SalesWriteOutcomeKind.NOT_OWN_CLAIM,
  );

  const again = await read(null);
  const endedRead = ('acceptance' in again && again.acceptance.readStartedAt) || readStartedAt;
  await lists.finishSalesListRead(salesList, {
    readStartedAt: endedRead,
    finishedAt: new Date(),
    stopReason: null,
  });
  expect(await read(null)).toMatchObject({ acceptance: { shouldStopReading: true } });
  expect(await sales.claimSaleIntakes(platformAccountId)).toMatchObject({ claimed: [] });
  expect(productOf(sellerOf(server.state), productId).trades).toHaveLength(1);
});

test('the executor learns which marketplaces the seller uses, and how', async () => {
  server.change((state) => sellOn(state, 'YAHOO_FURIMA'));
  const settings = new SelvioExecutorSettingsServer(portPartsOf(server));
  expect(await settings.readSelectedPlatforms()).toEqual({
    isDelivered: true,
    answer: [{ platformCode: 'YAHOO_FURIMA', isLaunched: true }],
  });
  for (const reading of [
    settings.readSalesListSpecs(),
    settings.readLoginProviders(),
    settings.readPlatformDeclarations(),
  ]) {
    expect(await reading).toMatchObject({ isDelivered: true });
  }
});

test('a price change reaches each product once, from the prices that it has', async () => {
  const parts = portPartsOf(server);
  const { itemIds, operationId, productId } = server.change((state) => {
    const seller = sellerOf(state);
    const { productId } = putProduct(state, { name: 'コート', listedOn: ['RAKUMA'] });
    const { bulkOperationId: operationId } = startBulkOperation(
      { seller, state, now: new Date() },
      {
        kind: 'SET_PRICE',
        parameters: {},
        creatingRequestId: 'r-1',
        items: () => [
          { productId, targetName: 'コート' },
          { productId: null, targetName: '削除した商品' },
        ],
      },
    );
    const items = bulkOperationsOf(seller).operations[0]?.items ?? [];
    const itemIds = items.map((one) => String(one.bulkOperationItemId));
    return { itemIds, operationId: String(operationId), productId };
  });
  await makeMainPc(parts);
  const progress = new SelvioBulkOperationProgressServer(parts);
  expect(await progress.readRunningBulkOperations()).toMatchObject({
    runningBulkOperations: [{ pendingItemCount: 2, areItemsSentOneByOne: true }],
  });
  expect(await progress.readPendingBulkOperationItems(operationId)).toMatchObject({
    isFinished: false,
    pendingItems: [{ productId: String(productId) }, { productId: null }],
  });
  const prices = await new SelvioProductPriceReadingServer(parts).readProductPrices(
    String(productId),
  );
  expect(prices).toMatchObject({ productPriceFacts: { basePrice: 1000 } });

  const sending = new SelvioBulkOperationItemSendingServer(parts);
  const send = (bulkOperationItemId = '', from = 1000, deviceId = 'pc-1') => {
    const pricesOf = (basePrice: number) => ({
      basePrice,
      variationPrices: new Map(),
      platformPrices: new Map(),
    });
    const priceChange = { readPrices: pricesOf(from), newPrices: pricesOf(from + 100) };
    return sending.sendBulkOperationItem({ bulkOperationItemId, deviceId, priceChange });
  };
  const Answer = BulkOperationItemSendingAnswerKind;
  const [coatItem, deletedItem] = itemIds;
  expect(await send(coatItem, 1000, 'pc-2')).toEqual({ kind: Answer.NOT_OPERATING_DEVICE });
  expect(await send(coatItem, 900)).toEqual({ kind: Answer.PRICES_CHANGED_SINCE_READ });
  expect(await send(coatItem)).toEqual({ kind: Answer.SENT });
  expect(await send(coatItem, 1100)).toEqual({ kind: Answer.SENT });
  expect(productOf(sellerOf(server.state), productId).basePrice).toBe(1100);
  expect(await send(deletedItem)).toEqual({ kind: Answer.SENT });
  // The page on the marketplace still shows the old price.
  expect(await progress.readRunningBulkOperations()).toMatchObject({
    runningBulkOperations: [{ pendingItemCount: 0 }],
  });
});

test('the server takes what the executor has read in the lists of a marketplace', async () => {
  const parts = portPartsOf(server);
  const { photoPath, platformAccountId, productId } = server.change((state) => {
    sellOn(state, 'MERCARI');
    const { photos, productId } = putProduct(state, { name: 'コート' });
    const account = accountInUseOf(sellerOf(state), 'MERCARI');
    const { platformAccountId = 0 } = account ?? {};
    listingsAwaitingItemIdOf(sellerOf(state)).listings.push({
      platformAccountId,
      productId,
      urlId: 'u-1',
    });
    return {
      photoPath: photos[0]?.path,
      platformAccountId: String(platformAccountId),
      productId: String(productId),
    };
  });
  expect(
    await new SelvioProductImageUrlsServer(parts).readProductImageUrls(productId),
  ).toMatchObject({ imageUrls: [{ imagePath: photoPath }] });

  const inbox = new SelvioInboxReadServer(parts);
  const [time, laterTime] = [new Date('2026-04-01T00:00:00Z'), new Date('2026-04-02T00:00:00Z')];
  const bundleRequest = {
    externalBundleRequestId: 'b-1',
    suggestedPrice: 2000,
    requestedAt: time,
    validUntil: laterTime,
    requestedExternalItemIds: ['m-1', 'm-2'],
  };
  for (const readUpToAt of [laterTime, time]) {
    const readPositions = [{ listKind: InboxListKind.NOTICE, readUpToAt }];
    await inbox.reportInboxRead({
      platformAccountId,
      bundleRequests: [bundleRequest],
      readPositions,
    });
  }
  expect(await inbox.readInboxReadPositions(platformAccountId)).toMatchObject({
    readPositions: [{ readUpToAt: laterTime }],
  });
  expect(bundleRequestsOf(sellerOf(server.state)).requests).toHaveLength(1);

  const awaiting = new SelvioListingAwaitingItemIdServer(parts);
  expect(await awaiting.readAwaitingUrlIds(platformAccountId)).toMatchObject({ urlIds: ['u-1'] });
  const listingIdentifiers = [{ urlId: 'u-1', externalItemId: 'm-1' }];
  const reportIds = () =>
    awaiting.reportListingIdentifiers({ platformAccountId, listingIdentifiers });
  await reportIds();
  await reportIds();
  await makeMainPc(parts);
  const clock = { now: () => new Date() };
  const imports = new SelvioImportRequestServer({ ...parts, clock, deviceId: 'pc-1' });
  const claim = await imports.claimImportRequests(platformAccountId);
  const requests = claim.kind === TaskClaimAnswerKind.CLAIMED ? claim.claimedTasks : [];
  const [request] = requests;
  if (!request || requests.length > 1) throw new Error('Not just one import was claimed.');
  const listingDetails = {
    title: 'コート',
    description: null,
    imageUrls: [],
    price: 1000,
    condition: null,
    shipping: { payer: null, duration: null, originPrefecture: null },
    listingFields: {},
    variations: null,
    quantity: null,
    urlId: null,
    numericItemId: null,
    auctionResubmit: null,
  };
  await imports.reportImportDetails(request.claimedTask, {
    kind: ImportDetailsReportKind.DETAILS,
    listingState: ImportedListingState.OPEN,
    listingDetails,
    images: [{ fileBytes: new Uint8Array([1]), contentType: 'image/jpeg' }],
  });
  const [coat] = sellerOf(server.state).products;
  expect(coat?.listingSettings[0]?.pages).toMatchObject([{ externalItemId: 'm-1', urlId: 'u-1' }]);

  const snapshots = new SelvioListingSnapshotServer(parts);
  const listingSeen = (externalItemId: string) => ({
    externalItemId,
    title: 'コート',
    price: 1000,
    firstImageUrl: null,
    platformListedAt: time,
    listingState: ListingStateInSellingList.OPEN,
  });
  for (const itemIds of [['m-1', 'm-2'], ['m-2']]) {
    await snapshots.replaceListingSnapshots({
      platformAccountId,
      snapshotRefreshId: 'r-1',
      listingsSeen: itemIds.map(listingSeen),
    });
  }
  expect(snapshotsInUseOf(sellerOf(server.state))).toMatchObject([{ externalItemId: 'm-2' }]);
});

test('settlements are kept once, however often and in however many parts they come', async () => {
  const parts = portPartsOf(server);
  const platformAccountId = server.change((state) => {
    sellOn(state, 'MERCARI');
    return String(accountInUseOf(sellerOf(state), 'MERCARI')?.platformAccountId);
  });
  const settlements = new SelvioSettlementImportServer(parts, {
    maxSettlementCount: 1,
    maxSettlementsBytes: 10_000,
  });
  const sold = (item_id: string, price: number) => ({
    item: { item_id, name: 'コート', price },
    sales_fee: 100,
    transaction_finished_at: 1_775_000_000,
  });
  const report = (sourceSettlements: readonly Readonly<Record<string, unknown>>[]) =>
    settlements.reportSettlementImport({
      platformAccountId,
      platformCode: 'MERCARI',
      sourceRead: {
        sourceBodySha256: 'a'.repeat(64),
        readPeriod: { periodFrom: '2026-03-01', periodTo: '2026-04-01' },
        sourceSettlements,
      },
    });
  expect(await report([sold('m-1', 1000), sold('m-2', 2000)])).toMatchObject({
    tally: { savedCount: 2 },
  });
  expect(await report([sold('m-1', 1000), sold('m-2', 2500), { item: null }])).toMatchObject({
    tally: { alreadySavedCount: 1, conflictingSettlementCount: 1, rejectedCount: 1 },
  });
  const orderedDates = [{ externalSettlementId: 'm-1', orderedDateSourceValue: 1_774_000_000 }];
  await settlements.reportSettlementOrderedDates({
    platformAccountId,
    platformCode: 'MERCARI',
    orderedDates,
    unreadExternalSettlementIds: [],
  });
  const histories = await settlements.readSettlementImportHistories();
  expect(histories.isDelivered && histories.historiesOfPlatforms[0]).toMatchObject({
    platformCode: 'MERCARI',
    lastImport: { rejectedSettlementCount: 1 },
    lastCleanImport: { periodTo: '2026-04-01' },
    externalSettlementIdsWithoutOrderedDate: ['m-2'],
  });
});

function makeMainPc(parts: ReturnType<typeof portPartsOf>): Promise<unknown> {
  return new SelvioPlatformOperatingDeviceServer(parts).switchPlatformOperatingDevice({
    deviceId: 'pc-1',
    deviceName: 'Desk',
    shouldTakeOver: false,
  });
}
