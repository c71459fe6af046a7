import { CheckIcon } from 'lucide-react';
import { type ReactNode, useId, useState } from 'react';
import type { SettlementDateKind } from '#screens/catalogue/accountingEnums.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { controlSizeClass, linedSurfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { Input } from '#screens/kit/basics/Input.tsx';
import { SelectField } from '#screens/kit/fields/SelectField.tsx';
import { OperationWindow, OperationWindowActions } from '#screens/kit/windows/OperationWindow.tsx';
import {
  type AccountingPeriod,
  accountingPeriodAt,
  periodWindowChoicesOf,
  SETTLEMENT_DATE_KIND_CHOICES,
  TrendPeriodPreset,
} from './accountingPeriod.ts';

type ChoiceInputs = {
  readonly period: AccountingPeriod;
  readonly dateKind: SettlementDateKind;
  readonly now: Date;
  readonly onChoose: (period: AccountingPeriod, dateKind: SettlementDateKind) => void;
  readonly onClose: () => void;
};

/** Nothing reaches the screen before the seller confirms it. */
export function AccountingPeriodWindow({
  isOpen,
  ...inputs
}: ChoiceInputs & { readonly isOpen: boolean }) {
  return (
    <OperationWindow isOpen={isOpen} onClose={inputs.onClose} title="期間と基準日">
      <PeriodForm {...inputs} />
    </OperationWindow>
  );
}

function PeriodForm({ period, dateKind, now, onChoose, onClose }: ChoiceInputs) {
  const [draftPeriod, setDraftPeriod] = useState(() => accountingPeriodAt(period, now));
  const [draftDateKind, setDraftDateKind] = useState(dateKind);
  const headingId = useId();
  const groupName = useId();
  const isComplete = draftPeriod.periodFrom !== '' && draftPeriod.periodTo !== '';
  const changeCustom = (dates: Partial<AccountingPeriod>) =>
    setDraftPeriod({ ...draftPeriod, ...dates, periodPreset: TrendPeriodPreset.CUSTOM });
  const lineOf = (periodPreset: TrendPeriodPreset) => ({
    groupName,
    isChosen: draftPeriod.periodPreset === periodPreset,
  });
  return (
    <form
      className="flex flex-col gap-4"
      onSubmit={(event) => {
        event.preventDefault();
        if (!isComplete) return;
        onChoose(draftPeriod, draftDateKind);
        onClose();
      }}
    >
      <div role="radiogroup" aria-labelledby={headingId} className="flex flex-col gap-2">
        <h3 id={headingId} className="text-sm font-semibold">
          期間
        </h3>
        <div className={linedSurfaceClass}>
          {periodWindowChoicesOf(now).map((choice) => (
            <PeriodLine
              key={choice.period.periodPreset}
              {...lineOf(choice.period.periodPreset)}
              label={choice.label}
              rangeText={choice.rangeText}
              onChoose={() => setDraftPeriod(choice.period)}
            />
          ))}
          <PeriodLine
            {...lineOf(TrendPeriodPreset.CUSTOM)}
            label="期間を指定"
            onChoose={() => changeCustom({})}
          >
            <div className="flex flex-wrap items-center gap-2 px-4 pb-3">
              <DateInput
                name="期間の始め"
                date={draftPeriod.periodFrom}
                onChange={(periodFrom) => changeCustom({ periodFrom })}
              />
              〜
              <DateInput
                name="期間の終わり"
                date={draftPeriod.periodTo}
                onChange={(periodTo) => changeCustom({ periodTo })}
              />
            </div>
          </PeriodLine>
        </div>
      </div>
      <div className="flex flex-col gap-1">
        <SelectField
          label="基準日"
          value={draftDateKind}
          options={SETTLEMENT_DATE_KIND_CHOICES.map((choice) => ({
            value: choice.dateKind,
            label: choice.label,
          }))}
          onChange={(value) => {
            const choice = SETTLEMENT_DATE_KIND_CHOICES.find((one) => one.dateKind === value);
            if (choice) setDraftDateKind(choice.dateKind);
          }}
        />
        <p className="text-xs text-ink-faint">どの日付で期間に入れるか</p>
      </div>
      <OperationWindowActions
        confirmLabel="この期間で見る"
        isConfirmable={isComplete}
        unconfirmableReason="期間の始めと終わりの日を入力してください。"
        onCancel={onClose}
      />
    </form>
  );
}

function PeriodLine({
  groupName,
  isChosen,
  label,
  rangeText,
  onChoose,
  children,
}: {
  readonly groupName: string;
  readonly isChosen: boolean;
  readonly label: string;
  readonly rangeText?: string;
  readonly onChoose: () => void;
  readonly children?: ReactNode;
}) {
  return (
    <div className={cn(isChosen && 'bg-accent-ground')}>
      <label className="flex min-h-10 cursor-pointer items-center gap-3 px-4 py-2 text-sm hover:bg-hover has-checked:hover:bg-transparent has-focus-visible:ring-2 has-focus-visible:ring-accent has-focus-visible:ring-inset pointer-coarse:min-h-11">
        <input
          type="radio"
          name={groupName}
          checked={isChosen}
          onChange={onChoose}
          className="sr-only"
        />
        <span className={isChosen ? 'font-semibold' : 'font-medium'}>{label}</span>
        <span className="ml-auto text-ink-faint tabular-nums">{rangeText}</span>
        <CheckIcon
          aria-hidden="true"
          className={cn('size-4 shrink-0 text-accent', !isChosen && 'invisible')}
        />
      </label>
      {children}
    </div>
  );
}

function DateInput({
  name,
  date,
  onChange,
}: {
  readonly name: string;
  readonly date: string;
  readonly onChange: (date: string) => void;
}) {
  return (
    <Input
      type="date"
      aria-label={name}
      value={date}
      // Without a limit the field takes years of six digits.
      max="9999-12-31"
      onChange={(event) => onChange(event.target.value)}
      className={cn(controlSizeClass.medium, 'w-auto tabular-nums')}
    />
  );
}
