import { type ReactNode, useState } from 'react';
import { PlatformAccountQuestion } from '#screens/catalogue/attentions/attentionKinds.ts';
import { PlatformLoginOpeningKind } from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import { PlatformLoginStanding } from '#screens/catalogue/platformLogins/platformLoginStanding.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { ContentTemplate } from '#screens/catalogue/settings/contentTemplateForm.ts';
import type {
  PlatformOperatingDevice,
  SellerSettings,
} from '#screens/catalogue/settings/sellerSettings.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { SavedSettings } from '#screens/sellerSettings/savedSettings.ts';
import { useShownSettings } from '#screens/sellerSettings/useShownSettings.ts';
import { describePlatformCards } from '#screens/session/platformLogin/platformCards.ts';
import { PriceAdjustmentKind } from '#shared/priceChange/priceAdjustment.ts';
import { ContentTemplateSection } from './contentTemplates/ContentTemplateSection.tsx';
import { PlatformLoginBand } from './login/PlatformLoginBand.tsx';
import { ThisDeviceSection } from './mainPc/ThisDeviceSection.tsx';
import { PriceSettingsSection } from './prices/PriceSettingsSection.tsx';
import { sampleSelectedPlatform, sampleSellerSettings } from './sampleSellerSettings.ts';

export const samples = declareScreenSamples('settings-sections', '設定のページの中身', [
  sampleScene(StandardSampleScene.EMPTY, '始めたばかり', () => (
    <Pages>
      <MainPc platformOperatingDevice={null} keepsPcAwake={null} />
      <Prices settings={sampleSellerSettings()} />
      <Templates templates={[]} />
    </Pages>
  )),
  sampleScene(StandardSampleScene.TYPICAL, 'いつもの設定', () => (
    <Pages>
      <MainPc platformOperatingDevice={mainPcOf('this-pc', false)} keepsPcAwake={true} />
      <Prices
        settings={sampleSellerSettings({
          isPlatformPriceEnabled: true,
          selectedPlatforms: [
            sampleSelectedPlatform('MERCARI', 'メルカリ', 1),
            sampleSelectedPlatform('RAKUMA', 'ラクマ', 2, {
              initialPriceAdjustment: { kind: PriceAdjustmentKind.PERCENT, adjustmentValue: '-5' },
            }),
          ],
        })}
      />
      <Templates templates={[templateOf(1, 'ゲームソフト用', true), templateOf(2, '古着')]} />
    </Pages>
  )),
  sampleScene(StandardSampleScene.EDGE, '止まったメイン PC と長い名前', () => (
    <Pages>
      <LoginBand />
      <MainPc platformOperatingDevice={mainPcOf('other-pc', true)} keepsPcAwake={false} />
      <Templates
        templates={[
          templateOf(1, '動作確認済みのレトロゲーム機と周辺機器をまとめて出すときに使う型', true),
          templateOf(2, '動作確認済みのレトロゲーム機と周辺機器をひとつずつ出すときに使う型'),
        ]}
      />
    </Pages>
  )),
  sampleScene('logged-out', 'ログインのないメイン PC', () => (
    <Pages>
      <MainPc platformOperatingDevice={mainPcOf('this-pc', false)} hasLogins={false} />
    </Pages>
  )),
]);

const now = new Date('2026-03-07T12:00:00Z');
const unreached = async (): Promise<ServerAnswer<never, never>> => ({
  kind: ServerAnswerKind.NOT_REACHED,
});

function Pages({ children }: { readonly children: ReactNode }) {
  return <div className="mx-auto flex max-w-[40rem] flex-col gap-4 p-4">{children}</div>;
}

function mainPcOf(deviceId: string, isStopped: boolean): PlatformOperatingDevice {
  return {
    deviceId,
    deviceName: '店の PC',
    lastContactedAt: new Date('2026-03-07T10:00:00Z'),
    isStopped,
  };
}

