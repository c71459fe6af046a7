import type { SalesListOfAccount } from '#executor/jobs/intervalJobs/salesListReadingPlan.ts';
import { CrossListingCheck } from '#executor/jobs/listingReports/listingReportOutboxPolicy.ts';
import { StopReason } from '#executor/jobs/marketplaceLists/salesListPageDecision.ts';
import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import { JobKind } from '#executor/jobs/queue/jobKinds.ts';
import { SaleIntakeConfirmationReportKind } from '#executor/jobs/saleIntake/saleIntakeConfirmationPolicy.ts';
import { TaskClaimAnswerKind } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import {
  type ClaimedListingTask,
  ListingTaskReportKind,
} from '#executor/jobs/shared/listingTaskRecords.ts';
import {
  type ReconcileAssignment,
  ReconcileReportSourceKind,
  ReconcileServerAnswerKind,
} from '#executor/jobs/shared/reconcileRecords.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import { CandidateCountKind } from '#executor/jobs/shared/uncertainListingSearch.ts';
import type { PlatformCode } from '../listings/listing.ts';
import { type Listing, ListingState, type Marketplace, OrderState } from './marketplace.ts';
import { syncPage } from './pageSyncOnMarketplace.ts';
import type { ServerPorts } from './serverPorts.ts';
import type { Account, Shop } from './shop.ts';
import { importReportOf, observationOf, SALES_LISTS, salesListOf } from './whatMarketplacesShow.ts';

/** Between a claim and its report, the seller and the buyers go on. */
const LONGEST_WORK_MILLISECONDS = 45_000;

const READING_INTERVAL_MILLISECONDS = 10 * 60_000;

type LastReading = { readonly shown: string; readonly count: number; readonly readAt: number };

/** The tasks and readings of one PC. */
export class MarketplaceWork {
  readonly #shop: Shop;
  readonly #server: ServerPorts;
  readonly #lastReadings = new Map<PlatformCode, LastReading>();

  constructor(shop: Shop, server: ServerPorts) {
    this.#shop = shop;
    this.#server = server;
  }

  /** Reading what has long shown the same would take most of a run's time. */
  isWorthReading({ platformCode }: Account): boolean {
    const { listings, orders } = this.#shop.marketplaceOf(platformCode);
    const now = this.#shop.time.now();
    const shown = JSON.stringify([listings, orders]);
    const last = this.#lastReadings.get(platformCode);
    const count = last?.shown === shown ? last.count + 1 : 1;
    const isWorthIt = count <= 2 || now - (last?.readAt ?? 0) >= READING_INTERVAL_MILLISECONDS;
    const readAt = isWorthIt ? now : (last?.readAt ?? 0);
    this.#lastReadings.set(platformCode, { shown, count, readAt });
    return isWorthIt;
  }

