import type { ReactNode } from 'react';
import type { AccountQuestion } from '#screens/catalogue/attentions/accountQuestions.ts';
import { PlatformAccountQuestion } from '#screens/catalogue/attentions/attentionKinds.ts';
import { NO_LOGIN_REPORTED_ACCOUNT_QUESTIONS } from '#screens/catalogue/platformLogins/loginReportedAccountQuestions.ts';
import { PlatformLoginOpeningKind } from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import { PlatformAccountState } from '#screens/catalogue/product/listingStateEnums.ts';
import { PlatformState } from '#screens/catalogue/settingValues/settingValues.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { OperationWindow } from '#screens/kit/windows/OperationWindow.tsx';
import { platformAccountMarksOf } from '../platformAccounts/platformAccountMarksPolicy.ts';
import { StepIndicator } from './FirstUseGuidanceWindow.tsx';
import { FirstUseGuidanceStep, PlatformLoginGuidance } from './firstUseGuidancePolicy.ts';
import { LoginWindowProgress } from './firstUseLoginLinePolicy.ts';
import { PlatformLoginStep } from './PlatformLoginStep.tsx';
import { PlatformSelectionStep } from './PlatformSelectionStep.tsx';
import { WelcomeStep } from './WelcomeStep.tsx';

const PLATFORMS = [
  { platformCode: 'MERCARI', platformName: 'メルカリ' },
  { platformCode: 'MERCARI_SHOPS', platformName: 'メルカリShops' },
  { platformCode: 'RAKUMA', platformName: 'ラクマ' },
  { platformCode: 'YAHOO_FURIMA', platformName: 'Yahoo!フリマ' },
  { platformCode: 'YAHOO_AUCTION', platformName: 'Yahoo!オークション' },
];

export const samples = declareScreenSamples('first-use', '初期設定', [
  sampleScene(StandardSampleScene.EMPTY, 'まだ選んでいない', () => selection([])),
  sampleScene(StandardSampleScene.TYPICAL, '2 つ選んだ', () => selection(['MERCARI', 'RAKUMA'])),
  sampleScene(StandardSampleScene.EDGE, 'ログインのいろいろな状態', () =>
    inWindow(FirstUseGuidanceStep.LOGIN_TO_PLATFORMS, <SampleLogins />),
  ),
  sampleScene('welcome', '準備完了', () =>
    inWindow(
      FirstUseGuidanceStep.WELCOME,
      <WelcomeStep
        marks={platformAccountMarksOf({
          selectedPlatforms: PLATFORMS.map((platform, displayOrder) => ({
            ...platform,
            displayOrder,
            platformState: PlatformState.LAUNCHED,
          })),
          platformAccounts: [
            {
              platformAccountId: 1,
              platformCode: 'MERCARI',
              accountState: PlatformAccountState.IN_USE,
              externalAccountId: '7',
              displayName: 'みどり商店',
            },
          ],
          sellerAttentions: [],
          isOperatingDeviceElsewhere: false,
          reportedLoginByPlatformCode: new Map(),
        })}
        onFinish={() => {}}
      />,
    ),
  ),
]);

function inWindow(step: FirstUseGuidanceStep, children: ReactNode) {
  return (
    <OperationWindow isOpen onClose={() => {}} title="初期設定">
      <StepIndicator step={step} />
      {children}
    </OperationWindow>
  );
}

function selection(chosenPlatformCodes: readonly string[]) {
  return inWindow(
    FirstUseGuidanceStep.SELECT_PLATFORMS,
    <PlatformSelectionStep
      platformChoices={PLATFORMS.map((platform) => ({
        ...platform,
        isAlreadySelected: false,
        isChosen: chosenPlatformCodes.includes(platform.platformCode),
      }))}
      canLeaveStep={chosenPlatformCodes.length > 0}
      isSending={false}
      notice={null}
      onToggle={() => {}}
      onNext={() => {}}
      onLater={() => {}}
    />,
  );
}

const QUESTIONS = new Map([
  ['MERCARI_SHOPS', questionOf(PlatformAccountQuestion.ADDITION, 'みどり商店 本店')],
  ['RAKUMA', questionOf(PlatformAccountQuestion.TAKEOVER, 'みどり')],
]);

function questionOn(platformCode: string): AccountQuestion | null {
  return QUESTIONS.get(platformCode) ?? null;
}

function questionOf(question: PlatformAccountQuestion, displayName: string): AccountQuestion {
  return { question, askedAccount: { externalAccountId: displayName, displayName } };
}

const PROGRESSES = new Map([
  ['YAHOO_FURIMA', LoginWindowProgress.OPENED],
  ['YAHOO_AUCTION', LoginWindowProgress.WAIT_LIMIT_PASSED],
]);

const LOGIN_PORTS = {
  serverPort: { addPlatformAccount: () => new Promise<never>(() => {}) },
  platformLoginPort: {
    openPlatformLogin: async () => ({ kind: PlatformLoginOpeningKind.OPENED }) as const,
  },
  platformLogoutPort: {
    logOutOfPlatform: () => new Promise<never>(() => {}),
    platformCodesLoggedOutTogether: () => [],
  },
  loggedInAccountPort: {
    ...NO_LOGIN_REPORTED_ACCOUNT_QUESTIONS,
    readAccountQuestion: questionOn,
    readReportedAccountQuestion: questionOn,
  },
};

function SampleLogins() {
  return (
    <PlatformLoginStep
      ports={LOGIN_PORTS}
      loginLines={PLATFORMS.map((platform) => ({
        ...platform,
        usedAccountName: platform.platformCode === 'MERCARI' ? 'みどり商店' : null,
        guidance: PlatformLoginGuidance.OPEN_LOGIN,
      }))}
      loginWindowProgressOf={(platformCode) =>
        PROGRESSES.get(platformCode) ?? LoginWindowProgress.NOT_OPENED
      }
      notice={null}
      onLoginOpened={() => {}}
      onReread={() => {}}
      onBack={() => {}}
      onNext={() => {}}
    />
  );
}
