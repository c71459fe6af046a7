import { CalendarIcon, ChevronDownIcon } from 'lucide-react';
import type { SettlementDateKind } from '#screens/catalogue/accountingEnums.ts';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  type AccountingPeriod,
  describeAccountingPeriodButton,
  settlementDateKindLabelOf,
} from './accountingPeriod.ts';

/** Tells what all figures of the screen belong to. */
export function AccountingPeriodButton({
  period,
  dateKind,
  now,
  onPress,
}: {
  readonly period: AccountingPeriod;
  readonly dateKind: SettlementDateKind;
  readonly now: Date;
  readonly onPress: () => void;
}) {
  const { presetLabel, rangeText } = describeAccountingPeriodButton(period, now);
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
      <button
        type="button"
        aria-haspopup="dialog"
        onClick={onPress}
        className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
      >
        <CalendarIcon aria-hidden="true" className="text-mark" />
        <span className="font-semibold">{presetLabel}</span>
        <span className="font-normal text-ink-soft tabular-nums">{rangeText}</span>
        <ChevronDownIcon aria-hidden="true" className="text-mark" />
      </button>
      <span className="text-xs text-ink-faint">基準日: {settlementDateKindLabelOf(dateKind)}</span>
    </div>
  );
}
