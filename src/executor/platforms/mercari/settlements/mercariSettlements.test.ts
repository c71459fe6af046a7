import { createHash } from 'node:crypto';
import { expect, test } from 'vitest';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { MercariOrderedDateReading } from './mercariOrderedDateReading.ts';
import { MercariSettlementReading } from './mercariSettlementReading.ts';

/** Answers in turn. */
function answering(answers: readonly { httpStatus?: number; body: unknown }[]) {
  const urls: string[] = [];
  const session: PlatformSession = {
    sendRequest: async ({ url }) => {
      const answer = answers[urls.length];
      if (!answer) throw new Error(`one request too many: ${url}`);
      urls.push(url);
      const { body, httpStatus = 200 } = answer;
      const response = { httpStatus, headers: {}, bodyText: JSON.stringify(body), finalUrl: url };
      return { isReceived: true, response };
    },
  };
  return { session, urls };
}

const finishedAt = (japanTime: string, item: object = { item_id: 'm1' }) => ({
  transaction_finished_at: Date.parse(`${japanTime}+09:00`) / 1000,
  item,
});
const historiesOf = (sold_histories: readonly object[], total_count = 9) => ({
  body: { result: 'OK', data: { sold_histories, total_count } },
});
const period = { periodFrom: '2024-02-29', periodTo: '2024-02-29' };

test('the whole days of the period are read, and no page beyond them', async () => {
  const first = finishedAt('2024-02-29T00:00:00');
  const last = finishedAt('2024-02-29T23:59:59');
  const pages = [
    historiesOf([finishedAt('2024-03-01T00:00:00'), last]),
    historiesOf([first, finishedAt('2024-02-28T23:59:59')]),
  ];
  const { session, urls } = answering(pages);
  const bodies = pages.map(({ body }) => JSON.stringify(body)).join('');
  expect(await new MercariSettlementReading(session).readSettlementSource({ period })).toEqual({
    isSucceeded: true,
    succeededValue: {
      sourceSettlements: [last, first],
      sourceBodySha256: createHash('sha256').update(bodies).digest('hex'),
      readPeriod: period,
    },
  });
  expect(urls.map((url) => new URL(url).searchParams.get('offset'))).toEqual(['0', '2']);
});

test('a sale that cannot be read fails the whole reading', async () => {
  const { session } = answering([historiesOf([finishedAt('2024-02-29T10:00:00', {})])]);
  expect(
    await new MercariSettlementReading(session).readSettlementSource({ period }),
  ).toMatchObject({ triage: { meaning: 'RESPONSE_CHANGED' } });
});

test('a sale without its date is passed over, and a 429 ends the reading', async () => {
  const read = { body: { data: { created: 1_775_000_000 } } };
  const readingOf = (second: { httpStatus?: number; body: unknown }) => {
    const waits: number[] = [];
    const { session } = answering([read, second, read]);
    const wait = {
      waitMilliseconds: async (milliseconds: number) => void waits.push(milliseconds),
    };
    const reading = new MercariOrderedDateReading(session, wait);
    return { waits, outcome: reading.readOrderedDates({ externalSettlementIds: ['a', 'b', 'c'] }) };
  };
  const passedOver = readingOf({ body: { data: {} } });
  expect(await passedOver.outcome).toMatchObject({
    succeededValue: {
      orderedDates: [{ externalSettlementId: 'a' }, { externalSettlementId: 'c' }],
      externalSettlementIdsSkipped: ['b'],
      unreadableTriages: [{ meaning: 'RESPONSE_CHANGED' }],
    },
  });
  expect(passedOver.waits).toEqual([1000, 1000, 1000]);
  expect(await readingOf({ httpStatus: 429, body: {} }).outcome).toMatchObject({
    isSucceeded: false,
    triage: { meaning: 'RATE_LIMITED' },
  });
});
