import type { ImportDetailReadingPort } from '#executor/jobs/adapterPorts/importPorts.ts';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import {
  SalesListKind,
  type SalesListSpec,
} from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import { reportAuthenticationEvidence } from '#executor/jobs/ports/platformCallReporting.ts';
import {
  isOutOfReach,
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import { SelvioError } from '#shared/errors/numberedError.ts';
import type { QueuedReportsReading } from '../listingReports/listingReportDelivery.ts';
import type { ListedTimeRange, ListingSeen } from '../shared/listingSearchWindow.ts';
import type { ClaimedListingTask } from '../shared/listingTaskRecords.ts';
import { LoginEvidenceProcessing } from '../shared/loginStatePolicy.ts';
import { isWithin } from '../shared/notedTimes.ts';
import { isPassingFailure } from '../shared/passingFailures.ts';
import { ReconcileListKind, ReconcileServerAnswerKind } from '../shared/reconcileRecords.ts';
import {
  decideSalesSearchStep,
  externalItemIdsReportedForOtherListingTasks,
  listingsToReadImageMarkOf,
  listingsToReadListedTimeOf,
  listingsToReadPriceOf,
  type OpenSending,
  type OwnListingSearch,
  ownListingReadBoundaryOf,
  ownListingSearchWindowOf,
  searchWithImageReferences,
  searchWithListedTimes,
} from './ownListingSearchPolicy.ts';
import type { PagesOfAccount } from './pageLookupSelection.ts';

export enum OwnListingSearchReadingKind {
  /** The marketplace shows no own listings. */
  NOT_SEARCHABLE = 'NOT_SEARCHABLE',
  /** Not now: the marketplace or the server is out of reach, or the login has ended. */
  OUT_OF_REACH = 'OUT_OF_REACH',
  NOT_READ = 'NOT_READ',
  LISTING_DETAIL_READING_REFUSED = 'LISTING_DETAIL_READING_REFUSED',
  READ = 'READ',
}

/** Details read for one search serve its later readings. */
export type ListingDetailsRead = {
  readonly listedTimes: ReadonlyMap<string, ListedTimeRange>;
  readonly imageMarks: ReadonlyMap<string, readonly string[]>;
  readonly prices: ReadonlyMap<string, number | null>;
};

export const NO_LISTING_DETAILS_READ: ListingDetailsRead = {
  listedTimes: new Map(),
  imageMarks: new Map(),
  prices: new Map(),
};

export type OwnListingSearchReading =
  | {
      readonly kind: OwnListingSearchReadingKind.READ;
      readonly ownListingSearch: OwnListingSearch;
      readonly listingDetailsRead: ListingDetailsRead;
    }
  | { readonly kind: Exclude<OwnListingSearchReadingKind, OwnListingSearchReadingKind.READ> };

export type ReconcilePagesServer = {
  readonly readPagesToReconcile: (
    platformAccountId: string,
    reconcileListKinds: readonly ReconcileListKind[],
  ) => Promise<
    | {
        readonly kind: ReconcileServerAnswerKind.ANSWERED;
        readonly pagesOfAccount: PagesOfAccount;
      }
    | { readonly kind: ReconcileServerAnswerKind.REFUSED | ReconcileServerAnswerKind.NOT_DELIVERED }
  >;
};

export type OwnListingSearchPorts = Pick<JobPorts, 'clock' | 'loginEvidence' | 'jobFailures'> & {
  readonly listingSuccessReports: {
    readonly readQueuedReports: () => Promise<QueuedReportsReading>;
  };
  readonly reconcileServer: ReconcilePagesServer;
  readonly declaredSalesLists: readonly SalesListSpec[];
};

export type ListingTaskTarget = {
  readonly platformCode: string;
  readonly adapter: PlatformAdapter;
};

/** Looks for the listing of a request that was never answered. */
export async function readOwnListingsForSearch(
  ports: OwnListingSearchPorts,
  { claimedTask, contentToSend }: ClaimedListingTask,
  target: ListingTaskTarget,
  openSending: OpenSending,
  earlierDetails = NO_LISTING_DETAILS_READ,
): Promise<OwnListingSearchReading> {
  const { adapter, platformCode } = target;
  if (!adapter.ownListingReading) return { kind: OwnListingSearchReadingKind.NOT_SEARCHABLE };
  const reportEvidence = (triage: PlatformTriage): void =>
    reportAuthenticationEvidence(
      ports.loginEvidence,
      platformCode,
      triage,
      LoginEvidenceProcessing.READING,
    );

  // What is known is read first: a listing that the server learns of meanwhile is then found once
  // too often, and not overlooked.
  const knownSince = ports.clock.now();
  const queued = await ports.listingSuccessReports.readQueuedReports();
  const pages = await ports.reconcileServer.readPagesToReconcile(claimedTask.platformAccountId, [
    ReconcileListKind.SELLING,
  ]);
  if (pages.kind === ReconcileServerAnswerKind.NOT_DELIVERED) {
    return { kind: OwnListingSearchReadingKind.OUT_OF_REACH };
  }
  if (!queued.isRead || pages.kind !== ReconcileServerAnswerKind.ANSWERED) {
    return { kind: OwnListingSearchReadingKind.NOT_READ };
  }
  const recordedExternalItemIds = new Set([
    ...externalItemIdsReportedForOtherListingTasks(
      [...queued.queuedReports, ...queued.takenReports],
      contentToSend.variants.map(({ listingSwitchId }) => listingSwitchId),
    ),
    ...pages.pagesOfAccount.pagesToReconcile.map(({ externalItemId }) => externalItemId),
  ]);

  const own = await adapter.ownListingReading.readOwnListingsSince(
    ownListingReadBoundaryOf(openSending),
  );
  if (!own.isSucceeded) {
    reportEvidence(own.triage);
    return { kind: kindOfFailedReading(own.triage) };
  }
  // The PC has slept meanwhile: another one may have listed other products of this title since.
  if (!isWithin(claimedTask.leaseDurationSeconds * 1000, knownSince, ports.clock.now())) {
    return { kind: OwnListingSearchReadingKind.OUT_OF_REACH };
  }
  const hasUnknownSale = await readWhetherAnythingUnknownWasSold(
    adapter,
    salesListToSearchOf(ports.declaredSalesLists, platformCode),
    openSending,
    recordedExternalItemIds,
  );
  if (!hasUnknownSale.isSucceeded) {
    reportEvidence(hasUnknownSale.triage);
    return { kind: kindOfFailedReading(hasUnknownSale.triage) };
  }

  const details = new ListingDetailReading(ports, claimedTask.taskId, reportEvidence);
  let search: OwnListingSearch = {
    sentTitles: openSending.sentTitles,
    sentImageReferences: openSending.sentImageReferences,
    searchWindow: ownListingSearchWindowOf(openSending),
    ownListingsRead: own.succeededValue,
    recordedExternalItemIds,
    hasUnknownSale: hasUnknownSale.succeededValue,
    presentPrices: openSending.presentPrices,
    pricesRead: earlierDetails.prices,
  };
  search = searchWithListedTimes(search, earlierDetails.listedTimes);
  const { importDetailReading, listedImageMarkReading, listedTimeReading } = adapter;
  const listedTimes = await details.readEach(
    earlierDetails.listedTimes,
    listedTimeReading ? listingsToReadListedTimeOf(search) : [],
    (listing) => listedTimeReading?.readListedTime(listing),
  );
  if (details.failure) return { kind: details.failure };
  search = searchWithListedTimes(search, listedTimes);

  search = searchWithImageReferences(search, earlierDetails.imageMarks);
  const imageMarks = await details.readEach(
    earlierDetails.imageMarks,
    listedImageMarkReading ? listingsToReadImageMarkOf(search) : [],
    (listing) => listedImageMarkReading?.readImageMarks(listing),
  );
  if (details.failure) return { kind: details.failure };
  search = searchWithImageReferences(search, imageMarks);

  const prices = await details.readEach(
    earlierDetails.prices,
    listingsToReadPriceOf(search),
    (listing) => importDetailReading && readPriceOf(importDetailReading, listing),
  );
  if (details.failure) return { kind: details.failure };
  return {
    kind: OwnListingSearchReadingKind.READ,
    ownListingSearch: { ...search, pricesRead: prices },
    listingDetailsRead: { listedTimes, imageMarks, prices },
  };
}

const kindOfFailedReading = (triage: PlatformTriage) =>
  isPassingFailure(triage)
    ? OwnListingSearchReadingKind.OUT_OF_REACH
    : OwnListingSearchReadingKind.NOT_READ;

/** What was bought within minutes stands in no selling list any more. */
async function readWhetherAnythingUnknownWasSold(
  { salesListPageReading }: Pick<PlatformAdapter, 'salesListPageReading'>,
  salesListSpec: SalesListSpec,
  openSending: OpenSending,
  knownExternalItemIds: ReadonlySet<string>,
): Promise<PlatformCallOutcome<boolean>> {
  let pagePosition: string | null = null;
  for (let pageNumber = 1; ; pageNumber += 1) {
    const page = await salesListPageReading.readSalesListPage({ salesListSpec }, pagePosition);
    if (!page.isSucceeded) return page;
    const step = decideSalesSearchStep(
      { ...page.succeededValue, pageNumber },
      openSending,
      knownExternalItemIds,
    );
    if (step.isFinished) return { isSucceeded: true, succeededValue: step.hasUnknownSale };
    pagePosition = step.nextPagePosition;
  }
}

function salesListToSearchOf(
  declaredSalesLists: readonly SalesListSpec[],
  platformCode: string,
): SalesListSpec {
  const declared = declaredSalesLists.filter((spec) => spec.platformCode === platformCode);
  return (
    declared.find(({ listKind }) => listKind === SalesListKind.ACTIVE) ??
    declared[0] ?? { platformCode, listKind: SalesListKind.HISTORY }
  );
}

/** Null when the listing doesn't tell a price, as one that was sold meanwhile. */
async function readPriceOf(
  importDetailReading: ImportDetailReadingPort,
  { externalItemId, urlId }: ListingSeen,
): Promise<PlatformCallOutcome<number | null>> {
  const listing = { externalItemId, urlId, shouldReadPrice: true };
  const detail = await importDetailReading.readImportDetail(listing);
  if (!detail.isSucceeded) return detail;
  const { succeededValue } = detail;
  const price = 'listingDetails' in succeededValue ? succeededValue.listingDetails.price : null;
  return { isSucceeded: true, succeededValue: price };
}

/** Reads single listings one after another, and stops at the first that fails. */
class ListingDetailReading {
  readonly #ports: Pick<OwnListingSearchPorts, 'jobFailures'>;
  readonly #listingTaskId: string;
  readonly #reportEvidence: (triage: PlatformTriage) => void;
  failure:
    | OwnListingSearchReadingKind.OUT_OF_REACH
    | OwnListingSearchReadingKind.LISTING_DETAIL_READING_REFUSED
    | null = null;

  constructor(
    ports: Pick<OwnListingSearchPorts, 'jobFailures'>,
    listingTaskId: string,
    reportEvidence: (triage: PlatformTriage) => void,
  ) {
    this.#ports = ports;
    this.#listingTaskId = listingTaskId;
    this.#reportEvidence = reportEvidence;
  }

  async readEach<Detail>(
    earlier: ReadonlyMap<string, Detail>,
    listings: readonly ListingSeen[],
    read: (listing: ListingSeen) => Promise<PlatformCallOutcome<Detail>> | null | undefined,
  ): Promise<ReadonlyMap<string, Detail>> {
    const details = new Map(earlier);
    for (const listing of listings) {
      const outcome = await read(listing);
      if (!outcome) return details;
      if (!outcome.isSucceeded) {
        this.#fail(listing, outcome.triage);
        return details;
      }
      details.set(listing.externalItemId, outcome.succeededValue);
    }
    return details;
  }

  #fail({ externalItemId }: ListingSeen, triage: PlatformTriage): void {
    this.#reportEvidence(triage);
    const { errorNumber, meaning } = triage;
    if (meaning === PlatformResponseMeaning.AUTHENTICATION || isOutOfReach(triage)) {
      this.failure = OwnListingSearchReadingKind.OUT_OF_REACH;
      return;
    }
    this.failure = OwnListingSearchReadingKind.LISTING_DETAIL_READING_REFUSED;
    this.#ports.jobFailures.reportUnexpectedJobFailure(
      new SelvioError(JobErrorNumber.LISTING_DETAIL_READING_REFUSED, {
        listingTaskId: this.#listingTaskId,
        externalItemId,
        errorNumber,
        meaning,
      }),
    );
  }
}
