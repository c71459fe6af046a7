import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { PcClock } from '#executor/jobs/shared/pcClock.ts';
import {
  DEFAULT_UNIT_REST_MILLISECONDS,
  SENDING_HOLD_MILLISECONDS_AFTER_RATE_LIMITS,
} from '#executor/platformSessions/pacing/pacingSettings.ts';
import { PlatformRequestPacing } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import {
  type PlatformExchange,
  type PlatformRequest,
  ResponseNotReceivedReason,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { SAMPLE_REQUEST } from '#executor/platformSessions/testing/sampleRequest.ts';
import type {
  MercariChromeEvent,
  PlatformCookieAnswer,
  PlatformCookieRequest,
} from '#shared/windowBridge/bridgeRecords.ts';
import { createPlatformSession, type PlatformSessionPorts } from './platformSession.ts';

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
});
afterEach(() => {
  vi.useRealTimers();
});

test('any order of requests, units, refusals and time-outs keeps to the pacing', async () => {
  for (let seed = 1; seed <= 60; seed += 1) {
    expect(await faultsOfSimulation(seed), `seed ${seed}`).toEqual([]);
  }
});

test('the requests of one unit go out without a rest between them, the next unit rests', async () => {
  const sentAt: number[] = [];
  const { pacing, sendRequest } = marketplaceOf('RAKUMA', async () => {
    sentAt.push(Date.now());
    return answered(200);
  });
  const unit = { platformCode: 'RAKUMA', unitKind: 'LISTING' };
  const run = async (): Promise<void> => {
    await sendRequest('before any unit');
    pacing.openOperationUnit(unit);
    await sendRequest('first');
    await sendRequest('second');
    pacing.startNextOperationUnit('RAKUMA');
    await sendRequest('first again');
    pacing.closeOperationUnit(unit);
    await sendRequest('after the unit');
  };
  await Promise.all([run(), vi.runAllTimersAsync()]);
  expect(sentAt).toEqual([0, 1000, 1000, 2000, 3000]);
  expect(() => pacing.closeOperationUnit(unit)).toThrow('E-SESSION-030');
});

test('a withdrawal rests also while a price change is under way', async () => {
  const sentAt: number[] = [];
  const { pacing, sendRequest } = marketplaceOf('RAKUMA', async () => {
    sentAt.push(Date.now());
    return answered(200);
  });
  const pageSync = { platformCode: 'RAKUMA', unitKind: 'PAGE_SYNC' };
  const run = async () => {
    pacing.openOperationUnit({ ...pageSync, isOfJob: true });
    await sendRequest('price change');
    const numberOfPriceChange = pacing.currentOuterOperationUnitNumber('RAKUMA');
    pacing.openOperationUnit({ ...pageSync, isOfJob: true });
    expect(pacing.currentOuterOperationUnitNumber('RAKUMA')).not.toBe(numberOfPriceChange);
    await sendRequest('withdrawal');
    pacing.openOperationUnit(pageSync);
    await sendRequest('rest of the withdrawal');
  };
  await Promise.all([run(), vi.runAllTimersAsync()]);
  expect(sentAt).toEqual([0, 1000, 1000]);
});

test('while it is unknown whose login it is, only the login check goes out', async () => {
  const { pacing, sendRequest } = marketplaceOf('RAKUMA', async () => answered(200));
  const loginCheck = { platformCode: 'RAKUMA', unitKind: 'LOGIN_CHECK' };
  const run = async () => {
    let isLoginAboutToChange = true;
    pacing.holdWhile((platformCode) => platformCode === 'RAKUMA' && isLoginAboutToChange);
    const jobRequest = await sendRequest('of a job');
    pacing.openOperationUnit(loginCheck);
    const checkRequest = await sendRequest('of the check');
    pacing.closeOperationUnit(loginCheck);
    const laterRequest = await sendRequest('of a job');
    isLoginAboutToChange = false;
    return [jobRequest, checkRequest, laterRequest, await sendRequest('of a job')].map(isHeld);
  };
  const [areHeld] = await Promise.all([run(), vi.runAllTimersAsync()]);
  expect(areHeld).toEqual([true, false, true, false]);
});

test.each([
  ['the channel fails', () => Promise.reject(new Error('no handler')), 'CONNECTION_FAILED'],
  ['the host gives up', async () => ({ ok: false, reason: 'TIMED_OUT' }) as const, 'TIMED_OUT'],
  ['nobody ever answers', () => new Promise<never>(() => {}), 'TIMED_OUT'],
])('when %s, the exchange tells it and the next request goes out', async (_, send, reason) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const answers = [send, async () => answered(200)];
  const { sendRequest } = marketplaceOf('RAKUMA', () => answers.shift()?.() ?? answered(500));
  const exchanges = Promise.all([sendRequest('first'), sendRequest('second')]);
  await vi.runAllTimersAsync();
  expect(await exchanges).toMatchObject([
    { isReceived: false, notReceivedReason: reason },
    { isReceived: true, response: { httpStatus: 200 } },
  ]);
});

