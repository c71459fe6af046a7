import { type FormEvent, useId, useState } from 'react';
import {
  CANCEL_BUTTON_LABEL,
  CANCELLED_TEXT,
  earliestSchedulableInputTextOf,
  isRereadGuidedFailure,
  listingTaskActionOfferOf,
  listingTaskCancellationConfirmationOf,
  noticeOfScheduleAnswerFailure,
  RESCHEDULE_BUTTON_LABEL,
  RESCHEDULE_TIME_FIELD_LABEL,
  RESCHEDULE_TIME_HINT,
  RESCHEDULED_TEXT,
  readScheduledAtText,
  scheduledAtInputTextOf,
  scheduledAtTextOf,
  sendToEachListingTask,
} from '#screens/catalogue/product/listingTaskSchedule.ts';
import type {
  ListingSetting,
  ListingTask,
  ProductDetail,
} from '#screens/catalogue/product/productDetail.ts';
import { nextReadingNumber } from '#screens/catalogue/saving/recordReading.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  isEndOpen,
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  buttonQuietClass,
  buttonQuietDangerClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { Input } from '#screens/kit/basics/Input.tsx';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { ActionButton } from '#screens/kit/operations/ActionButton.tsx';
import { RereadButton, RereadButtonForm } from '#screens/kit/operations/RereadButton.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import type { ListingTaskScheduleServerPort } from '#screens/server/listingPages/listingTaskScheduleServer.ts';
import {
  type ConfirmedSendingOutcome,
  outcomeOfAnswer,
} from '#screens/server/product/requestedConfirmationSending.ts';
import { useListingOperation } from '../fields/useListingOperation.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';

type ListingTaskScheduleInputs = Pick<
  ProductSectionProps,
  'product' | 'readingNumber' | 'account' | 'onProductReread'
> & {
  /** Without one, nothing is offered. */
  readonly serverPort: ListingTaskScheduleServerPort | undefined;
  readonly listingSetting: Pick<
    ListingSetting,
    'listingSettingId' | 'listingSwitches' | 'listingPages'
  >;
  readonly platformName: string;
  readonly clock?: { readonly now: () => Date } | undefined;
};

/** When the product will be listed on a marketplace, with the ways to move or cancel that. */
export function ListingTaskScheduleActions({ serverPort, ...inputs }: ListingTaskScheduleInputs) {
  return serverPort && <ScheduleActions serverPort={serverPort} {...inputs} />;
}

type Outcome = {
  readonly doneText: string | null;
  readonly notice: CustomerNotice | null;
  readonly isRereadOffered: boolean;
  /** The seller has asked for the reading that settles it. */
  readonly settlingReadingNumber: number;
};

const NO_OUTCOME: Outcome = {
  doneText: null,
  notice: null,
  isRereadOffered: false,
  settlingReadingNumber: Number.POSITIVE_INFINITY,
};

