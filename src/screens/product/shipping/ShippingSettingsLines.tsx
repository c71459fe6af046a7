import {
  SHIPPING_NEEDS_SETTING_TEXTS,
  SHIPPING_SETTING_SOURCE_LABELS,
  SHIPPING_VALUE_LABELS,
  UNKNOWN_SHIPPING_VALUE_LABEL,
} from '#screens/catalogue/product/productScreenWords.ts';
import {
  type EffectiveShippingSetting,
  SHIPPING_SETTING_NAME_LABELS,
  SHIPPING_SETTING_NAMES,
} from '#screens/catalogue/product/shippingValues.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { phraseWrappingTextClass } from '#screens/kit/basics/controlClasses.ts';
import type { ListingShippingSettings } from './platformShippingSettings.ts';

/** The values that are sent to a marketplace, only to be read. */
export function ShippingSettingsLines({
  shippingSettings,
}: {
  readonly shippingSettings: ListingShippingSettings | null;
}) {
  if (!shippingSettings) return null;
  return (
    <div className={cn('flex flex-col gap-1 text-xs', phraseWrappingTextClass)}>
      {SHIPPING_SETTING_NAMES.map((name) => (
        <p key={name}>
          <span className="text-ink-faint">{SHIPPING_SETTING_NAME_LABELS[name]}</span>{' '}
          {valueTextOf(shippingSettings[name])}
          {skippedValuesTextOf(shippingSettings[name].skippedValues)}
        </p>
      ))}
      <ShippingNeedsSettingLines shippingSettings={shippingSettings} />
    </div>
  );
}

/** Why the listing can't start. */
export function ShippingNeedsSettingLines({
  shippingSettings: { needsSettingReasons },
}: {
  readonly shippingSettings: ListingShippingSettings;
}) {
  return needsSettingReasons.map((reason) => (
    <p key={reason} className={cn('text-xs text-warning', phraseWrappingTextClass)}>
      {SHIPPING_NEEDS_SETTING_TEXTS[reason]}
    </p>
  ));
}

/** Empty when the marketplace takes every value. */
export function skippedValuesTextOf(skippedValues: readonly string[]): string {
  const labels = skippedValues.map(valueLabelOf).join('・');
  return labels && `（${labels}はこのフリマで選べません）`;
}

function valueTextOf({ effectiveValue, source }: EffectiveShippingSetting): string {
  if (effectiveValue === null) return '未設定';
  const sourceText = source === null ? '' : `（${SHIPPING_SETTING_SOURCE_LABELS[source]}）`;
  return `${valueLabelOf(effectiveValue)}${sourceText}`;
}

function valueLabelOf(value: string): string {
  return SHIPPING_VALUE_LABELS[value] ?? UNKNOWN_SHIPPING_VALUE_LABEL;
}
