import {
  type ListingFieldCandidates,
  listingFieldCandidatesOf,
} from '#screens/catalogue/listingFieldChoices/listingFieldCandidates.ts';
import { choicesReadingProgressOf } from '#screens/catalogue/listingFieldChoices/listingFieldChoices.ts';
import {
  choiceWayWithKeptPlatformAppOnlyChoiceOf,
  FieldChoiceWayKind,
  fieldChoiceWayOf,
} from '#screens/catalogue/listingFieldChoices/listingFieldChoiceWay.ts';
import { editingWayOf } from '#screens/catalogue/listingFieldChoices/listingFieldEditingWay.ts';
import {
  LISTING_FIELD_INPUTS_BY_PLATFORM,
  type ListingFieldInput,
} from '#screens/catalogue/listingFieldChoices/listingFieldInputs.ts';
import { listingFieldTextsOf } from '#screens/catalogue/product/listingFieldValues.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import {
  useListingFieldChoicesReading,
  useListingFieldChoicesReadingState,
} from '#screens/productFields/useListingFieldChoicesReading.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import { appliedTextsOf, type EnteredListingFields } from './enteredListingFields.ts';

/** The lists that the server keeps for each marketplace; null where the screen can't read them. */
export type ListingFieldOptionsDisplays = Parameters<typeof editingWayOf>[0]['optionsDisplays'];

/** Gives what each field can be set to, with the other fields as they are entered. */
export function useListingFieldCandidates({
  ports,
  platformCode,
  listingSetting,
  entered,
  optionsDisplays,
}: {
  readonly ports: Pick<ListingScreenPorts, 'listingFieldChoicesPort'>;
  readonly platformCode: string;
  readonly listingSetting: Pick<
    ListingSetting,
    'listingFields' | 'listingFieldsToSend' | 'shippingSettings'
  >;
  readonly entered: EnteredListingFields;
  readonly optionsDisplays: ListingFieldOptionsDisplays;
}): (fieldInput: ListingFieldInput, enteredText: string) => ListingFieldCandidates {
  const { listingFields, shippingSettings } = listingSetting;
  const appliedTexts = appliedTextsOf(platformCode, listingSetting, entered);
  const reading = useListingFieldChoicesReading(
    ports.listingFieldChoicesPort,
    platformCode,
    appliedTexts,
    useListingFieldChoicesReadingState(),
  );
  const choicesReadingProgress = choicesReadingProgressOf(
    ports.listingFieldChoicesPort !== undefined,
    reading,
  );
  const savedTexts = listingFieldTextsOf(platformCode, listingFields);
  const labelOf = (fieldName: string) =>
    LISTING_FIELD_INPUTS_BY_PLATFORM[platformCode]?.find((one) => one.fieldName === fieldName)
      ?.label ?? null;

  return (fieldInput, enteredText) => {
    const { fieldName } = fieldInput;
    const choiceWay = choiceWayWithKeptPlatformAppOnlyChoiceOf(
      fieldChoiceWayOf(fieldName, reading, appliedTexts),
      {
        fieldName,
        reading,
        savedValueText: savedTexts[fieldName] ?? '',
        listingFieldValues: listingFields,
      },
    );
    return listingFieldCandidatesOf({
      choiceWay,
      editingWay: editingWayOf({ fieldInput, optionsDisplays, choicesReadingProgress }),
      enteredText,
      effectiveShippingPayer: shippingSettings?.payer.effectiveValue ?? null,
      dependsOnFieldLabel:
        choiceWay?.kind === FieldChoiceWayKind.WAITING_FOR_FIELD
          ? labelOf(choiceWay.dependsOnFieldName)
          : null,
    });
  };
}
