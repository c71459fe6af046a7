import {
  type InputRefusal,
  ScreenPartsInputErrorNumber,
} from '#screens/catalogue/fields/screenPartsInputErrorNumber.ts';
import { isOverMaxLength, textLengthOf } from '#screens/catalogue/fields/textLength.ts';
import type { ErrorNumberEntry } from '#shared/errors/numberedError.ts';

export enum NewChoiceNameDecisionKind {
  NAME_EMPTY = 'NAME_EMPTY',
  NAME_TOO_LONG = 'NAME_TOO_LONG',
  REGISTRABLE = 'REGISTRABLE',
}

export type NewChoiceNameDecision =
  | { readonly kind: NewChoiceNameDecisionKind.NAME_EMPTY }
  | ({ readonly kind: NewChoiceNameDecisionKind.NAME_TOO_LONG } & InputRefusal)
  | { readonly kind: NewChoiceNameDecisionKind.REGISTRABLE; readonly name: string };

/** The limit is in code points; null for none. */
export function decideNewChoiceName(
  enteredText: string,
  maxLength: number | null,
): NewChoiceNameDecision {
  const name = enteredText.trim();
  if (name === '') return { kind: NewChoiceNameDecisionKind.NAME_EMPTY };
  if (isOverMaxLength(name, maxLength)) {
    return {
      kind: NewChoiceNameDecisionKind.NAME_TOO_LONG,
      errorDescription: ScreenPartsInputErrorNumber.NEW_CHOICE_NAME_TOO_LONG,
      messageValues: { enteredLength: textLengthOf(name), maxLength },
    };
  }
  return { kind: NewChoiceNameDecisionKind.REGISTRABLE, name };
}

/** The registration failed instead of answering: nobody can tell whether the name is registered. */
export function unansweredRegistrationError(): ErrorNumberEntry {
  return ScreenPartsInputErrorNumber.NEW_CHOICE_REGISTRATION_UNANSWERED;
}
