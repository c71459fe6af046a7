import { unlistedChoiceTextOf } from '#screens/catalogue/choices/searchableChoices.ts';
import {
  type CustomerNotice,
  failureNoticeOf,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { SearchedCandidate, SearchedCandidates } from './candidateSearch.ts';
import { CHOSEN_NAME_NOT_READ_TEXT } from './categoryFit.ts';

export enum ChosenCandidateReadingKind {
  READING = 'READING',
  READ = 'READ',
  NOT_READ = 'NOT_READ',
}

/** The reading of a chosen value's name: only its identifier is stored. */
export type ChosenCandidateReading =
  | { readonly kind: ChosenCandidateReadingKind.READING }
  | {
      readonly kind: ChosenCandidateReadingKind.READ;
      readonly chosenValue: string;
      /** Null when the server knows no such value. */
      readonly chosenCandidate: SearchedCandidate | null;
    }
  | {
      readonly kind: ChosenCandidateReadingKind.NOT_READ;
      readonly chosenValue: string;
      readonly notice: CustomerNotice;
    };

export type ChosenCandidateDisplay = {
  readonly chosenText: string | null;
  readonly isChosenUnlisted: boolean;
  readonly notice: CustomerNotice | null;
};

export function chosenCandidateReadingOfAnswer(
  chosenValue: string,
  answer: ServerAnswer<SearchedCandidates>,
): ChosenCandidateReading {
  return answer.kind === ServerAnswerKind.DONE
    ? {
        kind: ChosenCandidateReadingKind.READ,
        chosenValue,
        chosenCandidate: answer.doneBody.chosenCandidate,
      }
    : { kind: ChosenCandidateReadingKind.NOT_READ, chosenValue, notice: failureNoticeOf(answer) };
}

/** What is known of the chosen value without asking; `READING` when its name has to be read. */
export function knownChosenCandidateReadingOf(
  reading: ChosenCandidateReading,
  pickedCandidate: SearchedCandidate | null,
  chosenValue: string | null,
): ChosenCandidateReading {
  if (!chosenValue) return STILL_READING;
  if (pickedCandidate?.listingFieldValue === chosenValue) {
    return {
      kind: ChosenCandidateReadingKind.READ,
      chosenValue,
      chosenCandidate: pickedCandidate,
    };
  }
  return isReadingOf(reading, chosenValue) ? reading : STILL_READING;
}

export function chosenPictureUrlOf(
  reading: ChosenCandidateReading,
  chosenValue: string | null,
): string | null {
  return reading.kind === ChosenCandidateReadingKind.READ && reading.chosenValue === chosenValue
    ? reading.chosenCandidate?.pictureUrl || null
    : null;
}

export function chosenCandidateDisplayOf(
  reading: ChosenCandidateReading,
  chosenValue: string | null,
  fieldLabel: string,
): ChosenCandidateDisplay {
  if (!chosenValue) return displayOf(null);
  if (!isReadingOf(reading, chosenValue)) return displayOf('選択肢を読んでいます…');
  if (reading.kind === ChosenCandidateReadingKind.NOT_READ) {
    return { ...displayOf(CHOSEN_NAME_NOT_READ_TEXT), notice: reading.notice };
  }
  return reading.chosenCandidate
    ? displayOf(reading.chosenCandidate.name)
    : { ...displayOf(unlistedChoiceTextOf(fieldLabel, chosenValue)), isChosenUnlisted: true };
}

const STILL_READING: ChosenCandidateReading = { kind: ChosenCandidateReadingKind.READING };

function isReadingOf(
  reading: ChosenCandidateReading,
  chosenValue: string,
): reading is Exclude<ChosenCandidateReading, { kind: ChosenCandidateReadingKind.READING }> {
  return reading.kind !== ChosenCandidateReadingKind.READING && reading.chosenValue === chosenValue;
}

function displayOf(chosenText: string | null): ChosenCandidateDisplay {
  return { chosenText, isChosenUnlisted: false, notice: null };
}
