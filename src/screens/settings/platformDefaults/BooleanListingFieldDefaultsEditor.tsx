import { useId } from 'react';
import { Checkbox } from '#screens/kit/basics/Checkbox.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import {
  describeBooleanListingFieldDefaults,
  sellerPlatformPreferenceEditOf,
} from './booleanListingFieldDefaults.ts';
import type { PlatformPreferenceEditing } from './useSellerPlatformPreferenceEdit.ts';

export function BooleanListingFieldDefaultsEditor({
  platformCode,
  editing,
}: {
  readonly platformCode: string;
  readonly editing: PlatformPreferenceEditing;
}) {
  const idStart = useId();
  const fields = describeBooleanListingFieldDefaults(
    platformCode,
    editing.currentDefaultListingFields,
  );
  if (fields.length === 0) return null;
  return (
    <div className="flex flex-col gap-1">
      {fields.map(({ fieldName, label, hint, isChecked }) => (
        <div key={fieldName} className="flex min-h-8 items-center gap-2">
          <Checkbox
            id={`${idStart}${fieldName}`}
            checked={isChecked}
            disabled={editing.isSending}
            onCheckedChange={(checked) =>
              editing.requestEdit((current) =>
                sellerPlatformPreferenceEditOf(current, { fieldName, isChecked: checked === true }),
              )
            }
          />
          <label htmlFor={`${idStart}${fieldName}`} className="text-sm">
            {label}
          </label>
          <InfoHint label={label}>{hint}</InfoHint>
        </div>
      ))}
    </div>
  );
}
