import { type FormEvent, useState } from 'react';
import {
  type SearchableChoicesState,
  SearchableChoicesStateKind,
} from '#screens/catalogue/choices/searchableChoices.ts';
import type { CandidatesPort } from '#screens/catalogue/listingFieldChoices/categoryFit.ts';
import { listingFieldCandidateSearchingOf } from '#screens/catalogue/listingFieldChoices/listingFieldCandidateSearching.ts';
import {
  ListingFieldCandidateKind,
  type ListingFieldCandidates,
} from '#screens/catalogue/listingFieldChoices/listingFieldCandidates.ts';
import { LISTING_FIELD_CANDIDATES_NONE_NOTICE } from '#screens/catalogue/listingFieldChoices/listingFieldEditingWay.ts';
import type { ListingFieldInput } from '#screens/catalogue/listingFieldChoices/listingFieldInputs.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { SearchableChoiceList } from '#screens/kit/choiceLists/SearchableChoiceList.tsx';
import { useContentStableChoicesState } from '#screens/kit/choicePickers/ChoiceSelectField.tsx';
import { SearchedChoiceList } from '#screens/kit/choicePickers/SearchedChoiceList.tsx';
import { TextField } from '#screens/kit/fields/TextField.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { OperationWindowActions } from '#screens/kit/windows/OperationWindow.tsx';
import { ScreenWindow } from '#screens/kit/windows/ScreenWindow.tsx';
import { WindowClosingHold } from '#screens/kit/windows/windowSurroundings.tsx';
import { UNSET_DEFAULT_CHOICE_TEXT } from './listingFieldDefaults.ts';
import {
  type ListingFieldDefaultChoice,
  ListingFieldDefaultChoiceKind,
} from './listingFieldDefaultsEdit.ts';

export type ListingFieldDefaultWindowInputs = {
  readonly platformCode: string;
  readonly platformName: string;
  readonly candidatesPort: CandidatesPort | undefined;
  readonly fieldInput: ListingFieldInput;
  readonly candidates: ListingFieldCandidates;
  /** What the default is now. */
  readonly enteredText: string;
  readonly isNoneChosen: boolean;
  readonly isSending: boolean;
  /** Why the last change was not saved. */
  readonly notice: CustomerNotice | null;
  /** Gives whether the choice is saved. */
  readonly onChoose: (choice: ListingFieldDefaultChoice) => Promise<boolean>;
};

/** Where the seller sets one default field of a marketplace. */
export function ListingFieldDefaultWindow({
  isOpen,
  onClose,
  ...inputs
}: ListingFieldDefaultWindowInputs & {
  readonly isOpen: boolean;
  readonly onClose: () => void;
}) {
  const title = `${inputs.platformName}の${inputs.fieldInput.label}`;
  return (
    <ScreenWindow
      isOpen={isOpen}
      onOpenChange={(opens) => {
        if (!opens) onClose();
      }}
      title={title}
      showsCloseMark
      centerWindowClassName="max-w-[30rem]"
    >
      <WindowClosingHold isSending={inputs.isSending} />
      <WindowContent {...inputs} title={title} onClose={onClose} />
    </ScreenWindow>
  );
}

type ContentInputs = ListingFieldDefaultWindowInputs & {
  readonly title: string;
  readonly onClose: () => void;
};

