import { type FocusEvent, type ReactNode, useId, useLayoutEffect, useRef, useState } from 'react';
import {
  decideOverrideSave,
  type OverrideFieldState,
  type OverrideSaveDecision,
  OverrideSaveKind,
  overrideFieldView,
  revertOverride,
  shownOverrideTextOf,
} from '#screens/catalogue/fields/overrideFieldPolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';
import { Input, Textarea } from '#screens/kit/basics/Input.tsx';
import { isFieldLeftBySeller, keepEnterInsideField } from '#screens/kit/basics/pressRules.ts';
import { StatusBadge } from '#screens/kit/conditions/StatusBadge.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { type FieldSaveAnswer, useSavedField } from '#screens/kit/saving/useSavedField.ts';
import type { SavingPlace } from '#screens/kit/saving/useSavingPlace.ts';
import { useInputNotice } from './useInputNotice.ts';

type OverrideSave = Extract<
  OverrideSaveDecision,
  { readonly kind: OverrideSaveKind.SET_OVERRIDE | OverrideSaveKind.REMOVE_OVERRIDE }
>;

/** For what the owner does with the field's text, such as shortening it. */
type OverrideFieldAccess = {
  /** The override as it is or will be saved; null for none. */
  readonly overrideTextOnField: string | null;
  /** Nobody can edit the field until the work has ended. */
  readonly holdFieldWhile: <Result>(work: () => Promise<Result>) => Promise<Result>;
};

export type OverrideFieldInputs = {
  readonly label: string;
  readonly savedOverrideText: string | null;
  /** Applies without an override. */
  readonly inheritedText: string;
  /** In code points; null for no limit. */
  readonly maximumLength?: number | null;
  readonly isMultiline?: boolean;
  readonly note?: string | null;
  readonly renderBelowField?: (shownText: string, access: OverrideFieldAccess) => ReactNode;
  readonly onSave: (save: OverrideSave) => FieldSaveAnswer;
  /** Changes with every read. Without it, only another saved text counts as one. */
  readonly readRevision?: number;
  readonly savingPlace?: SavingPlace;
};

/** A text of one marketplace or variation that stands in for the product's own. */
export function OverrideField(inputs: OverrideFieldInputs) {
  const { label, isMultiline = false, note = null, renderBelowField } = inputs;
  const inputId = useId();
  const input = useRef<HTMLInputElement & HTMLTextAreaElement>(null);
  const [holdCount, setHoldCount] = useState(0);
  const isHeld = holdCount > 0;
  const { state, inputNotice, enter, leave, expectOwnersText } = useOverrideEntering(inputs);
  const { inputText, placeholderText, canRevert } = overrideFieldView(state);

  const inputAttributes = {
    id: inputId,
    ref: input,
    'aria-label': label,
    'aria-invalid': inputNotice !== null,
    value: inputText,
    placeholder: placeholderText,
    disabled: isHeld,
    onChange: (event: { readonly target: { readonly value: string } }) => enter(event.target.value),
    onBlur: (event: FocusEvent) => {
      if (isFieldLeftBySeller(event)) leave();
    },
  };

  return (
    <div className="flex min-w-0 flex-col gap-1">
      <div className="flex min-h-6 flex-wrap items-center gap-x-2 gap-y-1">
        <label htmlFor={inputId} className="text-xs font-medium">
          {label}
        </label>
        {state.savedOverrideText !== null && <StatusBadge label="上書き中" tone="info" />}
        {canRevert && (
          <button
            type="button"
            data-touch-hit-area=""
            disabled={isHeld}
            // Taking the focus, a press would first save what it is to drop.
            onMouseDown={(event) => event.preventDefault()}
            onClick={(event) => {
              // The button goes away with the override.
              if (document.activeElement === event.currentTarget) {
                input.current?.focus({ preventScroll: true });
              }
              enter(revertOverride(state).enteredText);
              leave();
            }}
            className={cn(
              'rounded-xs text-xs text-ink-faint underline-offset-2 hover:underline disabled:pointer-events-none disabled:opacity-40',
              focusRingClass,
            )}
          >
            元に戻す
          </button>
        )}
      </div>
      {isMultiline ? (
        <Textarea
          {...inputAttributes}
          className="max-h-80 min-h-28 overflow-y-auto pointer-coarse:min-h-28"
        />
      ) : (
        <Input {...inputAttributes} onKeyDown={(event) => keepEnterInsideField(event)} />
      )}
      {note && <p className="text-xs text-ink-faint">{note}</p>}
      {inputNotice && <ScreenNoticeLine notice={inputNotice} />}
      {renderBelowField?.(shownOverrideTextOf(state), {
        overrideTextOnField: overrideTextOnFieldOf(state),
        holdFieldWhile: async (work) => {
          expectOwnersText();
          setHoldCount((count) => count + 1);
          try {
            return await work();
          } finally {
            setHoldCount((count) => count - 1);
          }
        },
      })}
    </div>
  );
}

