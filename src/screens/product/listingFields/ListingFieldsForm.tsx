import { type ReactNode, useSyncExternalStore } from 'react';
import { CATEGORY_FIELD_NAME } from '#screens/catalogue/categories/categoryPaths.ts';
import {
  CategorySuggestionDisplayKind,
  categorySuggestionDisplayOf,
  categoryTreeOpeningHandlerOf,
} from '#screens/catalogue/categories/categorySuggestion.ts';
import type { CandidatesPort } from '#screens/catalogue/listingFieldChoices/categoryFit.ts';
import {
  isSavingLineShown,
  ListingFieldCandidateKind,
  type ListingFieldCandidates,
  sellerDefaultChoicePartsOf,
} from '#screens/catalogue/listingFieldChoices/listingFieldCandidates.ts';
import {
  listingFieldsWithSellerDefaultsOf,
  sellerDefaultListingFieldsOf,
} from '#screens/catalogue/listingFieldChoices/listingFieldSellerDefaults.ts';
import { brandListCandidatesOf } from '#screens/catalogue/listingFieldChoices/platformBrandList.ts';
import type { SummaryListFrame } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { listingClosingNoticeOf } from '#screens/catalogue/product/listingClosingNotices.ts';
import type { ListingFieldProblem } from '#screens/catalogue/product/listingFieldsEdit.ts';
import {
  type ListingFieldValues,
  listingFieldTextsOf,
  listMissingRequiredFields,
  MISSING_FIELD_TEXT,
} from '#screens/catalogue/product/listingFieldValues.ts';
import type {
  ListingPage,
  ListingSetting,
  ListingSwitch,
} from '#screens/catalogue/product/productDetail.ts';
import { UNKNOWN_FIELD_LABEL_ON_CARD } from '#screens/catalogue/product/productScreenWords.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { ActionButton } from '#screens/kit/operations/ActionButton.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import { useSummaryLineFrameLook } from '#screens/kit/summaryLines/summaryLineFrameLook.tsx';
import { isLivePage } from '../facts/listingDestinationState.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import {
  type EnteredListingFields,
  enteredListingFieldsOf,
  type ListingFieldEntry,
  listingFieldEntriesOf,
} from './enteredListingFields.ts';
import { ListingFieldCandidateField } from './ListingFieldCandidateField.tsx';
import { ListingFieldReflectionButton } from './ListingFieldReflectionLines.tsx';
import { isReflectionOffered } from './listingFieldReflection.ts';
import {
  isMissingFieldsNoticeShown,
  ListingFieldsSaveTiming,
  listingFieldsSaveTimingOf,
} from './listingFieldsSaveTiming.ts';
import {
  type ListingFieldOptionsDisplays,
  useListingFieldCandidates,
} from './useListingFieldCandidates.ts';
import type { ListingFieldReflection } from './useListingFieldReflection.ts';
import { type ListingFieldsSaving, useListingFieldsSaving } from './useListingFieldsSaving.ts';
import { usePlatformBrandListReading } from './usePlatformBrandListReading.ts';

/** The ports of the section; each optional one brings what it is for. */
export type ListingFieldsPorts = Pick<
  ListingScreenPorts,
  | 'serverPort'
  | 'listingFieldOptionsPort'
  | 'listingFieldChoicesPort'
  | 'listingFieldCandidatesPort'
  | 'listingFieldReflectionPort'
  | 'platformBrandListPort'
  | 'categoryInferenceBringingForwardPort'
  | 'clock'
>;

export type ListingFieldsInputs = {
  readonly ports: ListingFieldsPorts;
  readonly platformCode: string;
  /** The marketplace's name as every text says it. */
  readonly displayName: string;
  readonly listingSetting: Pick<
    ListingSetting,
    | 'listingSettingId'
    | 'listingFields'
    | 'listingFieldsToSend'
    | 'shippingSettings'
    | 'categoryInference'
  > & {
    readonly listingPages: readonly Pick<ListingPage, 'state'>[];
    readonly listingSwitches?: readonly Pick<ListingSwitch, 'listingTask'>[];
  };
  /** Of the reading that the listing setting comes from. */
  readonly readingNumber: number;
  readonly account: SavingAccount;
  /** The product isn't in the trash. */
  readonly isProductActive: boolean;
  /** Given where the form stands in the opened line of a marketplace, which then saves by choosing. */
  readonly fieldListFrame?: SummaryListFrame;
  /** All fields of the marketplace when absent. */
  readonly shownFieldNames?: readonly string[];
  /** Further lines at the end of the list. */
  readonly trailingLine?: ReactNode;
};

