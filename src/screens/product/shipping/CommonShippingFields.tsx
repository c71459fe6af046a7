import type { SettingChoiceField } from '#screens/catalogue/choices/settingChoiceField.ts';
import { SummaryListFrame } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import type { ShippingDifferentValueNotice } from '#screens/catalogue/product/shippingDifferenceNotices.ts';
import {
  type productShippingUnsetNoticeOf,
  SHIPPING_SETTING_NAME_LABELS,
  SHIPPING_SETTING_NAMES,
  type ShippingSettingName,
} from '#screens/catalogue/product/shippingValues.ts';
import { ChoiceSelectField } from '#screens/kit/choicePickers/ChoiceSelectField.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import {
  ChangeSellerDefaultsLink,
  SellerDefaultsLead,
  SetSellerDefaultsLink,
  type SettingsWay,
} from '../fields/SettingsOpeningLink.tsx';
import {
  ShippingDifferentValueNoticeList,
  ShippingUnsetNoticeBlock,
} from './ShippingDifferentValueNoticeList.tsx';

/** How a product is shipped wherever a marketplace has no value of its own. */
export function CommonShippingFields({
  fields,
  undecidedNames,
  onChoose,
  differentValueNotices,
  payerChangeLines,
  unsetNotice,
  sellerDefaultsWay,
}: {
  readonly fields: Readonly<Record<ShippingSettingName, SettingChoiceField<string>>>;
  readonly undecidedNames: readonly ShippingSettingName[];
  readonly onChoose: (name: ShippingSettingName, value: string) => void;
  readonly differentValueNotices: readonly ShippingDifferentValueNotice[];
  readonly payerChangeLines: React.ReactNode;
  readonly unsetNotice: ReturnType<typeof productShippingUnsetNoticeOf>;
  readonly sellerDefaultsWay: SettingsWay;
}) {
  return (
    <div className="flex flex-col gap-3">
      <SellerDefaultsLead text="この商品の配送です。（既定）の付いた値は、設定の「出品の既定値」から入っています。" />
      <SummaryLineList listLabel="配送" frame={SummaryListFrame.PANEL}>
        {SHIPPING_SETTING_NAMES.map((name) => (
          <ChoiceSelectField
            key={name}
            label={SHIPPING_SETTING_NAME_LABELS[name]}
            field={fields[name]}
            isUndecided={undecidedNames.includes(name)}
            onChoose={(value) => onChoose(name, value)}
          />
        ))}
      </SummaryLineList>
      <ShippingDifferentValueNoticeList notices={differentValueNotices} />
      {payerChangeLines}
      {unsetNotice ? (
        <>
          <ShippingUnsetNoticeBlock notice={unsetNotice} />
          <SetSellerDefaultsLink way={sellerDefaultsWay} />
        </>
      ) : (
        <ChangeSellerDefaultsLink
          way={sellerDefaultsWay}
          destinationText="設定の「出品の既定値」を開きます"
          wideExplanationText="（既定）の付いた値は、設定の「出品の既定値」から入っています。"
        />
      )}
    </div>
  );
}
