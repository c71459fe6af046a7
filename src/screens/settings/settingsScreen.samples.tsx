import {
  PlatformAccountState,
  ShippingSettingSource,
} from '#screens/catalogue/product/listingStateEnums.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import { PlatformState } from '#screens/catalogue/settingValues/settingValues.ts';
import {
  declareScreenSamples,
  SCREEN_SAMPLE_ROOT_PATH,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { SavedSettings } from '#screens/sellerSettings/savedSettings.ts';
import { describePlatformCards } from '#screens/session/platformLogin/platformCards.ts';
import { SettingsPage } from './pages/settingsPages.ts';
import { PlatformsAndAccountsPage } from './platforms/PlatformsAndAccountsPage.tsx';
import { SettingsScreenPage } from './SettingsScreenPage.tsx';
import { sampleSelectedPlatform, sampleSellerSettings } from './sampleSellerSettings.ts';
import { doneWith, SAMPLE_NOW, sampleSettingsPorts } from './sampleSettingsScreen.ts';

const SCREEN_NAME = 'settings';
/** A scene that is named like a settings page opens that page, since its path then ends like the page's. */
const LIST_PATH = `${SCREEN_SAMPLE_ROOT_PATH}/${SCREEN_NAME}`;

const accountOf = (platformAccountId: number, platformCode: string, displayName: string) => ({
  platformAccountId,
  platformCode,
  displayName,
  externalAccountId: `a${platformAccountId}`,
  accountState: PlatformAccountState.IN_USE,
});

const skipped = {
  effectiveValue: 'SELLER',
  source: ShippingSettingSource.PLATFORM_FIXED_VALUE,
  skippedValues: ['BUYER'],
};
const undecided = { effectiveValue: null, source: null, skippedValues: [] };

const TYPICAL = sampleSellerSettings({
  platformOperatingDevice: {
    deviceId: 'this-pc',
    deviceName: '自宅の PC',
    lastContactedAt: SAMPLE_NOW,
    isStopped: false,
  },
  selectedPlatforms: [
    sampleSelectedPlatform('MERCARI', 'メルカリ', 1),
    sampleSelectedPlatform('RAKUMA', 'ラクマ', 2, { defaultShippingOriginPrefecture: 'TOKYO' }),
  ],
  platformAccounts: [accountOf(1, 'MERCARI', '本店'), accountOf(2, 'RAKUMA', '本店')],
});

const EDGE = sampleSellerSettings({
  selectedPlatforms: [
    {
      ...sampleSelectedPlatform('YAHOO_AUCTION', 'Yahoo!オークション', 1, {
        defaultListingFields: { ship_method: 'collect', period_days: 7 },
        shouldListIndependentlyOnCrossListingTarget: true,
      }),
      platformState: PlatformState.SELLING_HALTED,
      hasExpiry: true,
      isDefaultShippingMethodNotUsableWithPayer: true,
      shippingSettingsBySellerCommonDefault: {
        payer: skipped,
        duration: undecided,
        originPrefecture: undecided,
        needsSettingReasons: [],
      },
      defaultShippingPayerFollowingShippingMethod: 'SELLER',
      crossListingTargetPlatformCode: 'YAHOO_FURIMA',
    },
    sampleSelectedPlatform('YAHOO_FURIMA', 'Yahoo!フリマ', 2),
  ],
  platformAccounts: [
    accountOf(1, 'YAHOO_AUCTION', '動作確認済みのレトロゲーム機とその周辺機器の店'),
    accountOf(2, 'YAHOO_AUCTION', '支店'),
  ],
});

export const samples = declareScreenSamples(SCREEN_NAME, '設定', [
  sampleScene(StandardSampleScene.EMPTY, '始めたばかり', () => (
    <Screen settings={sampleSellerSettings()} />
  )),
  sampleScene(StandardSampleScene.TYPICAL, 'いつもの設定', () => <Screen settings={TYPICAL} />),
  sampleScene(StandardSampleScene.EDGE, '配送の既定が合わないフリマ', () => <OpenedPlatform />),
  sampleScene('not-reached', 'サーバに届かない', () => (
    <SettingsScreenPage
      ports={sampleSettingsPorts(async () => ({ kind: ServerAnswerKind.NOT_REACHED }))}
      listPath={LIST_PATH}
    />
  )),
  sampleScene(SettingsPage.LISTING_DEFAULTS, '出品の既定値', () => <Screen settings={TYPICAL} />),
  sampleScene(SettingsPage.TAX, '税の設定', () => <Screen settings={TYPICAL} />),
]);

function Screen({ settings }: { readonly settings: SellerSettings }) {
  return (
    <SettingsScreenPage
      ports={sampleSettingsPorts(async () => doneWith(settings))}
      listPath={LIST_PATH}
    />
  );
}

const savingPlace = {
  account: new SavingAccount({ tellUnsaved: () => {} }),
  savedSettings: new SavedSettings(),
};

function OpenedPlatform() {
  const platformCards = describePlatformCards(EDGE.selectedPlatforms, EDGE.platformAccounts);
  return (
    <div className="mx-auto flex max-w-[40rem] flex-col gap-4">
      <PlatformsAndAccountsPage
        ports={sampleSettingsPorts(async () => doneWith(EDGE))}
        read={{ value: EDGE, readingNumber: 0 }}
        savingPlace={savingPlace}
        platformCards={platformCards}
        openedCard={platformCards[0] ?? null}
        listPath={LIST_PATH}
        onChanged={async () => ({ record: EDGE, readingNumber: 0, notice: null })}
      />
    </div>
  );
}