test('a refusal that Mercari gives its own page holds the requests, and counts once', async () => {
  const { heldMilliseconds, sendRequest, tellMercariChromeEvent } = marketplaceOf(
    'MERCARI',
    async () => {
      tellMercariChromeEvent({ type: 'rate-limited' });
      return answered(429);
    },
  );
  tellMercariChromeEvent({ type: 'rate-limited' });
  expect(isHeld(await sendRequest('too early'))).toBe(true);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await sendRequest('refused')).toMatchObject({ response: { httpStatus: 429 } });
  expect(isHeld(await sendRequest('too early again'))).toBe(true);
  expect(heldMilliseconds).toEqual([60_000, 120_000]);
});

test.each([
  ['ahead', 24],
  ['back', -24],
])('a clock that is set %s neither ends a hold nor stretches it', async (_, hours) => {
  const answers = [429, 200];
  const { pacing, sendRequest } = marketplaceOf('RAKUMA', () => answered(answers.shift() ?? 500));
  const reportHoldEnd = vi.fn();
  pacing.onHoldEnd(reportHoldEnd);
  await sendRequest('refused');
  vi.setSystemTime(hours * 60 * 60_000);
  await vi.advanceTimersByTimeAsync(59_000);
  expect(isHeld(await sendRequest('too early'))).toBe(true);
  expect(reportHoldEnd).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1000);
  expect(reportHoldEnd).toHaveBeenCalledOnce();
  expect(await sendRequest('in time')).toMatchObject({ response: { httpStatus: 200 } });
});

test.each([
  ['yes', async () => true, 1],
  ['no', async () => false, 0],
  ['no answer', () => new Promise<never>(() => {}), 0],
  ['a failure', () => Promise.reject(new Error('no lease')), 0],
])('a request that asks in its turn goes out after a yes only: %s', async (_, ask, sentCount) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const send = vi.fn(async () => answered(200));
  const isStillToSend = vi.fn(ask);
  const { sendRequest } = marketplaceOf('RAKUMA', send);
  const exchanges = Promise.all([sendRequest('first'), sendRequest('second', isStillToSend)]);
  expect(isStillToSend).not.toHaveBeenCalled();
  await vi.runAllTimersAsync();
  const [, exchange] = await exchanges;
  expect(send).toHaveBeenCalledTimes(1 + sentCount);
  expect(exchange).toMatchObject(
    sentCount === 1 ? { isReceived: true } : { notReceivedReason: 'NO_LONGER_TO_SEND' },
  );
});

