import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import {
  keepClaimedTask,
  type LeaseKeepingPorts,
} from '#executor/jobs/claimedTasks/claimedTaskKeeping.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import {
  reportAuthenticationEvidence,
  reportWritingSucceededEvidence,
} from '#executor/jobs/ports/platformCallReporting.ts';
import type { ProductImageFetching } from '#executor/jobs/productImages/productImageFetching.ts';
import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import type { SentContent } from '../shared/breakdownsOverContent.ts';
import {
  type ClaimedTask,
  ClaimedTaskAction,
  isLeaseLongEnoughToWait,
} from '../shared/claimedTaskPolicy.ts';
import type { ImageToSend } from '../shared/listingTaskRecords.ts';
import { LoginEvidenceProcessing } from '../shared/loginStatePolicy.ts';
import {
  DesiredPageAction,
  type PageReadingBeforeSending,
  type PageSyncSendingPlan,
  PageSyncSendingSide,
  type PageToSync,
} from '../shared/pageSyncRecords.ts';
import {
  type ContentIssue,
  type PageSyncReport,
  PageSyncReportKind,
  type PageSyncSendingOutcome,
  SENT_WITHOUT_ADDED_VARIATIONS,
} from '../shared/pageSyncReport.ts';
import { imagePathsToSendOf } from './pageSyncImages.ts';
import { decidePageSyncSending } from './pageSyncSendingPolicy.ts';
import {
  decideReportAfterPageCheck,
  decideStepAfterReadingFailure,
  decideStepAfterSending,
  decideStepAfterSendingFailure,
  type PageSyncNextStep,
  PageSyncNextStepKind,
  type PageSyncSendingFacts,
  reportToSendAgain,
  reportWhenImagesNotFetched,
  reportWhenPageStillOpenAfterEnding,
  reportWithPageOperationSentBeforeFailure,
  reportWithSellingSideLeftForNextAttempt,
  type SentPageSync,
} from './pageSyncStepPolicy.ts';

export type PageSyncAttemptPorts = LeaseKeepingPorts &
  Pick<JobPorts, 'breakdownsOverContent' | 'loginEvidence'> & {
    readonly productImages: Pick<ProductImageFetching, 'fetchImagesOfPaths'>;
  };

export type PageInSync = {
  readonly target: { readonly platformCode: string; readonly adapter: PlatformAdapter };
  readonly page: PageToSync;
  readonly productId: string;
  readonly claimedTask: ClaimedTask;
};

export type PageSyncRun = {
  readonly report: PageSyncReport;
  /** With the lease as it was last renewed. */
  readonly claimedTask: ClaimedTask;
  readonly hasAuthenticationFailure: boolean;
  /** True for a sending that failed, too. */
  readonly hasSentToPlatform: boolean;
};

/** Brings one page to the state that the server wants, or tells what stands in the way. */
export async function syncPage(
  ports: PageSyncAttemptPorts,
  page: PageInSync,
): Promise<PageSyncRun> {
  return new PageSyncAttempt(ports, page).run();
}

type NotSent = Extract<PageSyncSendingOutcome, { readonly isSent: false }>;
type AttemptEnd = Pick<PageSyncRun, 'report' | 'hasAuthenticationFailure'>;
type FollowedStep = Extract<
  PageSyncNextStep,
  { readonly kind: PageSyncNextStepKind.REPORT | PageSyncNextStepKind.CHECK_WHETHER_PAGE_REMAINS }
>;

const NOTHING_READ: PageReadingBeforeSending = {
  variationReadings: [],
  quantitiesInOrdersNotYetApplied: [],
  observedListingFields: null,
};

const CHECK_WHETHER_PAGE_REMAINS = {
  kind: PageSyncNextStepKind.CHECK_WHETHER_PAGE_REMAINS,
} as const;

class PageSyncAttempt {
  readonly #ports: PageSyncAttemptPorts;
  readonly #page: PageInSync;
  #claimedTask: ClaimedTask;
  #hasSentToPlatform = false;

