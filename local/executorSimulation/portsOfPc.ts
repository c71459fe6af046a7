import { PcClock } from '#executor/jobs/shared/pcClock.ts';
import { ErrorCategory, SelvioError } from '#shared/errors/numberedError.ts';
import {
  type ExecutorPorts,
  type MarketplaceAnswer,
  type MarketplaceRequest,
  MarketplaceRequestKind,
  type ServerPorts,
} from './executorPorts.ts';
import type { Invariants } from './invariants.ts';
import { OddAnswer, type SimulatedLine } from './simulatedLine.ts';
import type { SimulatedMarketplace } from './simulatedMarketplace.ts';
import type { SimulatedPc } from './simulatedPc.ts';
import type { SimulatedServer } from './simulatedServer.ts';

type Surroundings = {
  readonly invariants: Invariants;
  /** Nothing has gone wrong lately, and the main PC is the same as before. */
  readonly isCalm: boolean;
  readonly line: SimulatedLine;
  readonly server: SimulatedServer;
  readonly marketplaces: ReadonlyMap<string, SimulatedMarketplace>;
};

/** What the executor of one PC reaches. */
export function portsOfPc(pc: SimulatedPc, surroundings: Surroundings): ExecutorPorts {
  const { invariants, marketplaces, server } = surroundings;
  return {
    deviceId: pc.deviceId,
    isAskedForCategories: () => server.longWork.isAskingForCategories(),
    clock: new PcClock({ clock: () => pc.now().getTime(), uptime: () => pc.uptime() }),
    wait: {
      waitMilliseconds: (milliseconds) =>
        new Promise((resolve) => pc.runAfter(milliseconds, resolve)),
    },
    delayTimer: { runAfter: (milliseconds, run) => pc.runAfter(milliseconds, run) },
    deviceStorage: pc.deviceStorage,
    fetchPhotos: async () => {
      const { photosMilliseconds } = pc;
      if (photosMilliseconds === 0) return;
      await new Promise<void>((resolve) => pc.runAfter(photosMilliseconds, resolve));
    },
    reportFailure: (failure) =>
      invariants.hold(isOfThisWorld(failure), () => `the executor fails by itself: ${failure}`),
    server: serverPortsOf(pc, surroundings),
    marketplace: {
      send: async (platformCode, request) => {
        const marketplace = marketplaces.get(platformCode);
        if (!marketplace) return null;
        marketplace.beginRequest(pc.deviceId, request);
        // A PC that isn't the main one still reads pages for its screens.
        const isForScreen = request.kind === MarketplaceRequestKind.READ_PAGE;
        invariants.hold(
          isForScreen || !surroundings.isCalm || server.operatingDeviceId === pc.deviceId,
          () => `${pc.deviceId} still works on ${platformCode}, and is not the main PC`,
        );
        let answer: MarketplaceAnswer | null = null;
        try {
          answer = await sendRequest(pc, surroundings.line, marketplace, request);
          return answer;
        } finally {
          marketplace.endRequest(pc.deviceId, answer);
        }
      },
    },
  };
}

/** Lines and marketplaces fail, and the executor has to live with it. */
const isOfThisWorld = (failure: unknown): boolean =>
  failure instanceof OddAnswer ||
  (failure instanceof SelvioError && failure.category === ErrorCategory.TRANSIENT_FAILURE);

function sendRequest(
  pc: SimulatedPc,
  line: SimulatedLine,
  marketplace: SimulatedMarketplace,
  request: MarketplaceRequest,
) {
  // A request carries the login with which it left, however late it arrives.
  const accountId = marketplace.loggedInAccountIdOn(pc.deviceId);
  return line.ask({
    pc,
    asked: marketplace.platformCode,
    action: request.kind,
    answer: () => marketplace.answer(request, accountId),
    answerMilliseconds: [200, 3000],
    canBeDoubled: false,
  });
}

