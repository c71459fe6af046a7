import { expect, test } from 'vitest';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { LocalStorageDeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { fits } from '#shared/relayedValues.ts';
import { LoginStatus } from '../shared/loginStatePolicy.ts';
import { heartbeatOf, NO_ACCUMULATED_ACTIVITY } from './appSessionActivity.ts';
import { appSessionStartOf, endpointShapedAppSession } from './appSessionShape.ts';
import { AppSessionTracking } from './appSessionTracking.ts';

const { LOGGED_IN, LOGGED_OUT, UNDETERMINED } = LoginStatus;

function startTracking() {
  let now = 0;
  const clock = { now: () => new Date(now) };
  const start = appSessionStartOf({
    sessionId: 'session',
    deviceId: null,
    operatingSystem: 'darwin',
    operatingSystemVersion: '',
    startedAt: clock.now(),
  });
  const tracking = new AppSessionTracking(start, {
    clock,
    deviceStorage: new LocalStorageDeviceStorage(newMemoryStorage()),
    jobFailures: {
      reportUnexpectedJobFailure: (failure) => {
        throw failure;
      },
    },
    selvioForeground: { isSelvioInForeground: () => true },
    appEventIds: { issueAppEventId: () => 'event' },
  });
  const observe = (seconds: number, loginStatus: LoginStatus, platformCode = 'RAKUMA') => {
    now += seconds * 1000;
    tracking.observeAppActivity([{ platformCode, loginStatus }]);
  };
  return { observe, tracking };
}

test('time awake, asleep and logged in, and each change of a login', () => {
  const { observe, tracking } = startTracking();
  observe(0, LOGGED_IN);
  observe(150, LOGGED_IN);
  observe(-10, LOGGED_IN);
  observe(151, LOGGED_IN);
  observe(10, UNDETERMINED);
  observe(10, LOGGED_OUT);
  const { appSession } = tracking.takeAppSessionForAggregate(2, false);
  expect(fits(endpointShapedAppSession, appSession)).toBe(true);
  expect(appSession.heartbeat).toEqual({
    sequenceNumber: 1,
    windowSeconds: 321,
    foregroundSeconds: 170,
    sleepSeconds: 151,
    jobFailureCount: 2,
    jobRuns: [],
    platformActivities: [
      { platformCode: 'RAKUMA', loggedInSeconds: 150, hasFailedHealthCheck: false },
    ],
  });
  expect(appSession.appEvents).toMatchObject([
    {
      name: 'platform_logout',
      parameters: { held_seconds: 170, slept_seconds: 151, nth: 1, during_startup: false },
    },
  ]);
});

test('a login that comes and goes is told sixty times, and of all events the newest 200', () => {
  const { observe, tracking } = startTracking();
  for (const platformCode of ['A', 'B', 'C', 'D']) {
    for (let change = 0; change <= 61; change += 1) {
      observe(1, change % 2 === 0 ? LOGGED_IN : LOGGED_OUT, platformCode);
    }
  }
  const taken = tracking.takeAppSessionForAggregate(0, false);
  expect([taken.takenAppEvents.length, taken.leftOutAppEventCount]).toEqual([200, 40]);
  expect(taken.takenAppEvents.at(-1)?.parameters).toMatchObject({
    nth: 60,
    suppressed_after_this: true,
  });
});

test.each([
  [0.999, 0, null],
  [3000, 1000, { windowSeconds: 3600, sleepSeconds: 600 }],
  [5000, 0, { windowSeconds: 3600, sleepSeconds: 0 }],
])('%d s awake and %d s asleep', (awakeSeconds, sleepSeconds, told) => {
  const heartbeat = heartbeatOf(
    {
      ...NO_ACCUMULATED_ACTIVITY,
      awakeMilliseconds: awakeSeconds * 1000,
      sleepMilliseconds: sleepSeconds * 1000,
    },
    1,
    0,
  );
  if (told === null) expect(heartbeat).toBeNull();
  else expect(heartbeat).toMatchObject(told);
});
