import { expect, test } from 'vitest';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import {
  type LoginCheckOutcome,
  LoginCheckOutcomeKind,
  LoginStatus,
} from '../shared/loginStatePolicy.ts';
import { LoginNotConfirmedReasonCounting } from './loginNotConfirmedReasonCounting.ts';

const failed = (errorNumber: string, httpStatus?: number): LoginCheckOutcome => ({
  kind: LoginCheckOutcomeKind.FAILED,
  triage: {
    meaning: PlatformResponseMeaning.PLATFORM_ERROR,
    errorNumber,
    platformErrorCode: null,
    platformMessage: null,
  },
  httpStatus,
});
const confirmed: LoginCheckOutcome = {
  kind: LoginCheckOutcomeKind.CONFIRMED,
  sessionAccount: { externalAccountId: '7', displayName: '' },
};

function startCounting(readLoginPageSnapshotKind: (() => Promise<string>) | null = null) {
  let now = new Date(0);
  const counted: (string | null)[] = [];
  const lines: string[] = [];
  const failures: unknown[] = [];
  const counting = new LoginNotConfirmedReasonCounting({
    clock: { now: () => now },
    jobFailures: { reportUnexpectedJobFailure: (failure) => failures.push(failure) },
    appMetricsSending: {
      countAppMetric: ({ errorNumber, outcomeKind }) =>
        counted.push(errorNumber === null ? outcomeKind : `${outcomeKind} ${errorNumber}`),
    },
    loginNotConfirmedLogs: {
      logLoginNotConfirmed: (line) => lines.push(line),
      logLoginConfirmedAgain: (line) => lines.push(line),
    },
    loginPageSnapshotReadingOf: () => readLoginPageSnapshotKind && { readLoginPageSnapshotKind },
    hasLoggedInPlatformAccount: (platformCode) => platformCode === 'MERCARI',
  });
  return {
    counted,
    failures,
    lines,
    check: (
      timeInJapan: string,
      checkOutcome: LoginCheckOutcome,
      loginStatus = LoginStatus.UNDETERMINED,
      platformCode = 'MERCARI',
    ) => {
      now = new Date(`${timeInJapan}+09:00`);
      const check = { checkOutcome, loginStatus, isLoginCheckOverdue: false };
      return counting.countAfterLoginCheck(platformCode, check);
    },
  };
}

test('the same reason counts again after six hours, another one at once', async () => {
  const { check, counted, lines } = startCounting();
  await check('2026-03-01T10:00:00', failed('E-MERCARI-001', 503));
  await check('2026-03-01T15:59:59', failed('E-MERCARI-001', 503));
  await check('2026-03-01T16:00:00', failed('E-MERCARI-001', 503));
  await check('2026-03-01T16:00:01', failed('E-MERCARI-0021', 42));
  await check('2026-03-01T16:00:02', failed('E-MERCARI-001'), LoginStatus.LOGGED_IN);
  await check('2026-03-01T16:00:03', confirmed, LoginStatus.LOGGED_IN);
  await check('2026-03-01T16:00:04', confirmed, LoginStatus.LOGGED_IN);
  expect(counted).toEqual([
    'WAIT_HTTP_503 E-MERCARI-001',
    'WAIT_HTTP_503 E-MERCARI-001',
    'WAIT_OTHER_FAILURE',
  ]);
  expect(lines.slice(2)).toEqual([
    'ログインを確かめられなかった MERCARI: WAIT_OTHER_FAILURE（エラー番号 なし）',
    'ログインを確かめた MERCARI',
  ]);
});

test('twenty reasons a day in Japan', async () => {
  const { check, counted } = startCounting();
  for (let status = 400; status < 421; status += 1) {
    await check('2026-03-01T23:59:59', failed('E-MERCARI-001', status));
  }
  expect(counted).toHaveLength(20);
  await check('2026-03-02T00:00:00', failed('E-MERCARI-001', 421));
  expect(counted).toHaveLength(21);
});

test('only the known form of a page snapshot leaves the PC', async () => {
  for (const [kind, sent] of [
    ['F_Y_T_N_K_0_AT_N', 'F_Y_T_N_K_0_AT_N'],
    ['F_Y_T_secret_K_0_AT_N', 'F_X_T_X_K_X_AT_X'],
  ] as const) {
    const { check, counted } = startCounting(async () => kind);
    await check('2026-03-01T10:00:00', failed('E-MERCARI-001'));
    expect(counted.at(-1)).toBe(sent);
  }
  const broken = startCounting(() => Promise.reject(new Error('page gone')));
  await broken.check('2026-03-01T10:00:00', failed('E-MERCARI-001'));
  expect(broken.counted.at(-1)).toBe('F_X_T_X_K_X_AT_X');
  expect(broken.failures).toHaveLength(1);
});

test('a marketplace where the seller never logged in is logged only', async () => {
  const { check, counted, lines } = startCounting();
  const missing: LoginCheckOutcome = { kind: LoginCheckOutcomeKind.CREDENTIALS_MISSING };
  await check('2026-03-01T10:00:00', missing, LoginStatus.LOGGED_OUT, 'RAKUMA');
  expect(counted).toEqual([]);
  expect(lines).toEqual([
    'まだログインしたことの無いフリマのログインを確かめられなかった RAKUMA: OUT_NO_CREDENTIAL（エラー番号 なし。計測に送らない）',
  ]);
});
