import { afterEach, expect, test, vi } from 'vitest';
import { LoginWindowCheckVerdict } from '#executor/jobs/shared/loginStatePolicy.ts';
import {
  type ExecutorRequest,
  ExecutorRequestKind,
} from '#executor/requests/executorRequestPolicy.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';
import { MercariLoginOperationProgress } from './mercariLoginOperationProgress.ts';
import { MercariLoginWindowWatch } from './mercariLoginWindowWatch.ts';
import { createPlatformLoginPort } from './platformLoginOpening.ts';

const { CONFIRMED, LOGGED_OUT, UNDETERMINED } = LoginWindowCheckVerdict;

afterEach(() => vi.restoreAllMocks());

/** Mercari's Chrome and the executor, in a time that only their waits let pass. */
class LoginOfTest {
  /** A sign for each reading, the last one for all further ones: o signed in, - not, x unreadable. */
  page = 'o';
  verdict = CONFIRMED;
  hasKey = true;
  isVisible = false;
  launchFailure: string | null = null;
  milliseconds = 0;
  readonly deeds: string[] = [];
  #readings = 0;
  #tellClosed = () => {};

  readonly clock = { now: () => new Date(this.milliseconds) };
  readonly wait = {
    waitMilliseconds: async (milliseconds: number) => {
      this.milliseconds += milliseconds;
    },
  };

