import { expect, test, vi } from 'vitest';
import type { PlatformExchange } from '#executor/platformSessions/requests/platformRequest.ts';
import { SAMPLE_REQUEST } from '#executor/platformSessions/testing/sampleRequest.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import {
  type PlatformTriageTable,
  ResponseBodyConditionKind,
} from '#executor/platformSessions/triage/platformTriageTable.ts';
import { type AnswerReading, outcomeOfExchange, readingOf } from './platformCall.ts';

const TABLE: PlatformTriageTable = {
  platformCode: SAMPLE_REQUEST.platformCode,
  endpoints: [SAMPLE_REQUEST.endpoint],
  bodyReadings: [],
  knownErrorResponses: [
    {
      errorNumber: 'E-PLATFORM-900',
      meaning: PlatformResponseMeaning.ALREADY_GONE,
      endpoints: [SAMPLE_REQUEST.endpoint],
      httpStatuses: [200, 404],
      bodyConditions: [
        { kind: ResponseBodyConditionKind.BODY_TEXT_INCLUDES, includedText: 'gone' },
      ],
      captureSection: 'sample',
    },
  ],
};

const unread = readingOf<string>(null, '090-1234-5678 が頁に無い');

test.each<[number, string, AnswerReading<unknown>, object]>([
  [200, '[]', readingOf([]), { isSucceeded: true, succeededValue: [] }],
  [200, 'gone', unread, { triage: { errorNumber: 'E-PLATFORM-900' } }],
  [200, 'new', unread, { triage: { platformMessage: '[REDACTED] が頁に無い' } }],
  [200, 'new', unread, { triage: { errorNumber: 'E-ADAPTER-001' } }],
  [200, 'no', { kind: 'REFUSED' }, { triage: { errorNumber: 'E-PLATFORM-001' } }],
  [404, 'gone', readingOf('never asked'), { triage: { errorNumber: 'E-PLATFORM-900' } }],
  [429, '', readingOf('never asked'), { triage: { errorNumber: 'E-PLATFORM-040' } }],
])('%i "%s" read as %j is %j', (httpStatus, bodyText, reading, outcome) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  expect(
    outcomeOfExchange(SAMPLE_REQUEST, answered(httpStatus, bodyText), TABLE, () => reading),
  ).toMatchObject(outcome);
});

test('a reader that throws has not read', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const read = ({ bodyText }: { bodyText: string }) => readingOf(JSON.parse(bodyText));
  expect(outcomeOfExchange(SAMPLE_REQUEST, answered(200, '<html>'), TABLE, read)).toMatchObject({
    triage: { errorNumber: 'E-ADAPTER-001' },
  });
});

function answered(httpStatus: number, bodyText: string): PlatformExchange {
  return { isReceived: true, response: { httpStatus, headers: {}, bodyText, finalUrl: '' } };
}
