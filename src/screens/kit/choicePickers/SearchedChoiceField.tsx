import type { ReactNode } from 'react';
import { shownChoicePickerValueOf } from '#screens/catalogue/choices/choicePickerPolicy.ts';
import { noneChoiceTextOf } from '#screens/catalogue/listingFieldChoices/candidateSearch.ts';
import {
  type ChosenCandidateDisplay,
  ChosenCandidateReadingKind,
  chosenCandidateDisplayOf,
  chosenPictureUrlOf,
} from '#screens/catalogue/listingFieldChoices/chosenCandidate.ts';
import { searchedSellerDefaultPartsOf } from '#screens/catalogue/listingFieldChoices/listingFieldSellerDefaults.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { ChoicePickerField } from './ChoicePickerField.tsx';
import { CHOICE_LINE_UNSET_TEXT, ChoicePickerLineContent } from './ChoicePickerLine.tsx';
import type { PickerContent } from './PickerSurface.tsx';
import { type SearchedChoiceInputs, SearchedChoiceList } from './SearchedChoiceList.tsx';
import { type SearchCandidates, useChosenCandidateReading } from './useChosenCandidateReading.ts';

type SearchedChoiceFieldInputs = SearchedChoiceInputs & { readonly label: ReactNode };

/** A value out of a list too long to show, such as a brand. */
export function SearchedChoiceField({ label, ...fieldProps }: SearchedChoiceFieldInputs) {
  const { display, choiceList } = useSearchedChoice(fieldProps);
  return (
    <div className="flex min-w-0 flex-col gap-1">
      <ChoicePickerField
        label={label}
        accessibleName={fieldProps.accessibleName}
        chosenText={display.chosenText}
        isChosenUnlisted={display.isChosenUnlisted}
        isRequiredMissing={fieldProps.isRequiredMissing}
        isDisabled={fieldProps.isDisabled}
      >
        {choiceList}
      </ChoicePickerField>
      {display.notice && <ScreenNoticeLine notice={display.notice} />}
    </div>
  );
}

type SearchedChoiceLineContentInputs = SearchedChoiceInputs & {
  readonly label: string;
  readonly labelMark?: ReactNode;
  readonly note?: ReactNode;
  /** Applies while nothing is chosen. */
  readonly defaultValue?: string | null;
};

export function SearchedChoiceLineContent({
  label,
  labelMark,
  note,
  defaultValue = null,
  ...fieldProps
}: SearchedChoiceLineContentInputs) {
  const { display, pictureUrl, choiceList } = useSearchedChoice(fieldProps);
  const defaultValueParts = useDefaultValueParts(defaultValue, fieldProps);
  return (
    <ChoicePickerLineContent
      label={label}
      labelMark={labelMark}
      accessibleName={fieldProps.accessibleName}
      shownValue={shownChoicePickerValueOf({
        chosenText: display.chosenText,
        isChosenUnlisted: display.isChosenUnlisted,
        unsetText: CHOICE_LINE_UNSET_TEXT,
        defaultValueParts,
      })}
      valuePictureUrl={pictureUrl}
      isRequiredMissing={fieldProps.isRequiredMissing}
      isDisabled={fieldProps.isDisabled}
      note={
        display.notice ? (
          <>
            <ScreenNoticeLine notice={display.notice} />
            {note}
          </>
        ) : (
          note
        )
      }
    >
      {choiceList}
    </ChoicePickerLineContent>
  );
}

function useSearchedChoice(fieldProps: SearchedChoiceInputs): {
  readonly display: ChosenCandidateDisplay;
  readonly pictureUrl: string | null;
  readonly choiceList: PickerContent;
} {
  const { chosenValue, isNoneChosen, fieldLabel, searchCandidates } = fieldProps;
  const { chosenReading, rememberPickedCandidate } = useChosenCandidateReading(
    chosenValue,
    searchCandidates,
  );
  return {
    display: isNoneChosen
      ? { chosenText: noneChoiceTextOf(fieldLabel), isChosenUnlisted: false, notice: null }
      : chosenCandidateDisplayOf(chosenReading, chosenValue, fieldLabel),
    pictureUrl: isNoneChosen ? null : chosenPictureUrlOf(chosenReading, chosenValue),
    choiceList: (closePicker, openingNumber) => (
      <SearchedChoiceList
        key={openingNumber}
        fieldProps={fieldProps}
        onPick={(candidate) => {
          rememberPickedCandidate(candidate);
          fieldProps.onChoose(candidate.listingFieldValue);
          closePicker();
        }}
        onPickNone={() => {
          if (!isNoneChosen) fieldProps.onChooseNone();
          closePicker();
        }}
      />
    ),
  };
}

function useDefaultValueParts(
  defaultValue: string | null,
  {
    fieldLabel,
    searchCandidates,
  }: { readonly fieldLabel: string; readonly searchCandidates: SearchCandidates },
) {
  const { chosenReading } = useChosenCandidateReading(defaultValue, searchCandidates);
  const display = chosenCandidateDisplayOf(chosenReading, defaultValue, fieldLabel);
  const isBeingRead = chosenReading.kind === ChosenCandidateReadingKind.READING;
  return searchedSellerDefaultPartsOf(display, isBeingRead) ?? undefined;
}
