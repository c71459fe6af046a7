import {
  draftSearchPortOf,
  isUrlNumberKeptApartFromItemIdOf,
  reconcileListPageReadingOf,
  undeclaredList,
} from '#executor/jobs/adapterPorts/adapterPortHelpers.ts';
import type { ReconcileReadingPort } from '#executor/jobs/adapterPorts/reconcilePorts.ts';
import type { AppMetric } from '#executor/jobs/appMetrics/appMetric.ts';
import { appMetricOfDraftListRead } from '#executor/jobs/appMetrics/appMetricBuilders.ts';
import { ReconcileErrorNumber } from '#executor/jobs/errors/reconcileErrorNumber.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import {
  adapterOfAccount,
  reportAuthenticationEvidence,
} from '#executor/jobs/ports/platformCallReporting.ts';
import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type { PagesOfAccount } from '../ownListingSearch/pageLookupSelection.ts';
import { LoginEvidenceProcessing } from '../shared/loginStatePolicy.ts';
import {
  type ReconcileAssignment,
  ReconcileListKind,
  type ReconcileObservationReport,
  ReconcileReportSourceKind,
  ReconcileServerAnswerKind,
} from '../shared/reconcileRecords.ts';
import type { SentTitles } from '../shared/uncertainListingSearch.ts';
import {
  type DraftSearchProgress,
  DraftSearchStepKind,
  decideDraftSearchTargets,
  decideNextDraftSearchStep,
  draftSearchOutcomeOf,
  progressAfterDraftListRead,
  progressAfterDraftOpened,
  progressAfterFailure,
  startDraftSearch,
} from './pageSearch/draftSearch.ts';
import {
  hasNothingToReport,
  isSomethingToWithdraw,
  observationOfListingInDrafts,
  observationOfListingSeen,
  reconcileObservationReportOf,
  withObservedTradeStates,
} from './reconcileObservationReports.ts';
import { lookUpPagesOfRound, type PageLookupPorts } from './reconcilePageLookups.ts';
import {
  decideNextReconcileStep,
  ReconcileListPageOutcomeKind,
  type ReconcileRound,
  ReconcileRoundStopReason,
  type ReconcileStep,
  ReconcileStepKind,
} from './reconcileRound.ts';
import { decideClosedListCleanup } from './reconcileRoundDecisions.ts';
import {
  roundAfterClosedListPage,
  roundAfterDraftSearchFinished,
  roundAfterDraftSearchStep,
  roundAfterListPage,
  roundAfterLookupReport,
  roundAfterPageLookups,
  roundAfterPagesToReconcileRead,
  roundAfterReadsFinished,
  roundAfterWatchedTradesRead,
  stopReconcileRound,
} from './reconcileRoundProgress.ts';
import { externalSaleIdsToWatchOf, type TradeStateByExternalSaleId } from './watchedTrades.ts';
import { readWatchedTrades } from './watchedTradesReading.ts';

export type ReconcileServer = {
  readonly readPagesToReconcile: (
    platformAccountId: string,
    reconcileListKinds: readonly ReconcileListKind[],
  ) => Promise<
    | {
        readonly kind: ReconcileServerAnswerKind.ANSWERED;
        readonly pagesOfAccount: PagesOfAccount;
      }
    | {
        readonly kind: ReconcileServerAnswerKind.REFUSED | ReconcileServerAnswerKind.NOT_DELIVERED;
      }
  >;
  readonly sendReconcileObservations: (
    report: ReconcileObservationReport,
  ) => Promise<ReconcileServerAnswerKind>;
  readonly finishReconcileRead: (
    read: Pick<ReconcileAssignment, 'platformAccountId' | 'reconcileListKind' | 'readStartedAt'>,
  ) => Promise<ReconcileServerAnswerKind>;
};

export type ReconcileRunPorts = Pick<
  JobPorts,
  'accounts' | 'clock' | 'jobFailures' | 'loginEvidence' | 'newWork' | 'platformAdapters'
