import { useState, useSyncExternalStore } from 'react';
import { CATEGORY_FIELD_NAME } from '#screens/catalogue/categories/categoryPaths.ts';
import {
  CategorySuggestionDisplayKind,
  categorySuggestionDisplayOf,
  categoryTreeOpeningHandlerOf,
} from '#screens/catalogue/categories/categorySuggestion.ts';
import { SettingValueTextPartTone } from '#screens/catalogue/choices/settingValueText.ts';
import { ListingFieldCandidateKind } from '#screens/catalogue/listingFieldChoices/listingFieldCandidates.ts';
import { sellerDefaultListingFieldsOf } from '#screens/catalogue/listingFieldChoices/listingFieldSellerDefaults.ts';
import { SummaryOpeningKind } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { listingFieldTextsOf } from '#screens/catalogue/product/listingFieldValues.ts';
import { ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import { TruncatingSettingValueText } from '#screens/kit/choiceFields/SettingValueText.tsx';
import type { ListingFieldOptionsPort } from '#screens/kit/listingFieldOptions/useListingFieldOptionsAnswer.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { SummaryLine } from '#screens/kit/summaryLines/SummaryLine.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import { ScreenWindow } from '#screens/kit/windows/ScreenWindow.tsx';
import { WindowClosingHold } from '#screens/kit/windows/windowSurroundings.tsx';
import { useSellerSettingsReading } from '../fields/SellerSettingsReadingProvider.tsx';
import {
  enteredListingFieldsOf,
  type ListingFieldEntry,
  listingFieldEntriesOf,
} from '../listingFields/enteredListingFields.ts';
import {
  ListingFieldReflectionButton,
  ListingFieldReflectionLines,
} from '../listingFields/ListingFieldReflectionLines.tsx';
import { isReflectionOffered } from '../listingFields/listingFieldReflection.ts';
import { RequiredMark } from '../listingFields/RequiredMark.tsx';
import {
  type ListingFieldOptionsDisplays,
  useListingFieldCandidates,
} from '../listingFields/useListingFieldCandidates.ts';
import { useListingFieldOptionsDisplays } from '../listingFields/useListingFieldOptionsDisplays.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { PlatformLinePriceWindow } from '../prices/PlatformLinePriceWindow.tsx';
import { PlatformPriceSettingLink } from '../prices/PlatformPriceSettingLink.tsx';
import {
  type PlatformLinePrice,
  PlatformLinePriceLook,
  platformLinePriceOf,
  sheetPriceLineOf,
} from '../prices/platformLinePrice.ts';
import { PlatformSheetFieldChooser } from './PlatformSheetFieldChooser.tsx';
import {
  mainFieldInputsOf,
  type SheetFieldChoosing,
  type SheetFieldLine,
  SheetLineValueTone,
  sheetFieldChoosingOf,
  sheetFieldLinesOf,
  sheetFieldValueNameOf,
} from './platformSettingSheetFields.ts';
import { type SheetFieldSaving, useSheetFieldSaving } from './useSheetFieldSaving.ts';

type PlatformSheetFieldLinesInputs = Pick<
  ProductSectionProps<
    | 'serverPort'
    | 'productDetailServerPort'
    | 'listingFieldChoicesPort'
    | 'listingFieldReflectionPort'
    | 'categoryInferenceBringingForwardPort'
  >,
  'ports' | 'product' | 'readingNumber' | 'account'
> & {
  readonly platformCode: string;
  /** The marketplace's name. */
  readonly displayName: string;
  readonly listingSetting: ListingSetting;
  readonly optionsDisplays: ListingFieldOptionsDisplays;
  /** Called where the price can't be changed in the sheet. */
  readonly onPricePressed: () => void;
};

/** Reads first what the server keeps for each marketplace. */
export function SheetFieldOptionsReading({
  optionsPort,
  ...inputs
}: Omit<PlatformSheetFieldLinesInputs, 'optionsDisplays'> & {
  readonly optionsPort: ListingFieldOptionsPort;
}) {
  const { platformCode, displayName } = inputs;
  const optionsDisplays = useListingFieldOptionsDisplays(optionsPort, platformCode, displayName);
  return <PlatformSheetFieldLines {...inputs} optionsDisplays={optionsDisplays} />;
}

/** What every listing on the marketplace needs, and the price. */
export function PlatformSheetFieldLines(inputs: PlatformSheetFieldLinesInputs) {
  const { ports, platformCode, displayName, product, listingSetting, account } = inputs;
  useSyncExternalStore(account.listenForChange, account.changeCount);
  const { lines, entries, choosingOf, hiddenFieldNames } = useMainFields(inputs);
  const saving = useSheetFieldSaving({
    ports,
    account,
    platformCode,
    displayName,
    listingSettingId: listingSetting.listingSettingId,
    entries,
    hiddenFieldNames,
  });
  const openedEntry = entries.find((one) => one.fieldInput.fieldName === saving.openedFieldName);

  const [isPriceOpen, setIsPriceOpen] = useState(false);
  const sellerSettingsReading = useSellerSettingsReading();
  const price = platformLinePriceOf({ listingSetting, product, sellerSettingsReading });
  const priceLine = sheetPriceLineOf(listingSetting, product);
  const isPriceChangedHere =
    price.look === PlatformLinePriceLook.PRICE_FIELDS &&
    ports.productDetailServerPort !== undefined;
  return (
    <div className="flex flex-col gap-2">
      <SummaryLineList listLabel={`${displayName}の出品項目`}>
        {lines.map((line) => (
          <SummaryLine
            key={line.fieldName}
            label={
              <span className="flex items-center gap-2">
                {line.label}
                {line.isRequiredMarkShown && <RequiredMark />}
              </span>
            }
            summary={<LineValue line={line} />}
            opening={{
              kind: SummaryOpeningKind.PRESS,
              onPress: () => saving.openField(line.fieldName),
            }}
          />
        ))}
        <SummaryLine
          label={priceLine.label}
          summary={priceLine.valueText}
          opening={{
            kind: SummaryOpeningKind.PRESS,
            onPress: isPriceChangedHere ? () => setIsPriceOpen(true) : inputs.onPricePressed,
          }}
        />
      </SummaryLineList>
      <PriceEditing
        {...inputs}
        price={price}
        isOpen={isPriceOpen}
        onClose={() => setIsPriceOpen(false)}
      />
      <ListingFieldReflectionLines lines={saving.reflection.lines} />
      {openedEntry && (
        <FieldWindow {...inputs} entry={openedEntry} choosingOf={choosingOf} saving={saving} />
      )}
    </div>
  );
}

type ChoosingOf = (entry: ListingFieldEntry) => {
  readonly choosing: SheetFieldChoosing;
  readonly enteredText: string;
};

function useMainFields(inputs: PlatformSheetFieldLinesInputs): {
  readonly lines: readonly SheetFieldLine[];
  readonly entries: readonly ListingFieldEntry[];
  readonly choosingOf: ChoosingOf;
  readonly hiddenFieldNames: readonly string[];
} {
  const { platformCode, listingSetting } = inputs;
  const allEntries = listingFieldEntriesOf(inputs);
  const entered = enteredListingFieldsOf(allEntries);
  const { enteredTexts } = entered;
  const candidatesOf = useListingFieldCandidates({ ...inputs, entered });
  const mainFieldNames = mainFieldInputsOf(platformCode).map(({ fieldName }) => fieldName);
  const entries = allEntries.filter(({ fieldInput }) =>
    mainFieldNames.includes(fieldInput.fieldName),
  );

  const choosingWith = ({ fieldInput }: ListingFieldEntry, text: string) =>
    sheetFieldChoosingOf(candidatesOf(fieldInput, text), fieldInput, text);
  const enteredTextOf = ({ fieldInput }: ListingFieldEntry) =>
    enteredTexts[fieldInput.fieldName] ?? '';
  const sellerDefaults = sellerDefaultListingFieldsOf(listingSetting);
  const defaultTexts = listingFieldTextsOf(platformCode, sellerDefaults);
  const nameOf = (entry: ListingFieldEntry, text: string) =>
    sheetFieldValueNameOf(choosingWith(entry, text), text);

  const hiddenFieldNames = entries
    .filter((entry) => {
      const { kind } = candidatesOf(entry.fieldInput, enteredTextOf(entry));
      return kind === ListingFieldCandidateKind.HIDDEN;
    })
    .map(({ fieldInput }) => fieldInput.fieldName);
  return {
    entries,
    hiddenFieldNames,
    choosingOf: (entry) => {
      const enteredText = enteredTextOf(entry);
      return { choosing: choosingWith(entry, enteredText), enteredText };
    },
    lines: sheetFieldLinesOf({
      platformCode,
      hiddenFieldNames,
      enteredTexts,
      valueNameByFieldName: new Map(
        entries.map((entry) => [entry.fieldInput.fieldName, nameOf(entry, enteredTextOf(entry))]),
      ),
      sellerDefaultValueNameByFieldName: new Map(
        entries
          .filter(({ fieldInput }) => Object.hasOwn(sellerDefaults, fieldInput.fieldName))
          .map((entry) => {
            const { fieldName } = entry.fieldInput;
            return [fieldName, nameOf(entry, defaultTexts[fieldName] ?? '')];
          }),
      ),
    }),
  };
}

const CLASS_OF_VALUE_TONE: Readonly<Record<SheetLineValueTone, string>> = {
  [SheetLineValueTone.SET]: 'font-medium text-ink',
  [SheetLineValueTone.PLAIN]: '',
  [SheetLineValueTone.REQUIRED_EMPTY]: 'font-semibold text-warning',
};

function LineValue({
  line: { fieldName, valueText, valueTextParts, valueTone },
}: {
  readonly line: SheetFieldLine;
}) {
  return (
    <span data-value-tone={valueTone} className={CLASS_OF_VALUE_TONE[valueTone]}>
      <TruncatingSettingValueText
        parts={valueTextParts ?? [{ text: valueText, tone: SettingValueTextPartTone.PLAIN }]}
        // A path tells most at its end.
        keepsTextEnd={fieldName === CATEGORY_FIELD_NAME}
      />
    </span>
  );
}

function FieldWindow({
  ports,
  platformCode,
  displayName,
  product,
  listingSetting,
  entry,
  choosingOf,
  saving,
}: PlatformSheetFieldLinesInputs & {
  readonly entry: ListingFieldEntry;
  readonly choosingOf: ChoosingOf;
  readonly saving: SheetFieldSaving;
}) {
  const { reflection, isBusy, notice } = saving;
  const { fieldInput } = entry;
  const { fieldName, label } = fieldInput;
  const { choosing, enteredText } = choosingOf(entry);
  const { categoryInference, listingFields } = listingSetting;
  const isCategory = fieldName === CATEGORY_FIELD_NAME;
  const categorySuggestion = isCategory
    ? categorySuggestionDisplayOf({
        categoryInference,
        enteredCategoryText: enteredText,
        isProductActive: product.state === ProductState.ACTIVE,
      })
    : ({ kind: CategorySuggestionDisplayKind.HIDDEN } as const);
  const isReflectable =
    reflection.isOffered && isReflectionOffered(fieldName, listingFields[fieldName], enteredText);
  return (
    <ScreenWindow
      isOpen={saving.isFieldOpen}
      onOpenChange={(isOpen) => {
        if (!isOpen) saving.closeField();
      }}
      title={`${displayName}の${label}`}
      centerWindowClassName="max-w-md"
      showsCloseMark
    >
      <WindowClosingHold isSending={isBusy} />
      <div className="flex flex-col gap-3">
        <PlatformSheetFieldChooser
          platformName={displayName}
          fieldInput={fieldInput}
          choosing={choosing}
          enteredText={enteredText}
          categorySuggestion={categorySuggestion}
          categoryInferenceKind={isCategory ? categoryInference.categoryInferenceKind : null}
          onCategoryTreeOpened={
            isCategory
              ? categoryTreeOpeningHandlerOf(
                  ports.categoryInferenceBringingForwardPort,
                  platformCode,
                  categorySuggestion,
                )
              : undefined
          }
          isDisabled={isBusy}
          onChoose={(value) => saving.chooseValue(entry, value)}
        />
        {notice && <ScreenNoticeLine notice={notice} />}
        {isReflectable && (
          <ListingFieldReflectionButton
            isBusy={isBusy}
            onPress={() => void reflection.reflectByButton(fieldName)}
          />
        )}
        <ListingFieldReflectionLines lines={reflection.lines} />
      </div>
    </ScreenWindow>
  );
}

/** What a press on the price line opens, and the way to prices of the marketplace's own. */
function PriceEditing({
  ports: { productDetailServerPort: serverPort },
  product,
  readingNumber,
  account,
  platformCode,
  displayName,
  price: { look, fields },
  isOpen,
  onClose,
}: PlatformSheetFieldLinesInputs & {
  readonly price: PlatformLinePrice;
  readonly isOpen: boolean;
  readonly onClose: () => void;
}) {
  switch (look) {
    case PlatformLinePriceLook.PRICE_FIELDS:
      return (
        serverPort && (
          <PlatformLinePriceWindow
            isOpen={isOpen}
            onClose={onClose}
            product={product}
            serverPort={serverPort}
            readingNumber={readingNumber}
            account={account}
            fields={fields}
            platformName={displayName}
          />
        )
      );
    case PlatformLinePriceLook.PLATFORM_PRICE_SETTING_LINK:
      return <PlatformPriceSettingLink productId={product.productId} platformCode={platformCode} />;
    case PlatformLinePriceLook.READ_ONLY:
      return null;
  }
}