/** Has several callers send to each marketplace at will. Gives the faults that the marketplaces saw. */
async function faultsOfSimulation(seed: number): Promise<readonly string[]> {
  const random = randomOf(seed);
  const chance = (probability: number): boolean => random() < probability;
  const wait = (limit: number): Promise<void> =>
    new Promise((resolve) => setTimeout(resolve, Math.floor(random() * limit)));
  const faults: string[] = [];

  const sellOn = async (platformCode: string): Promise<void> => {
    const waiting: string[] = [];
    const startedUnits = new Set<number>();
    let inFlight: string | null = null;
    let endedAt = Number.NEGATIVE_INFINITY;
    let rateLimits = 0;
    let heldUntil = 0;

    const marketplace = marketplaceOf(platformCode, async ({ url: id }) => {
      const now = Date.now();
      const unit = marketplace.pacing.currentOuterOperationUnitNumber(platformCode);
      const isFirstOfUnit = unit === null || !startedUnits.has(unit);
      if (unit !== null) startedUnits.add(unit);
      if (inFlight !== null) faults.push(`${id} was sent while ${inFlight} was in flight`);
      if (waiting[0] !== id)
        faults.push(`${id} was sent before ${waiting[0]}, or after its caller`);
      if (now < heldUntil) faults.push(`${id} was sent during a hold`);
      if (isFirstOfUnit && now < endedAt + DEFAULT_UNIT_REST_MILLISECONDS) {
        faults.push(`${id} was sent without a rest`);
      }
      inFlight = id;
      await wait(chance(0.1) ? 3 * SAMPLE_REQUEST.timeoutMilliseconds : 2000);
      return chance(0.1)
        ? { ok: false, reason: 'CONNECTION_FAILED' }
        : answered(chance(0.2) ? 429 : 200);
    });

    const send = async (id: string): Promise<void> => {
      waiting.push(id);
      const exchange = await marketplace.sendRequest(id);
      const now = Date.now();
      if (waiting.shift() !== id) faults.push(`${id} was answered out of turn`);
      if (isHeld(exchange)) {
        if (now >= heldUntil) faults.push(`${id} was held without a hold`);
        return;
      }
      inFlight = null;
      endedAt = now;
      if (!exchange.isReceived) return;
      rateLimits = exchange.response.httpStatus === 429 ? rateLimits + 1 : 0;
      heldUntil =
        rateLimits > 0
          ? now + (SENDING_HOLD_MILLISECONDS_AFTER_RATE_LIMITS[Math.min(rateLimits, 5) - 1] ?? 0)
          : 0;
    };

    const callers = Array.from({ length: 4 }, async (_, caller) => {
      for (let operation = 0; operation < 6; operation += 1) {
        await wait(chance(0.2) ? 300_000 : 3000);
        const unit = chance(0.7) ? { platformCode, unitKind: 'LISTING' } : null;
        if (unit) marketplace.pacing.openOperationUnit(unit);
        const ids = ['a', 'b', 'c'].map(
          (request) => `${platformCode}-${caller}-${operation}${request}`,
        );
        if (chance(0.5)) await Promise.all(ids.map(send));
        else for (const id of ids) await send(id);
        if (unit) marketplace.pacing.closeOperationUnit(unit);
      }
    });
    await Promise.all(callers);
  };

  const finished = Promise.all(['RAKUMA', 'YAHOO_AUCTION'].map(sellOn));
  await vi.runAllTimersAsync();
  await finished;
  return faults;
}

function isHeld(exchange: PlatformExchange): boolean {
  return (
    !exchange.isReceived &&
    exchange.notReceivedReason === ResponseNotReceivedReason.HELD_FOR_RATE_LIMIT
  );
}

function marketplaceOf(
  platformCode: string,
  answer: (request: PlatformCookieRequest) => PlatformCookieAnswer | Promise<PlatformCookieAnswer>,
): {
  readonly pacing: PlatformRequestPacing;
  readonly heldMilliseconds: readonly number[];
  readonly tellMercariChromeEvent: (event: MercariChromeEvent) => void;
  readonly sendRequest: (
    url: string,
    isStillToSend?: PlatformRequest['isStillToSend'],
  ) => Promise<PlatformExchange>;
} {
  const clock = new PcClock({ clock: Date.now, uptime: () => performance.now() });
  const wait = {
    waitMilliseconds: (milliseconds: number) =>
      new Promise<void>((resolve) => setTimeout(resolve, milliseconds)),
  };
  const heldMilliseconds: number[] = [];
  let hearMercariChromeEvent = (_event: MercariChromeEvent): void => {};
  const pacing = new PlatformRequestPacing(
    {
      clock,
      wait,
      holdLog: { logSendingHeld: (_, milliseconds) => heldMilliseconds.push(milliseconds) },
    },
    {
      defaultUnitRestMilliseconds: DEFAULT_UNIT_REST_MILLISECONDS,
      unitRestMillisecondsByPlatformCode: {},
      sendingHoldMillisecondsAfterRateLimits: SENDING_HOLD_MILLISECONDS_AFTER_RATE_LIMITS,
    },
  );
  const ports: PlatformSessionPorts = {
    platformSessionBridge: { platformSessionSendRequest: async (request) => answer(request) },
    mercariBrowser: {
      onMercariChromeEvent: (listener) => {
        hearMercariChromeEvent = listener;
        return () => {};
      },
    },
    mercariPageReadiness: { preparePage: async () => ({ isUsable: false, message: '' }) },
    clock,
    wait,
    proofClock: clock,
    proofIds: { newProofId: () => '' },
    newBoundary: () => '',
    requestPacing: pacing,
  };
  const session = createPlatformSession(platformCode, ports);
  const sendRequest = (url: string, isStillToSend?: PlatformRequest['isStillToSend']) =>
    session.sendRequest({
      ...SAMPLE_REQUEST,
      platformCode,
      url,
      ...(isStillToSend && { isStillToSend }),
    });
  return {
    pacing,
    heldMilliseconds,
    tellMercariChromeEvent: (event) => hearMercariChromeEvent(event),
    sendRequest,
  };
}

function answered(httpStatus: number): PlatformCookieAnswer {
  return { ok: true, httpStatus, headers: {}, body: '', finalUrl: '' };
}

/** The same numbers from 0 to 1 for the same seed. */
function randomOf(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
}
