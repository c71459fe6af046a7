import { isRereadGuidedText } from '../bands/rereadAndSavedMarkPolicy.ts';
import type { Confirmation } from '../confirmations/confirmation.ts';
import { ListingTaskScheduleErrorNumber } from '../errors/productScreenErrorNumbers.ts';
import {
  JapanTimeReadingKind,
  japanTimeFieldLabelOf,
  japanTimeInputTextOf,
  readJapanTimeText,
} from '../fields/japanTimePolicy.ts';
import { serverMistakeGuideOf } from '../guides/customerGuide.ts';
import { type CustomerNotice, noticeOfFailedAnswer } from '../serverAnswers/failureNotice.ts';
import {
  type FailedServerAnswer,
  type ServerAnswer,
  ServerAnswerKind,
} from '../serverAnswers/serverAnswer.ts';
import { ListingOrigin, ListingTaskState } from './listingStateEnums.ts';
import type { ListingSetting, ListingTask } from './productDetail.ts';

/** What the seller can do about listings that are still to be made, all at one time. */
export type ListingTaskActionOffer = {
  readonly platformCodes: readonly string[];
  readonly cancelableListingTaskIds: readonly number[];
  readonly reschedulableListingTaskIds: readonly number[];
  /** Null for those whose time has come. */
  readonly plannedAt: Date | null;
};

export type ScheduledAtReading =
  | { readonly isReadable: true; readonly scheduledAt: Date }
  | { readonly isReadable: false; readonly notice: CustomerNotice };

export const RESCHEDULE_BUTTON_LABEL = '予約時刻を変更';
export const CANCEL_BUTTON_LABEL = '出品の予定を取り消す';
export const RESCHEDULE_TIME_FIELD_LABEL = japanTimeFieldLabelOf('予約時刻');
export const RESCHEDULE_TIME_HINT = '日本時間の日時で入力します。今より前の日時は選べません。';
export const RESCHEDULED_TEXT = '予約時刻を変更しました。';
export const CANCELLED_TEXT = '出品の予定を取り消しました。';

/** What Selvio planned by itself can only be moved. */
export function listingTaskActionOffersOf(
  listingSettings: readonly Pick<
    ListingSetting,
    'platformCode' | 'releaseCause' | 'listingSwitches'
  >[],
  now: Date,
): readonly ListingTaskActionOffer[] {
  const tasks = listingSettings
    .filter(({ releaseCause }) => releaseCause === null)
    .flatMap(({ listingSwitches, platformCode }) =>
      listingSwitches.flatMap(({ listingTask }) =>
        listingTask ? { platformCode, ...listingTask } : [],
      ),
    );
  // The variations of one page share a listing task.
  const tasksById = new Map(tasks.map((task) => [task.listingTaskId, task]));
  const isPlanned = ({ scheduledAt, state }: ListingTask) =>
    state === ListingTaskState.WAITING && scheduledAt > now;
  const groups = Map.groupBy(tasksById.values(), (task) =>
    isPlanned(task) ? japanTimeInputTextOf(task.scheduledAt) : '',
  );
  return [...groups]
    .sort(([one], [other]) => one.localeCompare(other))
    .map(([, group]) => {
      const planned = group.filter(isPlanned);
      const cancelable = group.filter(
        ({ state, listingOrigin }) =>
          CANCELABLE_STATES.has(state) && listingOrigin === ListingOrigin.MANUAL,
      );
      return {
        platformCodes: [...new Set(group.map(({ platformCode }) => platformCode))],
        cancelableListingTaskIds: cancelable.map((task) => task.listingTaskId),
        reschedulableListingTaskIds: planned.map((task) => task.listingTaskId),
        plannedAt: planned[0]?.scheduledAt ?? null,
      };
    })
    .filter(
      (offer) =>
        offer.cancelableListingTaskIds.length + offer.reschedulableListingTaskIds.length > 0,
    );
}

export function scheduledAtInputTextOf(scheduledAt: Date): string {
  return japanTimeInputTextOf(scheduledAt);
}

/** The start of the next minute. */
export function earliestSchedulableInputTextOf(now: Date): string {
  return japanTimeInputTextOf(new Date(now.getTime() + MINUTE_MILLISECONDS));
}

