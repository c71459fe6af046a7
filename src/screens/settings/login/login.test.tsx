import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { PlatformAccountQuestion } from '#screens/catalogue/attentions/attentionKinds.ts';
import {
  PlatformLoginOpeningKind,
  PlatformLogoutKind,
} from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import { PlatformLoginStanding } from '#screens/catalogue/platformLogins/platformLoginStanding.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  confirmStoreSnapshot,
  settleConfirmation,
} from '#screens/kit/confirmDialog/confirmDialog.ts';
import { PlatformLoginButtonWithNotice } from '#screens/session/platformLogin/PlatformLoginButtonWithNotice.tsx';
import { PlatformLoginBand } from './PlatformLoginBand.tsx';
import {
  type AccountAdditionPorts,
  useLoggedInAccountAddition,
} from './useLoggedInAccountAddition.ts';

test('the login opens once, and a port that throws is a failure to open', async () => {
  const opening = Promise.withResolvers<{ readonly kind: PlatformLoginOpeningKind.OPENED }>();
  const openPlatformLogin = vi.fn().mockRejectedValueOnce(new Error('gone'));
  openPlatformLogin.mockReturnValueOnce(opening.promise);
  const onLoginOpened = vi.fn();
  draw(
    <PlatformLoginButtonWithNotice
      loginPort={{ openPlatformLogin }}
      platformCode="MERCARI"
      onLoginOpened={onLoginOpened}
    />,
  );
  await page.getByRole('button', { name: 'ログイン' }).click();
  await expect
    .element(page.getByRole('alert'))
    .toMatchTextContent(/開けませんでした.*E-SCREEN-655/);
  await page.getByRole('button', { name: 'ログイン' }).click();
  await expect
    .element(page.getByRole('button', { name: 'ログインを開いています…' }))
    .toBeDisabled();
  opening.resolve({ kind: PlatformLoginOpeningKind.OPENED });
  await expect.poll(() => onLoginOpened).toHaveBeenCalledOnce();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('an account of another seller is taken over only when confirmed', async () => {
  const account = {
    externalAccountId: 'a1',
    displayName: '支店',
    question: PlatformAccountQuestion.TAKEOVER,
  };
  const reportedQuestion = {
    question: account.question,
    askedAccount: { externalAccountId: 'a1', displayName: '支店' },
  };
  const addPlatformAccount = vi.fn(
    async (): Promise<ServerAnswer<null>> => ({
      kind: ServerAnswerKind.REFUSED,
      refusalReason: 'EXTERNAL_ACCOUNT_NO_LONGER_IN_USE_BY_ANOTHER_SELLER',
      errorNumber: 'E-1',
    }),
  );
  const closeAccountQuestion = vi.fn();
  const reread = vi.fn();
  const ports = {
    serverPort: { addPlatformAccount },
    loggedInAccountPort: {
      readReportedAccountQuestion: () => reportedQuestion,
      closeAccountQuestion,
    },
  };
  draw(<Addition ports={ports} account={account} reread={reread} />);
  const takeOver = async (isConfirmed: boolean) => {
    await page.getByRole('button').click();
    await expect.poll(() => confirmStoreSnapshot().open).toBe(true);
    settleConfirmation(isConfirmed);
  };
  await takeOver(false);
  await takeOver(true);
  await expect.element(page.getByRole('button')).toHaveTextContent('引き継ぐE-1');
  expect(addPlatformAccount).toHaveBeenCalledExactlyOnceWith(
    'MERCARI',
    reportedQuestion,
    'フリマのアカウントを追加する',
  );
  // The question has changed: it is asked again as it now stands.
  expect(closeAccountQuestion).toHaveBeenCalledExactlyOnceWith('MERCARI', reportedQuestion);
  expect(reread).not.toHaveBeenCalled();
});

test('the band of a marketplace logs out after a question, and tells what came of it', async () => {
  const logOutOfPlatform = vi.fn(async () => ({ kind: PlatformLogoutKind.LOGGED_OUT as const }));
  logOutOfPlatform.mockRejectedValueOnce(new Error('gone'));
  const band = (standing: PlatformLoginStanding) => (
    <PlatformLoginBand
      ports={{
        serverPort: { addPlatformAccount: async () => ({ kind: ServerAnswerKind.NOT_REACHED }) },
        platformLogoutPort: { logOutOfPlatform, platformCodesLoggedOutTogether: () => [] },
      }}
      platformCard={{
        platformCode: 'MERCARI',
        platformName: 'メルカリ',
        isSelected: true,
        stateText: null,
        accountLines: [],
        loginStanding: {
          standing,
          unaddedAccount: null,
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
  const drawAnew = draw(band(PlatformLoginStanding.LOGGED_IN_WITH_OTHER_ACCOUNT));
  const logOut = async (isConfirmed: boolean) => {
    await page.getByRole('button', { name: 'フリマからログアウト' }).click();
    await expect.poll(() => confirmStoreSnapshot().open).toBe(true);
    settleConfirmation(isConfirmed);
  };
  await logOut(false);
  await logOut(true);
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-657/);
  await logOut(true);
  await expect.element(page.getByText('ログアウトしました。')).toBeVisible();
  expect(logOutOfPlatform).toHaveBeenCalledTimes(2);
  drawAnew(band(PlatformLoginStanding.LOGIN_NEEDED));
  await expect.element(page.getByText('ログアウトしました。')).toBeVisible();
  drawAnew(band(PlatformLoginStanding.LOGGED_IN_WITH_OTHER_ACCOUNT));
  await expect.element(page.getByText('ログアウトしました。')).not.toBeInTheDocument();
});

type AdditionInputs = {
  readonly ports: AccountAdditionPorts;
  readonly account: Parameters<ReturnType<typeof useLoggedInAccountAddition>['addAccount']>[0];
  readonly reread: () => void;
};

function Addition({ ports, account, reread }: AdditionInputs) {
  const platform = { platformCode: 'MERCARI', platformName: 'メルカリ' };
  const { notice, addAccount } = useLoggedInAccountAddition(ports, platform, reread);
  return (
    <button type="button" onClick={() => addAccount(account)}>
      引き継ぐ{notice?.errorNumber}
    </button>
  );
}
