import type { ReactNode } from 'react';
import { SearchableChoicesStateKind } from '#screens/catalogue/choices/searchableChoices.ts';
import { searchableChoiceOfShippingMethod } from '#screens/catalogue/choices/settingChoiceField.ts';
import {
  ListingFieldOptionsField,
  type ShippingMethodOption,
  shownShippingMethodsOf,
} from '#screens/catalogue/listingFieldChoices/listingFieldOptionsDisplay.ts';
import { useContentStableChoicesState } from '#screens/kit/choicePickers/ChoiceSelectField.tsx';
import { SearchableChoiceField } from '#screens/kit/choicePickers/SearchableChoiceField.tsx';
import { ListingFieldOptionsReading } from './ListingFieldOptionsReading.tsx';
import type { ListingFieldOptionsPort } from './useListingFieldOptionsAnswer.ts';

const FIELD_LABEL = '配送方法';

type ShippingMethodOptionsReadingInputs = {
  readonly platformCode: string;
  readonly platformName: string;
  readonly optionsPort: Pick<ListingFieldOptionsPort, 'readShippingMethodOptions'>;
  readonly children: (shippingMethodOptions: readonly ShippingMethodOption[]) => ReactNode;
};

export function ShippingMethodOptionsReading({
  optionsPort,
  ...inputs
}: ShippingMethodOptionsReadingInputs) {
  return (
    <ListingFieldOptionsReading
      field={ListingFieldOptionsField.SHIPPING_METHOD}
      readOptions={(code) => optionsPort.readShippingMethodOptions(code)}
      {...inputs}
    />
  );
}

type ShippingMethodSelectInputs = {
  readonly shippingMethodOptions: readonly ShippingMethodOption[];
  /** Null when nothing is chosen. */
  readonly shippingMethod: string | null;
  readonly isDisabled?: boolean;
  /** Called when the method changes. */
  readonly onChoose: (shippingMethod: string) => void;
  readonly label?: ReactNode;
  readonly accessibleName?: string;
};

export function ShippingMethodSelect({
  shippingMethodOptions,
  shippingMethod,
  isDisabled,
  onChoose,
  label = '選ぶ配送方法',
  accessibleName = typeof label === 'string' ? label : FIELD_LABEL,
}: ShippingMethodSelectInputs) {
  const choicesState = useContentStableChoicesState({
    kind: SearchableChoicesStateKind.CHOOSABLE,
    choices: shownShippingMethodsOf(shippingMethodOptions).map(searchableChoiceOfShippingMethod),
  });
  return (
    <SearchableChoiceField
      label={label}
      accessibleName={accessibleName}
      fieldLabel={FIELD_LABEL}
      choicesState={choicesState}
      chosenValue={shippingMethod}
      isDisabled={isDisabled}
      onChoose={(chosenMethod) => {
        if (chosenMethod !== shippingMethod) onChoose(chosenMethod);
      }}
    />
  );
}