  async readSales(accounts: readonly Account[]): Promise<void> {
    for (const { platformAccountId, platformCode } of accounts) {
      const marketplace = this.#shop.marketplaceOf(platformCode);
      for (const listKind of SALES_LISTS[platformCode]) {
        const salesList: SalesListOfAccount = {
          platformAccountId,
          salesListSpec: { platformCode, listKind },
          readingIntervalSeconds: 120,
        };
        const soldListings = salesListOf(marketplace, listKind);
        const accepted = await this.#server.salesLists.acceptSalesListPage({
          salesList,
          pageContent: { soldListings, emptyMessageShown: soldListings.length === 0 },
          readStartedAt: null,
          nextPagePosition: null,
        });
        if (!accepted.isDelivered || accepted.isSkipped) continue;
        const { readStartedAt, stopReason } = accepted.acceptance;
        if (readStartedAt === null) continue;
        await this.#server.salesLists.finishSalesListRead(salesList, {
          readStartedAt,
          finishedAt: this.#shop.clock.now(),
          stopReason: stopReason ?? StopReason.REACHED_BOUNDARY,
        });
      }
    }
  }

  async doTasks(
    platformAccountId: string,
    marketplace: Marketplace,
    taskKind: TaskKind,
  ): Promise<void> {
    switch (taskKind) {
      case TaskKind.SALE_INTAKE:
        return this.#confirmSales(platformAccountId, marketplace);
      case TaskKind.PAGE_SYNC_TASK:
        await this.#syncPages(platformAccountId, marketplace, JobKind.PAGE_SYNC_TASKS_PROTECT);
        return this.#syncPages(platformAccountId, marketplace, JobKind.PAGE_SYNC_TASKS_SELL);
      case TaskKind.LISTING_TASK:
        return this.#listNext(platformAccountId, marketplace);
      case TaskKind.IMPORT_REQUEST:
        return this.#readImports(platformAccountId, marketplace);
      case TaskKind.BUNDLE_ACCEPT_TASK:
      case TaskKind.COMMENT_TASK:
      case TaskKind.PURCHASE_GREETING_TASK:
        return; // no money hangs on them
    }
  }

  async #confirmSales(platformAccountId: string, marketplace: Marketplace): Promise<void> {
    const claim = await this.#server.saleIntakes.claimSaleIntakes(platformAccountId);
    if (claim.kind !== TaskClaimAnswerKind.CLAIMED) return;
    for (const intake of claim.claimed) {
      const listing = marketplace.listingOf(intake.externalItemId);
      const isTradeCancelled = marketplace.latestOrderOf(listing)?.state === OrderState.CANCELLED;
      const report =
        listing.state === ListingState.SOLD
          ? ({
              kind: SaleIntakeConfirmationReportKind.SOLD,
              externalSaleId: null,
              isTradeCancelled,
            } as const)
          : ({ kind: SaleIntakeConfirmationReportKind.NOT_SOLD, isListingOpen: true } as const);
      await this.#server.saleIntakes.sendConfirmationReport(intake, report);
    }
  }

  async #syncPages(
    platformAccountId: string,
    marketplace: Marketplace,
    jobKind: JobKind.PAGE_SYNC_TASKS_PROTECT | JobKind.PAGE_SYNC_TASKS_SELL,
  ): Promise<void> {
    const claim = await this.#server.pageSyncs.claimPageSyncTasks({
      jobKind,
      loggedInAccountIds: [],
      platformAccountId,
    });
    if (claim.kind !== TaskClaimAnswerKind.CLAIMED) return;
    for (const claimed of claim.claimedTasks) {
      await this.#work();
      const { desiredPageAction, isLowerOnly } = claimed.pageSyncToSend;
      const report = syncPage(marketplace, claimed);
      this.#shop.tell(
        `${claimed.listingPage.externalItemId}: ${desiredPageAction}${isLowerOnly ? ', lower only' : ''} ${report.kind}`,
      );
      await this.#work();
      if (this.#isCutOff()) continue;
      await this.#server.pageSyncs.reportPageSyncResult(claimed.claimedTask, report);
    }
  }

  async #listNext(platformAccountId: string, marketplace: Marketplace): Promise<void> {
    const claim = await this.#server.listingTasks.claimListingTask(platformAccountId);
    if (claim.kind !== TaskClaimAnswerKind.CLAIMED) return;
    for (const task of claim.claimedTasks) {
      await this.#work();
      const [found, another] = this.#listingsMadeMeanwhile(marketplace, task);
      // A listing that has sold meanwhile may be the one that this task made under an earlier claim.
      if (another || (found && found.state !== ListingState.OPEN)) {
        const report = { kind: ListingTaskReportKind.UNCERTAIN } as const;
        await this.#server.listingTasks.reportListingTaskOutcome(task, report);
        continue;
      }
      const listing = found ?? this.#listAs(marketplace, task);
      this.#shop.tell(`${listing.externalItemId}: ${found ? 'found' : 'listed'} ${listing.title}`);
      await this.#work();
      if (!marketplace.platform.hasVariants && this.#isCutOff()) continue;
      await this.#server.listingReports.sendListingSuccessReport({
        claimId: task.claimedTask.claimId,
        claimedAt: task.claimedAt,
        externalItemId: listing.externalItemId,
        urlId: null,
        listedVariations: task.contentToSend.variants.map(({ listingSwitchId, variationId }) => ({
          listingSwitchId,
          externalVariantId: marketplace.platform.hasVariants
            ? (listing.variants.find((one) => one.variationId === Number(variationId))
                ?.externalVariantId ?? null)
            : null,
        })),
        crossListingCheck: task.platformIsCrossListingSource
          ? CrossListingCheck[listing.isCrossListed ? 'CROSS_LISTED' : 'NOT_CROSS_LISTED']
          : null,
      });
    }
  }

  #listAs(marketplace: Marketplace, task: ClaimedListingTask): Listing {
    const { title, variants } = task.contentToSend;
    return marketplace.list({
      title: title ?? '',
      isMadeByHand: false,
      isCrossListed: task.platformIsCrossListingSource && this.#shop.areAuctionsCrossListed,
      variants: variants.map(({ price, quantity, variationId }) => ({
        variationId: Number(variationId),
        price: price ?? 0,
        quantity: marketplace.platform.hasQuantity ? quantity : 1,
      })),
    });
  }

  /** By the seller, while the product was off sale, or under a claim that was never reported. */
  #listingsMadeMeanwhile(
    { listings }: Marketplace,
    { contentToSend, isClaimedFirstTime }: ClaimedListingTask,
  ): readonly Listing[] {
    if (isClaimedFirstTime) return [];
    return listings.filter(
      (listing) =>
        [ListingState.OPEN, ListingState.SOLD].includes(listing.state) &&
        contentToSend.title === listing.title &&
        !this.#shop.isKnownToSelvio(listing),
    );
  }

  async #readImports(platformAccountId: string, marketplace: Marketplace): Promise<void> {
    const claim = await this.#server.imports.claimImportRequests(platformAccountId);
    if (claim.kind !== TaskClaimAnswerKind.CLAIMED) return;
    for (const { claimedTask, listingToRead } of claim.claimedTasks) {
      await this.#work();
      const listing = marketplace.listingOf(listingToRead.externalItemId);
      await this.#server.imports.reportImportDetails(
        claimedTask,
        importReportOf(marketplace, listing),
      );
    }
  }

  async readSellingList(read: ReconcileAssignment, marketplace: Marketplace): Promise<void> {
    const { platformAccountId, reconcileListKind } = read;
    const reading = await this.#server.reconcile.readPagesToReconcile(platformAccountId, [
      reconcileListKind,
    ]);
    if (reading.kind !== ReconcileServerAnswerKind.ANSWERED) return;
    const inList = marketplace.listings.filter(({ state }) =>
      [ListingState.OPEN, ListingState.STOPPED].includes(state),
    );
    const known = reading.pagesOfAccount.pagesToReconcile
      .filter((page) => page.state !== PageState.ENDED || page.latestUncancelledSoldAt)
      .map(({ externalItemId }) => marketplace.listingOf(externalItemId));
    // What is held for a buyer leads to the listing that holds it.
    const holding = marketplace.listings.filter(({ parts }) =>
      parts.some((part) => known.includes(part) && part.state === ListingState.HELD),
    );
    const lookedUp = [...new Set([...holding, ...known])].filter((one) => !inList.includes(one));
    const seen = (listings: readonly Listing[]) =>
      listings.map((listing) => observationOf(marketplace, listing));
    const sources = [
      [ReconcileReportSourceKind.LIST_PAGE, seen(inList)],
      [ReconcileReportSourceKind.PAGE_LOOKUP, seen(lookedUp)],
    ] as const;
    const found = reading.pagesOfAccount.uncertainListingTasks.flatMap((task) => {
      const [candidate, another] = inList.filter(
        (listing) => listing.title === task.sentTitle && !this.#shop.isKnownToSelvio(listing),
      );
      if (!candidate || another) return [];
      return {
        listingTaskId: task.listingTaskId,
        candidateCount: CandidateCountKind.ONE,
        candidateExternalItemIds: [candidate.externalItemId],
        shouldLeaveCandidatesToSeller: false,
      } as const;
    });
    await this.#work();
    for (const [sourceKind, pageObservations] of sources) {
      await this.#server.reconcile.sendReconcileObservations({
        platformAccountId,
        reconcileListKind,
        readStartedAt: read.readStartedAt,
        sourceKind,
        pageObservations,
        uncertainListingSearchReports:
          sourceKind === ReconcileReportSourceKind.LIST_PAGE ? found : [],
        bundleCandidateItemIdsWithUnreadableDetails: [],
        awaitingUrlIdsLookedUp: [],
      });
    }
    await this.#server.reconcile.finishReconcileRead(read);
  }

  /** The line goes down, or the PC: nobody hears what was done, and the claim runs out. */
  #isCutOff(): boolean {
    const isCutOff = this.#shop.random.happens(0.03);
    if (isCutOff) this.#shop.tell('... which nobody hears');
    return isCutOff;
  }

  async #work(): Promise<void> {
    const { random, time } = this.#shop;
    if (random.happens(0.7)) return;
    const milliseconds = random.between(1000, LONGEST_WORK_MILLISECONDS);
    await new Promise<void>((resolve) => time.runAfter(milliseconds, resolve));
  }
}