> & {
  readonly reconcileServer: ReconcileServer;
  readonly appMetricsSending: { readonly countAppMetric: (metric: AppMetric) => void };
  readonly firstCreationRequestTimes: {
    readonly readSentTitles: (platformAccountId: string) => Promise<readonly SentTitles[] | null>;
  };
  readonly uncertainListingSettlement: {
    readonly isSettledByResending: (platformCode: string) => boolean;
  };
};

export type RoundInProgress = {
  readonly round: ReconcileRound;
  /** Null until the first step has read them. */
  readonly pagesOfAccount: PagesOfAccount | null;
  readonly sentTitles: readonly SentTitles[] | null;
  readonly tradeStateByExternalSaleId: TradeStateByExternalSaleId;
};

type RoundWithPages = RoundInProgress & { readonly pagesOfAccount: PagesOfAccount };

type StepOf<Kind extends ReconcileStepKind> = Extract<ReconcileStep, { readonly kind: Kind }>;

type Marketplace = Pick<PageLookupPorts, 'listedTimeReading'> & {
  readonly platformCode: string;
  readonly reconcileReading: ReconcileReadingPort;
  readonly isUrlNumberKeptApartFromItemId: boolean;
  /** Also counts the failure as login evidence. */
  readonly isAuthenticationFailure: (triage: PlatformTriage) => boolean;
};

const OUTCOME_KIND_BY_SERVER_ANSWER = {
  [ReconcileServerAnswerKind.ANSWERED]: ReconcileListPageOutcomeKind.ACCEPTED_BY_SERVER,
  [ReconcileServerAnswerKind.SKIPPED]: ReconcileListPageOutcomeKind.SKIPPED_BY_SERVER,
  [ReconcileServerAnswerKind.REFUSED]: ReconcileListPageOutcomeKind.REFUSED_BY_SERVER,
  [ReconcileServerAnswerKind.NOT_DELIVERED]: ReconcileListPageOutcomeKind.NOT_DELIVERED_TO_SERVER,
} as const;

/** Asks the marketplace and the server for what a round needs next, and reports what it saw. */
export class ReconcileSteps {
  readonly #ports: ReconcileRunPorts;

  constructor(ports: ReconcileRunPorts) {
    this.#ports = ports;
  }

  /** One step is at most one page of a list, one draft, or the look-ups of single pages. */
  async carryOutNextStep(inProgress: RoundInProgress): Promise<RoundInProgress> {
    const { pagesOfAccount, round } = inProgress;
    if (!this.#ports.accounts.listLoggedInAccountIds().includes(round.platformAccountId)) {
      const stopReason = ReconcileRoundStopReason.ACCOUNT_LOGGED_OUT;
      return { ...inProgress, round: stopReconcileRound(round, stopReason) };
    }
    const step = decideNextReconcileStep(round);
    const marketplace = this.#marketplaceOf(round.platformAccountId);
    if (step.kind === ReconcileStepKind.READ_PAGES_TO_RECONCILE) {
      return this.#readPagesToReconcile(inProgress, step, marketplace);
    }
    if (!pagesOfAccount) throw new Error('every other step comes after the pages were read');
    const withPages = { ...inProgress, pagesOfAccount };
    return step.kind === ReconcileStepKind.READ_WATCHED_TRADES
      ? this.#readWatchedTrades(withPages, marketplace)
      : { ...inProgress, round: await this.#roundAfterStep(withPages, step, marketplace) };
  }

  #marketplaceOf(platformAccountId: string): Marketplace {
    const { adapter, platformCode } = adapterOfAccount(
      this.#ports,
      platformAccountId,
      'ReconcileRun',
    );
    const { listedTimeReading, reconcileReading } = adapter;
    if (!reconcileReading) {
      throw new CallerMistakeError(ReconcileErrorNumber.RECONCILE_READING_ABSENT, {
        platformCode,
        platformAccountId,
      });
    }
    return {
      platformCode,
      listedTimeReading,
      reconcileReading,
      isUrlNumberKeptApartFromItemId: isUrlNumberKeptApartFromItemIdOf(adapter),
      isAuthenticationFailure: (triage) => {
        reportAuthenticationEvidence(
          this.#ports.loginEvidence,
          platformCode,
          triage,
          LoginEvidenceProcessing.READING,
        );
        return triage.meaning === PlatformResponseMeaning.AUTHENTICATION;
      },
    };
  }

