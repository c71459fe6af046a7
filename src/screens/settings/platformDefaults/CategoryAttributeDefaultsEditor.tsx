import { type ReactNode, useEffect, useId, useState } from 'react';
import { SearchableChoicesStateKind } from '#screens/catalogue/choices/searchableChoices.ts';
import { categoryAttributeDefaultsHeadingOf } from '#screens/catalogue/settings/categoryAttributeMasterName.ts';
import { Checkbox } from '#screens/kit/basics/Checkbox.tsx';
import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { SearchableChoiceList } from '#screens/kit/choiceLists/SearchableChoiceList.tsx';
import { ChoicePickerField } from '#screens/kit/choicePickers/ChoicePickerField.tsx';
import { useContentStableChoicesState } from '#screens/kit/choicePickers/ChoiceSelectField.tsx';
import { FoldHeading } from '#screens/kit/layouts/FoldHeading.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import {
  type CategoryAttributeCatalogReading,
  CategoryAttributeCatalogReadingKind,
  type CategoryAttributeMasterPort,
  readCategoryAttributeCatalog,
} from '../categoryAttributes/categoryAttributeCatalogPolicy.ts';
import {
  CATEGORY_ATTRIBUTE_DEFAULT_NOT_SET_TEXT,
  type CategoryAttributeDefault,
  chosenValueIdsOfDefaultChoice,
  describeCategoryAttributeDefaults,
  describeSingleValueDefaultChoosing,
  sellerPlatformPreferenceEditOfCategoryAttribute,
} from '../categoryAttributes/categoryAttributeDefaults.ts';
import type { PlatformPreferenceEditing } from './useSellerPlatformPreferenceEdit.ts';

type CategoryAttributeDefaultsInputs = {
  readonly masterPort: CategoryAttributeMasterPort;
  readonly platformCode: string;
  readonly editing: PlatformPreferenceEditing;
};

type ReadCatalog = Extract<
  CategoryAttributeCatalogReading,
  { readonly kind: CategoryAttributeCatalogReadingKind.READ }
>;

/** Defaults for what the marketplace asks of an item, whatever its category. */
export function CategoryAttributeDefaultsEditor(inputs: CategoryAttributeDefaultsInputs) {
  const catalog = useCatalog(inputs.masterPort, inputs.platformCode);
  switch (catalog?.kind) {
    case CategoryAttributeCatalogReadingKind.READ:
      return <DefaultsOfCatalog {...inputs} catalog={catalog} />;
    case CategoryAttributeCatalogReadingKind.UNREADABLE:
      return <ScreenNoticeLine notice={catalog.notice} />;
    case CategoryAttributeCatalogReadingKind.NOT_DECLARED:
    case undefined:
      return null;
  }
}

function useCatalog(
  masterPort: CategoryAttributeMasterPort,
  platformCode: string,
): CategoryAttributeCatalogReading | null {
  const [catalog, setCatalog] = useState<CategoryAttributeCatalogReading | null>(null);
  useEffect(() => {
    let isWanted = true;
    void readCategoryAttributeCatalog(masterPort, platformCode).then((reading) => {
      if (isWanted) setCatalog(reading);
    });
    return () => {
      isWanted = false;
      setCatalog(null);
    };
  }, [masterPort, platformCode]);
  return catalog;
}

function DefaultsOfCatalog({
  catalog: { masterName, attributeChoices },
  platformCode,
  editing,
}: CategoryAttributeDefaultsInputs & { readonly catalog: ReadCatalog }) {
  const [isOpen, setIsOpen] = useState(false);
  const { attributeDefaults, valuesNotInMaster } = describeCategoryAttributeDefaults(
    attributeChoices,
    editing.currentDefaultListingFields,
  );
  useWarningOfUnknownValues(platformCode, JSON.stringify(valuesNotInMaster));
  const heading = categoryAttributeDefaultsHeadingOf(masterName);
  const fieldOf = (attribute: CategoryAttributeDefault) => (
    <AttributeField key={attribute.attributeId} attribute={attribute} editing={editing} />
  );
  return (
    <div>
      <FoldHeading
        label={heading}
        contentText={null}
        isOpen={isOpen}
        onPress={() => setIsOpen(!isOpen)}
        trailing={
          <InfoHint label={heading}>
            新しく出品するとき、カテゴリにある項目に使います。商品ごとに選んだ値が優先です。
          </InfoHint>
        }
      />
      {isOpen && (
        <div className="flex flex-col gap-3">
          {genreRunsOf(attributeDefaults).map(({ genreLabel, attributes }) =>
            genreLabel === null ? (
              <Fields key={attributes[0]?.attributeId}>{attributes.map(fieldOf)}</Fields>
            ) : (
              <Genre
                key={attributes[0]?.attributeId}
                genreLabel={genreLabel}
                attributes={attributes}
              >
                {attributes.map(fieldOf)}
              </Genre>
            ),
          )}
        </div>
      )}
    </div>
  );
}

