import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';

export enum SearchableChoicesStateKind {
  READING = 'READING',
  CHOOSABLE = 'CHOOSABLE',
  /** Not read, or nothing to choose; the notice says why. */
  NOT_CHOOSABLE = 'NOT_CHOOSABLE',
}

/** The one form in which a screen hands a list of choices to a picker. */
export type SearchableChoicesState =
  | { readonly kind: SearchableChoicesStateKind.READING }
  | {
      readonly kind: SearchableChoicesStateKind.CHOOSABLE;
      readonly choices: readonly SearchableChoice[];
    }
  | {
      readonly kind: SearchableChoicesStateKind.NOT_CHOOSABLE;
      readonly notice: CustomerNotice;
      readonly tone: 'warning' | 'danger';
    };

export type SearchableChoice = {
  readonly choiceValue: string;
  readonly label: string;
  readonly supplementText: string | null;
  /** Neighbours with the same group label stand under one heading. */
  readonly groupLabel: string | null;
  readonly pictureUrl?: string;
  /** Shown dimmed and can't be chosen. */
  readonly isUnchoosable?: boolean;
};

export type MatchingChoices<Choice extends SearchableChoice = SearchableChoice> = {
  readonly matchingCount: number;
  readonly shownChoices: readonly Choice[];
};

export type ChosenChoiceLabel = {
  readonly text: string;
  readonly isInChoices: boolean;
};

export type ChoiceGroup = {
  readonly groupLabel: string | null;
  readonly choices: readonly SearchableChoice[];
};

export const SEARCH_FIELD_SHOWN_FROM_CHOICE_COUNT = 8;
const SHOWN_CHOICES_LIMIT = 50;
export const NO_ACTIVE_CHOICE_INDEX = -1;

/** A choice matches when it holds every word of the search, in any order. */
export function matchingChoicesOf<Choice extends SearchableChoice>(
  choices: readonly Choice[],
  searchText: string,
): MatchingChoices<Choice> {
  const words = normalizedTextOf(searchText).split(/\s+/).filter(Boolean);
  const matchingChoices = choices.filter((choice) => {
    const { label, supplementText, groupLabel } = choice;
    const text = normalizedTextOf(`${label} ${supplementText ?? ''} ${groupLabel ?? ''}`);
    return words.every((word) => text.includes(word));
  });
  return {
    matchingCount: matchingChoices.length,
    shownChoices: matchingChoices.slice(0, SHOWN_CHOICES_LIMIT),
  };
}

/** Takes the number of all choices, not of the matching ones. */
export function isSearchFieldShown(choiceCount: number): boolean {
  return choiceCount >= SEARCH_FIELD_SHOWN_FROM_CHOICE_COUNT;
}

export function chosenChoiceLabelOf(
  choices: readonly SearchableChoice[],
  chosenValue: string | null,
  thingName: string,
): ChosenChoiceLabel | null {
  if (!chosenValue) return null;
  const choice = choices.find((one) => one.choiceValue === chosenValue);
  return choice
    ? { text: choice.label, isInChoices: true }
    : { text: unlistedChoiceTextOf(thingName, chosenValue), isInChoices: false };
}

export function unlistedChoiceTextOf(thingName: string, value: string): string {
  return `不明な${thingName}（ID ${value}）`;
}

export function isActiveChoiceMovingKeystroke(key: string): boolean {
  return ['ArrowDown', 'ArrowUp', 'Home', 'End'].includes(key);
}

/** Stops at both ends. The list may have shrunk since the choice became active. */
export function movedActiveIndexOf(
  activeIndex: number,
  key: string,
  shownChoiceCount: number,
): number {
  if (shownChoiceCount === 0) return NO_ACTIVE_CHOICE_INDEX;
  const lastIndex = shownChoiceCount - 1;
  switch (key) {
    case 'ArrowDown':
      return Math.min(activeIndex + 1, lastIndex);
    case 'ArrowUp':
      // From beyond the end, the last choice comes first.
      return Math.max(Math.min(activeIndex, shownChoiceCount) - 1, 0);
    case 'Home':
      return 0;
    case 'End':
      return lastIndex;
    default:
      return Math.min(activeIndex, lastIndex);
  }
}

/** The note above the list, when there is something to tell. */
export function matchingChoiceCountTextOf(
  { matchingCount, shownChoices }: MatchingChoices,
  thingName: string,
): string | null {
  if (matchingCount === 0) {
    return `当てはまる${thingName}がありません。言葉を変えてください。`;
  }
  return matchingCount > shownChoices.length
    ? `${matchingCount} 件のうち ${shownChoices.length} 件を出しています。言葉を足して絞り込んでください。`
    : null;
}

/** A group label that comes back after another one starts a group of its own. */
export function choiceGroupsOf(choices: readonly SearchableChoice[]): readonly ChoiceGroup[] {
  const groups: { groupLabel: string | null; choices: SearchableChoice[] }[] = [];
  for (const choice of choices) {
    const group = groups.at(-1);
    if (group && group.groupLabel === choice.groupLabel) group.choices.push(choice);
    else groups.push({ groupLabel: choice.groupLabel, choices: [choice] });
  }
  return groups;
}

/** Full-width and half-width forms, and upper and lower case, count as the same. */
function normalizedTextOf(text: string): string {
  return text.normalize('NFKC').toLowerCase();
}
