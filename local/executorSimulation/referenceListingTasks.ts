import {
  type ClaimedTask,
  ClaimedTaskAction,
  TaskClaimAnswerKind,
} from '#executor/jobs/claimedTasks/claimedTaskPolicy.ts';
import { TaskKind } from '#executor/jobs/claimedTasks/taskSendingJobs.ts';
import {
  type ExecutorPorts,
  type ListingSuccess,
  type ListingTaskClaim,
  ListingTaskReportKind,
  MarketplaceRequestKind,
} from './executorPorts.ts';
import type { PlatformAccount } from './platformAccounts.ts';
import type { OpenSending, ReferenceListingNotes } from './referenceListingNotes.ts';
import { type ReferenceMarketplaceWork, UNSENT } from './referenceMarketplaceWork.ts';
import type { ReferenceRules } from './referenceRules.ts';

type TaskInHand = {
  readonly account: PlatformAccount;
  readonly task: ClaimedTask;
  readonly sending: OpenSending;
  readonly lastSearchedAt: number;
};

enum SearchOutcomeKind {
  FOUND = 'FOUND',
  ABSENT = 'ABSENT',
  UNDECIDED = 'UNDECIDED',
  NOT_READ = 'NOT_READ',
}

type SearchOutcome =
  | { readonly kind: SearchOutcomeKind.FOUND; readonly externalItemId: string }
  | { readonly kind: Exclude<SearchOutcomeKind, SearchOutcomeKind.FOUND> };

const SEARCH_INTERVAL_MILLISECONDS = 60_000;
/** Mercari refuses a second listing of one task for so long. */
const REPEATED_TASK_REFUSED_MILLISECONDS = 30 * 60_000;
/** Tasks of the PC that operated before may have been listed without a note here. */
const TAKEN_OVER_TASKS_MILLISECONDS = 24 * 60 * 60_000;

type ReferenceListingTasksParts = {
  readonly ports: ExecutorPorts;
  readonly rules: ReferenceRules;
  readonly work: ReferenceMarketplaceWork;
  readonly notes: ReferenceListingNotes;
};

/** The way of a listing task from the claim to the report. */
export class ReferenceListingTasks {
  readonly #parts: ReferenceListingTasksParts;
  readonly #tasksInHand = new Map<string, TaskInHand>();
  tookOverAt: number | null = null;

  constructor(parts: ReferenceListingTasksParts) {
    this.#parts = parts;
  }

