import { type ComponentProps, type ReactNode, useState } from 'react';
import { formatNumberJa } from '#screens/catalogue/fields/japaneseNumberTexts.ts';
import {
  readWholeNumberText,
  WholeNumberReadingKind,
} from '#screens/catalogue/fields/numberFieldPolicy.ts';
import type {
  PriceCommitOccasion,
  PriceRangeProblem,
} from '#screens/catalogue/fields/priceFieldPolicy.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { FigureInput } from '#screens/kit/basics/FigureInput.tsx';
import {
  isFieldLeftBySeller,
  keepEnterInsideField,
  leaveFieldByEnter,
} from '#screens/kit/basics/pressRules.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import type { FieldSaveAnswer } from '#screens/kit/saving/useSavedField.ts';
import type { SavingPlace } from '#screens/kit/saving/useSavingPlace.ts';
import { priceRangeProblemText } from './priceRangeProblemText.ts';
import { type PriceEntering, usePriceEntering } from './usePriceEntering.ts';

type MoneyFieldInputs = {
  readonly readPrice: number;
  /** Changes with every read, also with one that gave the same price. */
  readonly readRevision?: number;
  readonly onCommit: (price: number, occasion: PriceCommitOccasion) => FieldSaveAnswer;
  readonly savingPlace?: SavingPlace;
  /** Why marketplaces refuse the price that was committed last. */
  readonly rangeProblems?: readonly PriceRangeProblem[];
  readonly isRequiredMissing?: boolean;
  readonly 'aria-label': string;
};

export function MoneyField({
  readPrice,
  readRevision = 0,
  onCommit,
  savingPlace,
  ...shown
}: MoneyFieldInputs) {
  const entering = usePriceEntering({ readPrice, readRevision, onCommit, savingPlace });
  return <ClearableMoneyField entering={entering} commitsOnLeaving {...shown} />;
}

type ClearableMoneyFieldInputs = {
  readonly entering: PriceEntering;
  readonly 'aria-label': string;
  /** The price that applies while the field is empty. */
  readonly placeholder?: string;
  /** False where the owner decides several prices together. */
  readonly commitsOnLeaving: boolean;
  /** False where the owner shows it with more room. */
  readonly showsInputNotice?: boolean;
  readonly rangeProblems?: readonly PriceRangeProblem[];
  readonly isRequiredMissing?: boolean;
};

export function ClearableMoneyField({
  entering: { enteredText, setEnteredText, inputNotice, commitEnteredPrice },
  commitsOnLeaving,
  showsInputNotice = true,
  rangeProblems,
  isRequiredMissing = false,
  ...attributes
}: ClearableMoneyFieldInputs) {
  return (
    <MoneyFieldColumn
      inputNotice={showsInputNotice ? inputNotice : null}
      rangeProblems={rangeProblems}
    >
      <MoneyInput
        {...attributes}
        aria-invalid={inputNotice !== null}
        data-required-missing={isRequiredMissing ? '' : undefined}
        enteredText={enteredText}
        shownText={groupedTextOf(enteredText)}
        // From now on no read replaces the text.
        onFocus={() => setEnteredText(enteredText)}
        onEnter={setEnteredText}
        onKeyDown={commitsOnLeaving ? leaveFieldByEnter : (event) => keepEnterInsideField(event)}
        onLeave={() => {
          if (commitsOnLeaving) commitEnteredPrice();
        }}
      />
    </MoneyFieldColumn>
  );
}

type MoneyInputInputs = Omit<
  ComponentProps<typeof FigureInput>,
  'value' | 'onChange' | 'onBlur' | 'className'
> & {
  readonly enteredText: string;
  /** What the field shows while the seller isn't in it, with commas. */
  readonly shownText: string;
  readonly onEnter: (text: string) => void;
  readonly onLeave: () => void;
  /** Otherwise an amount that may have a minus. */
  readonly isPrice?: boolean;
};

/** Shows an amount with its commas, and as it was typed while the seller stands in it. */
export function MoneyInput({
  enteredText,
  shownText,
  onFocus,
  onEnter,
  onLeave,
  isPrice = true,
  ...attributes
}: MoneyInputInputs) {
  const [isFocused, setIsFocused] = useState(false);
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: it holds an input
    <label
      data-money-input=""
      className="flex h-8 w-full min-w-0 items-center gap-1 rounded-lg border border-mark bg-white px-3 text-sm transition-[border-color,box-shadow] duration-100 focus-within:border-accent focus-within:ring-3 focus-within:ring-accent/20 hover:not-focus-within:border-ink-faint has-aria-invalid:border-danger has-aria-invalid:ring-danger/15 pointer-coarse:h-12"
    >
      {isPrice && (
        <span aria-hidden="true" className="text-ink-faint pointer-coarse:text-base">
          ¥
        </span>
      )}
      <FigureInput
        inputMode={isPrice ? 'numeric' : 'text'} // only a full keyboard has a minus
        autoComplete="off"
        {...attributes}
        value={isFocused ? enteredText : shownText}
        onFocus={(event) => {
          setIsFocused(true);
          onFocus?.(event);
        }}
        onChange={({ target }) => onEnter(target.value)}
        onBlur={(event) => {
          if (!isFieldLeftBySeller(event)) return;
          setIsFocused(false);
          onLeave();
        }}
        className="min-w-0 flex-1 bg-transparent text-right text-sm font-semibold tabular-nums text-ellipsis outline-none placeholder:text-xs placeholder:font-normal pointer-coarse:text-lg"
      />
    </label>
  );
}

function MoneyFieldColumn({
  inputNotice,
  rangeProblems = [],
  children,
}: {
  readonly inputNotice: CustomerNotice | null;
  readonly rangeProblems: readonly PriceRangeProblem[] | undefined;
  readonly children: ReactNode;
}) {
  return (
    <div className="flex min-w-0 flex-col gap-1">
      {children}
      {inputNotice && <ScreenNoticeLine notice={inputNotice} />}
      {rangeProblems.length > 0 && (
        <ul className="flex flex-col gap-0.5 text-xs text-danger">
          {rangeProblems.map((problem) => (
            <li key={problem.listingSwitchId}>{priceRangeProblemText(problem)}</li>
          ))}
        </ul>
      )}
    </div>
  );
}

/** A text that the field refuses stays as it was typed. */
function groupedTextOf(text: string): string {
  const reading = readWholeNumberText(text);
  return /^\d+$/.test(text) && reading.kind === WholeNumberReadingKind.WHOLE_NUMBER
    ? formatNumberJa(reading.wholeNumber)
    : text;
}
