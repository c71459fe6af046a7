import type { CandidatesPort } from '#screens/catalogue/listingFieldChoices/categoryFit.ts';
import {
  ListingFieldCandidateKind,
  type ListingFieldCandidates,
  listingFieldCandidatesOf,
} from '#screens/catalogue/listingFieldChoices/listingFieldCandidates.ts';
import { choicesReadingProgressOf } from '#screens/catalogue/listingFieldChoices/listingFieldChoices.ts';
import {
  FieldChoiceWayKind,
  fieldChoiceWayOf,
} from '#screens/catalogue/listingFieldChoices/listingFieldChoiceWay.ts';
import { editingWayOf } from '#screens/catalogue/listingFieldChoices/listingFieldEditingWay.ts';
import type { ListingFieldInput } from '#screens/catalogue/listingFieldChoices/listingFieldInputs.ts';
import {
  ListingFieldOptionsDisplayKind,
  ListingFieldOptionsField,
  listingFieldOptionsDisplayOf,
} from '#screens/catalogue/listingFieldChoices/listingFieldOptionsDisplay.ts';
import {
  useListingFieldChoicesReading,
  useListingFieldChoicesReadingState,
} from '#screens/productFields/useListingFieldChoicesReading.ts';
import type { ListingFieldChoicesPort } from '#screens/server/listingFields/listingFieldChoicesServer.ts';
import {
  listingFieldDefaultInputsOf,
  listingFieldDefaultTextsOf,
  noneChosenDefaultFieldNamesOf,
} from './listingFieldDefaults.ts';
import {
  dependentFieldNamesOf,
  type ListingFieldDefaultChoice,
  listingFieldDefaultsEditOf,
} from './listingFieldDefaultsEdit.ts';
import type { PlatformPreferenceEditing } from './useSellerPlatformPreferenceEdit.ts';
import {
  type ShippingMethodOptionsPort,
  useShippingMethodOptionsAnswer,
} from './useShippingMethodOptionsAnswer.ts';

/** Where the choices come from. A screen may lack any of them. */
export type ListingFieldDefaultPorts = {
  readonly listingFieldChoicesPort?: ListingFieldChoicesPort;
  readonly listingFieldOptionsPort?: ShippingMethodOptionsPort;
  readonly listingFieldCandidatesPort?: CandidatesPort;
};

export type ListingFieldDefaultLineGroup = {
  readonly platformCode: string;
  readonly platformName: string;
  readonly ports: ListingFieldDefaultPorts;
  /** Null when it isn't known: then no shipping method is left out. */
  readonly effectiveShippingPayer: 'SELLER' | 'BUYER' | null;
  readonly editing: PlatformPreferenceEditing;
};

export type ListingFieldDefaultLine = {
  readonly lineGroup: ListingFieldDefaultLineGroup;
  readonly fieldInput: ListingFieldInput;
  readonly candidates: ListingFieldCandidates;
  readonly enteredText: string;
  readonly isNoneChosen: boolean;
  /** Gives whether the choice is saved. */
  readonly choose: (choice: ListingFieldDefaultChoice) => Promise<boolean>;
};

/** The fields that can be decided now, each with what it offers. */
export function useListingFieldDefaultLines(
  lineGroup: ListingFieldDefaultLineGroup,
): readonly ListingFieldDefaultLine[] {
  const { platformCode, ports, effectiveShippingPayer, editing } = lineGroup;
  const { currentDefaultListingFields } = editing;
  const enteredTexts = listingFieldDefaultTextsOf(platformCode, currentDefaultListingFields);
  const noneChosenNames = noneChosenDefaultFieldNamesOf(platformCode, currentDefaultListingFields);
  const inputs = listingFieldDefaultInputsOf(platformCode);
  const reading = useListingFieldChoicesReading(
    ports.listingFieldChoicesPort,
    platformCode,
    enteredTexts,
    useListingFieldChoicesReadingState(),
  );
  const optionsAnswer = useShippingMethodOptionsAnswer(platformCode, ports.listingFieldOptionsPort);
  const optionsDisplays = ports.listingFieldOptionsPort
    ? {
        // No default field is a category.
        category: { kind: ListingFieldOptionsDisplayKind.READING } as const,
        shippingMethod: listingFieldOptionsDisplayOf(
          ListingFieldOptionsField.SHIPPING_METHOD,
          optionsAnswer,
          lineGroup.platformName,
        ),
      }
    : null;

  return inputs
    .map((fieldInput) => {
      const { fieldName } = fieldInput;
      const enteredText = enteredTexts[fieldName] ?? '';
      const choiceWay = fieldChoiceWayOf(fieldName, reading, enteredTexts);
      const awaitedFieldName =
        choiceWay?.kind === FieldChoiceWayKind.WAITING_FOR_FIELD
          ? choiceWay.dependsOnFieldName
          : null;
      return {
        lineGroup,
        fieldInput,
        candidates: listingFieldCandidatesOf({
          choiceWay,
          editingWay: editingWayOf({
            fieldInput,
            optionsDisplays,
            choicesReadingProgress: choicesReadingProgressOf(
              ports.listingFieldChoicesPort !== undefined,
              reading,
            ),
          }),
          enteredText,
          effectiveShippingPayer,
          dependsOnFieldLabel:
            inputs.find((input) => input.fieldName === awaitedFieldName)?.label ?? null,
        }),
        enteredText,
        isNoneChosen: noneChosenNames.includes(fieldName),
        choose: (choice: ListingFieldDefaultChoice) =>
          editing.requestEdit((current) =>
            listingFieldDefaultsEditOf({
              platformCode,
              currentDefaultListingFields: current,
              fieldName,
              choice,
              dependentFieldNames: dependentFieldNamesOf(reading, fieldName),
            }),
          ),
      };
    })
    .filter(({ candidates }) => candidates.kind !== ListingFieldCandidateKind.HIDDEN);
}