  readonly bridge = {
    mercariChromeLaunch: async () => {
      if (this.launchFailure) return { ok: false, error: this.launchFailure };
      this.deeds.push('launch');
      this.isVisible = true;
      return { ok: true };
    },
    mercariChromeIsHeadless: async () => ({ ok: true, running: true, headless: !this.isVisible }),
    mercariChromeEval: async (expression: string) => {
      if (!expression.includes('signIn')) return this.hasKey ? { x: 'x', y: 'y' } : null;
      const sign = this.page[Math.min(this.#readings++, this.page.length - 1)];
      if (sign === 'x') throw new Error('page is not available');
      return sign === 'o' ? 'true' : null;
    },
    mercariChromeGoto: async () => {
      this.deeds.push('reload');
      return { ok: true };
    },
    mercariChromeEnsureHeadless: async () => {
      this.deeds.push('hide');
      this.isVisible = false;
      return { ok: true, restarted: true, wasForceClosed: false };
    },
    onMercariChromeEvent: (listener) => {
      this.#tellClosed = () => listener({ type: 'browser-closed' });
      return () => {};
    },
  } satisfies WindowBridge;

  closeWindow(isGone: boolean): void {
    this.isVisible = !isGone;
    this.#tellClosed();
  }

  readonly executor = {
    sendExecutorRequest: async (value: unknown) => {
      const { requestKind } = value as ExecutorRequest; // the logins send nothing else
      const isCheck = requestKind === ExecutorRequestKind.CHECK_LOGIN_FOR_LOGIN_WINDOW;
      if (!isCheck) this.deeds.push(requestKind);
      const loginWindowCheckVerdict = this.verdict;
      return {
        isRelayed: true as const,
        executorAnswer: { isAnswered: true, requestKind, loginWindowCheckVerdict },
      };
    },
  };
}

function watchOf(login: LoginOfTest): MercariLoginWindowWatch {
  return new MercariLoginWindowWatch({
    ...login,
    loginCheckAsking: { askLoginCheckForLoginWindow: async () => login.verdict },
    loginOperationObservations: {
      countLoginOperationObservation: (observation) => login.deeds.push(observation),
    },
    reportLoginOperationCompleted: async () => {
      login.deeds.push('completed');
    },
  });
}

test.each([
  ['--o', CONFIRMED, true, 'SIGNED_IN', ['hide', 'completed']],
  [`${'x'.repeat(15)}o`, CONFIRMED, true, 'SIGNED_IN', ['hide', 'completed']],
  ['-x', CONFIRMED, true, 'EVALUATION_FAILED', ['mercari_login_eval_failed', 'completed']],
  ['o', LOGGED_OUT, true, 'STALE_LOGIN_LEFT', ['mercari_login_flag_left']],
  [
    'o',
    LOGGED_OUT,
    false,
    'CHECK_ASKING_TIMED_OUT',
    ['mercari_login_flag_left', 'reload', 'completed'],
  ],
  ['-o', LOGGED_OUT, true, 'CHECK_ASKING_TIMED_OUT', ['reload', 'completed']],
  ['oooooooo-o', UNDETERMINED, true, 'CHECK_ASKING_TIMED_OUT', ['reload', 'reload', 'completed']],
])('a page of %s, which the executor finds %s (ends on a stale login: %s): %s', async (...row) => {
  const [page, verdict, endsOnStaleLogin, ending, deeds] = row;
  vi.spyOn(console, 'error').mockReturnValue();
  const login = Object.assign(new LoginOfTest(), { page, verdict, isVisible: true });
  expect(await watchOf(login).watchUntilSignedIn({ endsOnStaleLogin })).toBe(ending);
  expect(login.deeds).toEqual(deeds);
  if (ending === 'CHECK_ASKING_TIMED_OUT') expect(login.milliseconds).toBeLessThan(190_000);
});

test('a Chrome that was only started anew is watched further; one that is gone is not', async () => {
  const login = Object.assign(new LoginOfTest(), { page: '-', isVisible: true });
  const waitMilliseconds = async () => {
    login.milliseconds += 2000;
    if (login.milliseconds === 4000) login.closeWindow(false);
    if (login.milliseconds === 20_000) login.closeWindow(true);
  };
  const watch = watchOf(Object.assign(login, { wait: { waitMilliseconds } }));
  expect(await watch.watchUntilSignedIn()).toBe('WINDOW_CLOSED');
  expect(login.milliseconds).toBe(20_000);
});

test('a login without the key of the page is waited for, then believed', async () => {
  const login = Object.assign(new LoginOfTest(), { hasKey: false, isVisible: true });
  expect(await watchOf(login).watchUntilSignedIn()).toBe('SIGNED_IN');
  expect(login.deeds).toEqual(['hide', 'reload', 'completed']);
  expect(login.milliseconds).toBeLessThan(23_000);
});

function openingOf(login: LoginOfTest) {
  const operationProgress = new MercariLoginOperationProgress();
  const port = createPlatformLoginPort(() => login.bridge, login.executor, {
    ...login,
    operationProgress,
    staleLoginClearing: {
      clearStaleLogin: async () => {
        login.deeds.push('clear');
        login.isVisible = false;
        return { kind: 'LOGGED_OUT' as never }; // the enum's value
      },
    },
    loginFailureNotices: {
      showLoginFailureNotice: ({ errorNumber }) => login.deeds.push(errorNumber),
    },
  });
  return {
    press: () => port.openPlatformLogin('MERCARI'),
    untilOver: () =>
      expect.poll(() => operationProgress.isMercariLoginOperationInProgress()).toBe(false),
  };
}

test('one operation at a time, told to the executor from its beginning to its end', async () => {
  const login = new LoginOfTest();
  const { press, untilOver } = openingOf(login);
  expect(await Promise.all([press(), press()])).toEqual([{ kind: 'OPENED' }, { kind: 'OPENED' }]);
  await untilOver();
  expect(login.deeds).toEqual([
    'REPORT_LOGIN_WINDOW_OPENED',
    'launch',
    'hide',
    'REPORT_LOGIN_OPERATION_COMPLETED',
  ]);
});

test('a stale login is cleared once, until a login has been confirmed', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const login = Object.assign(new LoginOfTest(), { verdict: LOGGED_OUT });
  const { press, untilOver } = openingOf(login);
  const pressAndClose = async () => {
    login.deeds.length = 0;
    await press();
    await untilOver();
    login.isVisible = false;
    return login.deeds.filter((deed) => !deed.startsWith('REPORT_LOGIN_WINDOW'));
  };
  const completed = 'REPORT_LOGIN_OPERATION_COMPLETED';
  expect(await pressAndClose()).toEqual([
    'launch',
    'clear',
    'launch',
    'reload',
    completed,
    'E-SCREEN-662',
  ]);
  expect(await pressAndClose()).toEqual(['launch', 'E-SCREEN-662', completed]);
  login.verdict = CONFIRMED;
  await pressAndClose();
  login.verdict = LOGGED_OUT;
  expect(await pressAndClose()).toContain('clear');
});

test('a Chrome that is missing ends the operation, and the seller is told to install it', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const login = Object.assign(new LoginOfTest(), { launchFailure: 'executablePath is not set' });
  const { press, untilOver } = openingOf(login);
  expect(await press()).toEqual({
    kind: 'OPENING_FAILED',
    failureGuide: expect.stringMatching(/^Google Chrome が見つかりません/),
  });
  await untilOver();
  expect(login.deeds).toEqual(['REPORT_LOGIN_WINDOW_OPENED', 'REPORT_LOGIN_OPERATION_COMPLETED']);
});
