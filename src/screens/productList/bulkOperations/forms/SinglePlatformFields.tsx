import { ShippingMethodChoice } from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import {
  platformNameOf,
  platformsInSellerOrder,
} from '#screens/catalogue/platforms/platformNames.ts';
import { AutoRelistChoice } from '#screens/catalogue/product/autoRelist.ts';
import { SelectField } from '#screens/kit/fields/SelectField.tsx';
import { CategoryPickerFieldOfPlatform } from '#screens/kit/listingFieldOptions/CategoryPickerField.tsx';
import {
  ShippingMethodOptionsReading,
  ShippingMethodSelect,
} from '#screens/kit/listingFieldOptions/ShippingMethodSelect.tsx';
import type {
  AdoptForm,
  AutoRelistForm,
  CategoryForm,
  OnOffChoice,
  ShippingMethodForm,
} from '../bulkSinglePlatformFormPolicy.ts';
import { type BulkFieldsInputs, choiceOf, fieldRowClass, optionsOfTexts } from './bulkFields.tsx';

const SHIPPING_METHOD_CHOICE_TEXTS: Readonly<Record<ShippingMethodChoice, string>> = {
  VALUE: '配送方法を指定',
  INHERIT: '既定に戻す',
};

const AUTO_RELIST_CHOICE_TEXTS: Readonly<Record<OnOffChoice, string>> = {
  ENABLED: 'ON にする',
  DISABLED: 'OFF にする',
};

export function CategoryFields(inputs: BulkFieldsInputs<CategoryForm>) {
  const { context, form, isDisabled, onChange } = inputs;
  const { platformCode } = form;
  const optionsPort = context.ports.bulkOperationPorts?.listingFieldOptionsPort;
  return (
    <div className="flex flex-col gap-4">
      <SinglePlatformSelect
        {...inputs}
        onChoose={(chosen) => onChange({ platformCode: chosen, categoryId: null })}
      />
      {platformCode !== null && optionsPort && (
        <CategoryPickerFieldOfPlatform
          key={platformCode}
          label="カテゴリ"
          optionsPort={optionsPort}
          platformCode={platformCode}
          platformName={platformNameOf(platformCode, context.selectedPlatforms)}
          categoryId={form.categoryId}
          isDisabled={isDisabled}
          onChoose={(categoryId) => onChange({ ...form, categoryId })}
        />
      )}
    </div>
  );
}

export function ShippingMethodFields(inputs: BulkFieldsInputs<ShippingMethodForm>) {
  const { context, form, isDisabled, onChange } = inputs;
  const { choice, platformCode, shippingMethod } = form;
  const optionsPort = context.ports.bulkOperationPorts?.listingFieldOptionsPort;
  return (
    <div className="flex flex-col gap-4">
      <SinglePlatformSelect
        {...inputs}
        onChoose={(chosen) =>
          onChange({
            platformCode: chosen,
            choice: ShippingMethodChoice.SPECIFIED_METHOD,
            shippingMethod: null,
          })
        }
      />
      {platformCode !== null && optionsPort && (
        <ShippingMethodOptionsReading
          key={platformCode}
          optionsPort={optionsPort}
          platformCode={platformCode}
          platformName={platformNameOf(platformCode, context.selectedPlatforms)}
        >
          {(shippingMethodOptions) => (
            <>
              <SelectField
                label="配送方法"
                value={choice}
                options={optionsOfTexts(SHIPPING_METHOD_CHOICE_TEXTS)}
                isDisabled={isDisabled}
                onChange={(value) => {
                  const chosen = choiceOf(ShippingMethodChoice, value);
                  if (chosen) onChange({ ...form, choice: chosen });
                }}
              />
              {choice === ShippingMethodChoice.SPECIFIED_METHOD && (
                <div className="flex flex-col gap-2">
                  <ShippingMethodSelect
                    shippingMethodOptions={shippingMethodOptions}
                    shippingMethod={shippingMethod}
                    isDisabled={isDisabled}
                    onChoose={(chosen) => onChange({ ...form, shippingMethod: chosen })}
                  />
                  <p className="text-xs text-ink-faint">送料の負担が合わない商品は変更しません。</p>
                </div>
              )}
            </>
          )}
        </ShippingMethodOptionsReading>
      )}
    </div>
  );
}

export function AutoRelistFields(inputs: BulkFieldsInputs<AutoRelistForm>) {
  const { form, isDisabled, onChange } = inputs;
  return (
    <div className={fieldRowClass}>
      <SinglePlatformSelect
        {...inputs}
        onChoose={(platformCode) => onChange({ ...form, platformCode })}
      />
      <SelectField
        label="自動再出品"
        placeholder="選んでください"
        value={form.autoRelistChoice ?? ''}
        options={optionsOfTexts(AUTO_RELIST_CHOICE_TEXTS)}
        isDisabled={isDisabled}
        onChange={(value) =>
          onChange({
            ...form,
            autoRelistChoice: choiceOf<OnOffChoice>(
              { ENABLED: AutoRelistChoice.ENABLED, DISABLED: AutoRelistChoice.DISABLED },
              value,
            ),
          })
        }
      />
    </div>
  );
}

export function AdoptFields(inputs: BulkFieldsInputs<AdoptForm>) {
  return (
    <SinglePlatformSelect
      {...inputs}
      onChoose={(platformCode) => inputs.onChange({ platformCode, uncheckedProductIds: [] })}
    />
  );
}

function SinglePlatformSelect({
  context,
  form,
  isDisabled,
  onChoose,
}: Pick<
  BulkFieldsInputs<{ readonly platformCode: string | null }>,
  'context' | 'form' | 'isDisabled'
> & {
  readonly onChoose: (platformCode: string | null) => void;
}) {
  return (
    <SelectField
      label="フリマ"
      placeholder="フリマを選んでください"
      value={form.platformCode ?? ''}
      options={platformsInSellerOrder(context.selectedPlatforms).map(
        ({ platformCode, platformName }) => ({ value: platformCode, label: platformName }),
      )}
      isDisabled={isDisabled}
      onChange={(value) => onChoose(value || null)}
    />
  );
}
