import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import { draw } from '#renderer/testing/draw.tsx';
import { PlatformLoginOpeningKind } from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import { PlatformAccountState } from '#screens/catalogue/product/listingStateEnums.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import { FrameBandsReadingRequestProvider } from '#screens/navigation/frameBandsHandedDown.tsx';
import { describePlatformCards } from '#screens/session/platformLogin/platformCards.ts';
import { sampleSelectedPlatform } from '../sampleSellerSettings.ts';
import { ThisDeviceSection } from './ThisDeviceSection.tsx';

const thisDevice = { deviceId: 'this', deviceName: '自宅の PC' };
const now = new Date('2026-03-07T12:00:00Z');
const otherPc = {
  deviceId: 'other',
  deviceName: '店の PC',
  lastContactedAt: now,
  isStopped: false,
};
const sleepSwitch = page.getByRole('switch');

function drawSection(inputs: {
  readonly platformOperatingDevice?: typeof otherPc;
  readonly deviceSettingsPort?: Parameters<
    typeof ThisDeviceSection
  >[0]['ports']['deviceSettingsPort'];
}) {
  const switchPlatformOperatingDevice = vi.fn(async () => ({
    kind: ServerAnswerKind.DONE as const,
    doneBody: null,
  }));
  const onChanged = vi.fn();
  const rereadFrameBands = vi.fn();
  const { platformOperatingDevice = null, deviceSettingsPort = null } = inputs;
  const openPlatformLogin = vi.fn(async () => ({ kind: PlatformLoginOpeningKind.OPENED as const }));
  const inCheck = {
    accountQuestion: null,
    reloginRequest: null,
    loginStatus: LoginStatus.UNDETERMINED,
  };
  const platformCards = describePlatformCards(
    [
      sampleSelectedPlatform('RAKUMA', 'ラクマ', 1),
      sampleSelectedPlatform('YAHOO_FURIMA', 'Yahoo!フリマ', 2),
    ],
    [
      {
        platformAccountId: 1,
        platformCode: 'YAHOO_FURIMA',
        accountState: PlatformAccountState.IN_USE,
        externalAccountId: 'y1',
        displayName: null,
      },
    ],
    [],
    new Map([['YAHOO_FURIMA', inCheck]]),
  );
  draw(
    <FrameBandsReadingRequestProvider value={rereadFrameBands}>
      <ThisDeviceSection
        ports={{
          serverPort: { switchPlatformOperatingDevice },
          deviceSettingsPort,
          clock: { now: () => now },
          platformLoginPort: { openPlatformLogin },
        }}
        {...{ thisDevice, platformOperatingDevice, platformCards, onChanged }}
      />
      <ConfirmDialogHost />
    </FrameBandsReadingRequestProvider>,
  );
  return { openPlatformLogin, switchPlatformOperatingDevice, onChanged, rereadFrameBands };
}

test.each([
  [{}, false],
  [{ platformOperatingDevice: otherPc }, true],
])('this PC takes over only from another one, case %#', async (inputs, shouldTakeOver) => {
  const { switchPlatformOperatingDevice, onChanged, rereadFrameBands } = drawSection(inputs);
  await page.getByRole('button', { name: 'この PC をメイン PC にする' }).click();
  if (shouldTakeOver) {
    const question = page.getByRole('dialog', { name: 'この PC をメイン PC にしますか？' });
    await expect.element(question).toMatchTextContent(/この PC でも、フリマへのログインが必要です/);
    expect(switchPlatformOperatingDevice).not.toHaveBeenCalled();
    await question.getByRole('button', { name: 'メイン PC にする' }).click();
  }
  await expect.poll(() => onChanged).toHaveBeenCalledOnce();
  expect(rereadFrameBands).toHaveBeenCalledOnce();
  expect(switchPlatformOperatingDevice).toHaveBeenCalledExactlyOnceWith(
    thisDevice,
    shouldTakeOver,
    'この PC に切り替える',
  );
});

test('the main PC offers the logins without which it withdraws nothing', async () => {
  const { openPlatformLogin } = drawSection({
    platformOperatingDevice: { ...otherPc, deviceId: thisDevice.deviceId },
  });
  await expect.element(page.getByText(/^ログインするまで、売れても/)).toBeVisible();
  const logins = page.getByRole('listitem').getByRole('button', { name: 'ログイン' });
  await logins.first().click();
  // The login can be opened although its first check is still under way.
  await logins.last().click();
  expect(openPlatformLogin.mock.calls).toEqual([['RAKUMA'], ['YAHOO_FURIMA']]);
});

test('the switch shows what this PC does, not what was asked of it', async () => {
  const changeKeepsPcAwake = vi.fn(async () => false);
  drawSection({ deviceSettingsPort: { readKeepsPcAwake: async () => false, changeKeepsPcAwake } });
  await sleepSwitch.click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-652/);
  await expect.element(sleepSwitch).not.toBeChecked();

  changeKeepsPcAwake.mockRejectedValueOnce(new Error('gone'));
  await sleepSwitch.click();
  await expect.element(page.getByText(/（エラー番号 E-SCREEN-651）/)).toBeVisible();
});
