import { type ReactNode, useRef } from 'react';
import type { CategoryInferenceKind } from '#executor/jobs/shared/categoryInferenceKinds.ts';
import {
  type CategorySuggestionDisplay,
  CategorySuggestionDisplayKind,
} from '#screens/catalogue/categories/categorySuggestion.ts';
import { SearchableChoicesStateKind } from '#screens/catalogue/choices/searchableChoices.ts';
import type { SettingValueTextPart } from '#screens/catalogue/choices/settingValueText.ts';
import type { CandidatesPort } from '#screens/catalogue/listingFieldChoices/categoryFit.ts';
import { listingFieldCandidateSearchingOf } from '#screens/catalogue/listingFieldChoices/listingFieldCandidateSearching.ts';
import {
  ListingFieldCandidateKind,
  type ListingFieldCandidates,
  unusableChosenChoiceGuideOf,
} from '#screens/catalogue/listingFieldChoices/listingFieldCandidates.ts';
import {
  isRequiredMarkShownOf,
  LISTING_FIELD_CANDIDATES_NONE_NOTICE,
} from '#screens/catalogue/listingFieldChoices/listingFieldEditingWay.ts';
import {
  type ListingFieldInput,
  ListingFieldInputKind,
} from '#screens/catalogue/listingFieldChoices/listingFieldInputs.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { Input } from '#screens/kit/basics/Input.tsx';
import { isFieldLeftBySeller, keepEnterInsideField } from '#screens/kit/basics/pressRules.ts';
import { useContentStableChoicesState } from '#screens/kit/choicePickers/ChoiceSelectField.tsx';
import { SearchableChoiceLineContent } from '#screens/kit/choicePickers/SearchableChoiceField.tsx';
import { SearchedChoiceLineContent } from '#screens/kit/choicePickers/SearchedChoiceField.tsx';
import {
  isValueAfterLabel,
  UNPRESSABLE_LINE_FIELD_WIDTH_CLASS,
  UnpressableLineContent,
} from '#screens/kit/choicePickers/UnpressableLineContent.tsx';
import { CategoryPickerLineContent } from '#screens/kit/listingFieldOptions/CategoryPickerField.tsx';
import { NoticeText, ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useSummaryLineFrameLook } from '#screens/kit/summaryLines/summaryLineFrameLook.tsx';
import { CategorySuggestionLine } from './CategorySuggestionLine.tsx';
import { RequiredMark } from './RequiredMark.tsx';
import { useCategoryFitNotice } from './useCategoryFitNotice.ts';

export const DATE_FIELD_CLEAR_TEXT = '固定をやめる';

type ListingFieldCandidateFieldInputs = {
  readonly platformCode: string;
  readonly platformName: string;
  readonly fieldInput: ListingFieldInput;
  readonly candidates: ListingFieldCandidates;
  readonly enteredText: string;
  readonly isNoneChosen: boolean;
  readonly hasSellerDefault?: boolean;
  /** The seller's default as it stands in an empty field. */
  readonly sellerDefaultChoiceParts: readonly SettingValueTextPart[] | null;
  /** The stored value of the default, or the empty text. */
  readonly sellerDefaultText: string;
  readonly isDisabled?: boolean;
  /** Hidden for all fields but the category. They have no inference kind and no opening handler either. */
  readonly categorySuggestion: CategorySuggestionDisplay;
  readonly categoryInferenceKind: CategoryInferenceKind | null;
  readonly onCategoryTreeOpened?: () => void;
  /** Null where the screen can't search by name. */
  readonly candidatesPort: CandidatesPort | null;
  /** What stands in the field of the category. */
  readonly categoryText: string;
  readonly onChoose: (value: string) => void;
  readonly onChooseNone: () => void;
  /** For a typed text. Called with the shown text when the seller enters the field. */
  readonly onEnterText: (text: string) => void;
  readonly onLeave: () => void;
  /** Under the line, after the field's own notes. */
  readonly lineNote?: ReactNode;
};

