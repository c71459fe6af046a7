import { useState } from 'react';
import {
  SummaryListFrame,
  SummaryOpeningKind,
} from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import {
  commonPayerChoiceNeededPlatformsOf,
  shippingMethodChoiceNeededTextOf,
} from '#screens/catalogue/product/payerChangeNotices.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import { shippingDifferentValueNoticesOf } from '#screens/catalogue/product/shippingDifferenceNotices.ts';
import {
  productShippingUnsetNoticeOf,
  SHIPPING_EDIT_FIELD_NAMES,
  undecidedShippingSettingNamesOf,
} from '#screens/catalogue/product/shippingValues.ts';
import { buttonPrimaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { phraseWrappingTextClass } from '#screens/kit/basics/controlClasses.ts';
import {
  edgeToEdgeSectionClass,
  edgeToEdgeSectionHeadingClass,
} from '#screens/kit/basics/edgeToEdgeClasses.ts';
import { SettingValueText } from '#screens/kit/choiceFields/SettingValueText.tsx';
import { ChoiceSelectField } from '#screens/kit/choicePickers/ChoiceSelectField.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import { SummaryLine } from '#screens/kit/summaryLines/SummaryLine.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import { UnsavedWorkKind } from '#screens/navigation/leaving/leavingConfirmation.ts';
import { useReportUnsavedWork } from '#screens/navigation/leaving/unsavedWork.tsx';
import {
  ProductScreenFocusKind,
  productScreenAnchorIdOf,
  productScreenPathOf,
} from '#screens/navigation/screenPaths/productScreenPath.ts';
import { SHIPPING_DEFAULTS_SETTINGS_PATH_IN_FRAME } from '#screens/navigation/screenPaths/settingsScreenPaths.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import { productShippingSummaryOf } from '../facts/detailSummaries.ts';
import { contentSaveActionsViewOf } from '../fields/contentSaveActionsView.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { CommonShippingFields } from './CommonShippingFields.tsx';
import {
  type ProductCommonSettings,
  ProductCommonSettingsSaveTiming,
  productCommonSettingsOf,
} from './productCommonSettings.ts';
import { describeProductCommonSettingsEditing } from './productCommonSettingsEditing.ts';
import { useDefaultShippingMethodName } from './shippingMethodNaming.ts';
import { useProductCommonSettingsSaving } from './useProductCommonSettingsSaving.ts';

type CommonSettingsInputs = Pick<
  ProductSectionProps<
    'productDetailServerPort' | 'listingFieldOptionsPort' | 'listingFieldChoicesPort'
  >,
  'ports' | 'product' | 'readingNumber' | 'account'
> & { readonly saveTiming?: ProductCommonSettingsSaveTiming };

const FOCUS = { kind: ProductScreenFocusKind.COMMON_SETTINGS } as const;

/** The condition and the shipping of a product, for all of its marketplaces. */
export function ProductCommonSettingsSection(inputs: CommonSettingsInputs) {
  const settings = productCommonSettingsOf(inputs.product);
  const { productDetailServerPort: serverPort } = inputs.ports;
  return (
    settings &&
    serverPort && (
      <CommonSettingsEditor
        key={inputs.product.productId}
        {...inputs}
        settings={settings}
        serverPort={serverPort}
      />
    )
  );
}

function CommonSettingsEditor({
  ports,
  product,
  readingNumber,
  account,
  saveTiming = ProductCommonSettingsSaveTiming.ON_SAVE_PRESS,
  settings,
  serverPort,
}: CommonSettingsInputs & {
  readonly settings: ProductCommonSettings;
  readonly serverPort: ProductDetailServerPort;
}) {
  const { productId, listingSettings, sellerCommonDefaultShippingSettings: defaults } = product;
  const isSavedByButton = saveTiming === ProductCommonSettingsSaveTiming.ON_SAVE_PRESS;
  const [isShippingOpen, setIsShippingOpen] = useState(false);
  const saving = useProductCommonSettingsSaving({
    serverPort,
    productId,
    settings,
    readingNumber,
    account,
    saveTiming,
  });
  const { form, hasUnsavedChanges, isSaving, notice, choose } = saving;
  useReportUnsavedWork(UnsavedWorkKind.PRODUCT_INPUT, isSavedByButton && hasUnsavedChanges);

  const editing = describeProductCommonSettingsEditing(form, defaults);
  const shippingSummary = productShippingSummaryOf(form.entered, defaults);
  const { saveLabel, canSave } = contentSaveActionsViewOf({ hasUnsavedChanges, isSaving });
  return (
    <section
      id={productScreenAnchorIdOf(FOCUS)}
      aria-label="共通設定"
      className={cn(edgeToEdgeSectionClass, 'scroll-mt-4 overflow-clip')}
    >
      <div className="flex items-baseline">
        <h2 className={edgeToEdgeSectionHeadingClass}>
          共通設定{' '}
          <InfoHint label="共通設定">
            配送の 3
            つは、この商品の値です。（既定）の付いた値は、設定の「出品の既定値」から入っています。保存すると、出品中のフリマにも反映します。
          </InfoHint>
        </h2>
        <p role="status" className="ml-auto px-4 text-xs text-ink-faint">
          {!isSavedByButton && isSaving && '保存しています…'}
        </p>
      </div>
      <SummaryLineList listLabel="共通設定" frame={SummaryListFrame.FLUSH}>
        <ChoiceSelectField
          label="商品の状態"
          field={editing.condition}
          isRequiredMissing={editing.conditionRequirementText !== null}
          note={editing.conditionRequirementText}
          onChoose={(condition) => choose('condition', condition)}
        />
        <SummaryLine
          label="配送"
          summary={<SettingValueText parts={shippingSummary.parts} />}
          summaryTone={shippingSummary.tone}
          opening={{
            kind: SummaryOpeningKind.IN_PLACE,
            isOpen: isShippingOpen,
            onOpenChange: setIsShippingOpen,
            sheetTitle: '配送',
          }}
        >
          <CommonShippingFields
            fields={editing.shipping}
            undecidedNames={undecidedShippingSettingNamesOf(form.entered, defaults)}
            onChoose={(name, value) => choose(SHIPPING_EDIT_FIELD_NAMES[name], value)}
            differentValueNotices={shippingDifferentValueNoticesOf({
              ...product,
              productShippingSettings: form.saved,
            })}
            payerChangeLines={commonPayerChoiceNeededPlatformsOf(
              saving.changedPayer,
              settings.shippingPayer,
              listingSettings,
            ).map(({ listingSetting, effectivePayer }) => (
              <MethodChoiceNeededLine
                key={listingSetting.listingSettingId}
                listingSetting={listingSetting}
                effectivePayer={effectivePayer}
                ports={ports}
              />
            ))}
            unsetNotice={productShippingUnsetNoticeOf(form.entered, defaults)}
            sellerDefaultsWay={{
              destinationPath: SHIPPING_DEFAULTS_SETTINGS_PATH_IN_FRAME,
              returnPath: productScreenPathOf(productId, FOCUS),
            }}
          />
        </SummaryLine>
      </SummaryLineList>
      {(notice || hasUnsavedChanges || (isSavedByButton && isSaving)) && (
        <div className="flex flex-wrap items-center justify-end gap-2 border-t border-line px-4 py-3">
          {notice && (
            <div className="mr-auto">
              <ScreenNoticeLine notice={notice} />
            </div>
          )}
          {(hasUnsavedChanges || (isSavedByButton && isSaving)) && (
            <button
              type="button"
              disabled={!canSave}
              onClick={saving.save}
              className={cn(buttonPrimaryClass, buttonSizeClass.medium)}
            >
              {saveLabel}
            </button>
          )}
        </div>
      )}
    </section>
  );
}

/** The new payer doesn't fit the marketplace's default shipping method. */
function MethodChoiceNeededLine({
  listingSetting,
  effectivePayer,
  ports,
}: Pick<CommonSettingsInputs, 'ports'> & {
  readonly listingSetting: ListingSetting;
  readonly effectivePayer: string;
}) {
  const declaredPlatforms = useScreenDeclaredPlatforms();
  const methodName = useDefaultShippingMethodName(listingSetting, ports);
  return (
    <p role="status" className={cn('text-xs text-warning', phraseWrappingTextClass)}>
      {shippingMethodChoiceNeededTextOf(
        platformNameOf(listingSetting.platformCode, [], declaredPlatforms),
        effectivePayer,
        methodName,
      )}
    </p>
  );
}
