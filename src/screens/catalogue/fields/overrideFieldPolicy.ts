import { type InputRefusal, ScreenPartsInputErrorNumber } from './screenPartsInputErrorNumber.ts';
import { isOverMaxLength, textLengthOf } from './textLength.ts';

/** A text of one marketplace that stands in for the product's own while it isn't blank. */
export type OverrideFieldState = {
  readonly savedOverrideText: string | null;
  /** Applies without an override. */
  readonly inheritedText: string;
  /** In code points; null for no limit. */
  readonly maximumLength: number | null;
  readonly enteredText: string;
};

export enum OverrideSaveKind {
  UNCHANGED = 'UNCHANGED',
  SET_OVERRIDE = 'SET_OVERRIDE',
  REMOVE_OVERRIDE = 'REMOVE_OVERRIDE',
  REFUSED_INPUT = 'REFUSED_INPUT',
}

export type OverrideSaveDecision =
  | { readonly kind: OverrideSaveKind.UNCHANGED }
  | { readonly kind: OverrideSaveKind.SET_OVERRIDE; readonly overrideText: string }
  | { readonly kind: OverrideSaveKind.REMOVE_OVERRIDE }
  | ({ readonly kind: OverrideSaveKind.REFUSED_INPUT } & InputRefusal);

export function revertOverride(state: OverrideFieldState): OverrideFieldState {
  return { ...state, enteredText: '' };
}

export function overrideFieldView(state: OverrideFieldState): {
  readonly inputText: string;
  readonly placeholderText: string;
  readonly isOverriding: boolean;
  readonly canRevert: boolean;
} {
  const isOverriding = !isBlank(state.enteredText);
  return {
    inputText: state.enteredText,
    placeholderText: state.inheritedText,
    isOverriding,
    canRevert: isOverriding,
  };
}

/** The text in effect. */
export function shownOverrideTextOf(state: OverrideFieldState): string {
  return isBlank(state.enteredText) ? state.inheritedText : state.enteredText;
}

/** What leaving the field does. A text is counted and saved as entered, blanks at its ends included. */
export function decideOverrideSave(state: OverrideFieldState): OverrideSaveDecision {
  const { savedOverrideText, maximumLength, enteredText } = state;
  if (isBlank(enteredText)) {
    return {
      kind:
        savedOverrideText === null ? OverrideSaveKind.UNCHANGED : OverrideSaveKind.REMOVE_OVERRIDE,
    };
  }
  if (isOverMaxLength(enteredText, maximumLength)) {
    return {
      kind: OverrideSaveKind.REFUSED_INPUT,
      errorDescription: ScreenPartsInputErrorNumber.OVERRIDE_TEXT_TOO_LONG,
      messageValues: { enteredLength: textLengthOf(enteredText), maximumLength },
    };
  }
  if (enteredText === savedOverrideText) return { kind: OverrideSaveKind.UNCHANGED };
  return { kind: OverrideSaveKind.SET_OVERRIDE, overrideText: enteredText };
}

function isBlank(text: string): boolean {
  return text.trim() === '';
}