function useOverrideEntering({
  savedOverrideText,
  inheritedText,
  maximumLength = null,
  readRevision,
  savingPlace,
  onSave,
}: OverrideFieldInputs) {
  const { inputNotice, setRefusal } = useInputNotice();
  const changeCount = useChangeCount(savedOverrideText);
  const { value, text, enterText, leave, dropText } = useSavedField<string | null>({
    read: { value: savedOverrideText, readingNumber: readRevision ?? changeCount },
    textOf: (overrideText) => overrideText ?? '',
    readText: (enteredText, applyingText) => {
      const decision = decideOverrideSave({
        savedOverrideText: applyingText,
        inheritedText,
        maximumLength,
        enteredText,
      });
      const isRefused = decision.kind === OverrideSaveKind.REFUSED_INPUT;
      setRefusal(isRefused ? decision.errorDescription : null);
      if (isRefused) return null;
      if (decision.kind === OverrideSaveKind.UNCHANGED) return { value: applyingText };
      return {
        value: decision.kind === OverrideSaveKind.SET_OVERRIDE ? decision.overrideText : null,
      };
    },
    save: (overrideText) =>
      onSave(
        overrideText === null
          ? { kind: OverrideSaveKind.REMOVE_OVERRIDE }
          : { kind: OverrideSaveKind.SET_OVERRIDE, overrideText },
      ),
    place: savingPlace,
  });

  const isOwnersTextExpected = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another saved text is the owner's
  useLayoutEffect(() => {
    if (!isOwnersTextExpected.current) return;
    isOwnersTextExpected.current = false;
    dropText();
    setRefusal(null);
  }, [savedOverrideText]);

  return {
    state: { savedOverrideText: value, inheritedText, maximumLength, enteredText: text },
    inputNotice,
    enter: (enteredText: string) => {
      isOwnersTextExpected.current = false;
      enterText(enteredText);
    },
    leave,
    /** What the owner makes of the text will replace it. */
    expectOwnersText: () => {
      isOwnersTextExpected.current = true;
    },
  };
}

function useChangeCount(value: unknown): number {
  const [seen, setSeen] = useState({ value, changeCount: 0 });
  if (seen.value === value) return seen.changeCount;
  setSeen({ value, changeCount: seen.changeCount + 1 });
  return seen.changeCount + 1;
}

function overrideTextOnFieldOf(state: OverrideFieldState): string | null {
  const decision = decideOverrideSave(state);
  switch (decision.kind) {
    case OverrideSaveKind.SET_OVERRIDE:
      return decision.overrideText;
    case OverrideSaveKind.REMOVE_OVERRIDE:
      return null;
    case OverrideSaveKind.UNCHANGED:
    case OverrideSaveKind.REFUSED_INPUT:
      return state.savedOverrideText;
  }
}