const SAMPLE_PLATFORMS = [
  sampleSelectedPlatform('MERCARI', 'メルカリ', 1),
  sampleSelectedPlatform('RAKUMA', 'ラクマ', 2),
];

function MainPc({
  platformOperatingDevice,
  keepsPcAwake = true,
  hasLogins = true,
}: {
  readonly platformOperatingDevice: PlatformOperatingDevice | null;
  readonly keepsPcAwake?: boolean | null;
  readonly hasLogins?: boolean;
}) {
  const [deviceSettingsPort] = useState(
    () =>
      keepsPcAwake !== null && {
        readKeepsPcAwake: async () => keepsPcAwake,
        changeKeepsPcAwake: async (isKept: boolean) => isKept,
      },
  );
  return (
    <ThisDeviceSection
      ports={{
        serverPort: { switchPlatformOperatingDevice: unreached },
        deviceSettingsPort: deviceSettingsPort || null,
        clock: { now: () => now },
        platformLoginPort: {
          openPlatformLogin: async () => ({ kind: PlatformLoginOpeningKind.OPENED }),
        },
      }}
      thisDevice={{ deviceId: 'this-pc', deviceName: '自宅の PC' }}
      platformOperatingDevice={platformOperatingDevice}
      platformCards={hasLogins ? [] : describePlatformCards(SAMPLE_PLATFORMS, [])}
      onChanged={() => {}}
    />
  );
}

function Prices({ settings }: { readonly settings: SellerSettings }) {
  const [place] = useState(() => ({
    account: new SavingAccount({ tellUnsaved: () => {} }),
    savedSettings: new SavedSettings(),
  }));
  const shownCommonSettings = useShownSettings(place, 'common', {
    value: settings.sellerCommonSettings,
    readingNumber: 0,
  });
  return (
    <PriceSettingsSection
      ports={{
        serverPort: {
          editInitialPriceAdjustment: unreached,
          editSellerCommonSettings: unreached,
          readInitialPriceApplicationProducts: unreached,
          switchPlatformPrice: unreached,
        },
      }}
      settings={settings}
      shownCommonSettings={shownCommonSettings}
      onChanged={async () => ({ record: settings, readingNumber: 0, notice: null })}
    />
  );
}

function templateOf(contentTemplateId: number, name: string, isDefault = false): ContentTemplate {
  const texts = { titleFormat: null, descriptionPrefix: '', descriptionSuffix: '' };
  return { contentTemplateId, name, isDefault, ...texts };
}

function Templates({ templates }: { readonly templates: readonly ContentTemplate[] }) {
  const [port] = useState(() => ({
    readContentTemplates: async () => ({
      kind: ServerAnswerKind.DONE as const,
      doneBody: templates,
    }),
    createContentTemplate: unreached,
    editContentTemplate: unreached,
    deleteContentTemplate: unreached,
    setDefaultContentTemplate: unreached,
  }));
  return <ContentTemplateSection port={port} />;
}

function LoginBand() {
  const unaddedAccount = {
    externalAccountId: 'a1',
    displayName: '支店',
    question: PlatformAccountQuestion.TAKEOVER,
    isAdditionDeclined: false,
  };
  return (
    <PlatformLoginBand
      ports={{ serverPort: { addPlatformAccount: unreached } }}
      platformCard={{
        platformCode: 'MERCARI',
        platformName: 'メルカリ',
        isSelected: true,
        stateText: null,
        accountLines: [],
        loginStanding: {
          standing: PlatformLoginStanding.LOGGED_IN_ACCOUNT_UNADDED,
          unaddedAccount,
          reloginRequest: null,
          isLoggedOutReported: false,
        },
      }}
      bandContext={{
        onChanged: () => {},
        selectedPlatformNames: new Map(),
        otherOperatingDeviceName: null,
        mainPcSettingsPath: '/',
      }}
    />
  );
}
