import { type ReactNode, useState } from 'react';
import { shippingMethodClearingEditOf } from '#screens/catalogue/listingFieldChoices/shippingMethods.ts';
import { SummaryOpeningKind } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import { payerChangeNoticeOf } from '#screens/catalogue/product/payerChangeNotices.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import { SettingValueText } from '#screens/kit/choiceFields/SettingValueText.tsx';
import { SummaryLine } from '#screens/kit/summaryLines/SummaryLine.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import {
  ProductScreenFocusKind,
  productScreenPathOf,
} from '#screens/navigation/screenPaths/productScreenPath.ts';
import { SHIPPING_DEFAULTS_SETTINGS_PATH_IN_FRAME } from '#screens/navigation/screenPaths/settingsScreenPaths.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import {
  type ListingShippingSettings,
  type PlatformShippingSettingField,
  platformShippingSettingFieldsOf,
  platformShippingSummaryOf,
  selectedShippingValueOf,
} from './platformShippingSettings.ts';
import { ShippingSettingsEditor } from './ShippingSettingsEditor.tsx';
import { ShippingSettingsLines } from './ShippingSettingsLines.tsx';
import { useDefaultShippingMethodName } from './shippingMethodNaming.ts';
import { useShippingSettingChoosing } from './useShippingSettingChoosing.ts';

export enum PlatformShippingPlacement {
  OWN_BOX = 'own-box',
  /** A line among others, in the list of an opened marketplace. */
  OPENED_LINE_PANEL = 'opened-line-panel',
}

type PlatformShippingInputs = Pick<
  ProductSectionProps<
    'serverPort' | 'productDetailServerPort' | 'listingFieldOptionsPort' | 'listingFieldChoicesPort'
  >,
  'ports' | 'product' | 'readingNumber' | 'account'
> & {
  /** The marketplace's name. */
  readonly displayName: string;
  readonly listingSetting: ListingSetting;
  readonly placement?: PlatformShippingPlacement;
  /** So that the screen can scroll here. */
  readonly anchorId?: string;
};

/** How the product is shipped from one marketplace. */
export function PlatformShippingSection(inputs: PlatformShippingInputs) {
  const { ports, product, listingSetting, anchorId } = inputs;
  const { placement = PlatformShippingPlacement.OWN_BOX } = inputs;
  const { shippingSettings } = listingSetting;
  const fields = platformShippingSettingFieldsOf(
    shippingSettings,
    product.detailPlatforms?.find((one) => one.platformCode === listingSetting.platformCode),
    product.state === ProductState.ACTIVE,
    listingSetting.shippingSettingsWithoutOverride,
  );
  const { productDetailServerPort: detailServerPort } = ports;
  const isInPanel = placement === PlatformShippingPlacement.OPENED_LINE_PANEL;
  if (!detailServerPort || !fields || !shippingSettings) {
    const lines = <ShippingSettingsLines shippingSettings={shippingSettings} />;
    if (!isInPanel) return lines;
    return (
      <li id={anchorId} className={shippingSettings ? 'px-3 py-3' : 'h-0'}>
        {lines}
      </li>
    );
  }
  const line = (
    <ShippingSettingsSummaryLine
      key={listingSetting.listingSettingId}
      {...inputs}
      detailServerPort={detailServerPort}
      shippingSettings={shippingSettings}
      fields={fields}
    />
  );
  return isInPanel ? line : <OwnBox platformName={inputs.displayName}>{line}</OwnBox>;
}

function OwnBox({
  platformName,
  children,
}: {
  readonly platformName: string;
  readonly children: ReactNode;
}) {
  return <SummaryLineList listLabel={`${platformName}の配送の設定`}>{children}</SummaryLineList>;
}

function ShippingSettingsSummaryLine({
  ports,
  product,
  readingNumber,
  account,
  displayName,
  listingSetting,
  anchorId,
  detailServerPort,
  shippingSettings,
  fields,
}: PlatformShippingInputs & {
  readonly detailServerPort: ProductDetailServerPort;
  readonly shippingSettings: ListingShippingSettings;
  readonly fields: readonly PlatformShippingSettingField[];
}) {
  const [isOpen, setIsOpen] = useState(false);
  const choosing = useShippingSettingChoosing({
    serverPort: ports.serverPort,
    detailServerPort,
    product,
    platformName: displayName,
    listingSetting,
    shippingSettings,
    readingNumber,
    account,
  });
  const payerChangeNotice = payerChangeNoticeOf(displayName, choosing.payerChange, {
    selectedPayer: selectedShippingValueOf(shippingSettings.payer),
    effectivePayer: shippingSettings.payer.effectiveValue,
    shouldChooseShippingMethodOnProduct:
      listingSetting.shouldChooseShippingMethodOnProduct === true,
    hasShippingMethodChosen: shippingMethodClearingEditOf(listingSetting.listingFields) !== null,
    defaultShippingMethodName: useDefaultShippingMethodName(listingSetting, ports),
  });
  const summary = platformShippingSummaryOf(shippingSettings);
  return (
    <SummaryLine
      label="配送"
      summary={<SettingValueText parts={summary.parts} />}
      summaryTone={summary.tone}
      {...(anchorId !== undefined && { anchorId })}
      opening={{
        kind: SummaryOpeningKind.IN_PLACE,
        isOpen,
        onOpenChange: setIsOpen,
        sheetTitle: `${displayName}の配送`,
      }}
    >
      <ShippingSettingsEditor
        platformName={displayName}
        shippingSettings={shippingSettings}
        fields={fields}
        choosing={choosing}
        payerChangeText={payerChangeNotice?.text ?? null}
        sellerDefaultsWay={{
          destinationPath: SHIPPING_DEFAULTS_SETTINGS_PATH_IN_FRAME,
          returnPath: productScreenPathOf(product.productId, {
            kind: ProductScreenFocusKind.SHIPPING_SECTION,
            platformCode: listingSetting.platformCode,
          }),
        }}
      />
    </SummaryLine>
  );
}
