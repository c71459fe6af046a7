import { beforeEach, expect, test, vi } from 'vitest';
import { OperatingDeviceTakeover } from '#executor/jobs/claimedTasks/operatingDeviceTakeover.ts';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { ExecutorRequestSending } from '../executorRequests/sendExecutorRequest.ts';
import { createSellerDeviceStorage } from '../selvioLogin/sellerStorage.ts';
import { SELLER_ID_STORAGE_NAME } from '../selvioLogin/selvioLogin.ts';
import {
  type SwitchingPort,
  withOperatingDeviceSwitchFollowUp,
} from './operatingDeviceSwitchFollowUp.ts';

beforeEach(() => {
  vi.stubGlobal('localStorage', newMemoryStorage());
  localStorage.setItem(SELLER_ID_STORAGE_NAME, '7');
  return () => vi.unstubAllGlobals();
});

test('a PC begins to work where it has become the main one, or may have, and the screen doesn’t wait', async () => {
  const sendExecutorRequest = vi.fn<ExecutorRequestSending['sendExecutorRequest']>(
    () => new Promise(() => {}),
  );
  const answers: ServerAnswer<null>[] = [
    { kind: ServerAnswerKind.TOO_MANY_REQUESTS },
    { kind: ServerAnswerKind.DONE, doneBody: null },
  ];
  const port = withOperatingDeviceSwitchFollowUp(
    {
      switchPlatformOperatingDevice: async () =>
        answers.shift() ?? { kind: ServerAnswerKind.NOT_REACHED },
    },
    { sendExecutorRequest },
  );
  await port.switchPlatformOperatingDevice();
  expect(sendExecutorRequest).not.toHaveBeenCalled();
  expect(await port.switchPlatformOperatingDevice()).toMatchObject({ kind: ServerAnswerKind.DONE });
  expect(sendExecutorRequest).toHaveBeenCalledWith({ requestKind: 'START_AS_OPERATING_DEVICE' });
  await port.switchPlatformOperatingDevice();
  expect(sendExecutorRequest).toHaveBeenCalledTimes(2);
});

test('the executor knows of the other PC before it begins, and of none where there was none', async () => {
  const takeover = new OperatingDeviceTakeover(createSellerDeviceStorage());
  const takeoverTimes: Promise<Date | null>[] = [];
  const switchPlatformOperatingDevice: SwitchingPort['switchPlatformOperatingDevice'] =
    async () => ({ kind: ServerAnswerKind.DONE, doneBody: null });
  const port = withOperatingDeviceSwitchFollowUp(
    { switchPlatformOperatingDevice },
    {
      sendExecutorRequest: () => {
        const now = () => new Date();
        takeoverTimes.push(takeover.readTakeoverTime({ now, knownServerNow: now }));
        return new Promise(() => {});
      },
    },
  );
  const thisDevice = { deviceId: 'device 1', deviceName: 'PC' };
  for (const shouldTakeOver of [false, true]) {
    await port.switchPlatformOperatingDevice(
      thisDevice,
      shouldTakeOver,
      ScreenOperation.SWITCH_TO_THIS_DEVICE,
    );
  }
  await vi.waitFor(() => expect(takeoverTimes).toHaveLength(2));
  expect(await Promise.all(takeoverTimes)).toEqual([null, expect.any(Date)]);
});
