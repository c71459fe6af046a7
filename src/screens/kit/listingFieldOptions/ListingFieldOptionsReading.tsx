import type { ReactNode } from 'react';
import {
  type ListingFieldOptionsDisplay,
  ListingFieldOptionsDisplayKind,
  type ListingFieldOptionsField,
  listingFieldOptionsDisplayOf,
} from '#screens/catalogue/listingFieldChoices/listingFieldOptionsDisplay.ts';
import { CHOICE_NOTE_CLASS } from '#screens/kit/choiceLists/ChoiceOptionList.tsx';
import { CHOICES_READING_TEXT } from '#screens/kit/choiceLists/SearchableChoiceList.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { type ReadOptions, useListingFieldOptionsAnswer } from './useListingFieldOptionsAnswer.ts';

export const LISTING_FIELD_OPTIONS_READING_TEXT = CHOICES_READING_TEXT;

type ListingFieldOptionsReadingInputs<Option> = {
  readonly field: ListingFieldOptionsField;
  readonly platformCode: string;
  readonly platformName: string;
  readonly readOptions: ReadOptions<Option>;
  /** Draws what needs the options. */
  readonly children: (options: readonly Option[]) => ReactNode;
};

export function ListingFieldOptionsReading<Option>({
  field,
  platformCode,
  platformName,
  readOptions,
  children,
}: ListingFieldOptionsReadingInputs<Option>) {
  const answer = useListingFieldOptionsAnswer(platformCode, readOptions);
  const display = listingFieldOptionsDisplayOf(field, answer, platformName);
  switch (display.kind) {
    case ListingFieldOptionsDisplayKind.READING:
      return <p className={CHOICE_NOTE_CLASS}>{LISTING_FIELD_OPTIONS_READING_TEXT}</p>;
    case ListingFieldOptionsDisplayKind.NOT_CHOOSABLE:
    case ListingFieldOptionsDisplayKind.NOT_READ:
      return <ScreenNoticeLine {...optionsNoticeOf(display)} />;
    case ListingFieldOptionsDisplayKind.CHOOSABLE:
      return children(display.options);
  }
}

type DisplayWithNotice = Extract<ListingFieldOptionsDisplay<unknown>, { readonly notice: unknown }>;

/** A marketplace without options is no failure. */
export function optionsNoticeOf({ kind, notice }: DisplayWithNotice) {
  const tone: 'warning' | 'danger' =
    kind === ListingFieldOptionsDisplayKind.NOT_CHOOSABLE ? 'warning' : 'danger';
  return { notice, tone };
}
