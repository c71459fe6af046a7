import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { LoginReportOutcomeKind } from '#executor/jobs/login/loginReportsForScreen.ts';
import { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import { draw } from '#renderer/testing/draw.tsx';
import { LoginReportedAccountQuestions } from '#screens/catalogue/platformLogins/loginReportedAccountQuestions.ts';
import {
  PlatformLoginOpeningKind,
  PlatformLogoutKind,
} from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import { PlatformAccountState } from '#screens/catalogue/product/listingStateEnums.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { PlatformState } from '#screens/catalogue/settingValues/settingValues.ts';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import { FirstUseGuidanceWindow } from './FirstUseGuidanceWindow.tsx';
import { createFirstUseGuidanceClosing } from './firstUseGuidanceClosing.ts';
import type { GuidanceSettings } from './firstUseGuidancePorts.ts';

const DECLARATIONS = {
  platforms: [
    { platform_code: 'MERCARI', platform_name: 'メルカリ' },
    { platform_code: 'RAKUMA', platform_name: 'ラクマ' },
  ],
};
const RAKUMA_OF_OTHER_SELLER = {
  platformCode: 'RAKUMA',
  loggedInAccount: { externalAccountId: 'a1', displayName: 'みどり商店' },
  outcomeKind: LoginReportOutcomeKind.IN_USE_BY_OTHER_SELLER,
  inUseDisplayName: null,
};
const NOT_REACHED = { kind: ServerAnswerKind.NOT_REACHED } as const;

const dialog = page.getByRole('dialog', { name: '初期設定' });
const next = page.getByRole('button', { name: '次へ' });

afterEach(() => {
  vi.useRealTimers();
});

function createPorts(firstSettings: Partial<GuidanceSettings> = {}) {
  let settings: GuidanceSettings = {
    selectedPlatforms: [],
    platformAccounts: [],
    ...firstSettings,
  };
  const addSelectedPlatforms = vi.fn(async (platformCodes: readonly string[]) => {
    settings = {
      ...settings,
      selectedPlatforms: platformCodes.map((platformCode, displayOrder) => ({
        platformCode,
        platformName: platformCode === 'MERCARI' ? 'メルカリ' : 'ラクマ',
        displayOrder,
        platformState: PlatformState.LAUNCHED,
      })),
    };
    return { kind: ServerAnswerKind.DONE, doneBody: null } as const;
  });
  const addPlatformAccount = vi.fn(async (platformCode: string) => {
    const account = {
      platformAccountId: 1,
      platformCode,
      accountState: PlatformAccountState.IN_USE,
      externalAccountId: 'a1',
      displayName: 'みどり商店',
    };
    settings = { ...settings, platformAccounts: [account] };
    return { kind: ServerAnswerKind.DONE, doneBody: null } as const;
  });
  return {
    serverPort: {
      readSellerSettings: vi.fn(
        async () => ({ kind: ServerAnswerKind.DONE, doneBody: settings }) as const,
      ),
      addSelectedPlatforms,
      addPlatformAccount,
    },
    platformDeclarationsPort: {
      readPlatformDeclarations: async () => ({ isRead: true, declarations: DECLARATIONS }) as const,
    },
    platformLoginPort: {
      openPlatformLogin: async () => ({ kind: PlatformLoginOpeningKind.OPENED }) as const,
    },
    loggedInAccountPort: new LoginReportedAccountQuestions(),
    closing: createFirstUseGuidanceClosing(localStorage),
  };
}

test('leads from the marketplaces over the logins to the products, once', async () => {
  const ports = createPorts();
  const onShownChange = vi.fn();
  const drawAnew = draw(<FirstUseGuidanceWindow ports={ports} onShownChange={onShownChange} />);
  await expect.element(next).toBeDisabled();
  expect(onShownChange).toHaveBeenLastCalledWith(true);
  await page.getByRole('checkbox', { name: 'ラクマ' }).click();
  await page.getByRole('checkbox', { name: 'メルカリ' }).click();

  // Without the settings nobody knows whether the marketplaces were added.
  ports.serverPort.readSellerSettings.mockResolvedValueOnce(NOT_REACHED as never);
  await next.click();
  await expect.element(dialog.getByRole('alert')).toBeVisible();
  await next.click();
  await expect.element(dialog.getByRole('alert')).not.toBeInTheDocument();
  expect(ports.serverPort.addSelectedPlatforms).toHaveBeenLastCalledWith(
    ['MERCARI', 'RAKUMA'],
    '初期設定でフリマを選ぶ',
  );

  const rakuma = page.getByRole('listitem', { name: 'ラクマ' });
  await rakuma.getByRole('button', { name: 'ログイン' }).click();
  await expect.element(rakuma.getByText('ログイン待ち…')).toBeVisible();
  ports.loggedInAccountPort.rememberLoginReport(RAKUMA_OF_OTHER_SELLER);
  await rakuma.getByRole('button', { name: 'こちらに引き継ぐ（みどり商店）' }).click();
  await expect.element(rakuma.getByText('アカウント: みどり商店')).toBeVisible();
  await expect.element(rakuma.getByRole('status')).toHaveTextContent('ログイン済み');

  await page.getByRole('button', { name: '戻る' }).click();
  await expect.element(page.getByRole('checkbox', { name: 'ラクマ' })).toBeDisabled();
  await next.click();
  await next.click();
  // Nobody has logged in to Mercari.
  await expect
    .element(page.getByRole('img', { name: 'メルカリ: ログインが必要です' }))
    .toBeVisible();
  await expect.element(page.getByRole('img', { name: 'ラクマ: みどり商店' })).toBeVisible();
  await page.getByRole('button', { name: 'Selvio を開く' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(onShownChange).toHaveBeenLastCalledWith(false);
  expect(ports.serverPort.addSelectedPlatforms).toHaveBeenCalledTimes(2);

  const laterPorts = createPorts();
  onShownChange.mockClear();
  drawAnew(<FirstUseGuidanceWindow key="later" ports={laterPorts} onShownChange={onShownChange} />);
  await expect.poll(() => onShownChange.mock.calls).toEqual([[false]]);
  expect(laterPorts.serverPort.readSellerSettings).not.toHaveBeenCalled();
});

test('who is logged in with an account of another Selvio can log out and use an own one', async () => {
  const loggedInAccountPort = new LoginReportedAccountQuestions();
  const logOutOfPlatform = vi.fn(async (platformCode: string) => {
    loggedInAccountPort.rememberLoginReport({ platformCode, loginStatus: LoginStatus.LOGGED_OUT });
    return { kind: PlatformLogoutKind.LOGGED_OUT } as const;
  });
  const ports = {
    ...createPorts(),
    loggedInAccountPort,
    platformLogoutPort: { logOutOfPlatform, platformCodesLoggedOutTogether: () => [] },
  };
  draw(
    <>
      <FirstUseGuidanceWindow ports={ports} />
      <ConfirmDialogHost />
    </>,
  );
  await page.getByRole('checkbox', { name: 'ラクマ' }).click();
  await next.click();
  const login = page.getByRole('button', { name: 'ログイン', exact: true });
  await expect.element(login).toBeVisible();
  loggedInAccountPort.rememberLoginReport(RAKUMA_OF_OTHER_SELLER);
  await expect.element(login).not.toBeInTheDocument();
  await page.getByRole('button', { name: 'フリマからログアウト' }).click();
  await page.getByRole('button', { name: 'ログアウト', exact: true }).click();
  await expect.element(login).toBeVisible();
  expect(logOutOfPlatform).toHaveBeenCalledExactlyOnceWith('RAKUMA');
});

test('a login that nobody reports is told after five minutes, and can be opened again', async () => {
  const ports = createPorts();
  draw(<FirstUseGuidanceWindow ports={ports} />);
  await page.getByRole('checkbox', { name: 'メルカリ' }).click();
  await next.click();
  const login = page.getByRole('button', { name: 'ログイン', exact: true });
  await expect.element(login).toBeVisible();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await login.click();
  await expect.element(page.getByText('ログイン待ち…')).toBeVisible();
  vi.advanceTimersByTime(300_000);
  await expect.element(page.getByText(/E-SCREEN-728/)).toBeVisible();
  await login.click();
  await expect.element(page.getByText('ログイン待ち…')).toBeVisible();
});

test('a seller with a marketplace, or of a server without any, needs no guidance', async () => {
  const selectedPlatforms = [
    {
      platformCode: 'RAKUMA',
      platformName: 'ラクマ',
      displayOrder: 0,
      platformState: PlatformState.LAUNCHED,
    },
  ];
  for (const ports of [
    createPorts({ selectedPlatforms }),
    {
      ...createPorts(),
      platformDeclarationsPort: {
        readPlatformDeclarations: async () => ({ isRead: false }) as const,
      },
    },
  ]) {
    const onShownChange = vi.fn();
    draw(<FirstUseGuidanceWindow ports={ports} onShownChange={onShownChange} />);
    await expect.poll(() => onShownChange.mock.calls).toEqual([[false]]);
  }
});
