import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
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
  const { platformOperatingDevice = null, deviceSettingsPort = null } = inputs;
  draw(
    <ThisDeviceSection
      ports={{
        serverPort: { switchPlatformOperatingDevice },
        deviceSettingsPort,
        clock: { now: () => now },
      }}
      {...{ thisDevice, platformOperatingDevice, onChanged }}
    />,
  );
  return { switchPlatformOperatingDevice, onChanged };
}

test.each([
  [{}, false],
  [{ platformOperatingDevice: otherPc }, true],
])('this PC takes over only from another one, case %#', async (inputs, shouldTakeOver) => {
  const { switchPlatformOperatingDevice, onChanged } = drawSection(inputs);
  await page.getByRole('button', { name: 'この PC をメイン PC にする' }).click();
  await expect.poll(() => onChanged).toHaveBeenCalledOnce();
  expect(switchPlatformOperatingDevice).toHaveBeenCalledExactlyOnceWith(
    thisDevice,
    shouldTakeOver,
    'この PC に切り替える',
  );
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
