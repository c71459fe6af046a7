import type { ImportDetailReadingPort } from '#executor/jobs/adapterPorts/importPorts.ts';
import type { OwnListingReadingPort } from '#executor/jobs/adapterPorts/listingPorts.ts';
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
import type { OperatingDeviceTakeover } from '../claimedTasks/operatingDeviceTakeover.ts';
import type { QueuedReportsReading } from '../listingReports/listingReportDelivery.ts';
import type { ListingSuccessReport } from '../listingReports/listingReportOutboxPolicy.ts';
import type {
  ListedTimeRange,
  ListingSeen,
  OwnListingsRead,
} from '../shared/listingSearchWindow.ts';
import type { ClaimedListingTask } from '../shared/listingTaskRecords.ts';
import { LoginEvidenceProcessing } from '../shared/loginStatePolicy.ts';
import { isWithin } from '../shared/notedTimes.ts';
import { isPassingFailure } from '../shared/passingFailures.ts';
import type { JobClock } from '../shared/pcClock.ts';
import { ReconcileListKind, ReconcileServerAnswerKind } from '../shared/reconcileRecords.ts';
import { isTitleSentForOtherTask, type SentTitles } from '../shared/uncertainListingSearch.ts';
import { OWN_LISTINGS_SERVE_MILLISECONDS } from './delayedListingSearchPolicy.ts';
import {
  decideSalesSearchStep,
  externalItemIdsReportedForOtherListingTasks,
  findOwnListingCandidates,
  listingsToReadImageMarkOf,
  listingsToReadListedTimeOf,
  listingsToReadPriceOf,
  type OpenSending,
  type OwnListingSearch,
  ownListingReadBoundaryOf,
  ownListingSearchWindowOf,
  type SalesSearchStep,
  searchWithImageReferences,
  searchWithListedTimes,
} from './ownListingSearchPolicy.ts';
import type { PagesOfAccount } from './pageLookupSelection.ts';

export enum OwnListingSearchReadingKind {
  /** The marketplace shows no own listings. */
  NOT_SEARCHABLE = 'NOT_SEARCHABLE',
  /** The marketplace or the server can't be reached for now, or the login has ended. */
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

export type OwnListingSearchPorts = Pick<JobPorts, 'loginEvidence' | 'jobFailures'> & {
  readonly clock: Pick<JobClock, 'now' | 'knownServerNow'>;
  readonly listingSuccessReports: {
    readonly readQueuedReports: () => Promise<QueuedReportsReading>;
  };
  readonly firstCreationRequestTimes: {
    readonly readSentTitles: (platformAccountId: string) => Promise<readonly SentTitles[] | null>;
  };
  readonly operatingDeviceTakeover: Pick<OperatingDeviceTakeover, 'readTakeoverTime'>;
  readonly reconcileServer: ReconcilePagesServer;
  readonly declaredSalesLists: readonly SalesListSpec[];
};

export type ListingTaskTarget = {
  readonly platformCode: string;
  readonly adapter: PlatformAdapter;
};

type TaskToFind = { readonly claimed: ClaimedListingTask; readonly target: ListingTaskTarget };

type OwnListings = {
  /** The listings that Selvio knows were read from this time on, and the marketplace's list after them. */
  readonly readFrom: Date;
  readonly readUntil: Date;
  /** False when the claim ran out meanwhile: another PC may have listed other products of this title since. */
  readonly isReadInTime: boolean;
  /** Listings older than this were perhaps not read. */
  readonly boundary: Date;
  /** Titles that this PC has sent. Null when nobody can tell. */
  readonly sentTitles: readonly SentTitles[] | null;
  readonly hasTakenOver: boolean;
  readonly reports: readonly ListingSuccessReport[];
  readonly externalItemIdsOnServer: readonly string[];
  readonly ownListingsRead: OwnListingsRead;
};

type OwnListingsReading =
  | { readonly isRead: true; readonly ownListings: OwnListings }
  | { readonly isRead: false; readonly kind: FailedReadingKind };

type FailedReadingKind =
  OwnListingSearchReadingKind.OUT_OF_REACH | OwnListingSearchReadingKind.NOT_READ;

/** Looks for the listings of requests that were never answered. */
export class OwnListingSearches {
  readonly #ports: OwnListingSearchPorts;
  /** A large shop has a hundred pages: one reading serves all searches of an account for a minute. */
  readonly #latestByAccountId = new Map<string, OwnListings>();

