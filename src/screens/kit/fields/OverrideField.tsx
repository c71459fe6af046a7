import { type ReactNode, useEffect, useId, useLayoutEffect, useRef, useState } from 'react';
import {
  decideOverrideSave,
  enterOverrideText,
  type OverrideFieldState,
  type OverrideSaveDecision,
  OverrideSaveKind,
  overrideFieldOf,
  overrideFieldView,
  revertOverride,
  shownOverrideTextOf,
} from '#screens/catalogue/fields/overrideFieldPolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';
import { Input, Textarea } from '#screens/kit/basics/Input.tsx';
import { keepEnterInsideField } from '#screens/kit/basics/pressRules.ts';
import { StatusBadge } from '#screens/kit/conditions/StatusBadge.tsx';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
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
  readonly onSave: (save: OverrideSave) => void;
};

/** A text of one marketplace or variation that stands in for the product's own. */
export function OverrideField({
  label,
  savedOverrideText,
  inheritedText,
  maximumLength = null,
  isMultiline = false,
  note = null,
  renderBelowField,
  onSave,
}: OverrideFieldInputs) {
  const inputId = useId();
  const input = useRef<HTMLInputElement & HTMLTextAreaElement>(null);
  const [holdCount, setHoldCount] = useState(0);
  const isHeld = holdCount > 0;
  const { state, inputNotice, enter, save, expectOwnersText } = useOverrideEntering(
    { savedOverrideText, inheritedText, maximumLength },
    onSave,
  );
  const { inputText, placeholderText, isOverriding } = overrideFieldView(state);

  const inputAttributes = {
    id: inputId,
    ref: input,
    'aria-label': label,
    'aria-invalid': inputNotice !== null,
    value: inputText,
    placeholder: placeholderText,
    disabled: isHeld,
    onChange: (event: { readonly target: { readonly value: string } }) => enter(event.target.value),
    onBlur: () => {
      if (document.hasFocus()) save(state);
    },
  };

  return (
    <div className="flex min-w-0 flex-col gap-1">
      <div className="flex min-h-6 flex-wrap items-center gap-x-2 gap-y-1">
        <label htmlFor={inputId} className="text-xs font-medium">
          {label}
        </label>
        {isOverriding && (
          <>
            <StatusBadge label="上書き中" tone="info" />
            <button
              type="button"
              data-touch-hit-area=""
              disabled={isHeld}
              // Taking the focus, a press would first save what it is to drop.
              onMouseDown={(event) => event.preventDefault()}
              onClick={(event) => {
                // The button goes away with the override.
                if (document.activeElement === event.currentTarget) input.current?.focus();
                save(revertOverride(state));
              }}
              className={cn(
                'rounded-xs text-xs text-ink-faint underline-offset-2 hover:underline disabled:pointer-events-none disabled:opacity-40',
                focusRingClass,
              )}
            >
              元に戻す
            </button>
          </>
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

function useOverrideEntering(
  field: Omit<OverrideFieldState, 'enteredText'>,
  onSave: (save: OverrideSave) => void,
) {
  const { savedOverrideText } = field;
  const [enteredText, setEnteredText] = useState(savedOverrideText ?? '');
  const { inputNotice, setRefusal } = useInputNotice();
  /** Typed, and not handed over yet. */
  const isTextUnsaved = useRef(false);
  /** Handed over, and not come back as the saved override yet. */
  const unansweredTexts = useRef<readonly (string | null)[]>([]);

  useLayoutEffect(() => {
    const answered = unansweredTexts.current.indexOf(savedOverrideText);
    const isEarlierSave = answered >= 0 && answered < unansweredTexts.current.length - 1;
    unansweredTexts.current = unansweredTexts.current.slice(answered + 1);
    if (isTextUnsaved.current || isEarlierSave) return;
    // What is still unanswered has failed, or brings its own text when it comes.
    unansweredTexts.current = [];
    setEnteredText(savedOverrideText ?? '');
    setRefusal(null);
  }, [savedOverrideText, setRefusal]);

  const save = (state: OverrideFieldState) => {
    setEnteredText(state.enteredText);
    const decision = decideAgainstUnanswered(state, unansweredTexts.current.at(-1));
    if (decision.kind === OverrideSaveKind.REFUSED_INPUT) {
      setRefusal(decision.errorDescription);
      return;
    }
    isTextUnsaved.current = false;
    setRefusal(null);
    if (decision.kind === OverrideSaveKind.UNCHANGED) return;
    const savedText =
      decision.kind === OverrideSaveKind.SET_OVERRIDE ? decision.overrideText : null;
    unansweredTexts.current = [...unansweredTexts.current, savedText];
    onSave(decision);
  };

  const state = enterOverrideText(overrideFieldOf(field), enteredText);
  const saveLatest = useLatestValue(() => save(state));
  // Closed with Escape, a sheet takes its fields away without leaving them first.
  useEffect(
    () => () => {
      if (isTextUnsaved.current) saveLatest.current();
    },
    [saveLatest],
  );

  return {
    state,
    inputNotice,
    enter: (text: string) => {
      isTextUnsaved.current = true;
      setEnteredText(text);
    },
    save,
    /** What the owner makes of the text will replace it. */
    expectOwnersText: () => {
      isTextUnsaved.current = false;
    },
  };
}

/** Back at the saved text, the seller still has to undo a save that is on its way. */
function decideAgainstUnanswered(
  state: OverrideFieldState,
  unansweredText: string | null | undefined,
): OverrideSaveDecision {
  const decision = decideOverrideSave(state);
  return decision.kind === OverrideSaveKind.UNCHANGED && unansweredText !== undefined
    ? decideOverrideSave({ ...state, savedOverrideText: unansweredText })
    : decision;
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
