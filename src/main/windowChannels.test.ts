import type { WebContents } from 'electron';
import { expect, test, vi } from 'vitest';
import { BRIDGE_MEMBERS } from '#shared/windowBridge/bridgeMembers.ts';
import {
  ExecutorRequestRelayFailure,
  type ExecutorRequestRelayResult,
} from '#shared/windowBridge/executorRequestRelayPolicy.ts';
import { answerWindowRequest, receiveWindowReport, registerWindowPage } from './windowChannels.ts';

type Listener = (event: unknown, ...values: unknown[]) => unknown;
const listeners = vi.hoisted(() => new Map<string, Listener>());
vi.mock('./hostLog.ts');
vi.mock('electron', () => {
  const on = (channel: string, listener: Listener) => listeners.set(channel, listener);
  return { ipcMain: { handle: on, on } };
});

const REFUSED: ExecutorRequestRelayResult = {
  isRelayed: false,
  relayFailure: ExecutorRequestRelayFailure.REQUESTER_NOT_MAIN_WINDOW,
};
const PAGE = 'selvio://application/index.html';
const mainPage = {} as WebContents; // only told apart from others
const executorPage = {} as WebContents; // only told apart from others
registerWindowPage('main', mainPage);
registerWindowPage('executor', executorPage);

const eventFrom = (sender: object, url = PAGE, parent: object | null = null) => ({
  sender,
  senderFrame: { url, parent },
});

test.each<[string, unknown, boolean]>([
  ['the main window', eventFrom(mainPage), true],
  ['the executor window', eventFrom(executorPage, `${PAGE}?window=executor`), false],
  ['another window', eventFrom({}), false],
  ['a frame in the main window', eventFrom(mainPage, PAGE, {}), false],
  ['another page in the main window', eventFrom(mainPage, 'https://example.com/index.html'), false],
  ['a page that is gone', { sender: mainPage, senderFrame: null }, false],
])('a channel of the main window, called by %s', async (_who, event, isAnswered) => {
  answerWindowRequest(BRIDGE_MEMBERS.storedLoginCredentials, () => ({
    username: 'u',
    password: 'p',
  }));
  answerWindowRequest(
    BRIDGE_MEMBERS.executorRequests.sendExecutorRequest,
    (): ExecutorRequestRelayResult => ({ isRelayed: true, executorAnswer: null }),
    (): ExecutorRequestRelayResult => REFUSED,
  );
  const received = vi.fn();
  receiveWindowReport(BRIDGE_MEMBERS.photoPosting.sendPhotoPostingProgress, received);

  const credentials = listeners.get(BRIDGE_MEMBERS.storedLoginCredentials.channel)?.(event);
  if (isAnswered) await expect(credentials).resolves.toEqual({ username: 'u', password: 'p' });
  else await expect(credentials).rejects.toThrow('not open to this page');
  const relayed = listeners.get(BRIDGE_MEMBERS.executorRequests.sendExecutorRequest.channel)?.(
    event,
  );
  await expect(relayed).resolves.toMatchObject({ isRelayed: isAnswered });
  listeners.get(BRIDGE_MEMBERS.photoPosting.sendPhotoPostingProgress.channel)?.(event, true);
  expect(received).toHaveBeenCalledExactlyOnceWith(true, isAnswered);
});
