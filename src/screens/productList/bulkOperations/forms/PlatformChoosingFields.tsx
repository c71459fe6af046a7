import { BulkOperationChoice } from '#screens/catalogue/bulkOperations/bulkOperationChoices.ts';
import { japanTimeFieldLabelOf } from '#screens/catalogue/fields/japanTimePolicy.ts';
import {
  RESCHEDULE_TIME_FIELD_LABEL,
  RESCHEDULE_TIME_HINT,
} from '#screens/catalogue/product/listingTaskSchedule.ts';
import { TextField } from '#screens/kit/fields/TextField.tsx';
import type { ScheduleForm } from '../bulkListingSchedulePolicy.ts';
import { MERCARI_SHOPS_WITHDRAWAL_NOTE } from '../texts/bulkOperationTexts.ts';
import { type BulkFieldsInputs, TimeField } from './bulkFields.tsx';
import { PlatformChecks, type PlatformsForm } from './PlatformChecks.tsx';

export type ListingStartForm = PlatformsForm & { readonly scheduleForm: ScheduleForm };
export type RescheduleForm = PlatformsForm & { readonly scheduledAtText: string };

/** Where, and when: at once, at a time, or spread over several times. */
export function ListingStartFields(inputs: BulkFieldsInputs<ListingStartForm>) {
  const { form, isDisabled, onChange } = inputs;
  const { scheduleForm } = form;
  const change = (changed: Partial<ScheduleForm>) =>
    onChange({ ...form, scheduleForm: { ...scheduleForm, ...changed } });
  const numberInputs = {
    inputMode: 'numeric',
    widthClass: 'w-24',
    isDisabled,
    shouldKeepEnterFromSubmitting: true,
  } as const;
  return (
    <div className="flex flex-col gap-4">
      <PlatformChecks choice={BulkOperationChoice.START_LISTING} {...inputs} />
      <fieldset className="flex min-w-0 flex-col gap-2">
        <legend className="contents text-sm font-medium">予約（任意）</legend>
        <div className="flex flex-wrap gap-3">
          <TimeField
            label={japanTimeFieldLabelOf('最初の時刻')}
            timeText={scheduleForm.firstScheduledAtText}
            isDisabled={isDisabled}
            onChange={(firstScheduledAtText) => change({ firstScheduledAtText })}
          />
          <TextField
            {...numberInputs}
            label="1 回の件数"
            value={scheduleForm.productsPerScheduledTimeText}
            onChange={(productsPerScheduledTimeText) => change({ productsPerScheduledTimeText })}
          />
          <TextField
            {...numberInputs}
            label="間隔（分）"
            value={scheduleForm.schedulingIntervalMinutesText}
            onChange={(schedulingIntervalMinutesText) => change({ schedulingIntervalMinutesText })}
          />
        </div>
      </fieldset>
    </div>
  );
}

export function RescheduleFields(inputs: BulkFieldsInputs<RescheduleForm>) {
  const { form, isDisabled, onChange } = inputs;
  return (
    <div className="flex flex-col gap-4">
      <PlatformChecks choice={BulkOperationChoice.RESCHEDULE} {...inputs} />
      <TimeField
        label={RESCHEDULE_TIME_FIELD_LABEL}
        timeText={form.scheduledAtText}
        hint={RESCHEDULE_TIME_HINT}
        isDisabled={isDisabled}
        onChange={(scheduledAtText) => onChange({ ...form, scheduledAtText })}
      />
    </div>
  );
}

export function WithdrawalFields(inputs: BulkFieldsInputs<PlatformsForm>) {
  return (
    <div className="flex flex-col gap-2">
      <PlatformChecks choice={BulkOperationChoice.WITHDRAW} {...inputs} />
      {/* The preview counts Mercari Shops' products among the others, and gives no reason. */}
      {inputs.form.platformCodes.includes('MERCARI_SHOPS') && (
        <p className="text-xs text-warning">{MERCARI_SHOPS_WITHDRAWAL_NOTE}</p>
      )}
    </div>
  );
}