/** One listing field of a marketplace, as a line of the form. */
export function ListingFieldCandidateField(inputs: ListingFieldCandidateFieldInputs) {
  const { lineItemClass } = useSummaryLineFrameLook();
  const { candidates, fieldInput, candidatesPort } = inputs;
  const isSearched = candidates.kind === ListingFieldCandidateKind.SEARCHED_CHOICES;
  const fitNotice = useCategoryFitNotice(isSearched ? candidatesPort : null, inputs);
  if (candidates.kind === ListingFieldCandidateKind.HIDDEN) return null;
  return (
    <li data-listing-field={fieldInput.fieldName} className={lineItemClass}>
      <LineOfCandidates {...inputs} note={notesOf(inputs, fitNotice)} />
    </li>
  );
}

type LineInputs = ListingFieldCandidateFieldInputs & { readonly note: ReactNode };

function LineOfCandidates(inputs: LineInputs) {
  const { candidates, fieldInput, platformName, enteredText, candidatesPort } = inputs;
  const { label } = fieldInput;
  const isRequiredMissing = isRequiredMarkShownOf(fieldInput, enteredText, inputs.hasSellerDefault);
  const line = {
    label,
    labelMark: isRequiredMissing && <RequiredMark />,
    note: inputs.note,
  };
  const field = {
    ...line,
    accessibleName: `${platformName}の${label}`,
    fieldLabel: label,
    isRequiredMissing,
    isDisabled: inputs.isDisabled,
    onChoose: inputs.onChoose,
  };
  const defaultValueParts = inputs.sellerDefaultChoiceParts ?? undefined;
  switch (candidates.kind) {
    case ListingFieldCandidateKind.CHOICES: {
      const { choicesState } = candidates;
      return choicesState.kind === SearchableChoicesStateKind.NOT_CHOOSABLE ? (
        <UnchoosableLine {...line} {...choicesState} />
      ) : (
        <ChoiceLine
          {...field}
          choicesState={choicesState}
          chosenValue={enteredText || null}
          defaultValueParts={defaultValueParts}
        />
      );
    }
    case ListingFieldCandidateKind.CATEGORY:
      return (
        <CategoryPickerLineContent
          {...field}
          platformName={platformName}
          categoryOptionsDisplay={candidates.categoryOptionsDisplay}
          categoryId={enteredText || null}
          categorySuggestion={inputs.categorySuggestion}
          categoryInferenceKind={inputs.categoryInferenceKind}
          onCategoryTreeOpened={inputs.onCategoryTreeOpened}
          defaultValueParts={defaultValueParts}
        />
      );
    case ListingFieldCandidateKind.SEARCHED_CHOICES:
      return candidatesPort ? (
        <SearchedChoiceLineContent
          {...field}
          chosenValue={inputs.isNoneChosen ? null : enteredText || null}
          isNoneChosen={inputs.isNoneChosen}
          searchCandidates={listingFieldCandidateSearchingOf(candidatesPort, inputs)}
          onChooseNone={inputs.onChooseNone}
          defaultValue={searchedDefaultValueOf(inputs)}
        />
      ) : (
        <UnchoosableLine {...line} notice={LISTING_FIELD_CANDIDATES_NONE_NOTICE} tone="warning" />
      );
    case ListingFieldCandidateKind.GUIDE:
      return (
        <UnpressableLineContent {...line}>
          <span className="text-ink-faint">{candidates.guideText}</span>
        </UnpressableLineContent>
      );
    case ListingFieldCandidateKind.FREE_TEXT:
      return (
        <UnpressableLineContent {...line}>
          <TypedField {...inputs} isRequiredMissing={isRequiredMissing} />
        </UnpressableLineContent>
      );
    case ListingFieldCandidateKind.HIDDEN:
      return null;
  }
}

function notesOf(
  inputs: ListingFieldCandidateFieldInputs,
  fitNotice: CustomerNotice | null,
): ReactNode {
  const { candidates, enteredText, categorySuggestion, lineNote } = inputs;
  const unusableGuide = unusableChosenChoiceGuideOf(candidates, enteredText);
  const isDefaultNoteShown =
    inputs.hasSellerDefault && enteredText.trim() === '' && !isDefaultShownAsValue(inputs);
  const isSuggestionShown =
    candidates.kind !== ListingFieldCandidateKind.CATEGORY &&
    categorySuggestion.kind !== CategorySuggestionDisplayKind.HIDDEN;
  if (!unusableGuide && !isDefaultNoteShown && !isSuggestionShown && !fitNotice && !lineNote) {
    return null;
  }
  return (
    <>
      {unusableGuide && <p className="text-warning">{unusableGuide}</p>}
      {isDefaultNoteShown && <p>選択しない場合は、このフリマの既定で出品されます。</p>}
      {isSuggestionShown && (
        <CategorySuggestionLine
          display={categorySuggestion}
          onChooseCandidate={inputs.onChoose}
          isDisabled={inputs.isDisabled}
        />
      )}
      {fitNotice && <ScreenNoticeLine notice={fitNotice} tone="warning" />}
      {lineNote}
    </>
  );
}