function ScheduleActions({
  serverPort,
  listingSetting,
  platformName,
  clock = SYSTEM_CLOCK,
  onProductReread,
  ...record
}: ListingTaskScheduleInputs & { readonly serverPort: ListingTaskScheduleServerPort }) {
  const fieldId = useId();
  /** Null while the form is closed. */
  const [timeText, setTimeText] = useState<string | null>(null);
  const [keptOutcome, setOutcome] = useState(NO_OUTCOME);
  const { isBusy, run, runWithdrawal } = useListingOperation({
    ...record,
    setNotice: (notice) => setOutcome((latest) => ({ ...(notice ? latest : NO_OUTCOME), notice })),
  });
  const outcome =
    record.readingNumber < keptOutcome.settlingReadingNumber ? keptOutcome : NO_OUTCOME;
  const offer = listingTaskActionOfferOf(listingSetting);

  const send = async (
    listingTaskIds: readonly number[],
    sendOne: (listingTaskId: number) => Promise<ServerAnswer>,
    /** Takes the tasks that are still there. */
    isDone: (listingTasks: readonly ListingTask[], latest: ListingSetting) => boolean,
    doneText: string,
    runSending = run,
  ) => {
    const sendAll = async (): Promise<ConfirmedSendingOutcome<null>> => {
      const { failure } = await sendToEachListingTask(listingTaskIds, sendOne);
      if (!failure) return outcomeOfAnswer({ kind: ServerAnswerKind.DONE, doneBody: null });
      setOutcome({ ...NO_OUTCOME, isRereadOffered: isRereadGuidedFailure(failure) });
      return {
        end: isEndOpen(failure) ? SaveEnd.NOT_REACHED : SaveEnd.REFUSED,
        notice: noticeOfScheduleAnswerFailure(failure, platformName),
      };
    };
    const isDoneOn = ({ listingSettings }: ProductDetail) =>
      listingSettings.some((latest) => {
        const tasks = latest.listingSwitches.flatMap(({ listingTask }) => listingTask ?? []);
        return (
          latest.listingSettingId === listingSetting.listingSettingId &&
          isDone(
            tasks.filter((task) => listingTaskIds.includes(task.listingTaskId)),
            latest,
          )
        );
      });
    if (!(await runSending(sendAll, { isDoneOn }))) return;
    setTimeText(null);
    setOutcome({ ...NO_OUTCOME, doneText });
  };
  const cancel = async (listingTaskIds: readonly number[]) => {
    const question = listingTaskCancellationConfirmationOf(platformName, listingTaskIds.length);
    if (!(await askConfirmation(question))) return;
    const knownPageIds = listingSetting.listingPages.map((one) => one.listingPageId);
    await send(
      listingTaskIds,
      (id) => serverPort.cancelListingTask(id),
      // A task is also gone once it was carried out.
      (tasks, { listingPages }) =>
        tasks.length === 0 && listingPages.every((one) => knownPageIds.includes(one.listingPageId)),
      CANCELLED_TEXT,
      runWithdrawal,
    );
  };
  const reschedule = (listingTaskIds: readonly number[]) => {
    const reading = readScheduledAtText(timeText ?? '', clock.now());
    if (!reading.isReadable) {
      setOutcome({ ...NO_OUTCOME, notice: reading.notice });
      return;
    }
    void send(
      listingTaskIds,
      (id) => serverPort.rescheduleListingTask(id, reading.scheduledAt),
      (tasks) =>
        tasks.length > 0 &&
        tasks.every(({ scheduledAt }) => scheduledAt.getTime() === reading.scheduledAt.getTime()),
      RESCHEDULED_TEXT,
    );
  };
  const reread = async () => {
    const settlingReadingNumber = nextReadingNumber();
    await onProductReread();
    setOutcome((latest) =>
      latest === keptOutcome ? { ...latest, settlingReadingNumber } : latest,
    );
  };

  return (
    <div className="flex flex-col gap-2 empty:hidden">
      {offer && (
        <div className="flex flex-wrap items-center gap-2 text-sm">
          {offer.earliestScheduledAt && (
            <p className="tabular-nums">
              出品する時刻: {scheduledAtTextOf(offer.earliestScheduledAt, clock.now())}
            </p>
          )}
          {offer.earliestScheduledAt && (
            <ActionButton
              busy={isBusy}
              onClick={() => {
                setOutcome(NO_OUTCOME);
                setTimeText(
                  offer.earliestScheduledAt && scheduledAtInputTextOf(offer.earliestScheduledAt),
                );
              }}
              className={buttonQuietClass}
            >
              {RESCHEDULE_BUTTON_LABEL}
            </ActionButton>
          )}
          {offer.cancelableListingTaskIds.length > 0 && (
            <ActionButton
              busy={isBusy}
              onClick={() => void cancel(offer.cancelableListingTaskIds)}
              className={cn(buttonQuietDangerClass, 'first:-ml-2')}
            >
              {CANCEL_BUTTON_LABEL}
            </ActionButton>
          )}
        </div>
      )}
      {offer && timeText !== null && (
        <form
          noValidate
          onSubmit={(event: FormEvent) => {
            event.preventDefault();
            if (!isBusy) reschedule(offer.reschedulableListingTaskIds);
          }}
          className="flex flex-wrap items-center gap-2"
        >
          <label htmlFor={fieldId} className="text-xs">
            {RESCHEDULE_TIME_FIELD_LABEL}
          </label>
          <InfoHint label={RESCHEDULE_TIME_FIELD_LABEL}>{RESCHEDULE_TIME_HINT}</InfoHint>
          <Input
            id={fieldId}
            type="datetime-local"
            value={timeText}
            min={earliestSchedulableInputTextOf(clock.now())}
            onChange={(event) => setTimeText(event.target.value)}
            className="w-auto"
          />
          <button
            type="submit"
            disabled={isBusy}
            className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
          >
            変更する
          </button>
          <button type="button" onClick={() => setTimeText(null)} className={buttonQuietClass}>
            やめる
          </button>
        </form>
      )}
      {outcome.doneText !== null && (
        <p role="status" className="text-xs text-success">
          {outcome.doneText}
        </p>
      )}
      {outcome.notice && <ScreenNoticeLine notice={outcome.notice} />}
      {outcome.notice && outcome.isRereadOffered && (
        <div>
          <RereadButton onReread={reread} form={RereadButtonForm.WORD_AND_MARK} />
        </div>
      )}
    </div>
  );
}

const SYSTEM_CLOCK = { now: () => new Date() };
