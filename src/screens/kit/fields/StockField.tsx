import { MinusIcon, PlusIcon } from 'lucide-react';
import { enterNumberText, numberFieldOf } from '#screens/catalogue/fields/numberFieldPolicy.ts';
import {
  StockFieldEditKind,
  StockStep,
  stepStock,
  stockStepAvailability,
} from '#screens/catalogue/fields/stockFieldPolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingInsideClass } from '#screens/kit/basics/controlClasses.ts';
import { FigureInput } from '#screens/kit/basics/FigureInput.tsx';
import { leaveFieldByEnter } from '#screens/kit/basics/pressRules.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { ActionButton } from '#screens/kit/operations/ActionButton.tsx';
import type { SavingPlace } from '#screens/kit/saving/useSavingPlace.ts';
import { REAL_STOCK_SAVE_CLOCK, type StockSaveClock } from './stockSaving.ts';
import { useInputNotice } from './useInputNotice.ts';
import { type StockSavingInputs, useStockSaving } from './useStockSaving.ts';

type StockFieldInputs = {
  readonly readStock: number;
  /** Changes with every read, also with one that gave the same stock. */
  readonly readRevision?: number;
  readonly onStockChange: StockSavingInputs['onStockChange'];
  readonly saveClock?: StockSaveClock;
  readonly savingPlace?: SavingPlace;
};

/** A stock that is saved without a button. */
export function StockField({
  readStock,
  readRevision = 0,
  onStockChange,
  saveClock = REAL_STOCK_SAVE_CLOCK,
  savingPlace,
}: StockFieldInputs) {
  const { inputNotice, setRefusal } = useInputNotice();
  const { field, editField, leaveField, followComposition } = useStockSaving({
    readStock,
    readRevision,
    onStockChange,
    saveClock,
    savingPlace,
    initialField: numberFieldOf(readStock),
    onRefusedInput: (refusal) => setRefusal(refusal?.errorDescription ?? null),
  });

  const stepButtonOf = (step: StockStep) => {
    const availability = stockStepAvailability(field, step);
    const isIncrease = step === StockStep.INCREASE;
    const Mark = isIncrease ? PlusIcon : MinusIcon;
    return (
      <ActionButton
        aria-label={isIncrease ? '在庫を 1 増やす' : '在庫を 1 減らす'}
        blockedReason={availability.isAllowed ? undefined : availability.blockedReason}
        onClick={() => editField(stepStock(field, step), StockFieldEditKind.STEP)}
        className={cn(
          'flex w-8 shrink-0 items-center justify-center text-ink-soft transition-colors duration-100 hover:bg-fill active:bg-pressed pointer-coarse:w-11',
          focusRingInsideClass,
          isIncrease
            ? 'rounded-r-[calc(var(--radius-lg)-1px)]'
            : 'rounded-l-[calc(var(--radius-lg)-1px)]',
        )}
      >
        <Mark aria-hidden="true" className="size-4" />
      </ActionButton>
    );
  };

  return (
    <div className="flex min-w-0 flex-col gap-1">
      <fieldset aria-label="在庫" onBlur={leaveField} className="min-w-0">
        <div className="flex h-8 w-full max-w-37 rounded-lg border border-mark bg-white transition-[border-color,box-shadow] duration-100 focus-within:border-accent hover:not-focus-within:border-ink-faint has-aria-invalid:border-danger pointer-coarse:h-12">
          {stepButtonOf(StockStep.DECREASE)}
          <FigureInput
            inputMode="numeric"
            enterKeyHint="done"
            autoComplete="off"
            aria-label="在庫数"
            aria-invalid={inputNotice !== null}
            value={field.enteredText}
            onChange={(event) =>
              editField(enterNumberText(field, event.target.value), StockFieldEditKind.TYPING)
            }
            onCompositionStart={() => followComposition(true)}
            onCompositionEnd={() => followComposition(false)}
            onKeyDown={leaveFieldByEnter}
            className="min-w-0 flex-1 bg-transparent text-center text-sm font-semibold tabular-nums outline-none pointer-coarse:text-base"
          />
          {stepButtonOf(StockStep.INCREASE)}
        </div>
      </fieldset>
      {inputNotice && <ScreenNoticeLine notice={inputNotice} />}
    </div>
  );
}
