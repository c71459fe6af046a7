import {
  SHIPPING_EDIT_FIELD_NAMES,
  SHIPPING_SETTING_NAME_LABELS,
  SHIPPING_SETTING_NAMES,
} from '#screens/catalogue/product/shippingValues.ts';
import { SettingValueText } from '#screens/kit/choiceFields/SettingValueText.tsx';
import { ChoiceSelectField } from '#screens/kit/choicePickers/ChoiceSelectField.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import {
  bulkShippingRestoringNoticesOf,
  bulkShippingSettingFieldOf,
  type ShippingSettingsForm,
} from '../bulkShippingFormPolicy.ts';
import type { BulkFieldsInputs } from './bulkFields.tsx';

export function ShippingFields({
  context: { sellerSettings },
  form,
  isDisabled,
  onChange,
}: BulkFieldsInputs<ShippingSettingsForm>) {
  return (
    <SummaryLineList listLabel="配送の設定">
      {SHIPPING_SETTING_NAMES.map((name) => {
        const fieldName = SHIPPING_EDIT_FIELD_NAMES[name];
        const value = form[fieldName];
        const notices = bulkShippingRestoringNoticesOf(name, value, sellerSettings);
        return (
          <ChoiceSelectField
            key={name}
            label={SHIPPING_SETTING_NAME_LABELS[name]}
            field={bulkShippingSettingFieldOf(name, value, sellerSettings)}
            isDisabled={isDisabled}
            note={
              notices.length > 0 &&
              notices.map((parts) => (
                <span key={parts.map(({ text }) => text).join('')} className="block">
                  <SettingValueText parts={parts} />
                </span>
              ))
            }
            onChoose={(chosen) => onChange({ ...form, [fieldName]: chosen })}
          />
        );
      })}
    </SummaryLineList>
  );
}