  accountsOfTasksInHand(): readonly PlatformAccount[] {
    return [...this.#tasksInHand.values()].map(({ account }) => account);
  }

  /** True when a task was listed and the next may follow at once. */
  async run(account: PlatformAccount): Promise<boolean> {
    for (const inHand of this.#tasksInHand.values()) {
      if (inHand.account === account) await this.#lookAgain(inHand);
    }
    const { ports, work } = this.#parts;
    const claimSentAt = ports.clock.now();
    const claim = await ports.server.claimListingTask(account.platformAccountId);
    const claimed = claim?.kind === TaskClaimAnswerKind.CLAIMED ? claim.claimed[0] : undefined;
    if (!claimed) return false;
    const task = work.claimedTaskOf(TaskKind.LISTING_TASK, account, claimed, claimSentAt);
    return this.#send(account, task, claimed);
  }

  async resendReports(): Promise<void> {
    for (const report of await this.#parts.notes.readReports()) await this.#sendReport(report);
  }

  async #send(
    account: PlatformAccount,
    task: ClaimedTask,
    claimed: ListingTaskClaim,
  ): Promise<boolean> {
    const { notes } = this.#parts;
    const reported = (await notes.readReports()).find((one) => one.listingTaskId === task.taskId);
    if (reported) return this.#reportListed(task, reported.externalItemId);

    const note = await notes.readSending(task.taskId);
    const open = this.#openSendingOf(note, claimed.title);
    if (!open || this.#isRepeatRefused(account, note)) {
      return this.#list(account, task, claimed, { note, open });
    }
    const search = await this.#search(account, open);
    if (search.kind === SearchOutcomeKind.FOUND) {
      return this.#reportListed(task, search.externalItemId);
    }
    return search.kind === SearchOutcomeKind.ABSENT && this.#isAbsenceCertain(open)
      ? this.#list(account, task, claimed, { note, open: null })
      : this.#takeInHand(account, task, open);
  }

  async #list(
    account: PlatformAccount,
    claimedTask: ClaimedTask,
    { price, title }: ListingTaskClaim,
    earlier: { readonly note: OpenSending | null; readonly open: OpenSending | null },
  ): Promise<boolean> {
    const { notes, ports, rules, work } = this.#parts;
    for (let imageCount = 3; imageCount > 0; imageCount -= 1) {
      const answer = await work.ask(account, { kind: MarketplaceRequestKind.UPLOAD_IMAGE });
      if (answer === null || answer === UNSENT || answer.httpStatus !== 200) {
        return this.#giveBack(account, claimedTask, earlier.open);
      }
    }

    // However young the lease: the server may have learnt of the listing a moment ago.
    const task = rules.isLeaseAskedBeforeCreating ? await work.renew(claimedTask) : claimedTask;
    if (task.isLeaseRenewalRefused) return false;
    const now = ports.clock.now().getTime();
    const sending: OpenSending = {
      firstSentAt: earlier.note?.firstSentAt ?? now,
      lastSentAt: now,
      titles: [...new Set([...(earlier.note?.titles ?? []), title])],
    };
    await notes.keepSending(task.taskId, sending);
    const answer = await work.ask(
      account,
      { kind: MarketplaceRequestKind.CREATE_LISTING, listingTaskId: task.taskId, title, price },
      () => !rules.isLeaseAskedBeforeCreating || work.actionFor(task) === ClaimedTaskAction.KEEP,
    );
    const created = answer === null || answer === UNSENT ? undefined : answer.listings[0];
    if (created) return this.#reportListed(task, created.externalItemId);
    const isRefusedAsRepeated = answer !== null && answer !== UNSENT && answer.httpStatus === 409;
    if (answer === null || isRefusedAsRepeated) return this.#takeInHand(account, task, sending);
    await notes.keepSending(task.taskId, earlier.note);
    return this.#giveBack(account, task, earlier.open);
  }