function isDefaultShownAsValue(inputs: ListingFieldCandidateFieldInputs): boolean {
  switch (inputs.candidates.kind) {
    case ListingFieldCandidateKind.CHOICES:
    case ListingFieldCandidateKind.CATEGORY:
      return inputs.sellerDefaultChoiceParts !== null;
    case ListingFieldCandidateKind.SEARCHED_CHOICES:
      return inputs.isNoneChosen || searchedDefaultValueOf(inputs) !== null;
    case ListingFieldCandidateKind.GUIDE:
    case ListingFieldCandidateKind.FREE_TEXT:
    case ListingFieldCandidateKind.HIDDEN:
      return false;
  }
}

/** Null for a default whose name can't be looked up. */
function searchedDefaultValueOf({
  fieldInput,
  candidatesPort,
  sellerDefaultText,
}: ListingFieldCandidateFieldInputs): string | null {
  return fieldInput.identifiedValueShape && candidatesPort
    ? sellerDefaultText.trim() || null
    : null;
}

function ChoiceLine({ choicesState, ...field }: Parameters<typeof SearchableChoiceLineContent>[0]) {
  return (
    <SearchableChoiceLineContent
      {...field}
      choicesState={useContentStableChoicesState(choicesState)}
    />
  );
}

function UnchoosableLine({
  label,
  labelMark,
  note,
  notice,
  tone,
}: Pick<LineInputs, 'note'> & {
  readonly label: string;
  readonly labelMark: ReactNode;
  readonly notice: CustomerNotice;
  readonly tone: 'danger' | 'warning';
}) {
  return (
    <UnpressableLineContent
      label={label}
      labelMark={labelMark}
      note={
        <>
          {tone === 'danger' ? (
            <ScreenNoticeLine notice={notice} />
          ) : (
            <p>
              <NoticeText notice={notice} />
            </p>
          )}
          {note}
        </>
      }
    />
  );
}

function TypedField({
  fieldInput: { label, inputKind },
  enteredText,
  isRequiredMissing,
  isDisabled,
  onChoose,
  onEnterText,
  onLeave,
}: ListingFieldCandidateFieldInputs & { readonly isRequiredMissing: boolean }) {
  const { lineShape } = useSummaryLineFrameLook();
  const input = useRef<HTMLInputElement>(null);
  const isDate = inputKind === ListingFieldInputKind.DATE;
  return (
    <div
      className={cn(
        'flex flex-wrap items-center gap-x-2',
        // As wide as the values of the lines around it.
        isValueAfterLabel(lineShape) ? UNPRESSABLE_LINE_FIELD_WIDTH_CLASS : 'w-80 min-w-0',
      )}
    >
      <Input
        ref={input}
        type={isDate ? 'date' : 'text'}
        aria-label={label}
        data-required-missing={isRequiredMissing ? '' : undefined}
        autoComplete="off"
        value={enteredText}
        disabled={isDisabled}
        onFocus={() => onEnterText(enteredText)}
        onChange={(event) => onEnterText(event.target.value)}
        onBlur={(event) => {
          if (isFieldLeftBySeller(event)) onLeave();
        }}
        onKeyDown={(event) => keepEnterInsideField(event)}
        className={cn(isDate && 'max-w-44', isRequiredMissing && 'border-warning')}
      />
      {isDate && enteredText !== '' && (
        <button
          type="button"
          disabled={isDisabled}
          onClick={() => {
            // The button goes with the date, and would take the focus along.
            input.current?.focus();
            onChoose('');
          }}
          className={buttonLinkClass}
        >
          {DATE_FIELD_CLEAR_TEXT}
        </button>
      )}
    </div>
  );
}