/** A time that has passed is refused here: the server would list at once. */
export function readScheduledAtText(text: string, now: Date): ScheduledAtReading {
  const reading = readJapanTimeText(text, now);
  if (reading.kind === JapanTimeReadingKind.READ) {
    return { isReadable: true, scheduledAt: reading.time };
  }
  const { customerGuide, number } = ERROR_BY_READING[reading.kind];
  return { isReadable: false, notice: { text: customerGuide, errorNumber: number } };
}

/** The server's text sends the seller to the reread button. */
export function isRereadGuidedFailure(answer: FailedServerAnswer): boolean {
  return rereadGuideOf(answer) !== null;
}

export function noticeOfScheduleAnswerFailure(
  answer: FailedServerAnswer,
  platformName: string,
): CustomerNotice {
  const notice = noticeOfFailedAnswer(answer, { platformName });
  if (answer.kind !== ServerAnswerKind.REFUSED) return notice;
  const text = rereadGuideOf(answer) ?? TEXT_BY_REFUSAL_REASON.get(answer.refusalReason);
  return text ? { ...notice, text, errorNumber: answer.errorNumber } : notice;
}

export function listingTaskCancellationConfirmationOf(
  platformName: string,
  taskCount: number,
): Confirmation {
  const cancelled =
    taskCount > 1 ? `出品の予定 ${taskCount} 件をまとめて取り消します` : '出品の予定を取り消します';
  return {
    title: '出品の予定を取り消しますか？',
    description: `${platformName}への${cancelled}。出品スイッチは ON のまま残るので、あとからまた出品できます。`,
    sections: [],
    confirmLabel: '予定を取り消す',
    cancelLabel: 'やめる',
  };
}

/** Sends for one task after the other, up to the first that isn't done. */
export async function sendToEachListingTask(
  listingTaskIds: readonly number[],
  send: (listingTaskId: number) => Promise<ServerAnswer>,
): Promise<{ readonly doneCount: number; readonly failure: FailedServerAnswer | null }> {
  for (const [doneCount, listingTaskId] of listingTaskIds.entries()) {
    const answer = await send(listingTaskId);
    if (answer.kind !== ServerAnswerKind.DONE) return { doneCount, failure: answer };
  }
  return { doneCount: listingTaskIds.length, failure: null };
}

const MINUTE_MILLISECONDS = 60_000;

const CANCELABLE_STATES: ReadonlySet<ListingTaskState> = new Set([
  ListingTaskState.WAITING,
  ListingTaskState.WARNING_HELD,
  ListingTaskState.FAILED,
]);

const ERROR_BY_READING = {
  [JapanTimeReadingKind.EMPTY_FIELD]: ListingTaskScheduleErrorNumber.SCHEDULED_AT_MISSING,
  [JapanTimeReadingKind.UNREADABLE]: ListingTaskScheduleErrorNumber.SCHEDULED_AT_UNREADABLE,
  [JapanTimeReadingKind.NOT_FUTURE]: ListingTaskScheduleErrorNumber.SCHEDULED_AT_NOT_FUTURE,
} as const;

const TEXT_BY_REFUSAL_REASON: ReadonlyMap<string, string> = new Map([
  ['LISTING_TASK_ABSENT', '出品の予定が見つかりません。出品が済んだか、取り消し済みです。'],
  ['LISTING_IN_PROGRESS', '出品の処理中です。処理が終わってから操作してください。'],
  [
    'AUTOMATIC_LISTING_TASK',
    '自動再出品の予定です。止めるときは、自動再出品の設定か出品スイッチを OFF にしてください。',
  ],
  ['LISTING_TASK_NOT_WAITING', '出品の処理が始まっているため、予約時刻を変えられません。'],
]);

function rereadGuideOf(answer: FailedServerAnswer): string | null {
  if (answer.kind !== ServerAnswerKind.REFUSED) return null;
  const guide = serverMistakeGuideOf({ errorNumber: answer.errorNumber });
  return guide !== null && isRereadGuidedText(guide) ? guide : null;
}
