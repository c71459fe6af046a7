import { SummaryListFrame } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { SHIPPING_SETTING_NAME_LABELS } from '#screens/catalogue/product/shippingValues.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { phraseWrappingTextClass } from '#screens/kit/basics/controlClasses.ts';
import { ChoiceSelectField } from '#screens/kit/choicePickers/ChoiceSelectField.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import {
  ChangeSellerDefaultsLink,
  SellerDefaultsLead,
  type SettingsWay,
} from '../fields/SettingsOpeningLink.tsx';
import type {
  ListingShippingSettings,
  PlatformShippingSettingField,
} from './platformShippingSettings.ts';
import { ShippingNeedsSettingLines, skippedValuesTextOf } from './ShippingSettingsLines.tsx';
import type { ShippingSettingChoosing } from './useShippingSettingChoosing.ts';

const SHIPPING_SOURCE_EXPLANATION =
  '（共通設定）はこの商品の共通設定、（既定）は設定の画面の値です。括弧の無い値は、このフリマだけの値です。';

export function ShippingSettingsEditor({
  platformName,
  shippingSettings,
  fields,
  choosing: { selectedValues, choose, isSaving, notice },
  payerChangeText,
  sellerDefaultsWay,
}: {
  readonly platformName: string;
  readonly shippingSettings: ListingShippingSettings;
  readonly fields: readonly PlatformShippingSettingField[];
  readonly choosing: ShippingSettingChoosing;
  readonly payerChangeText: string | null;
  readonly sellerDefaultsWay: SettingsWay;
}) {
  return (
    <div className={cn('flex flex-col gap-3', phraseWrappingTextClass)}>
      <SummaryLineList listLabel={`${platformName}の配送`} frame={SummaryListFrame.PANEL}>
        {fields.map(({ settingName, field }) => {
          const label = SHIPPING_SETTING_NAME_LABELS[settingName];
          return (
            <ChoiceSelectField
              key={settingName}
              label={label}
              accessibleName={`${platformName}の${label}`}
              field={{ ...field, selectedValue: selectedValues[settingName] }}
              note={skippedValuesTextOf(shippingSettings[settingName].skippedValues)}
              onChoose={(value) => choose(settingName, value)}
            />
          );
        })}
      </SummaryLineList>
      <ShippingNeedsSettingLines shippingSettings={shippingSettings} />
      {isSaving && (
        <p role="status" className="text-xs text-ink-faint">
          保存しています…
        </p>
      )}
      {payerChangeText && (
        <p role="status" className="text-xs text-warning">
          {payerChangeText}
        </p>
      )}
      {notice && <ScreenNoticeLine notice={notice} />}
      <SellerDefaultsLead text={SHIPPING_SOURCE_EXPLANATION} />
      <ChangeSellerDefaultsLink
        way={sellerDefaultsWay}
        destinationText="設定の「出品の既定値」を開きます"
        wideExplanationText={SHIPPING_SOURCE_EXPLANATION}
      />
    </div>
  );
}