  constructor(ports: OwnListingSearchPorts) {
    this.#ports = ports;
  }

  async search(
    task: TaskToFind,
    openSending: OpenSending,
    earlierDetails = NO_LISTING_DETAILS_READ,
  ): Promise<OwnListingSearchReading> {
    const latest = this.#latestByAccountId.get(task.claimed.claimedTask.platformAccountId);
    const isAbsent =
      latest !== undefined &&
      isServing(latest, openSending, this.#ports.clock.now()) &&
      findOwnListingCandidates(searchIn(latest, task, openSending)).isAbsent;
    if (isAbsent) {
      const reading = await this.#readRest(task, openSending, latest, earlierDetails);
      const isRead = reading.kind === OwnListingSearchReadingKind.READ;
      if (!isRead || !reading.ownListingSearch.hasUnknownSale) return reading;
    }
    // By now a candidate may be known as the listing of another task, on sale or sold.
    return this.searchAnew(task, openSending, earlierDetails);
  }

  /** Reads the lists once more, for a listing that is surely there and shows up soon. */
  async searchAnew(
    task: TaskToFind,
    openSending: OpenSending,
    earlierDetails = NO_LISTING_DETAILS_READ,
  ): Promise<OwnListingSearchReading> {
    if (!task.target.adapter.ownListingReading) {
      return { kind: OwnListingSearchReadingKind.NOT_SEARCHABLE };
    }
    const reading = await this.#readOwnListings(
      task,
      task.target.adapter.ownListingReading,
      openSending,
    );
    if (!reading.isRead) return { kind: reading.kind };
    const { ownListings } = reading;
    this.#latestByAccountId.set(task.claimed.claimedTask.platformAccountId, ownListings);
    if (!ownListings.isReadInTime) return { kind: OwnListingSearchReadingKind.OUT_OF_REACH };
    return this.#readRest(task, openSending, ownListings, earlierDetails);
  }

  /**
   * What this PC has noted is read before the server's pages: a listing that is reported in between
   * then stands in both, and not in neither.
   */
  async #readOwnListings(
    { claimed: { claimedTask }, target }: TaskToFind,
    ownListingReading: OwnListingReadingPort,
    openSending: OpenSending,
  ): Promise<OwnListingsReading> {
    const {
      clock,
      firstCreationRequestTimes,
      listingSuccessReports,
      operatingDeviceTakeover,
      reconcileServer,
    } = this.#ports;
    const { platformAccountId } = claimedTask;
    const readFrom = clock.now();
    const sentTitles = await firstCreationRequestTimes.readSentTitles(platformAccountId);
    const hasTakenOver = (await operatingDeviceTakeover.readTakeoverTime(clock)) !== null;
    const queued = await listingSuccessReports.readQueuedReports();
    const pages = await reconcileServer.readPagesToReconcile(platformAccountId, [
      ReconcileListKind.SELLING,
    ]);
    if (pages.kind === ReconcileServerAnswerKind.NOT_DELIVERED) return OUT_OF_REACH;
    if (!queued.isRead || pages.kind !== ReconcileServerAnswerKind.ANSWERED) {
      return { isRead: false, kind: OwnListingSearchReadingKind.NOT_READ };
    }

    const boundary = ownListingReadBoundaryOf(openSending);
    const own = await ownListingReading.readOwnListingsSince(boundary);
    if (!own.isSucceeded) {
      this.#reportEvidence(target, own.triage);
      return { isRead: false, kind: kindOfFailedReading(own.triage) };
    }
    const readUntil = clock.now();
    return {
      isRead: true,
      ownListings: {
        readFrom,
        readUntil,
        // The PC may have slept meanwhile, and a large shop's list takes minutes.
        isReadInTime: isWithin(claimedTask.leaseDurationSeconds * 1000, readFrom, readUntil),
        boundary,
        sentTitles,
        hasTakenOver,
        reports: [...queued.queuedReports, ...queued.takenReports],
        externalItemIdsOnServer: pages.pagesOfAccount.pagesToReconcile.map(
          ({ externalItemId }) => externalItemId,
        ),
        ownListingsRead: own.succeededValue,
      },
    };
  }

