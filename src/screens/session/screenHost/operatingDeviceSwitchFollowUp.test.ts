import { expect, test, vi } from 'vitest';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { ExecutorRequestSending } from '../executorRequests/sendExecutorRequest.ts';
import { withOperatingDeviceSwitchFollowUp } from './operatingDeviceSwitchFollowUp.ts';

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
