import { LoginReportOutcomeKind } from '#executor/jobs/login/loginReportsForScreen.ts';
import { LoginReportedAccountQuestions } from '#screens/catalogue/platformLogins/loginReportedAccountQuestions.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { PlatformState } from '#screens/catalogue/settingValues/settingValues.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { UnaddedAccountNoticeWindow } from './UnaddedAccountNoticeWindow.tsx';

const { ADDABLE, IN_USE_BY_OTHER_SELLER } = LoginReportOutcomeKind;
const PLATFORMS = [
  { platformCode: 'MERCARI', platformName: 'メルカリ' },
  { platformCode: 'RAKUMA', platformName: 'ラクマ' },
];

export const samples = declareScreenSamples('unadded-accounts', '未追加のアカウントの知らせ', [
  sampleScene(StandardSampleScene.EMPTY, '未追加なし', () => windowWith({})),
  sampleScene(StandardSampleScene.TYPICAL, '1 つ', () => windowWith({ RAKUMA: ADDABLE })),
  sampleScene(StandardSampleScene.EDGE, '追加と引き継ぎ', () =>
    windowWith({ MERCARI: IN_USE_BY_OTHER_SELLER, RAKUMA: ADDABLE }),
  ),
]);

function windowWith(outcomes: Readonly<Record<string, LoginReportOutcomeKind>>) {
  const loggedInAccountPort = new LoginReportedAccountQuestions();
  for (const [platformCode, outcomeKind] of Object.entries(outcomes)) {
    loggedInAccountPort.rememberLoginReport({
      platformCode,
      outcomeKind,
      loggedInAccount: { externalAccountId: '7', displayName: '古着と雑貨の花子' },
      inUseDisplayName: null,
    });
  }
  const ports = { loggedInAccountPort, settingsPort: SETTINGS_PORT };
  return (
    <UnaddedAccountNoticeWindow ports={ports} declaredPlatforms={PLATFORMS} isHeldBack={false} />
  );
}

const SETTINGS_PORT = {
  readSellerSettings: async () => ({
    kind: ServerAnswerKind.DONE as const,
    doneBody: {
      selectedPlatforms: PLATFORMS.map((platform, displayOrder) => ({
        ...platform,
        displayOrder,
        platformState: PlatformState.LAUNCHED,
      })),
      platformAccounts: [],
      platformOperatingDevice: null,
    },
  }),
  addPlatformAccount: async () => ({ kind: ServerAnswerKind.NOT_REACHED as const }),
};