  #roundAfterStep(
    inProgress: RoundWithPages,
    step: Exclude<
      ReconcileStep,
      StepOf<ReconcileStepKind.READ_PAGES_TO_RECONCILE | ReconcileStepKind.READ_WATCHED_TRADES>
    >,
    marketplace: Marketplace,
  ): Promise<ReconcileRound> {
    switch (step.kind) {
      case ReconcileStepKind.READ_LIST_PAGE:
        return this.#readListPage(inProgress, step, marketplace);
      case ReconcileStepKind.SEARCH_DRAFTS:
        return this.#searchDrafts(inProgress, step, marketplace);
      case ReconcileStepKind.LOOK_UP_PAGES:
        return this.#lookUpPages(inProgress, step, marketplace);
      case ReconcileStepKind.READ_CLOSED_LIST_PAGE:
        return this.#cleanClosedListPage(inProgress, step, marketplace);
      case ReconcileStepKind.FINISH_READS:
        return this.#finishReads(inProgress, step);
      case ReconcileStepKind.END_ROUND:
        return Promise.resolve(inProgress.round);
    }
  }

  async #readPagesToReconcile(
    inProgress: RoundInProgress,
    { reconcileListKinds }: StepOf<ReconcileStepKind.READ_PAGES_TO_RECONCILE>,
    { reconcileReading }: Marketplace,
  ): Promise<RoundInProgress> {
    const { round } = inProgress;
    // This PC's notes are read before the server's pages: what is reported in between is in both.
    const sentTitles = await this.#ports.firstCreationRequestTimes.readSentTitles(
      round.platformAccountId,
    );
    const answer = await this.#ports.reconcileServer.readPagesToReconcile(
      round.platformAccountId,
      reconcileListKinds,
    );
    if (answer.kind !== ReconcileServerAnswerKind.ANSWERED) {
      const stopReason =
        answer.kind === ReconcileServerAnswerKind.REFUSED
          ? ReconcileRoundStopReason.REFUSED_BY_SERVER
          : ReconcileRoundStopReason.PAGES_NOT_READ;
      return { ...inProgress, round: stopReconcileRound(round, stopReason) };
    }
    const { pagesOfAccount } = answer;
    return {
      pagesOfAccount,
      sentTitles,
      tradeStateByExternalSaleId: new Map(),
      round: roundAfterPagesToReconcileRead(round, {
        hasCleanupCandidates: pagesOfAccount.endedListingCleanupCandidates.length > 0,
        hasTradesToWatch:
          reconcileReading.watchedTradeReading !== null &&
          externalSaleIdsToWatchOf(pagesOfAccount.pagesToReconcile).length > 0,
      }),
    };
  }

  async #readWatchedTrades(
    inProgress: RoundWithPages,
    { isAuthenticationFailure, reconcileReading }: Marketplace,
  ): Promise<RoundInProgress> {
    const { pagesOfAccount, round } = inProgress;
    const { watchedTradeReading } = reconcileReading;
    if (!watchedTradeReading) return { ...inProgress, round: roundAfterWatchedTradesRead(round) };
    const { jobFailures } = this.#ports;
    const reading = await readWatchedTrades(
      { watchedTradeReading, isAuthenticationFailure, jobFailures },
      {
        platformAccountId: round.platformAccountId,
        externalSaleIds: externalSaleIdsToWatchOf(pagesOfAccount.pagesToReconcile),
        maxOneByOneReads: pagesOfAccount.maxLookupsPerReconcile,
      },
    );
    return reading.isStoppedByAuthentication
      ? { ...inProgress, round: stoppedByAuthentication(round) }
      : {
          ...inProgress,
          round: roundAfterWatchedTradesRead(round),
          tradeStateByExternalSaleId: reading.tradeStateByExternalSaleId,
        };
  }

  async #readListPage(
    inProgress: RoundWithPages,
    { listReading }: StepOf<ReconcileStepKind.READ_LIST_PAGE>,
    { isAuthenticationFailure, reconcileReading }: Marketplace,
  ): Promise<ReconcileRound> {
    const { pagesOfAccount, round, tradeStateByExternalSaleId } = inProgress;
    const { assignment, nextPagePosition } = listReading;
    const pageReading = reconcileListPageReadingOf(reconcileReading, assignment.reconcileListKind);
    if (!pageReading) throw undeclaredList(reconcileReading, assignment.reconcileListKind);
    const page = await pageReading.readReconcileListPage(nextPagePosition);
    if (!page.isSucceeded) {
      return roundAfterListPage(round, listReading, {
        kind: isAuthenticationFailure(page.triage)
          ? ReconcileListPageOutcomeKind.AUTHENTICATION_FAILED
          : ReconcileListPageOutcomeKind.NOT_READ_FROM_PLATFORM,
      });
    }
    const kind = await this.#report(assignment, pagesOfAccount, {
      sourceKind: ReconcileReportSourceKind.LIST_PAGE,
      nextPagePosition: page.succeededValue.nextPagePosition,
      pageObservations: withObservedTradeStates(
        page.succeededValue.listingsSeen.map(observationOfListingSeen),
        pagesOfAccount.pagesToReconcile,
        tradeStateByExternalSaleId,
      ),
    });
    return roundAfterListPage(round, listReading, { kind, ...page.succeededValue });
  }

  async #searchDrafts(
    inProgress: RoundWithPages,
    { draftSearch, externalItemIdsInSellingList }: StepOf<ReconcileStepKind.SEARCH_DRAFTS>,
    { isAuthenticationFailure, platformCode, reconcileReading }: Marketplace,
  ): Promise<ReconcileRound> {
    const { pagesOfAccount, round } = inProgress;
    const { maxLookupsPerReconcile, pagesToReconcile } = pagesOfAccount;
    const drafts = draftSearchPortOf(reconcileReading);
    const progress =
      draftSearch.progress ??
      startDraftSearch(
        decideDraftSearchTargets({
          pagesToReconcile,
          externalItemIdsInSellingList,
          hasDraftListBeenRead: await drafts.hasDraftListBeenRead(),
        }),
      );
    const step = decideNextDraftSearchStep(progress, {
      maxDraftOpeningsPerRound: maxLookupsPerReconcile,
    });
    if (step.kind === DraftSearchStepKind.FINISH) {
      return this.#finishDraftSearch(inProgress, draftSearch.assignment, progress);
    }
    const afterFailure = (triage: PlatformTriage) =>
      isAuthenticationFailure(triage)
        ? stoppedByAuthentication(round)
        : roundAfterDraftSearchStep(round, progressAfterFailure(progress));
    if (step.kind === DraftSearchStepKind.OPEN_DRAFT) {
      const draft = await drafts.openDraft(step.draftUrlId);
      if (!draft.isSucceeded) return afterFailure(draft.triage);
      return roundAfterDraftSearchStep(
        round,
        progressAfterDraftOpened(progress, step.draftUrlId, draft.succeededValue),
      );
    }
    const list = await drafts.readDraftList();
    if (!list.isSucceeded) return afterFailure(list.triage);
    const metric = appMetricOfDraftListRead(platformCode, list.succeededValue);
    if (metric) this.#ports.appMetricsSending.countAppMetric(metric);
    return roundAfterDraftSearchStep(
      round,
      progressAfterDraftListRead(progress, list.succeededValue),
    );
  }

  async #finishDraftSearch(
    { pagesOfAccount, round, tradeStateByExternalSaleId }: RoundWithPages,
    assignment: ReconcileAssignment,
    progress: DraftSearchProgress,
  ): Promise<ReconcileRound> {
    const outcome = draftSearchOutcomeOf(progress);
    const outcomeKind =
      outcome.listingsInDrafts.length === 0
        ? ReconcileListPageOutcomeKind.ACCEPTED_BY_SERVER
        : await this.#report(assignment, pagesOfAccount, {
            sourceKind: ReconcileReportSourceKind.LIST_PAGE,
            pageObservations: withObservedTradeStates(
              outcome.listingsInDrafts.map(({ externalItemId }) =>
                observationOfListingInDrafts(externalItemId),
              ),
              pagesOfAccount.pagesToReconcile,
              tradeStateByExternalSaleId,
            ),
          });
    return roundAfterDraftSearchFinished(
      roundAfterLookupReport(roundAfterDraftSearchStep(round, progress), outcomeKind),
      outcome,
    );
  }

  async #lookUpPages(
    inProgress: RoundWithPages,
    step: StepOf<ReconcileStepKind.LOOK_UP_PAGES>,
    marketplace: Marketplace,
  ): Promise<ReconcileRound> {
    const { pagesOfAccount, round } = inProgress;
    const { clock, jobFailures, uncertainListingSettlement } = this.#ports;
    const isSettledByResending = uncertainListingSettlement.isSettledByResending(
      marketplace.platformCode,
    );
    const observed = await lookUpPagesOfRound(
      { ...marketplace, clock, jobFailures, isSettledByResending },
      { ...inProgress, step },
    );
    if (!observed) return stoppedByAuthentication(round);
    const outcomeKind = hasNothingToReport(observed)
      ? ReconcileListPageOutcomeKind.ACCEPTED_BY_SERVER
      : await this.#report(step.sellingListAssignment, pagesOfAccount, {
          sourceKind: ReconcileReportSourceKind.PAGE_LOOKUP,
          ...observed,
        });
    return roundAfterPageLookups(roundAfterLookupReport(round, outcomeKind));
  }

  async #cleanClosedListPage(
    { pagesOfAccount, round }: RoundWithPages,
    { closedListCleanup }: StepOf<ReconcileStepKind.READ_CLOSED_LIST_PAGE>,
    { isAuthenticationFailure, reconcileReading }: Marketplace,
  ): Promise<ReconcileRound> {
    const cleanup = reconcileReading.closedListCleanup;
    if (!cleanup) throw undeclaredList(reconcileReading, ReconcileListKind.CLOSED_UNSOLD);
    const page = await cleanup.readClosedUnsoldListPage(closedListCleanup.nextPagePosition);
    if (!page.isSucceeded) {
      return isAuthenticationFailure(page.triage)
        ? stoppedByAuthentication(round)
        : roundAfterClosedListPage(round, null, null);
    }
    const { closedListingsSeen, nextPagePosition } = page.succeededValue;
    const decision = decideClosedListCleanup(
      closedListingsSeen,
      nextPagePosition,
      pagesOfAccount.endedListingCleanupCandidates,
    );
    for (const externalItemId of decision.externalItemIdsToDelete) {
      await cleanup.deleteFromClosedList(externalItemId);
    }
    return roundAfterClosedListPage(round, decision, nextPagePosition);
  }

  /** A read that the server doesn't hear of is given out again. */
  async #finishReads(
    { round }: RoundWithPages,
    { assignmentsToFinish }: StepOf<ReconcileStepKind.FINISH_READS>,
  ): Promise<ReconcileRound> {
    for (const { platformAccountId, readStartedAt, reconcileListKind } of assignmentsToFinish) {
      const read = { platformAccountId, reconcileListKind, readStartedAt };
      await this.#ports.reconcileServer.finishReconcileRead(read);
    }
    return roundAfterReadsFinished(round);
  }

  async #report(
    assignment: ReconcileAssignment,
    { canMarkPriceSetBySeller, pagesToReconcile }: PagesOfAccount,
    observed: Omit<Parameters<typeof reconcileObservationReportOf>[1], 'canMarkPriceSetBySeller'>,
  ): Promise<(typeof OUTCOME_KIND_BY_SERVER_ANSWER)[ReconcileServerAnswerKind]> {
    const { newWork, reconcileServer } = this.#ports;
    const report = reconcileObservationReportOf(assignment, {
      ...observed,
      canMarkPriceSetBySeller,
    });
    const answer = await reconcileServer.sendReconcileObservations(report);
    if (
      answer === ReconcileServerAnswerKind.ANSWERED &&
      isSomethingToWithdraw(report, pagesToReconcile)
    ) {
      newWork.receiveNewWork();
    }
    return OUTCOME_KIND_BY_SERVER_ANSWER[answer];
  }
}

function stoppedByAuthentication(round: ReconcileRound): ReconcileRound {
  return stopReconcileRound(round, ReconcileRoundStopReason.AUTHENTICATION_FAILED);
}
