import { platformsInSellerOrder } from '#screens/catalogue/platforms/platformNames.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { SelectField } from '#screens/kit/fields/SelectField.tsx';
import { TextField } from '#screens/kit/fields/TextField.tsx';
import {
  BasePriceChangeKind,
  isAdjustingPlatformPrice,
  PlatformPriceChangeKind,
} from '#shared/priceChange/bulkPriceChangeParameters.ts';
import { PriceAdjustmentKind } from '#shared/priceChange/priceAdjustment.ts';
import {
  firstPricesTextOf,
  type PriceAdjustmentForm,
  type PriceForm,
  priceExampleTextOf,
  UNTOUCHED_PLATFORM_PRICE_FORM,
} from '../bulkPriceFormPolicy.ts';
import { type BulkFieldsInputs, choiceOf, fieldRowClass, optionsOfTexts } from './bulkFields.tsx';

const BASE_PRICE_KIND_TEXTS: Readonly<Record<BasePriceChangeKind, string>> = {
  UNCHANGED: '変えない',
  SET_TO: '金額を指定',
  ADJUST: '増減',
};

const PLATFORM_PRICE_KIND_TEXTS: Readonly<Record<PlatformPriceChangeKind, string>> = {
  KEEP_CURRENT_DIFFERENCE: '今の差のまま',
  ADJUST_FROM_BASE: '基準価格からの増減',
  ADJUST_FROM_CURRENT: '今の価格からの増減',
  KEEP_CURRENT_PRICE: '今の価格を保つ',
  CLEAR: 'フリマ別価格を消す',
};

const ADJUSTMENT_KIND_TEXTS: Readonly<Record<PriceAdjustmentKind, string>> = {
  PERCENT: '%',
  YEN: '円',
};

const ADJUSTMENT_LABEL = '増減の値';

export function PriceFields(inputs: BulkFieldsInputs<PriceForm>) {
  const { context, form, isDisabled, onChange } = inputs;
  const firstPricesText =
    context.isPlatformPriceEnabled && context.sellerSettings
      ? firstPricesTextOf(form, context.sellerSettings)
      : null;
  return (
    <div className="flex flex-col gap-4">
      <div className={fieldRowClass}>
        <SelectField
          label="基準価格"
          value={form.baseKind}
          options={optionsOfTexts(BASE_PRICE_KIND_TEXTS)}
          isDisabled={isDisabled}
          onChange={(value) => {
            const baseKind = choiceOf(BasePriceChangeKind, value);
            if (baseKind) onChange({ ...form, baseKind });
          }}
        />
        {form.baseKind === BasePriceChangeKind.SET_TO && (
          <TextField
            label="金額（円）"
            value={form.amountText}
            inputMode="numeric"
            isDisabled={isDisabled}
            shouldKeepEnterFromSubmitting
            onChange={(amountText) => onChange({ ...form, amountText })}
          />
        )}
        {form.baseKind === BasePriceChangeKind.ADJUST && (
          <AdjustmentFields
            label={ADJUSTMENT_LABEL}
            adjustment={form.baseAdjustment}
            settings={context.sellerSettings}
            isDisabled={isDisabled}
            onChange={(baseAdjustment) => onChange({ ...form, baseAdjustment })}
          />
        )}
      </div>
      {form.baseKind === BasePriceChangeKind.SET_TO && (
        <p className="text-xs text-ink-soft">種類ごとの価格も、すべてこの金額になります。</p>
      )}
      {firstPricesText && <p className="text-xs text-ink-soft">{firstPricesText}</p>}
      {context.isPlatformPriceEnabled && <PlatformPriceFields {...inputs} />}
    </div>
  );
}

function PlatformPriceFields({ context, form, isDisabled, onChange }: BulkFieldsInputs<PriceForm>) {
  return (
    <fieldset className="flex min-w-0 flex-col gap-3 border-t border-line pt-4">
      <legend className="contents text-sm font-semibold">フリマ別価格</legend>
      <div className={fieldRowClass}>
        {platformsInSellerOrder(context.selectedPlatforms).map(({ platformCode, platformName }) => {
          const platformForm = form.platformChanges[platformCode] ?? UNTOUCHED_PLATFORM_PRICE_FORM;
          const isAdjusting = isAdjustingPlatformPrice(platformForm.kind);
          const change = (changed: Partial<typeof platformForm>) =>
            onChange({
              ...form,
              platformChanges: {
                ...form.platformChanges,
                [platformCode]: { ...platformForm, ...changed },
              },
            });
          return (
            <div
              key={platformCode}
              // A marketplace with an adjustment to fill in takes the whole row.
              className={cn(isAdjusting && 'sm:col-span-full sm:grid-cols-subgrid', 'grid gap-3')}
            >
              <SelectField
                label={platformName}
                value={platformForm.kind}
                options={optionsOfTexts(PLATFORM_PRICE_KIND_TEXTS)}
                isDisabled={isDisabled}
                onChange={(value) => {
                  const kind = choiceOf(PlatformPriceChangeKind, value);
                  if (kind) change({ kind });
                }}
              />
              {isAdjusting && (
                <AdjustmentFields
                  label={`${platformName}の${ADJUSTMENT_LABEL}`}
                  adjustment={platformForm.adjustment}
                  baseForm={
                    platformForm.kind === PlatformPriceChangeKind.ADJUST_FROM_BASE
                      ? form
                      : undefined
                  }
                  settings={context.sellerSettings}
                  isDisabled={isDisabled}
                  onChange={(adjustment) => change({ adjustment })}
                />
              )}
            </div>
          );
        })}
      </div>
    </fieldset>
  );
}

function AdjustmentFields({
  label,
  adjustment,
  baseForm,
  settings,
  isDisabled,
  onChange,
}: {
  readonly label: string;
  readonly adjustment: PriceAdjustmentForm;
  /** Set where the adjustment starts from the base price that this form gives. */
  readonly baseForm?: PriceForm | undefined;
  readonly settings: BulkFieldsInputs<PriceForm>['context']['sellerSettings'];
  readonly isDisabled: boolean;
  readonly onChange: (adjustment: PriceAdjustmentForm) => void;
}) {
  const exampleText =
    settings && priceExampleTextOf(adjustment, settings.sellerCommonSettings, baseForm);
  return (
    <div className="grid grid-cols-[minmax(0,1fr)_5rem] items-end gap-2">
      <TextField
        label={label}
        value={adjustment.valueText}
        // An iPhone's keys for numbers lack the minus.
        inputMode="text"
        isDisabled={isDisabled}
        hint="下げるときは先頭に - を付けます（例 -10）。"
        shouldKeepEnterFromSubmitting
        onChange={(valueText) => onChange({ ...adjustment, valueText })}
      />
      <SelectField
        label="単位"
        accessibleName={`${label}の単位`}
        value={adjustment.kind}
        options={optionsOfTexts(ADJUSTMENT_KIND_TEXTS)}
        isDisabled={isDisabled}
        onChange={(value) => {
          const kind = choiceOf(PriceAdjustmentKind, value);
          if (kind) onChange({ ...adjustment, kind });
        }}
      />
      {exampleText && <p className="col-span-full text-xs text-ink-soft">{exampleText}</p>}
    </div>
  );
}
