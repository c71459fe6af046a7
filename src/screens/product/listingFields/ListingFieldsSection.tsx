import { useState } from 'react';
import { LISTING_FIELDS_SAVED_TEXT } from '#screens/catalogue/listingFieldChoices/listingFieldEditingWay.ts';
import type { ListingFieldOptionsPort } from '#screens/kit/listingFieldOptions/useListingFieldOptionsAnswer.ts';
import { ListingFieldReflectionLines } from './ListingFieldReflectionLines.tsx';
import { ListingFieldsForm, type ListingFieldsInputs } from './ListingFieldsForm.tsx';
import { ListingFieldsSaveTiming } from './listingFieldsSaveTiming.ts';
import type { ListingFieldOptionsDisplays } from './useListingFieldCandidates.ts';
import { useListingFieldOptionsDisplays } from './useListingFieldOptionsDisplays.ts';
import { useListingFieldReflection } from './useListingFieldReflection.ts';

/** What one marketplace needs to know of a product. Its key is the id of the listing setting. */
export function ListingFieldsSection(inputs: ListingFieldsInputs) {
  const { listingFieldOptionsPort } = inputs.ports;
  return listingFieldOptionsPort ? (
    <SectionWithOptions {...inputs} optionsPort={listingFieldOptionsPort} />
  ) : (
    <FormWithOutcomes {...inputs} optionsDisplays={null} />
  );
}

function SectionWithOptions({
  optionsPort,
  ...inputs
}: ListingFieldsInputs & { readonly optionsPort: ListingFieldOptionsPort }) {
  const { platformCode, displayName } = inputs;
  const optionsDisplays = useListingFieldOptionsDisplays(optionsPort, platformCode, displayName);
  return <FormWithOutcomes {...inputs} optionsDisplays={optionsDisplays} />;
}

/** The form, and under it what became of the last saving until the seller edits anew. */
function FormWithOutcomes(
  inputs: ListingFieldsInputs & { readonly optionsDisplays: ListingFieldOptionsDisplays },
) {
  const [isSavedTextShown, setIsSavedTextShown] = useState(false);
  const reflection = useListingFieldReflection({
    ports: inputs.ports,
    account: inputs.account,
    listingSettingId: inputs.listingSetting.listingSettingId,
    platformCode: inputs.platformCode,
    platformName: inputs.displayName,
  });
  return (
    <div className="flex flex-col gap-2">
      <ListingFieldsForm
        {...inputs}
        reflection={reflection}
        onEdited={() => {
          setIsSavedTextShown(false);
          reflection.clearLines();
        }}
        onSaved={(fieldValues, saveTiming) => {
          setIsSavedTextShown(saveTiming === ListingFieldsSaveTiming.ON_SAVE_PRESSED);
          void reflection.reflectAfterSaving(fieldValues);
        }}
      />
      {isSavedTextShown && (
        <p role="status" className="text-xs text-success">
          {LISTING_FIELDS_SAVED_TEXT}
        </p>
      )}
      <ListingFieldReflectionLines lines={reflection.lines} />
    </div>
  );
}
