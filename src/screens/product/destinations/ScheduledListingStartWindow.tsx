import { type FormEvent, useId, useState } from 'react';
import {
  japanTimeFieldLabelOf,
  japanTimeInputTextOf,
} from '#screens/catalogue/fields/japanTimePolicy.ts';
import { earliestSchedulableInputTextOf } from '#screens/catalogue/product/listingTaskSchedule.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { Input } from '#screens/kit/basics/Input.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import { OperationWindow, OperationWindowActions } from '#screens/kit/windows/OperationWindow.tsx';
import {
  defaultScheduledTimeOf,
  readScheduledListingTime,
  SCHEDULED_LISTING_START_LABEL,
} from './scheduledListingStart.ts';

const TIME_FIELD_LABEL = japanTimeFieldLabelOf('出品する日時');

type ScheduledListingStartInputs = {
  /** Of the marketplaces that the start covers. */
  readonly platformNames: readonly string[];
  readonly clock: { readonly now: () => Date };
  /** The caller closes the window when the start has ended. */
  readonly onSchedule: (scheduledAt: Date) => Promise<void>;
  readonly onClose: () => void;
};

/** Asks when the product is to be listed. */
export function ScheduledListingStartWindow({
  platformNames,
  clock,
  onSchedule,
  onClose,
}: ScheduledListingStartInputs) {
  const fieldId = useId();
  const [timeText, setTimeText] = useState(() =>
    japanTimeInputTextOf(defaultScheduledTimeOf(clock.now())),
  );
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const [isSending, setIsSending] = useState(false);

  const schedule = (event: FormEvent) => {
    event.preventDefault();
    if (isSending) return;
    const reading = readScheduledListingTime(timeText, clock.now());
    setNotice(reading.isReadable ? null : reading.notice);
    if (!reading.isReadable) return;
    setIsSending(true);
    void onSchedule(reading.scheduledAt);
  };
  return (
    <OperationWindow
      isOpen
      onClose={onClose}
      title={SCHEDULED_LISTING_START_LABEL}
      description={`${platformNames.join('・')}に、決めた日時に出品します。`}
    >
      <form noValidate onSubmit={schedule}>
        <div className="flex flex-col gap-1">
          <div className="flex items-center gap-1">
            <label htmlFor={fieldId} className={fieldLabelClass}>
              {TIME_FIELD_LABEL}
            </label>
            <InfoHint label={TIME_FIELD_LABEL}>
              この日時になると、メイン PC
              が出品します。予約の後は、フリマの欄で予約時刻の変更と予定の取り消しができます。
            </InfoHint>
          </div>
          <Input
            id={fieldId}
            type="datetime-local"
            value={timeText}
            min={earliestSchedulableInputTextOf(clock.now())}
            disabled={isSending}
            onChange={(event) => setTimeText(event.target.value)}
            className="w-full max-w-64"
          />
          {notice && <ScreenNoticeLine notice={notice} />}
        </div>
        <OperationWindowActions
          confirmLabel={isSending ? '予約しています…' : '予約する'}
          isConfirmable
          isSending={isSending}
          onCancel={onClose}
        />
      </form>
    </OperationWindow>
  );
}
