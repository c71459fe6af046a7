import {
  SummaryListFrame,
  SummaryOpeningKind,
  SummaryPlacement,
} from '#screens/catalogue/lists/summaryLinePolicy.ts';
import type { ReadValue } from '#screens/catalogue/saving/savedField.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import type {
  SellerCommonSettings,
  SellerSettings,
} from '#screens/catalogue/settings/sellerSettings.ts';
import { ChoiceSelectField } from '#screens/kit/choicePickers/ChoiceSelectField.tsx';
import { useHistoryStackingInListWithPage } from '#screens/kit/layouts/ListWithPage.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';
import { SummaryLine } from '#screens/kit/summaryLines/SummaryLine.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import { SectionArrivalFrame } from '#screens/navigation/SectionArrivalFrame.tsx';
import { SHIPPING_DEFAULTS_SECTION_MARK } from '#screens/navigation/screenPaths/settingsScreenPaths.ts';
import type { ShownSettings } from '#screens/sellerSettings/useShownSettings.ts';
import { platformOwnShippingDefaultsOf } from '../platformDefaults/platformShippingDefaults.ts';
import { SettingsSurface } from '../SettingsSurface.tsx';
import { SettingToggleLine } from '../SettingToggleLine.tsx';
import { describeSellerCommonSettingsEditing } from '../sellerDefaults.ts';
import { PurchaseGreetingEditor } from './PurchaseGreetingEditor.tsx';
import {
  type SellerCommonSettingsPort,
  useSellerCommonSettingsEdit,
} from './useSellerCommonSettingsEdit.ts';

type SellerDefaultsInputs = {
  readonly serverPort: SellerCommonSettingsPort;
  readonly read: ReadValue<SellerSettings>;
  readonly account: SavingAccount;
  readonly shownCommonSettings: ShownSettings<SellerCommonSettings>;
};

/** What applies on every marketplace without a default of its own. */
export function SellerDefaultsSection({
  serverPort,
  read,
  account,
  shownCommonSettings,
}: SellerDefaultsInputs) {
  const { notice, requestEdit, saveEdit } = useSellerCommonSettingsEdit(
    serverPort,
    shownCommonSettings,
  );
  const { settings, isSending } = shownCommonSettings;
  const { shippingPayer, shippingDuration, shippingOrigin, hashtagLayout } =
    describeSellerCommonSettingsEditing(settings, read.value.shippingSettingsByPlatformFixedValues);
  const change = (edit: Partial<SellerCommonSettings>) => requestEdit(() => edit);
  return (
    <>
      <SettingsSurface heading="配送">
        <SectionArrivalFrame
          sectionMark={SHIPPING_DEFAULTS_SECTION_MARK}
          elementKind="div"
          className="rounded-2xl"
        >
          <SummaryLineList listLabel="配送" frame={SummaryListFrame.PANEL}>
            <ChoiceSelectField
              label="送料の負担"
              field={shippingPayer}
              isDisabled={isSending}
              onChoose={(defaultShippingPayer) => change({ defaultShippingPayer })}
            />
            <ChoiceSelectField
              label="発送までの日数"
              field={shippingDuration}
              isDisabled={isSending}
              onChoose={(defaultShippingDuration) => change({ defaultShippingDuration })}
            />
            <ChoiceSelectField
              label="発送元の地域"
              field={shippingOrigin}
              isDisabled={isSending}
              onChoose={(defaultShippingOriginPrefecture) =>
                change({ defaultShippingOriginPrefecture })
              }
            />
          </SummaryLineList>
        </SectionArrivalFrame>
      </SettingsSurface>
      <PlatformsWithOwnDefaults settings={read.value} />
      <SettingsSurface heading="商品名と説明">
        <SummaryLineList listLabel="商品名と説明" frame={SummaryListFrame.PANEL}>
          <SettingToggleLine
            label="写真を上げたら AI で商品名と説明を作る"
            isOn={settings.shouldGenerateWithAiOnPhotoUpload}
            isSending={isSending}
            onToggle={(shouldGenerateWithAiOnPhotoUpload) =>
              change({ shouldGenerateWithAiOnPhotoUpload })
            }
          />
          <ChoiceSelectField
            label="ハッシュタグの並び"
            field={hashtagLayout}
            isDisabled={isSending}
            onChoose={(layout) => change({ hashtagLayout: layout })}
          />
        </SummaryLineList>
      </SettingsSurface>
      <SettingsSurface
        heading="フリマの警告"
        hintLabel="フリマの警告を承知して通す"
        hint="オンにすると、出品と出品中の商品の編集で、フリマが食品・化粧品などの警告を返しても、確認なしで出品・反映します。Selvio が知らない種類の警告（重複出品の疑いなど）は通さず、確認をお待ちします。オフのときは、商品ごとに「そのまま出品する」と答えた種類の警告だけを、予約・売れた後の再出品・自動再出品で通します。"
      >
        <SummaryLineList listLabel="フリマの警告" frame={SummaryListFrame.PANEL}>
          <SettingToggleLine
            label="フリマの警告（食品・化粧品など）を承知して通す"
            isOn={settings.shouldAcceptPlatformWarnings}
            isSending={isSending}
            onToggle={(shouldAcceptPlatformWarnings) => change({ shouldAcceptPlatformWarnings })}
          />
        </SummaryLineList>
      </SettingsSurface>
      <PurchaseGreetingEditor
        account={account}
        read={{
          value: read.value.sellerCommonSettings.purchaseGreeting,
          readingNumber: read.readingNumber,
        }}
        isSending={isSending}
        onSave={(purchaseGreeting) => saveEdit(() => ({ purchaseGreeting }))}
      />
      {notice && <ScreenNoticeLine notice={notice} />}
    </>
  );
}

function PlatformsWithOwnDefaults({ settings }: { readonly settings: SellerSettings }) {
  const historyStackingAtOpening = useHistoryStackingInListWithPage();
  const platforms = platformOwnShippingDefaultsOf(settings.selectedPlatforms);
  if (platforms.length === 0) return null;
  return (
    <SettingsSurface heading="フリマごとに変えている値">
      <SummaryLineList listLabel="フリマごとに変えている値" frame={SummaryListFrame.PANEL}>
        {platforms.map((platform) => (
          <SummaryLine
            key={platform.platformCode}
            leading={<PlatformLogo platform={platform} isDecorative />}
            label={platform.platformName}
            summary={platform.settingTexts.join('・')}
            summaryPlacement={SummaryPlacement.BELOW_LABEL_ON_NARROW}
            opening={{
              kind: SummaryOpeningKind.SCREEN,
              screenPath: platform.settingsSectionPath,
              historyStackingAtOpening,
            }}
          />
        ))}
      </SummaryLineList>
    </SettingsSurface>
  );
}