  /** Reads the sales, and what the lists don't tell of listings that may be the sent one. */
  async #readRest(
    task: TaskToFind,
    openSending: OpenSending,
    ownListings: OwnListings,
    earlierDetails: ListingDetailsRead,
  ): Promise<OwnListingSearchReading> {
    const { adapter, platformCode } = task.target;
    const search = searchIn(ownListings, task, openSending);
    const sales = await readUnknownSales(
      adapter,
      salesListToSearchOf(this.#ports.declaredSalesLists, platformCode),
      openSending,
      search.recordedExternalItemIds,
    );
    if (!sales.isSucceeded) {
      this.#reportEvidence(task.target, sales.triage);
      return { kind: kindOfFailedReading(sales.triage) };
    }
    const { hasUnknownSale, soldUnderSentTitle } = sales.succeededValue;
    const details = new ListingDetailReading(
      this.#ports,
      task.claimed.claimedTask.taskId,
      (triage) => this.#reportEvidence(task.target, triage),
    );
    const onSale = await readDetailsOfCandidates(
      adapter,
      { ...search, hasUnknownSale },
      details,
      earlierDetails,
    );
    const isPerhapsSold =
      soldUnderSentTitle.length > 0 &&
      onSale.kind === OwnListingSearchReadingKind.READ &&
      findOwnListingCandidates(onSale.ownListingSearch).isAbsent;
    if (!isPerhapsSold) return onSale;
    // Once the server knows the listing, its sale takes the piece off the other marketplaces.
    const soldSearch = {
      ...search,
      hasUnknownSale,
      ownListingsRead: { ...search.ownListingsRead, listingsSeen: soldUnderSentTitle },
      // A list of sales tells no photos: without a look at each, the title has to do.
      sentImageReferences: adapter.listedImageMarkReading ? search.sentImageReferences : [],
    };
    const prices = new Map([
      ...onSale.listingDetailsRead.prices,
      ...soldUnderSentTitle.map((one) => [one.externalItemId, one.soldPrice] as const),
    ]);
    const sold = await readDetailsOfCandidates(adapter, soldSearch, details, {
      ...onSale.listingDetailsRead,
      prices,
    });
    return sold.kind === OwnListingSearchReadingKind.READ ? sold : onSale;
  }

  #reportEvidence({ platformCode }: ListingTaskTarget, triage: PlatformTriage): void {
    const processing = LoginEvidenceProcessing.READING;
    reportAuthenticationEvidence(this.#ports.loginEvidence, platformCode, triage, processing);
  }
}

const OUT_OF_REACH = { isRead: false, kind: OwnListingSearchReadingKind.OUT_OF_REACH } as const;

/** Whether a reading still serves a search: it began after the request, and reaches back far enough. */
function isServing(
  { boundary, isReadInTime, readFrom, readUntil }: OwnListings,
  openSending: OpenSending,
  now: Date,
): boolean {
  return (
    isReadInTime &&
    isWithin(OWN_LISTINGS_SERVE_MILLISECONDS, readUntil, now) &&
    readFrom > openSending.lastSentAt &&
    boundary <= ownListingReadBoundaryOf(openSending)
  );
}

