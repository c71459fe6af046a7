import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { LoginReportOutcomeKind } from '#executor/jobs/login/loginReportsForScreen.ts';
import { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import { draw } from '#renderer/testing/draw.tsx';
import { LoginReportedAccountQuestions } from '#screens/catalogue/platformLogins/loginReportedAccountQuestions.ts';
import { PlatformLoginOpeningKind } from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import { PlatformAccountState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { PlatformAccount } from '#screens/catalogue/product/productDetail.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { PlatformState } from '#screens/catalogue/settingValues/settingValues.ts';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import { UNCONNECTED_SELVIO_APP_SCREEN_HOST } from '#screens/session/screenHost/screenHost.ts';
import { ScreenHostProvider } from '#screens/session/screenHost/useScreenHost.tsx';
import { PlatformAccountMarks } from './PlatformAccountMarks.tsx';
import {
  type UnaddedAccountNoticePorts,
  UnaddedAccountNoticeWindow,
} from './UnaddedAccountNoticeWindow.tsx';
import {
  type PlatformAccountMarksPorts,
  usePlatformAccountMarks,
} from './usePlatformAccountMarks.ts';

const DONE = ServerAnswerKind.DONE as const;
const MAIN_PC = { deviceId: '3f9a', deviceName: 'Windows（3f9a）' };
const RAKUMA = { platformCode: 'RAKUMA', platformName: 'ラクマ' };

test('a mark opens the login of its marketplace, and tells when that fails', async () => {
  const { ports, loggedInAccountPort } = shopWith([
    accountOf('7', PlatformAccountState.AWAITING_LOGIN),
  ]);
  const openPlatformLogin = vi.fn(async () => ({
    kind: PlatformLoginOpeningKind.BRIDGE_ABSENT as const,
  }));
  const reportFailure = vi.fn();
  draw(
    <ScreenHostProvider
      screenHost={{
        ...UNCONNECTED_SELVIO_APP_SCREEN_HOST,
        platformLoginPort: { openPlatformLogin },
        failureReportingPort: { reportFailure },
      }}
    >
      <Marks ports={{ ...ports, loggedInAccountPort, thisDevice: null }} />
    </ScreenHostProvider>,
  );
  await page.getByRole('button', { name: 'ラクマ: ログインが必要です' }).click();
  expect(openPlatformLogin).toHaveBeenCalledExactlyOnceWith('RAKUMA');
  await expect
    .element(page.getByRole('button', { name: /^ラクマ: ログインが必要です（.+）$/ }))
    .toBeEnabled();
  expect(reportFailure).toHaveBeenCalledOnce();
});

test('on the main PC a login counts once this PC has checked it', async () => {
  const { ports, loggedInAccountPort } = shopWith([accountOf('7')]);
  draw(<Marks ports={{ ...ports, loggedInAccountPort, thisDevice: MAIN_PC }} />);
  await expect.element(page.getByRole('link', { name: /確かめています$/ })).toBeVisible();
  loggedInAccountPort.rememberLoginReport({
    platformCode: 'RAKUMA',
    loginStatus: LoginStatus.LOGGED_OUT,
  });
  await expect.element(page.getByRole('link', { name: /ログインが必要です$/ })).toBeVisible();
});

test('an account that is not added opens the window, which stays until it is answered', async () => {
  const { ports, loggedInAccountPort, accounts } = shopWith([]);
  let answerAddition = () => {};
  const addPlatformAccount: UnaddedAccountNoticePorts['settingsPort']['addPlatformAccount'] = vi.fn(
    async () => {
      await new Promise<void>((resolve) => {
        answerAddition = resolve;
      });
      accounts.push(accountOf('7'));
      return { kind: DONE, doneBody: null };
    },
  );
  const settingsPort = { ...ports.settingsPort, addPlatformAccount };
  draw(
    <>
      <ConfirmDialogHost />
      <UnaddedAccountNoticeWindow
        ports={{ settingsPort, loggedInAccountPort }}
        declaredPlatforms={[RAKUMA]}
        isHeldBack={false}
      />
    </>,
  );
  const logIn = (externalAccountId: string) =>
    loggedInAccountPort.rememberLoginReport({
      platformCode: 'RAKUMA',
      loggedInAccount: { externalAccountId, displayName: '皿屋' },
      outcomeKind: LoginReportOutcomeKind.ADDABLE,
      inUseDisplayName: null,
    });
  const noticeWindow = page.getByRole('dialog', { name: 'ラクマのアカウントを追加してください' });
  logIn('7');
  await noticeWindow.getByRole('button', { name: 'このアカウントを追加' }).click();
  await expect.element(noticeWindow.getByRole('button', { name: 'あとで' })).toBeDisabled();
  answerAddition();
  await expect.element(noticeWindow.getByText('✓ 追加しました')).toBeVisible();
  await noticeWindow.getByRole('button', { name: '閉じる' }).last().click();
  await expect.element(noticeWindow).not.toBeInTheDocument();

  logIn('8');
  await noticeWindow.getByRole('button', { name: '追加しない' }).click();
  await page
    .getByRole('alertdialog')
    .or(page.getByRole('dialog', { name: /追加しないでよろしいですか？$/ }))
    .getByRole('button', { name: '追加しない' })
    .click();
  await expect.element(noticeWindow.getByText(/^追加していません。/)).toBeVisible();
  expect(loggedInAccountPort.readAccountQuestion('RAKUMA')).toBeNull();
});

function Marks({ ports }: { readonly ports: PlatformAccountMarksPorts }) {
  return <PlatformAccountMarks marks={usePlatformAccountMarks(ports)} />;
}

function accountOf(
  externalAccountId: string,
  accountState = PlatformAccountState.IN_USE,
): PlatformAccount {
  const platformAccountId = Number(externalAccountId);
  const { platformCode } = RAKUMA;
  return { platformAccountId, platformCode, externalAccountId, displayName: null, accountState };
}

/** A seller on Rakuma. What is put among the accounts is read with the next reading. */
function shopWith(accounts: PlatformAccount[]) {
  const platform = { ...RAKUMA, displayOrder: 1, platformState: PlatformState.LAUNCHED };
  const settings = () => ({
    selectedPlatforms: [platform],
    platformAccounts: [...accounts],
    platformOperatingDevice: { ...MAIN_PC, lastContactedAt: new Date(), isStopped: false },
  });
  return {
    accounts,
    loggedInAccountPort: new LoginReportedAccountQuestions(),
    ports: {
      settingsPort: { readSellerSettings: async () => ({ kind: DONE, doneBody: settings() }) },
      productListPort: { readProductList: async () => ({ kind: DONE, doneBody: {} }) },
    },
  };
}