function WindowContent(inputs: ContentInputs) {
  const { candidates, fieldInput, candidatesPort, enteredText, isNoneChosen, isSending } = inputs;
  const choose = (choice: ListingFieldDefaultChoice) => {
    void inputs.onChoose(choice);
    inputs.onClose();
  };
  const chooseValue = (value: string) =>
    choose({ kind: ListingFieldDefaultChoiceKind.CHOSEN_VALUE, enteredText: value });
  const unsetButton = (
    <button
      type="button"
      aria-pressed={enteredText.trim() === '' && !isNoneChosen}
      disabled={isSending}
      onClick={() => choose({ kind: ListingFieldDefaultChoiceKind.UNSET })}
      className={cn(
        buttonSecondaryClass,
        buttonSizeClass.medium,
        'self-start aria-pressed:border-accent-line aria-pressed:bg-accent-ground aria-pressed:font-semibold aria-pressed:text-accent',
      )}
    >
      {UNSET_DEFAULT_CHOICE_TEXT}
    </button>
  );
  switch (candidates.kind) {
    case ListingFieldCandidateKind.CHOICES:
      return (
        <div className="flex flex-col gap-3">
          {unsetButton}
          <Choices {...inputs} choicesState={candidates.choicesState} onChooseValue={chooseValue} />
        </div>
      );
    case ListingFieldCandidateKind.SEARCHED_CHOICES:
      if (!candidatesPort) {
        return <ScreenNoticeLine notice={LISTING_FIELD_CANDIDATES_NONE_NOTICE} tone="warning" />;
      }
      return (
        <div className="flex flex-col gap-3">
          {unsetButton}
          <SearchedChoiceList
            fieldProps={{
              accessibleName: inputs.title,
              fieldLabel: fieldInput.label,
              chosenValue: enteredText || null,
              isNoneChosen,
              isDisabled: isSending,
              searchCandidates: listingFieldCandidateSearchingOf(candidatesPort, {
                platformCode: inputs.platformCode,
                fieldInput,
                categoryText: '',
              }),
              onChoose: chooseValue,
              onChooseNone: () => choose({ kind: ListingFieldDefaultChoiceKind.NONE }),
            }}
            onPick={(candidate) => chooseValue(candidate.listingFieldValue)}
            onPickNone={() => choose({ kind: ListingFieldDefaultChoiceKind.NONE })}
          />
        </div>
      );
    case ListingFieldCandidateKind.GUIDE:
      return (
        <div className="flex flex-col gap-3">
          {unsetButton}
          <p className="text-sm text-ink-soft">{candidates.guideText}</p>
        </div>
      );
    case ListingFieldCandidateKind.FREE_TEXT:
      return <FreeText {...inputs} />;
    // No default field is a category.
    case ListingFieldCandidateKind.CATEGORY:
    case ListingFieldCandidateKind.HIDDEN:
      return null;
  }
}

function Choices({
  title,
  fieldInput,
  choicesState,
  enteredText,
  isSending,
  onChooseValue,
}: ContentInputs & {
  readonly choicesState: SearchableChoicesState;
  readonly onChooseValue: (value: string) => void;
}) {
  const stableState = useContentStableChoicesState(choicesState);
  return (
    <SearchableChoiceList
      accessibleName={title}
      fieldLabel={fieldInput.label}
      choicesState={stableState}
      chosenValue={enteredText || null}
      isDisabled={isSending || stableState.kind !== SearchableChoicesStateKind.CHOOSABLE}
      onChoose={onChooseValue}
    />
  );
}

/** The window stays open until the text is saved. */
function FreeText({ fieldInput, isSending, notice, onChoose, onClose, ...inputs }: ContentInputs) {
  const [enteredText, setEnteredText] = useState(inputs.enteredText);
  const [isRefused, setIsRefused] = useState(false);
  const save = async (event: FormEvent) => {
    event.preventDefault();
    const isSaved = await onChoose({
      kind: ListingFieldDefaultChoiceKind.CHOSEN_VALUE,
      enteredText,
    });
    if (isSaved) onClose();
    else setIsRefused(true);
  };
  return (
    <form onSubmit={save} className="flex flex-col gap-2">
      <TextField
        label={fieldInput.label}
        value={enteredText}
        isDisabled={isSending}
        onChange={setEnteredText}
      />
      {isRefused && notice && <ScreenNoticeLine notice={notice} />}
      <OperationWindowActions
        confirmLabel="保存"
        isConfirmable
        isSending={isSending}
        onCancel={onClose}
      />
    </form>
  );
}
