import { type MouseEvent, type ReactNode, useState } from 'react';
import { formatNumberJa } from '#screens/catalogue/fields/japaneseNumberTexts.ts';
import {
  enterNumberText,
  readWholeNumberText,
  WholeNumberReadingKind,
} from '#screens/catalogue/fields/numberFieldPolicy.ts';
import type {
  PriceCommitOccasion,
  PriceRangeProblem,
} from '#screens/catalogue/fields/priceFieldPolicy.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  isFieldLeftBySeller,
  keepEnterInsideField,
  leaveFieldByEnter,
} from '#screens/kit/basics/pressRules.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import type { FieldSaveAnswer } from '#screens/kit/saving/useSavedField.ts';
import type { SavingPlace } from '#screens/kit/saving/useSavingPlace.ts';
import { priceRangeProblemText } from './priceRangeProblemText.ts';
import { type ClearablePriceEntering, usePriceEntering } from './usePriceEntering.ts';

/** The box of a yen field: the yen mark, then the number. */
export const MONEY_FIELD_FRAME_CLASS =
  'flex h-8 w-full items-center gap-1 rounded-lg border border-mark bg-white px-3 text-sm ' +
  'transition-[border-color,box-shadow] duration-100 hover:not-focus-within:border-ink-faint ' +
  'focus-within:border-accent focus-within:ring-3 focus-within:ring-accent/20 ' +
  'has-aria-invalid:border-danger has-aria-invalid:ring-danger/15 pointer-coarse:h-12';

export const MONEY_FIELD_NUMBER_CLASS =
  'min-w-0 flex-1 bg-transparent text-right text-sm font-semibold tabular-nums outline-none ' +
  'pointer-coarse:text-lg';

type MoneyFieldInputs = {
  readonly readPrice: number;
  /** Changes with every read, also with one that gave the same price. */
  readonly readRevision?: number;
  readonly onCommit: (price: number, occasion: PriceCommitOccasion) => FieldSaveAnswer;
  readonly savingPlace?: SavingPlace;
  /** Why marketplaces refuse the price that was committed last. */
  readonly rangeProblems?: readonly PriceRangeProblem[];
  readonly 'aria-label': string;
};

export function MoneyField({
  readPrice,
  readRevision = 0,
  onCommit,
  savingPlace,
  rangeProblems,
  'aria-label': ariaLabel,
}: MoneyFieldInputs) {
  const { field, setField, inputNotice, leaveField } = usePriceEntering({
    readPrice,
    readRevision,
    onCommit,
    savingPlace,
  });
  return (
    <MoneyFieldColumn inputNotice={inputNotice} rangeProblems={rangeProblems}>
      <label data-money-field="" className={MONEY_FIELD_FRAME_CLASS}>
        <YenMark />
        <input
          inputMode="numeric"
          autoComplete="off"
          aria-label={ariaLabel}
          aria-invalid={inputNotice !== null}
          value={field.isEditing ? field.enteredText : formatNumberJa(field.readValue)}
          onFocus={(event) => {
            if (field.isEditing) return;
            const plainText = String(field.readValue);
            showPlainText(event.currentTarget, plainText);
            setField(enterNumberText(field, plainText));
          }}
          onClick={selectAfterPressBefore}
          onChange={(event) => setField(enterNumberText(field, event.target.value))}
          onKeyDown={leaveFieldByEnter}
          onBlur={leaveField}
          className={MONEY_FIELD_NUMBER_CLASS}
        />
      </label>
    </MoneyFieldColumn>
  );
}

type ClearableMoneyFieldInputs = {
  readonly entering: ClearablePriceEntering;
  readonly 'aria-label': string;
  /** The price that applies while the field is empty. */
  readonly placeholder?: string;
  /** False where the owner decides several prices together. */
  readonly commitsOnLeaving: boolean;
  /** False where the owner shows it with more room. */
  readonly showsInputNotice?: boolean;
  readonly rangeProblems?: readonly PriceRangeProblem[];
};

export function ClearableMoneyField({
  entering: { enteredText, setEnteredText, inputNotice, commitEnteredPrice },
  'aria-label': ariaLabel,
  placeholder,
  commitsOnLeaving,
  showsInputNotice = true,
  rangeProblems,
}: ClearableMoneyFieldInputs) {
  const [isFocused, setIsFocused] = useState(false);
  return (
    <MoneyFieldColumn
      inputNotice={showsInputNotice ? inputNotice : null}
      rangeProblems={rangeProblems}
    >
      <label data-clearable-money-field="" className={MONEY_FIELD_FRAME_CLASS}>
        <YenMark />
        <input
          inputMode="numeric"
          autoComplete="off"
          aria-label={ariaLabel}
          aria-invalid={inputNotice !== null}
          placeholder={placeholder}
          value={isFocused ? enteredText : groupedTextOf(enteredText)}
          onFocus={(event) => {
            // From now on no read replaces the text.
            setEnteredText(enteredText);
            if (isFocused) return;
            showPlainText(event.currentTarget, enteredText);
            setIsFocused(true);
          }}
          onClick={selectAfterPressBefore}
          onChange={(event) => setEnteredText(event.target.value)}
          onKeyDown={commitsOnLeaving ? leaveFieldByEnter : (event) => keepEnterInsideField(event)}
          onBlur={(event) => {
            const isLeft = isFieldLeftBySeller(event);
            setIsFocused(!isLeft);
            if (commitsOnLeaving) commitEnteredPrice(!isLeft);
          }}
          className={cn(MONEY_FIELD_NUMBER_CLASS, 'placeholder:font-normal')}
        />
      </label>
    </MoneyFieldColumn>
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

function YenMark() {
  return (
    <span data-yen-mark="" aria-hidden="true" className="text-ink-faint pointer-coarse:text-base">
      ¥
    </span>
  );
}

/**
 * What is typed after Tab replaces the price. Left to React, the text would lose its selection together
 * with its commas, and 1500 typed over 1,200 become 12001500. A press in the digits places the caret.
 */
function showPlainText(input: HTMLInputElement, plainText: string): void {
  input.value = plainText;
  if (!input.matches(':active')) input.select();
}

/** Left of the price the caret would stand before it: 1980 typed into 2,500 would become 19802500. */
function selectAfterPressBefore({ currentTarget }: MouseEvent<HTMLInputElement>): void {
  if (currentTarget.selectionEnd === 0) currentTarget.select();
}

/** A text that the field refuses stays as it was typed. */
function groupedTextOf(text: string): string {
  const reading = readWholeNumberText(text);
  return /^\d+$/.test(text) && reading.kind === WholeNumberReadingKind.WHOLE_NUMBER
    ? formatNumberJa(reading.wholeNumber)
    : text;
}
