import { CheckIcon } from 'lucide-react';
import { useState } from 'react';
import { SearchableChoicesStateKind } from '#screens/catalogue/choices/searchableChoices.ts';
import { listingFieldsWithSellerDefaultsOf } from '#screens/catalogue/listingFieldChoices/listingFieldSellerDefaults.ts';
import type { SummaryListFrame } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { CategoryAttributeListingFieldForm } from '#screens/catalogue/product/productAnswerEnums.ts';
import type { ListingSetting, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { SearchableChoiceList } from '#screens/kit/choiceLists/SearchableChoiceList.tsx';
import { ChoicePickerLine } from '#screens/kit/choicePickers/ChoicePickerLine.tsx';
import { useContentStableChoicesState } from '#screens/kit/choicePickers/ChoiceSelectField.tsx';
import { FoldHeading } from '#screens/kit/layouts/FoldHeading.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import type { CategoryAttributeFieldsPort } from '#screens/server/listingFields/categoryAttributeServers.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import { CategoryAttributeChecks } from './CategoryAttributeChecks.tsx';
import { choosingOfChosenChoice } from './categoryAttributeChoosing.ts';
import {
  CATEGORY_ATTRIBUTE_SAVED_TEXT,
  CategoryAttributeFieldsReadingKind,
  type CategoryAttributeLine,
  CategoryAttributeSectionKind,
  categoryAttributeSectionOf,
  categoryIdOfListingFields,
  FIRST_FOLD_OPENING,
  foldOpeningAfterPressing,
  foldOpeningOnShowing,
} from './categoryAttributeSection.ts';
import type { CategoryAttributeChoosing } from './categoryAttributeValues.ts';
import { RequiredMark } from './RequiredMark.tsx';
import { useCategoryAttributeFieldsReading } from './useCategoryAttributeFieldsReading.ts';
import { useCategoryAttributeSending } from './useCategoryAttributeSending.ts';

type CategoryAttributeFieldsSectionInputs = {
  readonly ports: Pick<ListingScreenPorts, 'serverPort' | 'categoryAttributeFieldsPort'>;
  readonly product: Pick<ProductDetail, 'productId'>;
  readonly platformCode: string;
  /** The marketplace's name as every text says it. */
  readonly displayName: string;
  readonly listingSetting: Pick<
    ListingSetting,
    'listingSettingId' | 'listingFields' | 'listingFieldsToSend' | 'categoryAttributesToSend'
  >;
  /** Of the reading that the listing setting comes from. */
  readonly readingNumber: number;
  readonly account: SavingAccount;
  /** So that the screen can scroll here. */
  readonly anchorId?: string;
  readonly lineListFrame?: SummaryListFrame;
};

/** The further details that a marketplace asks for in the chosen category. */
export function CategoryAttributeFieldsSection(inputs: CategoryAttributeFieldsSectionInputs) {
  const { categoryAttributeFieldsPort } = inputs.ports;
  return (
    categoryAttributeFieldsPort && (
      <SectionOfCategory {...inputs} fieldsPort={categoryAttributeFieldsPort} />
    )
  );
}

function SectionOfCategory({
  fieldsPort,
  ...inputs
}: CategoryAttributeFieldsSectionInputs & { readonly fieldsPort: CategoryAttributeFieldsPort }) {
  const { platformCode, displayName, listingSetting } = inputs;
  const [keptOpening, setOpening] = useState(FIRST_FOLD_OPENING);
  const categoryId = categoryIdOfListingFields(listingFieldsWithSellerDefaultsOf(listingSetting));
  const fieldsReading = useCategoryAttributeFieldsReading(fieldsPort, {
    platformCode,
    platformName: displayName,
    categoryId,
  });
  const readForm =
    fieldsReading.kind === CategoryAttributeFieldsReadingKind.READ
      ? fieldsReading.fieldsOfCategory.listingFieldForm
      : null;
  const sending = useCategoryAttributeSending({
    ...inputs,
    platformName: displayName,
    // The fallback is never used: without a form, nothing can be chosen.
    listingFieldForm: readForm ?? CategoryAttributeListingFieldForm.ATTRIBUTE_SELECTIONS,
  });
  const section = categoryAttributeSectionOf({
    categoryId,
    fieldsReading,
    readListingFields: listingSetting.listingFields,
    listingFields: sending.listingFields,
    categoryAttributesToSend: listingSetting.categoryAttributesToSend,
  });
  if (section.kind === CategoryAttributeSectionKind.HIDDEN) return null;
  if (section.kind === CategoryAttributeSectionKind.UNREADABLE) {
    return <ScreenNoticeLine notice={section.notice} />;
  }

  const opening = foldOpeningOnShowing(keptOpening, section.isOpenedAtFirst);
  if (opening !== keptOpening) setOpening(opening);
  return (
    <div id={inputs.anchorId} className="flex scroll-mt-4 flex-col gap-2">
      <FoldHeading
        label={section.heading}
        contentText={section.foldSummaryText}
        isOpen={opening.isOpen}
        onPress={() => setOpening(foldOpeningAfterPressing(opening))}
        trailing={<SavingStatus text={sending.savingStatusText} />}
      />
      {opening.isOpen && (
        <SummaryLineList
          listLabel={`${displayName}の${section.heading}`}
          frame={inputs.lineListFrame}
        >
          {section.lines.map((line) => (
            <AttributeLine
              key={line.attributeId}
              line={line}
              accessibleName={`${displayName}の${line.attributeName}`}
              onChoose={sending.sendChoosing}
            />
          ))}
        </SummaryLineList>
      )}
      {sending.notice && <ScreenNoticeLine notice={sending.notice} />}
    </div>
  );
}

/** Stays in its place while empty, so that it is announced. */
function SavingStatus({ text }: { readonly text: string | null }) {
  return (
    <span
      role="status"
      className="inline-flex shrink-0 items-center gap-1 text-xs whitespace-nowrap text-ink-faint"
    >
      {text === CATEGORY_ATTRIBUTE_SAVED_TEXT && (
        <CheckIcon aria-hidden="true" className="size-3.5 text-success" />
      )}
      {text}
    </span>
  );
}

function AttributeLine({
  line,
  accessibleName,
  onChoose,
}: {
  readonly line: CategoryAttributeLine;
  readonly accessibleName: string;
  readonly onChoose: (choosing: CategoryAttributeChoosing) => void;
}) {
  const { attributeName, isRequiredMarkShown, choices } = line;
  const choicesState = useContentStableChoicesState({
    kind: SearchableChoicesStateKind.CHOOSABLE,
    choices,
  });
  return (
    <ChoicePickerLine
      label={attributeName}
      labelMark={isRequiredMarkShown && <RequiredMark />}
      accessibleName={accessibleName}
      shownValue={line.shownValue}
      isRequiredMissing={isRequiredMarkShown}
    >
      {(closePicker, openingNumber) =>
        line.isMultipleChoice ? (
          <CategoryAttributeChecks
            key={openingNumber}
            line={line}
            accessibleName={accessibleName}
            onDecide={(choosing) => {
              if (choosing) onChoose(choosing);
              closePicker();
            }}
          />
        ) : (
          <SearchableChoiceList
            key={openingNumber}
            accessibleName={accessibleName}
            fieldLabel={attributeName}
            choicesState={choicesState}
            chosenValue={line.chosenChoiceIds[0] ?? ''}
            isDisabled={false}
            onChoose={(choiceValue) => {
              onChoose(choosingOfChosenChoice(line, choiceValue));
              closePicker();
            }}
          />
        )
      }
    </ChoicePickerLine>
  );
}
