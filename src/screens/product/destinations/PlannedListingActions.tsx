import { type FormEvent, useId, useState } from 'react';
import {
  CANCEL_BUTTON_LABEL,
  CANCELLED_TEXT,
  earliestSchedulableInputTextOf,
  isRereadGuidedFailure,
  type ListingTaskActionOffer,
  listingTaskActionOffersOf,
  listingTaskCancellationConfirmationOf,
  noticeOfScheduleAnswerFailure,
  RESCHEDULE_BUTTON_LABEL,
  RESCHEDULE_TIME_FIELD_LABEL,
  RESCHEDULE_TIME_HINT,
  RESCHEDULED_TEXT,
  readScheduledAtText,
  scheduledAtInputTextOf,
  sendToEachListingTask,
} from '#screens/catalogue/product/listingTaskSchedule.ts';
import type { ListingTask, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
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
import type { ListingDestination } from '../facts/listingDestinations.ts';
import { useListingOperation } from '../fields/useListingOperation.ts';
import { nowOf } from '../ports/listingScreenPorts.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';

type PlannedListingInputs = Pick<
  ProductSectionProps<'listingTaskScheduleServerPort' | 'clock'>,
  'ports' | 'product' | 'readingNumber' | 'account' | 'onProductReread'
> & {
  readonly destinations: readonly Pick<ListingDestination, 'platformCode' | 'platformName'>[];
};

/** Moves or cancels what is still to be listed, on all marketplaces of one time together. */
export function PlannedListingActions(inputs: PlannedListingInputs) {
  const { listingTaskScheduleServerPort: serverPort } = inputs.ports;
  return serverPort && <Actions {...inputs} serverPort={serverPort} />;
}

type Outcome = {
  readonly notice: CustomerNotice | null;
  readonly isRereadOffered: boolean;
  /** The outcome is shown until this reading, for which the seller has asked. */
  readonly settlingReadingNumber: number;
};

const NO_OUTCOME: Outcome = {
  notice: null,
  isRereadOffered: false,
  settlingReadingNumber: Number.POSITIVE_INFINITY,
};

function Actions({
  ports,
  product,
  destinations,
  serverPort,
  onProductReread,
  ...record
}: PlannedListingInputs & { readonly serverPort: ListingTaskScheduleServerPort }) {
  /** The time that is being moved; null while the form is closed. */
  const [movedTime, setMovedTime] = useState<Date | null>(null);
  const [keptOutcome, setOutcome] = useState(NO_OUTCOME);
  const { isBusy, run, runWithdrawal } = useListingOperation({
    ...record,
    product,
    setNotice: (notice) => setOutcome((latest) => ({ ...(notice ? latest : NO_OUTCOME), notice })),
  });
  const outcome =
    record.readingNumber < keptOutcome.settlingReadingNumber ? keptOutcome : NO_OUTCOME;
  const offers = listingTaskActionOffersOf(product.listingSettings, nowOf(ports));
  const namesOf = ({ platformCodes }: ListingTaskActionOffer) =>
    destinations
      .filter(({ platformCode }) => platformCodes.includes(platformCode))
      .map(({ platformName }) => platformName)
      .join('・');

  const send = async (
    offer: ListingTaskActionOffer,
    listingTaskIds: readonly number[],
    sendOne: (listingTaskId: number) => Promise<ServerAnswer>,
    /** Whether the operation arrived, by those of its tasks that are still there and by the product. */
    isDone: (listingTasks: readonly ListingTask[], latest: ProductDetail) => boolean,
    doneText: string,
    runSending = run,
  ) => {
    const sendAll = async (): Promise<ConfirmedSendingOutcome<null>> => {
      const { failure } = await sendToEachListingTask(listingTaskIds, sendOne);
      if (!failure) return outcomeOfAnswer({ kind: ServerAnswerKind.DONE, doneBody: null });
      setOutcome({ ...NO_OUTCOME, isRereadOffered: isRereadGuidedFailure(failure) });
      return {
        end: isEndOpen(failure) ? SaveEnd.NOT_REACHED : SaveEnd.REFUSED,
        notice: noticeOfScheduleAnswerFailure(failure, namesOf(offer)),
      };
    };
    const isDoneOn = (latest: ProductDetail) =>
      isDone(
        latest.listingSettings
          .flatMap(({ listingSwitches }) => listingSwitches.flatMap((one) => one.listingTask ?? []))
          .filter((task) => listingTaskIds.includes(task.listingTaskId)),
        latest,
      );
    if (await runSending(sendAll, { isDoneOn, pressAnswer: { doneText } })) setMovedTime(null);
  };
  const cancel = async (offer: ListingTaskActionOffer) => {
    const listingTaskIds = offer.cancelableListingTaskIds;
    const question = listingTaskCancellationConfirmationOf(namesOf(offer), listingTaskIds.length);
    if (!(await askConfirmation(question))) return;
    const knownPageIds = pageIdsOf(product);
    await send(
      offer,
      listingTaskIds,
      (id) => serverPort.cancelListingTask(id),
      // A task is also gone once it was carried out.
      (tasks, latest) =>
        tasks.length === 0 && pageIdsOf(latest).every((id) => knownPageIds.includes(id)),
      CANCELLED_TEXT,
      runWithdrawal,
    );
  };
  const reschedule = (offer: ListingTaskActionOffer, timeText: string) => {
    const reading = readScheduledAtText(timeText, nowOf(ports));
    if (!reading.isReadable) {
      setOutcome({ ...NO_OUTCOME, notice: reading.notice });
      return;
    }
    void send(
      offer,
      offer.reschedulableListingTaskIds,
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
    <div className="flex flex-col gap-1 border-t border-line px-4 py-1 empty:hidden">
      {offers.map((offer) => {
        const { cancelableListingTaskIds, plannedAt } = offer;
        const isMoved = plannedAt !== null && plannedAt.getTime() === movedTime?.getTime();
        return (
          <div key={plannedAt?.getTime() ?? 'due'}>
            <div className="-mx-2 flex flex-wrap items-center justify-between gap-x-2">
              {offers.length > 1 && (
                <p className="basis-full px-2 pt-1 text-xs text-ink-faint">{namesOf(offer)}</p>
              )}
              {plannedAt && (
                <ActionButton
                  busy={isBusy}
                  onClick={() => {
                    setOutcome(NO_OUTCOME);
                    setMovedTime(plannedAt);
                  }}
                  className={buttonQuietClass}
                >
                  {RESCHEDULE_BUTTON_LABEL}
                </ActionButton>
              )}
              {cancelableListingTaskIds.length > 0 && (
                <ActionButton
                  busy={isBusy}
                  onClick={() => void cancel(offer)}
                  className={buttonQuietClass}
                >
                  {CANCEL_BUTTON_LABEL}
                </ActionButton>
              )}
            </div>
            {isMoved && (
              <RescheduleForm
                plannedAt={plannedAt}
                now={nowOf(ports)}
                isBusy={isBusy}
                onSend={(timeText) => reschedule(offer, timeText)}
                onClose={() => setMovedTime(null)}
              />
            )}
          </div>
        );
      })}
      {outcome.notice && <ScreenNoticeLine notice={outcome.notice} />}
      {outcome.notice && outcome.isRereadOffered && (
        <div>
          <RereadButton onReread={reread} form={RereadButtonForm.WORD_AND_MARK} />
        </div>
      )}
    </div>
  );
}

function RescheduleForm({
  plannedAt,
  now,
  isBusy,
  onSend,
  onClose,
}: {
  readonly plannedAt: Date;
  readonly now: Date;
  readonly isBusy: boolean;
  readonly onSend: (timeText: string) => void;
  readonly onClose: () => void;
}) {
  const fieldId = useId();
  const [timeText, setTimeText] = useState(() => scheduledAtInputTextOf(plannedAt));
  return (
    <form
      noValidate
      onSubmit={(event: FormEvent) => {
        event.preventDefault();
        if (!isBusy) onSend(timeText);
      }}
      className="flex flex-wrap items-center gap-2 pb-2"
    >
      <div className="flex basis-full items-center">
        <label htmlFor={fieldId} className="text-xs">
          {RESCHEDULE_TIME_FIELD_LABEL}
        </label>
        <InfoHint label={RESCHEDULE_TIME_FIELD_LABEL}>{RESCHEDULE_TIME_HINT}</InfoHint>
      </div>
      <Input
        id={fieldId}
        type="datetime-local"
        value={timeText}
        min={earliestSchedulableInputTextOf(now)}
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
      <button type="button" onClick={onClose} className={buttonQuietClass}>
        やめる
      </button>
    </form>
  );
}

function pageIdsOf({ listingSettings }: ProductDetail): readonly number[] {
  return listingSettings.flatMap(({ listingPages }) =>
    listingPages.map(({ listingPageId }) => listingPageId),
  );
}