type ListingFieldsFormInputs = ListingFieldsInputs & {
  readonly optionsDisplays: ListingFieldOptionsDisplays;
  readonly reflection: ListingFieldReflection;
  readonly onEdited: () => void;
  readonly onSaved: (fieldValues: ListingFieldValues, saveTiming: ListingFieldsSaveTiming) => void;
};

/** The listing fields of one marketplace. What is typed stands in the product's account until it is saved. */
export function ListingFieldsForm(inputs: ListingFieldsFormInputs) {
  const { ports, platformCode, displayName, listingSetting, account, reflection } = inputs;
  const { listingSettingId, listingPages } = listingSetting;
  const allEntries = listingFieldEntriesOf(inputs);
  useSyncExternalStore(account.listenForChange, () =>
    allEntries.reduce((sum, { field }) => sum + field.changeCount(), 0),
  );
  const entered = enteredListingFieldsOf(allEntries);
  const candidatesOf = useListingFieldCandidates({ ...inputs, entered });
  const lines = allEntries
    .filter(({ fieldInput }) => inputs.shownFieldNames?.includes(fieldInput.fieldName) ?? true)
    .map((entry) => ({
      entry,
      candidates: candidatesOf(
        entry.fieldInput,
        entered.enteredTexts[entry.fieldInput.fieldName] ?? '',
      ),
    }));
  const brandList = usePlatformBrandListReading(
    ports.platformBrandListPort,
    platformCode,
    displayName,
    lines.some(({ entry }) => entry.fieldInput.isChosenFromBrandListOnPc),
  );
  const isOpenedPlatformLine = inputs.fieldListFrame !== undefined;
  const saveTiming = listingFieldsSaveTimingOf({ isOpenedPlatformLine, listingPages });
  const saving = useListingFieldsSaving({
    ports,
    platformCode,
    platformName: displayName,
    listingSettingId,
    entries: lines.map(({ entry }) => entry),
    hiddenFieldNames: lines
      .filter(({ candidates }) => candidates.kind === ListingFieldCandidateKind.HIDDEN)
      .map(({ entry }) => entry.fieldInput.fieldName),
    saveTiming,
    onEdited: inputs.onEdited,
    onSaved: (fieldValues) => inputs.onSaved(fieldValues, saveTiming),
  });

  const isBusy = saving.isSending || reflection.isReflecting;
  const isSaveButtonShown =
    saveTiming === ListingFieldsSaveTiming.ON_SAVE_PRESSED &&
    isSavingLineShown(lines.map(({ candidates }) => candidates));
  // A listing that is there already keeps its closing time.
  const closingNotice = listingPages.some(isLivePage)
    ? null
    : listingClosingNoticeOf({
        platformCode,
        platformName: displayName,
        listingFields: listingFieldsWithSellerDefaultsOf(listingSetting),
        now: ports.clock?.now() ?? new Date(),
        plannedAt: listingSetting.listingSwitches?.flatMap((one) => one.listingTask ?? [])[0]
          ?.scheduledAt,
      });
  return (
    <div className="flex flex-col gap-2">
      <SummaryLineList listLabel={`${displayName}の出品項目`} frame={inputs.fieldListFrame}>
        {lines.map(({ entry, candidates }) => (
          <FieldLine
            key={entry.fieldInput.fieldName}
            {...inputs}
            {...entered}
            entry={entry}
            candidates={
              entry.fieldInput.isChosenFromBrandListOnPc
                ? brandListCandidatesOf(brandList.reading)
                : candidates
            }
            candidatesPort={
              entry.fieldInput.isChosenFromBrandListOnPc
                ? brandList.candidatesPort
                : (ports.listingFieldCandidatesPort ?? null)
            }
            defaultCandidatesOf={candidatesOf}
            saving={saving}
            isBusy={isBusy}
          />
        ))}
        {inputs.trailingLine}
        {isSaveButtonShown && <SaveLine isBusy={isBusy} onPress={saving.saveAll} />}
      </SummaryLineList>
      {closingNotice && <p className="text-xs text-warning">{closingNotice}</p>}
      {saving.problems.map((problem) => (
        <ScreenNoticeLine key={problem.fieldName} notice={noticeOfProblem(problem, lines)} />
      ))}
      {isMissingFieldsNoticeShown(isOpenedPlatformLine) && (
        <MissingFieldsLine {...inputs} shownEntries={lines.map(({ entry }) => entry)} />
      )}
      {saving.notice && <ScreenNoticeLine notice={saving.notice} />}
    </div>
  );
}