  constructor(ports: PageSyncAttemptPorts, page: PageInSync) {
    this.#ports = ports;
    this.#page = page;
    this.#claimedTask = { ...page.claimedTask, hasCalledPlatform: true };
  }

  async run(): Promise<PageSyncRun> {
    const end = await this.#readAndSend();
    const claimedTask = this.#claimedTask;
    return { ...end, claimedTask, hasSentToPlatform: this.#hasSentToPlatform };
  }

  get #pageSync() {
    return this.#page.target.adapter.pageSync;
  }

  get #sentContent(): SentContent {
    const { page, target } = this.#page;
    const { externalItemId, pageSyncToSend } = page;
    return {
      platformCode: target.platformCode,
      name: `page ${externalItemId}`,
      content: pageSyncToSend.contentToSend,
    };
  }

  async #readAndSend(): Promise<AttemptEnd> {
    const { page } = this.#page;
    const reading = await this.#pageSync.readPageBeforeSending(page);
    if (!reading.isSucceeded) {
      const { triage } = reading;
      this.#reportEvidence(triage, LoginEvidenceProcessing.READING);
      const step = decideStepAfterReadingFailure(page.pageSyncToSend, triage);
      return step.kind === PageSyncNextStepKind.SEND_ENDING_UNREAD
        ? this.#sendPlan(NOTHING_READ, this.#planOf(NOTHING_READ), null)
        : this.#follow(step, triage);
    }
    const { succeededValue } = reading;
    return this.#sendPlan(succeededValue, this.#planOf(succeededValue), null);
  }

  async #sendPlan(
    reading: PageReadingBeforeSending,
    plan: PageSyncSendingPlan,
    contentIssue: ContentIssue | null,
  ): Promise<AttemptEnd> {
    const images = await this.#fetchImages(plan);
    if (!images) return this.#sendWithoutSellingSide(reading, reportWhenImagesNotFetched());
    // Whoever has the task now may know that the product is sold: nothing may put it up for sale again.
    const isSelling = plan.sendingSides.includes(PageSyncSendingSide.SELLING);
    if (isSelling && (await this.#isLeaseLost())) {
      return this.#sendWithoutSellingSide(reading, reportToSendAgain());
    }

    const outcome = await this.#send(plan, images);
    return outcome.isSent
      ? this.#reread(sentPageSyncOf(plan, contentIssue, outcome.addedVariations))
      : this.#followFailure(reading, plan, outcome);
  }

  /** What protects from a second sale waits for nothing. The next attempt sends the rest. */
  async #sendWithoutSellingSide(
    reading: PageReadingBeforeSending,
    reportWhenNothingProtects: PageSyncReport,
  ): Promise<AttemptEnd> {
    const plan = this.#planOf(reading, { isSellingSideLeftOut: true });
    if (plan.sendingSides.length === 0) {
      return { report: reportWhenNothingProtects, hasAuthenticationFailure: false };
    }
    const end = await this.#sendPlan(reading, plan, null);
    return { ...end, report: reportWithSellingSideLeftForNextAttempt(end.report) };
  }

  async #followFailure(
    reading: PageReadingBeforeSending,
    plan: PageSyncSendingPlan,
    failure: NotSent,
  ): Promise<AttemptEnd> {
    const { triage } = failure;
    this.#reportEvidence(triage, LoginEvidenceProcessing.WRITING);
    const { page } = this.#page;
    const step = decideStepAfterSendingFailure(
      page.pageSyncToSend,
      plan,
      failure,
      await this.#factsAfter(failure),
    );
    const end = await this.#stepAfterFailure(reading, plan, step, triage);
    const { pageOperationSentBeforeFailure } = failure;
    const report = reportWithPageOperationSentBeforeFailure(
      end.report,
      pageOperationSentBeforeFailure,
    );
    return { ...end, report };
  }

  async #stepAfterFailure(
    reading: PageReadingBeforeSending,
    failedPlan: PageSyncSendingPlan,
    step: ReturnType<typeof decideStepAfterSendingFailure>,
    triage: PlatformTriage,
  ): Promise<AttemptEnd> {
    switch (step.kind) {
      case PageSyncNextStepKind.CONTINUE_WITH_PROTECTING_SIDE_ONLY: {
        const plan = this.#planOf(reading, { isSellingSideLeftOut: true });
        if (plan.sendingSides.length === 0) {
          // A page that was just sold refuses any content: this content may be fine.
          const check = await this.#follow(CHECK_WHETHER_PAGE_REMAINS, null);
          if (check.report.kind === PageSyncReportKind.PAGE_OBSERVED) return check;
        }
        return this.#sendPlan(reading, plan, step.contentIssue);
      }
      case PageSyncNextStepKind.LEAVE_SELLING_SIDE_FOR_NEXT_ATTEMPT:
        return this.#sendWithoutSellingSide(reading, step.reportWhenNothingProtects);
      case PageSyncNextStepKind.RESEND_ACCEPTING_WARNING:
        return this.#sendPlan(reading, step.sendingPlan, null);
      case PageSyncNextStepKind.SEND_ENDING_AGAIN:
        return this.#sendEndingAgain(sentPageSyncOf(failedPlan, null, []));
      default:
        return this.#follow(step, triage);
    }
  }

  async #reread(sent: SentPageSync): Promise<AttemptEnd> {
    const { page } = this.#page;
    const rereading = await this.#pageSync.rereadPage({
      ...page,
      listedVariations: [...page.listedVariations, ...sent.addedVariations],
    });
    const triage = rereading.isRead ? null : rereading.triage;
    if (triage) this.#reportEvidence(triage, LoginEvidenceProcessing.READING);
    const step = decideStepAfterSending(page.pageSyncToSend, sent, rereading);
    if (step.kind === PageSyncNextStepKind.SEND_ENDING_AGAIN) return this.#sendEndingAgain(sent);
    const isEndingChecked =
      sent.sentPageOperation === DesiredPageAction.END &&
      step.kind === PageSyncNextStepKind.CHECK_WHETHER_PAGE_REMAINS;
    const end = await this.#follow(step, isEndingChecked ? null : triage);
    // The page is for sale again, though it could not be read.
    return sent.sentPageOperation === DesiredPageAction.RESUME
      ? {
          ...end,
          report: reportWithPageOperationSentBeforeFailure(end.report, sent.sentPageOperation),
        }
      : end;
  }

  async #sendEndingAgain(sent: SentPageSync): Promise<AttemptEnd> {
    const isLeaseRunning = isLeaseLongEnoughToWait(this.#ports.clock.now(), this.#claimedTask, 0);
    if (!isLeaseRunning && (await this.#isLeaseLost())) {
      return { report: reportWhenPageStillOpenAfterEnding(), hasAuthenticationFailure: false };
    }
    const outcome = await this.#send(sent.sendingPlan, []);
    if (outcome.isSent) {
      const { addedVariations } = outcome;
      return this.#reread({ ...sent, addedVariations, isEndingSentAgain: true });
    }
    const { triage } = outcome;
    this.#reportEvidence(triage, LoginEvidenceProcessing.WRITING);
    const { pageSyncToSend } = this.#page.page;
    const facts = await this.#factsAfter(outcome, { isEndingSentAgain: true });
    const step = decideStepAfterSendingFailure(pageSyncToSend, sent.sendingPlan, outcome, facts);
    // An ending has no selling side: there is nothing to leave out, and no warning to accept.
    return step.kind === PageSyncNextStepKind.REPORT ||
      step.kind === PageSyncNextStepKind.CHECK_WHETHER_PAGE_REMAINS
      ? this.#follow(step, triage)
      : { report: reportWhenPageStillOpenAfterEnding(), hasAuthenticationFailure: false };
  }

  async #follow(step: FollowedStep, triage: PlatformTriage | null): Promise<AttemptEnd> {
    if (step.kind === PageSyncNextStepKind.REPORT) {
      return { report: step.report, hasAuthenticationFailure: isAuthenticationFailure(triage) };
    }
    const { page } = this.#page;
    const check = await this.#pageSync.checkPage(page);
    if (!check.isRead) this.#reportEvidence(check.triage, LoginEvidenceProcessing.READING);
    return {
      report: decideReportAfterPageCheck(page.pageSyncToSend, triage, check),
      hasAuthenticationFailure: !check.isRead && isAuthenticationFailure(check.triage),
    };
  }

  async #send(
    plan: PageSyncSendingPlan,
    images: readonly ImageToSend[],
  ): Promise<PageSyncSendingOutcome> {
    if (plan.sendingSides.length === 0) return SENT_WITHOUT_ADDED_VARIATIONS;
    this.#hasSentToPlatform = true;
    const { page } = this.#page;
    const isSelling = plan.sendingSides.includes(PageSyncSendingSide.SELLING);
    const isStillToSend = async () => !(await this.#isLeaseLost());
    const outcome = await this.#pageSync.sendPageSync(
      page,
      isSelling ? { ...plan, isStillToSend } : plan,
      images,
    );
    if (outcome.isSent) {
      if (isSelling) await this.#ports.breakdownsOverContent.forget(this.#sentContent);
      reportWritingSucceededEvidence(this.#ports.loginEvidence, this.#page.target.platformCode);
    }
    return outcome;
  }

  /** Null when they could not be fetched. */
  async #fetchImages(plan: PageSyncSendingPlan): Promise<readonly ImageToSend[] | null> {
    const imagePaths = imagePathsToSendOf(plan);
    if (!imagePaths) return [];
    const { productId } = this.#page;
    const fetched = await this.#ports.productImages.fetchImagesOfPaths({ productId, imagePaths });
    return fetched.isFetched ? fetched.imagesToSend : null;
  }

  #planOf(
    reading: PageReadingBeforeSending,
    { isSellingSideLeftOut } = { isSellingSideLeftOut: false },
  ): PageSyncSendingPlan {
    return decidePageSyncSending(this.#page.page.pageSyncToSend, reading, isSellingSideLeftOut);
  }

  async #factsAfter(
    { failedSendingSides, receivedWarning, triage }: NotSent,
    { isEndingSentAgain } = { isEndingSentAgain: false },
  ): Promise<PageSyncSendingFacts> {
    const { breakdownsOverContent, clock } = this.#ports;
    return {
      isLeaseLost: receivedWarning !== null && (await this.#isLeaseLost()),
      isEndingSentAgain,
      isContentJudged:
        !failedSendingSides.includes(PageSyncSendingSide.SELLING) ||
        (await breakdownsOverContent.isJudgement(this.#sentContent, triage, clock.now())),
    };
  }

  async #isLeaseLost(): Promise<boolean> {
    const kept = await keepClaimedTask(this.#ports, this.#claimedTask);
    this.#claimedTask = kept.claimedTask;
    return kept.action === ClaimedTaskAction.STOP_CALLING_AND_REPORT;
  }

  #reportEvidence(triage: PlatformTriage, processing: LoginEvidenceProcessing): void {
    const { platformCode } = this.#page.target;
    reportAuthenticationEvidence(this.#ports.loginEvidence, platformCode, triage, processing);
  }
}

function sentPageSyncOf(
  sendingPlan: PageSyncSendingPlan,
  contentIssue: ContentIssue | null,
  addedVariations: SentPageSync['addedVariations'],
): SentPageSync {
  return {
    sendingPlan,
    sentPageOperation: sendingPlan.pageOperationToSend,
    sentQuantities: sendingPlan.quantitiesToSend,
    isContentSent: sendingPlan.isContentSent,
    contentIssue,
    addedVariations,
    isEndingSentAgain: false,
  };
}

function isAuthenticationFailure(triage: PlatformTriage | null): boolean {
  return triage?.meaning === PlatformResponseMeaning.AUTHENTICATION;
}
