import { expect, test } from 'vitest';
import { LoginStatus } from '../shared/loginStatePolicy.ts';
import { PcClock } from '../shared/pcClock.ts';
import {
  isLoginCheckOverdue,
  isLoginWindowOpen,
  LOGIN_CHECK_SCHEDULE_AT_START,
  shouldRunPeriodicLoginCheck,
} from './loginCheckSchedule.ts';

const start = new Date('2026-03-01T00:00:00Z');
const afterSeconds = (seconds: number) => new Date(start.getTime() + seconds * 1000);

test.each([
  [LoginStatus.UNDETERMINED, 299, false],
  [LoginStatus.UNDETERMINED, 300, true],
  [LoginStatus.LOGGED_IN, 300, false],
])('%s, %i s after the first check: overdue %s', (loginStatus, seconds, isOverdue) => {
  const clock = { nowAfter: () => afterSeconds(seconds) };
  expect(isLoginCheckOverdue({ loginStatus, firstCheckStartedAt: start, clock })).toBe(isOverdue);
});

test.each([
  [LoginStatus.UNDETERMINED, 1, false, true],
  [LoginStatus.LOGGED_OUT, 1799, false, false],
  [LoginStatus.LOGGED_OUT, 1799, true, true],
  [LoginStatus.LOGGED_OUT, 1800, false, true],
])(
  '%s, %i s after the last check, asked for %s: checked %s',
  (loginStatus, seconds, isAskedFor, isChecked) => {
    const check = {
      loginStatus,
      lastLoginCheckStartedAt: start,
      isLoginCheckRequestedByUser: isAskedFor,
      now: afterSeconds(seconds),
    };
    expect(shouldRunPeriodicLoginCheck(check)).toBe(isChecked);
  },
);

test('a login window stays open while somebody sets the clock', () => {
  let now = start.getTime();
  const clock = new PcClock({ clock: () => now, uptime: () => 0 });
  const schedule = { ...LOGIN_CHECK_SCHEDULE_AT_START, loginWindowOpenedAt: clock.now() };
  now += 24 * 60 * 60 * 1000;
  expect(isLoginWindowOpen(schedule, clock)).toBe(true);
});