function FieldLine({
  entry,
  candidates,
  candidatesPort,
  defaultCandidatesOf,
  saving,
  isBusy,
  enteredTexts,
  noneChosenFieldNames,
  ...inputs
}: ListingFieldsFormInputs &
  EnteredListingFields & {
    readonly entry: ListingFieldEntry;
    readonly candidates: ListingFieldCandidates;
    readonly candidatesPort: CandidatesPort | null;
    /** As if the seller's default stood in the field. */
    readonly defaultCandidatesOf: ReturnType<typeof useListingFieldCandidates>;
    readonly saving: ListingFieldsSaving;
    readonly isBusy: boolean;
  }) {
  const { platformCode, displayName, listingSetting, reflection } = inputs;
  const { fieldInput } = entry;
  const { fieldName, label } = fieldInput;
  const enteredText = enteredTexts[fieldName] ?? '';
  const categoryText = enteredTexts[CATEGORY_FIELD_NAME] ?? '';
  const sellerDefaults = sellerDefaultListingFieldsOf(listingSetting);
  const sellerDefaultText = listingFieldTextsOf(platformCode, sellerDefaults)[fieldName] ?? '';
  const savedValue = listingSetting.listingFields[fieldName];
  const isReflectable =
    reflection.isOffered && isReflectionOffered(fieldName, savedValue, enteredText);
  return (
    <ListingFieldCandidateField
      platformCode={platformCode}
      platformName={displayName}
      fieldInput={fieldInput}
      candidates={candidates}
      candidatesPort={candidatesPort}
      enteredText={enteredText}
      categoryText={categoryText}
      isNoneChosen={noneChosenFieldNames.includes(fieldName)}
      hasSellerDefault={Object.hasOwn(sellerDefaults, fieldName)}
      sellerDefaultText={sellerDefaultText}
      sellerDefaultChoiceParts={sellerDefaultChoicePartsOf(
        defaultCandidatesOf(fieldInput, sellerDefaultText),
        sellerDefaultText,
        label,
      )}
      {...(fieldName === CATEGORY_FIELD_NAME
        ? categoryHelpOf(inputs, enteredText)
        : NO_CATEGORY_HELP)}
      onChoose={(value) => saving.choose(entry, value)}
      onChooseNone={() => saving.chooseNone(entry)}
      onEnterText={(text) => saving.enterText(entry, text)}
      onLeave={() => saving.leave(entry)}
      lineNote={
        isReflectable && (
          <ListingFieldReflectionButton
            isBusy={isBusy}
            onPress={() => void reflection.reflectByButton(fieldName)}
          />
        )
      }
    />
  );
}

const NO_CATEGORY_HELP = {
  categorySuggestion: { kind: CategorySuggestionDisplayKind.HIDDEN },
  categoryInferenceKind: null,
} as const;

function categoryHelpOf(
  { ports, platformCode, listingSetting, isProductActive }: ListingFieldsInputs,
  enteredCategoryText: string,
) {
  const { categoryInference } = listingSetting;
  const categorySuggestion = categorySuggestionDisplayOf({
    categoryInference,
    enteredCategoryText,
    isProductActive,
  });
  return {
    categorySuggestion,
    categoryInferenceKind: categoryInference.categoryInferenceKind,
    onCategoryTreeOpened: categoryTreeOpeningHandlerOf(
      ports.categoryInferenceBringingForwardPort,
      platformCode,
      categorySuggestion,
    ),
  };
}

function SaveLine({ isBusy, onPress }: { readonly isBusy: boolean; readonly onPress: () => void }) {
  const { lineItemClass, unpressableLineClass } = useSummaryLineFrameLook();
  return (
    <li className={lineItemClass}>
      <div className={cn(unpressableLineClass, 'justify-end')}>
        <ActionButton
          busy={isBusy}
          onClick={onPress}
          className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
        >
          保存
        </ActionButton>
      </div>
    </li>
  );
}

function MissingFieldsLine({
  platformCode,
  listingSetting,
  shownEntries,
}: Pick<ListingFieldsInputs, 'platformCode' | 'listingSetting'> & {
  readonly shownEntries: readonly ListingFieldEntry[];
}) {
  const labels = listMissingRequiredFields(
    platformCode,
    listingFieldsWithSellerDefaultsOf(listingSetting),
  )
    .filter(({ fieldName }) => shownEntries.some((one) => one.fieldInput.fieldName === fieldName))
    .map(({ label }) => label);
  return (
    labels.length > 0 && (
      <p className="text-xs text-warning">
        {MISSING_FIELD_TEXT}: {labels.join('・')}
      </p>
    )
  );
}

function noticeOfProblem(
  { fieldName, errorDescription }: ListingFieldProblem,
  lines: readonly { readonly entry: ListingFieldEntry }[],
): CustomerNotice {
  const line = lines.find(({ entry }) => entry.fieldInput.fieldName === fieldName);
  const label = line?.entry.fieldInput.label ?? UNKNOWN_FIELD_LABEL_ON_CARD;
  return {
    text: `${label}: ${errorDescription.customerGuide}`,
    errorNumber: errorDescription.number,
  };
}