function Genre({
  genreLabel,
  attributes,
  children,
}: {
  readonly genreLabel: string;
  readonly attributes: readonly CategoryAttributeDefault[];
  readonly children: ReactNode;
}) {
  const [isOpen, setIsOpen] = useState(false);
  const chosenCount = attributes.filter(({ chosenValueIds }) => chosenValueIds.length > 0).length;
  return (
    <div className="rounded-lg border border-line px-3">
      <FoldHeading
        label={genreLabel}
        contentText={
          chosenCount === 0
            ? String(attributes.length)
            : `${attributes.length}・${chosenCount}件設定`
        }
        isOpen={isOpen}
        onPress={() => setIsOpen(!isOpen)}
      />
      {isOpen && <Fields>{children}</Fields>}
    </div>
  );
}

function Fields({ children }: { readonly children: ReactNode }) {
  return <div className="grid gap-3 pb-3 @min-[30rem]/placement:grid-cols-2">{children}</div>;
}

function AttributeField({
  attribute,
  editing,
}: {
  readonly attribute: CategoryAttributeDefault;
  readonly editing: PlatformPreferenceEditing;
}) {
  const choose = (chosenValueIds: readonly string[]) =>
    void editing.requestEdit((current) =>
      sellerPlatformPreferenceEditOfCategoryAttribute(current, {
        attributeDefault: attribute,
        chosenValueIds,
      }),
    );
  const Field = attribute.isMultiple ? ValueChecks : ValuePicker;
  return <Field attribute={attribute} isDisabled={editing.isSending} onChoose={choose} />;
}

type ValueFieldInputs = {
  readonly attribute: CategoryAttributeDefault;
  readonly isDisabled: boolean;
  readonly onChoose: (chosenValueIds: readonly string[]) => void;
};

function ValueChecks({
  attribute: { label, valueChoices, chosenValueIds },
  isDisabled,
  onChoose,
}: ValueFieldInputs) {
  const idStart = useId();
  return (
    <fieldset className="flex min-w-0 flex-col gap-1">
      <legend className={fieldLabelClass}>{label}</legend>
      <div className="flex flex-wrap gap-x-4">
        {valueChoices.map(({ valueId, label: valueLabel }) => (
          <div key={valueId} className="flex min-h-8 items-center gap-2 pointer-coarse:min-h-11">
            <Checkbox
              id={`${idStart}${valueId}`}
              checked={chosenValueIds.includes(valueId)}
              disabled={isDisabled}
              onCheckedChange={(checked) =>
                onChoose([
                  ...chosenValueIds.filter((chosenId) => chosenId !== valueId),
                  ...(checked === true ? [valueId] : []),
                ])
              }
            />
            <label htmlFor={`${idStart}${valueId}`} className="text-sm">
              {valueLabel}
            </label>
          </div>
        ))}
      </div>
    </fieldset>
  );
}

function ValuePicker({ attribute, isDisabled, onChoose }: ValueFieldInputs) {
  const { label } = attribute;
  const { choices, chosenValue, chosenText } = describeSingleValueDefaultChoosing(attribute);
  const choicesState = useContentStableChoicesState({
    kind: SearchableChoicesStateKind.CHOOSABLE,
    choices,
  });
  return (
    <ChoicePickerField
      label={label}
      accessibleName={label}
      chosenText={chosenText}
      unsetText={CATEGORY_ATTRIBUTE_DEFAULT_NOT_SET_TEXT}
      isDisabled={isDisabled}
    >
      {(closePicker, openingNumber) => (
        <SearchableChoiceList
          key={openingNumber}
          accessibleName={label}
          fieldLabel={label}
          choicesState={choicesState}
          chosenValue={chosenValue}
          isDisabled={isDisabled}
          onChoose={(pickedValue) => {
            onChoose(chosenValueIdsOfDefaultChoice(pickedValue));
            closePicker();
          }}
        />
      )}
    </ChoicePickerField>
  );
}

/** Neighbours of one genre stand together. */
function genreRunsOf(attributeDefaults: readonly CategoryAttributeDefault[]) {
  const runs: { genreLabel: string | null; attributes: CategoryAttributeDefault[] }[] = [];
  for (const attribute of attributeDefaults) {
    const run = runs.at(-1);
    if (run?.genreLabel === attribute.genreLabel) run.attributes.push(attribute);
    else runs.push({ genreLabel: attribute.genreLabel, attributes: [attribute] });
  }
  return runs;
}

/** Unknown values stay stored, yet no field shows them. */
function useWarningOfUnknownValues(platformCode: string, valuesNotInMaster: string): void {
  useEffect(() => {
    if (valuesNotInMaster === '[]') return;
    console.warn(
      `[settingsScreen] ${platformCode} の属性の既定にマスタに無い値が残っている（欄に出さない）`,
      valuesNotInMaster,
    );
  }, [platformCode, valuesNotInMaster]);
}