  #isRepeatRefused({ platformCode }: PlatformAccount, note: OpenSending | null): boolean {
    return (
      platformCode === 'MERCARI' &&
      note !== null &&
      this.tookOverAt === null &&
      this.#millisecondsSince(note.firstSentAt) < REPEATED_TASK_REFUSED_MILLISECONDS
    );
  }

  /** What may have reached the marketplace before this claim. */
  #openSendingOf(note: OpenSending | null, title: string): OpenSending | null {
    const { isOtherPcRemembered, isSilencePerhapsDone } = this.#parts.rules;
    if (!isSilencePerhapsDone) return null;
    const { tookOverAt } = this;
    if (
      !isOtherPcRemembered ||
      tookOverAt === null ||
      this.#millisecondsSince(tookOverAt) > TAKEN_OVER_TASKS_MILLISECONDS
    ) {
      return note;
    }
    return {
      firstSentAt: Math.min(note?.firstSentAt ?? tookOverAt, tookOverAt),
      lastSentAt: Math.max(note?.lastSentAt ?? tookOverAt, tookOverAt),
      titles: [...(note?.titles ?? []), title],
    };
  }

  async #search(account: PlatformAccount, { titles }: OpenSending): Promise<SearchOutcome> {
    const { ports, rules, work } = this.#parts;
    // First, so that a listing that the server learns of meanwhile is found and not overlooked.
    const pages = await ports.server.readPagesToReconcile(account.platformAccountId);
    const selling = await work.ask(account, { kind: MarketplaceRequestKind.READ_OWN_LISTINGS });
    const sold = await work.ask(account, { kind: MarketplaceRequestKind.READ_SALES_LIST });
    const isRead = [selling, sold].every((one) => one && one !== UNSENT && one.httpStatus === 200);
    if (!isRead || !pages || !selling || selling === UNSENT || !sold || sold === UNSENT) {
      return { kind: SearchOutcomeKind.NOT_READ };
    }
    const isUnknown = ({ externalItemId }: { readonly externalItemId: string }): boolean =>
      !pages.externalItemIds.includes(externalItemId);
    const [candidate, ...others] = selling.listings
      .filter(isUnknown)
      .filter(({ title }) => titles.includes(title));
    if (others.length > 0) return { kind: SearchOutcomeKind.UNDECIDED };
    if (candidate) {
      return { kind: SearchOutcomeKind.FOUND, externalItemId: candidate.externalItemId };
    }
    const isPerhapsSold = rules.isSoldLookedFor && sold.listings.some(isUnknown);
    return { kind: isPerhapsSold ? SearchOutcomeKind.UNDECIDED : SearchOutcomeKind.ABSENT };
  }

  /** The claim stays while the account goes on with other tasks. */
  #takeInHand(account: PlatformAccount, task: ClaimedTask, sending: OpenSending): boolean {
    const lastSearchedAt = this.#parts.ports.clock.now().getTime();
    this.#tasksInHand.set(task.taskId, {
      account,
      task: { ...task, hasCalledPlatform: true },
      sending,
      lastSearchedAt,
    });
    return false;
  }

  async #lookAgain(inHand: TaskInHand): Promise<void> {
    const { account, lastSearchedAt, sending } = inHand;
    const { action, task } = await this.#parts.work.keep(inHand.task);
    const isLost = action === ClaimedTaskAction.STOP_CALLING_AND_REPORT;
    if (isLost) {
      this.#tasksInHand.delete(task.taskId);
      return;
    }
    this.#tasksInHand.set(task.taskId, { ...inHand, task });
    if (this.#millisecondsSince(lastSearchedAt) < SEARCH_INTERVAL_MILLISECONDS) return;

    const isLastSearch = this.#isAbsenceCertain(sending);
    const search = await this.#search(account, sending);
    if (search.kind === SearchOutcomeKind.FOUND || isLastSearch) {
      this.#tasksInHand.delete(task.taskId);
    } else {
      this.#takeInHand(account, task, sending);
    }
    if (search.kind === SearchOutcomeKind.FOUND) {
      await this.#reportListed(task, search.externalItemId);
    } else if (isLastSearch) {
      const isAbsent = search.kind === SearchOutcomeKind.ABSENT;
      await this.#report(
        task,
        isAbsent ? ListingTaskReportKind.RELEASED : ListingTaskReportKind.UNCERTAIN,
      );
    }
  }

  /** A task that may be listed is never called free. */
  async #giveBack(
    account: PlatformAccount,
    task: ClaimedTask,
    earlier: OpenSending | null,
  ): Promise<boolean> {
    if (earlier) return this.#takeInHand(account, task, earlier);
    await this.#report(task, ListingTaskReportKind.RELEASED);
    return false;
  }

  async #report(task: ClaimedTask, report: ListingTaskReportKind): Promise<void> {
    await this.#parts.ports.server.reportListingTask(task, report);
  }

  async #reportListed(task: ClaimedTask, externalItemId: string): Promise<boolean> {
    const report = { claimId: task.claimId, listingTaskId: task.taskId, externalItemId };
    await this.#parts.notes.keepReport(report);
    return this.#sendReport(report);
  }

  async #sendReport(report: ListingSuccess): Promise<boolean> {
    const answer = await this.#parts.ports.server.sendListingSuccessReport(report);
    if (answer) await this.#parts.notes.removeReport(report);
    return answer !== null;
  }

  #isAbsenceCertain({ lastSentAt }: OpenSending): boolean {
    return this.#millisecondsSince(lastSentAt) >= this.#parts.rules.listDelayMilliseconds;
  }

  #millisecondsSince(moment: number): number {
    return this.#parts.ports.clock.now().getTime() - moment;
  }
}