function serverPortsOf(pc: SimulatedPc, { line, server }: Surroundings): ServerPorts {
  const { deviceId } = pc;
  const ask = <Answer>(action: string, answer: () => Answer): Promise<Answer | null> =>
    line.ask({
      pc,
      asked: 'server',
      action,
      answer,
      answerMilliseconds: [20, 400],
      canBeDoubled: true,
    });
  const read = <Answer>(action: string, about: string, answer: () => Answer) =>
    ask(action, () => line.answerOfCopy(`${action} ${about}`, answer));
  return {
    switchOperatingDevice: () =>
      ask('switchOperatingDevice', () => server.switchOperatingDevice(deviceId)),
    registerDeviceContact: () =>
      ask('registerDeviceContact', () => ({
        isOperatingDevice: server.operatingDeviceId === deviceId,
      })),
    confirm: () =>
      ask('confirm', () => ({
        ...line.answerOfCopy('confirm', () => server.confirm()),
        receivedAt: server.now,
      })),
    renewLease: (task) => ask('renewLease', () => server.renewLease(task)),
    claimListingTask: (accountId) =>
      ask('claimListingTask', () => server.claimListingTask(deviceId, accountId)),
    reportListingTask: (task, report) =>
      ask('reportListingTask', () => server.reportListingTask(task, report)),
    sendListingSuccessReport: (report) =>
      ask('sendListingSuccessReport', () => server.takeCreatedListing(report)),
    claimPageSyncs: (accountId, side) =>
      ask('claimPageSyncs', () => server.pages.claim(deviceId, accountId, side)),
    reportPageSync: (task, report) =>
      ask('reportPageSync', () => server.pages.report(task, report)),
    giveBackPageSync: (task) => ask('giveBackPageSync', () => server.pages.giveBack(task)),
    acceptSalesListPage: (accountId, soldListings, readStartedAt) =>
      ask('acceptSalesListPage', () => ({
        acceptance: server.saleIntakes.acceptSalesListPage(accountId, soldListings, readStartedAt),
      })),
    finishSalesListRead: (accountId, readStartedAt) =>
      ask('finishSalesListRead', () => {
        server.saleIntakes.salesLists.finishReading(accountId, readStartedAt);
        return { isSkipped: false };
      }),
    claimSaleIntakes: (accountId) =>
      ask('claimSaleIntakes', () => server.claimSaleIntakes(deviceId, accountId)),
    confirmSale: (saleIntakeId, report) =>
      ask('confirmSale', () => server.saleIntakes.confirm(saleIntakeId, report)),
    readPagesToReconcile: (accountId) =>
      read('readPagesToReconcile', accountId, () => server.readPagesToReconcile(accountId)),
    reportObservations: (observations) =>
      ask('reportObservations', () => {
        for (const observation of observations) server.pages.observe(observation);
        return { isSkipped: false };
      }),
    reportFoundListing: (listingTaskId, externalItemId) =>
      ask('reportFoundListing', () => server.takeCandidate(listingTaskId, externalItemId)),
    leaveFoundListings: (externalItemIds) =>
      ask('leaveFoundListings', () => {
        for (const externalItemId of externalItemIds) server.askWhatIsListed(externalItemId);
        return { isSkipped: false };
      }),
    claimMessageTask: (taskKind, accountId) =>
      ask('claimMessageTask', () => server.messageTasks.claim(deviceId, taskKind, accountId)),
    reportMessageTask: (task, result) =>
      ask('reportMessageTask', () => server.messageTasks.report(task, result)),
    readRunningBulkOperations: () =>
      read('readRunningBulkOperations', '', () => server.bulkPriceChanges.readRunning()),
    readPendingBulkItems: (bulkOperationId) =>
      read('readPendingBulkItems', bulkOperationId, () =>
        server.bulkPriceChanges.readPendingItems(bulkOperationId),
      ),
    readProductPrice: (productId) =>
      read('readProductPrice', productId, () => ({
        price: server.bulkPriceChanges.readPrice(productId),
      })),
    sendBulkItem: (item) => ask('sendBulkItem', () => server.bulkPriceChanges.takeItem(item)),
    claimImports: (accountId) =>
      ask('claimImports', () => server.longWork.claimImports(deviceId, accountId)),
    reportImport: (task) => ask('reportImport', () => server.longWork.reportImport(task)),
    readCategoryTargets: (accountId, limit) =>
      ask('readCategoryTargets', () => server.longWork.readCategoryTargets(accountId, limit)),
    takeCategory: (listingSettingId) =>
      ask('takeCategory', () => server.longWork.takeCategory(listingSettingId)),
    readSettlementHistories: () =>
      read('readSettlementHistories', '', () => server.settlementImports.readHistories()),
    reportSettlements: (accountId, settlements, periodTo) =>
      ask('reportSettlements', () => ({
        savedCount: server.settlementImports.take(accountId, settlements, periodTo),
      })),
  };
}
