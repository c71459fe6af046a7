import { PlatformRequestPacing } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import { triagePlatformExchange } from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import {
  type PlatformTriageTable,
  ResponseBodyConditionKind,
} from '#executor/platformSessions/triage/platformTriageTable.ts';
import { durationOf, type Measurement, medianOf } from './measurement.ts';

const RUNS = 2000;

/** What marketplace access itself adds to one answer, beside the marketplace's own time. */
export async function benchMarketplaceAccess(): Promise<readonly Measurement[]> {
  const pacing = new PlatformRequestPacing(
    {
      clock: { now: () => new Date(), nowAfter: () => new Date() },
      wait: { waitMilliseconds: async () => {} },
      holdLog: { logSendingHeld: () => {} },
    },
    {
      defaultUnitRestMilliseconds: 0,
      unitRestMillisecondsByPlatformCode: {},
      sendingHoldMillisecondsAfterRateLimits: [],
    },
  );
  const paced = await medianDurationOf(() =>
    pacing.sendPaced({
      platformCode: TABLE.platformCode,
      send: async () => 200,
      httpStatusOfAnswer: (httpStatus) => httpStatus,
      answerWhileHeld: 0,
    }),
  );
  const refusal = JSON.stringify({
    errors: [{ code: 'E-23', message: 'この内容では出品できません' }],
    data: Array.from({ length: 50 }, (_, id) => ({ id, name: '商品の名前', price: 1200 })),
  });
  const page = `<!doctype html><p>${'お探しのページは見つかりませんでした。'.repeat(10_000)}</p>`;
  return [
    { name: 'pacing of one request', median: paced, unit: 'ms' },
    {
      name: 'triage of a refusal',
      median: await medianDurationOf(() => triage(refusal)),
      unit: 'ms',
    },
    {
      name: 'triage of a 190,000-character page',
      median: await medianDurationOf(() => triage(page)),
      unit: 'ms',
    },
  ];
}

const TABLE: PlatformTriageTable = {
  platformCode: 'SAMPLE',
  endpoints: ['items'],
  bodyReadings: [
    { errorListPath: ['errors'], errorCodePaths: [['code']], platformMessagePaths: [['message']] },
  ],
  // As many rows as the longest table of a marketplace has.
  knownErrorResponses: Array.from({ length: 23 }, (_, row) => ({
    errorNumber: `E-PLATFORM-${900 + row}`,
    meaning: PlatformResponseMeaning.CONTENT_REJECTED,
    endpoints: ['items'],
    httpStatuses: [400],
    bodyConditions: [
      {
        kind: ResponseBodyConditionKind.FIELD_EQUALS,
        fieldPath: ['errors', 'code'],
        matchingValue: `E-${row + 1}`,
      },
      { kind: ResponseBodyConditionKind.BODY_TEXT_EXCLUDES, excludedText: `文 ${row}` },
    ],
    captureSection: '',
  })),
};

function triage(bodyText: string): void {
  triagePlatformExchange(
    { platformCode: TABLE.platformCode, endpoint: 'items' },
    { isReceived: true, response: { httpStatus: 400, headers: {}, bodyText, finalUrl: '' } },
    TABLE,
  );
}

async function medianDurationOf(work: () => unknown): Promise<number> {
  const durations: number[] = [];
  for (let run = 0; run < RUNS; run += 1) durations.push(await durationOf(work));
  return medianOf(durations);
}