function searchIn(
  { externalItemIdsOnServer, hasTakenOver, ownListingsRead, reports, sentTitles }: OwnListings,
  { claimed }: TaskToFind,
  openSending: OpenSending,
): OwnListingSearch {
  const listingSwitchIds = claimed.contentToSend.variants.map(
    ({ listingSwitchId }) => listingSwitchId,
  );
  return {
    sentTitles: openSending.sentTitles,
    sentImageReferences: openSending.sentImageReferences,
    searchWindow: ownListingSearchWindowOf(openSending),
    ownListingsRead,
    recordedExternalItemIds: new Set([
      ...externalItemIdsReportedForOtherListingTasks(reports, listingSwitchIds),
      ...externalItemIdsOnServer,
    ]),
    hasUnknownSale: false,
    isTitleSentForOtherTask: isTitleSentForOtherTask(
      {
        listingTaskId: claimed.claimedTask.taskId,
        claimedAt: openSending.firstClaimedAt ?? openSending.firstSentAt,
        titles: openSending.sentTitles,
      },
      sentTitles,
    ),
    presentPrices: hasTakenOver
      ? claimed.contentToSend.variants.flatMap(({ price }) => (price === null ? [] : [price]))
      : null,
    pricesRead: new Map(),
  };
}

async function readDetailsOfCandidates(
  { importDetailReading, listedImageMarkReading, listedTimeReading }: PlatformAdapter,
  listed: OwnListingSearch,
  details: ListingDetailReading,
  earlier: ListingDetailsRead,
): Promise<OwnListingSearchReading> {
  let search = searchWithListedTimes(listed, earlier.listedTimes);
  const listedTimes = await details.readEach(
    earlier.listedTimes,
    listedTimeReading ? listingsToReadListedTimeOf(search) : [],
    (listing) => listedTimeReading?.readListedTime(listing),
  );
  search = searchWithListedTimes(search, listedTimes);

  search = searchWithImageReferences(search, earlier.imageMarks);
  const imageMarks = await details.readEach(
    earlier.imageMarks,
    listedImageMarkReading ? listingsToReadImageMarkOf(search) : [],
    (listing) => listedImageMarkReading?.readImageMarks(listing),
  );
  search = searchWithImageReferences(search, imageMarks);

  const prices = await details.readEach(
    earlier.prices,
    listingsToReadPriceOf({ ...search, pricesRead: earlier.prices }),
    (listing) => importDetailReading && readPriceOf(importDetailReading, listing),
  );
  return details.failure
    ? { kind: details.failure }
    : {
        kind: OwnListingSearchReadingKind.READ,
        ownListingSearch: { ...search, pricesRead: prices },
        listingDetailsRead: { listedTimes, imageMarks, prices },
      };
}

const kindOfFailedReading = (triage: PlatformTriage) =>
  isPassingFailure(triage)
    ? OwnListingSearchReadingKind.OUT_OF_REACH
    : OwnListingSearchReadingKind.NOT_READ;

/** A listing that was bought within minutes stands in no selling list any more. */
async function readUnknownSales(
  { salesListPageReading }: Pick<PlatformAdapter, 'salesListPageReading'>,
  salesListSpec: SalesListSpec,
  openSending: OpenSending,
  knownExternalItemIds: ReadonlySet<string>,
): Promise<PlatformCallOutcome<Extract<SalesSearchStep, { readonly isFinished: true }>>> {
  let pagePosition: string | null = null;
  for (let pageNumber = 1; ; pageNumber += 1) {
    const page = await salesListPageReading.readSalesListPage({ salesListSpec }, pagePosition);
    if (!page.isSucceeded) return page;
    const step = decideSalesSearchStep(
      { ...page.succeededValue, pageNumber },
      openSending,
      knownExternalItemIds,
    );
    if (step.isFinished) return { isSucceeded: true, succeededValue: step };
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

/** Reads single listings one after another, and none after the first that fails. */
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
    for (const listing of this.failure ? [] : listings) {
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
