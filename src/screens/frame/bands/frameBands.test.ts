import { expect, test } from 'vitest';
import { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';
import { sampleItemCountsOf } from '#screens/bulkHistory/sampleBulkHistory.ts';
import type {
  FinishedItemCounts,
  RunningBulkOperation,
} from '#screens/catalogue/bulkOperations/bulkHistoryRecords.ts';
import {
  ResumeAnswerStep,
  resumeAnswerProgressOfAnswer,
} from '#screens/catalogue/confirmations/resumeQuestionPolicy.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  finishedBulkOperationsAfterOutcomeReading,
  finishedBulkOperationsAfterReading,
} from './finishedBulkOperations.ts';
import {
  abortProgressOfAnswer,
  BulkOperationAbortStep,
  canLogInToPlatformsHereOf,
  type FrameBandsReading,
  frameBandsViewOf,
  hasLostMainRoleAfter,
} from './frameBandsPolicy.ts';
import { frameWorkLineViewOf } from './frameWorkLinePolicy.ts';

const NOW = new Date('2026-05-01T10:00:00Z');
const NOT_REACHED = { kind: ServerAnswerKind.NOT_REACHED } as const;
const ABSENT = { kind: ServerAnswerKind.ABSENT, errorNumber: 'E-SERVER-404' } as const;

const RELISTING: RunningBulkOperation = {
  bulkOperationId: '9',
  operationKind: BulkOperationKind.RELIST,
  createdAt: NOW,
  totalItemCount: 10,
  decidedItemCount: 4,
  pendingItemCount: 3,
  awaitingResultItemCount: 2,
  isAwaitingOperatingDevice: false,
  wasAborted: false,
  isAbortable: true,
  isAwaitingResumeAnswer: false,
  excludedPlatformCounts: [],
};

function done<Body>(doneBody: Body) {
  return { kind: ServerAnswerKind.DONE, doneBody } as const;
}

function readingOf(operations: readonly RunningBulkOperation[]): FrameBandsReading {
  return {
    operatingDeviceAnswer: done(null),
    runningBulkOperationsAnswer: done(operations),
    failedAnswers: [],
    notReachedSince: null,
    thisDeviceId: 'this',
    hasLostMainRole: false,
    now: NOW,
  };
}

const bandsOf = (...changes: readonly Partial<RunningBulkOperation>[]) =>
  frameBandsViewOf(readingOf(changes.map((change) => ({ ...RELISTING, ...change }))))
    .bulkOperationBands;

test.each([
  ['other', 'this', true, false],
  ['other', null, true, false],
  ['this', 'this', false, true],
  [null, 'this', false, true],
  [null, null, false, false],
])(
  'main PC %s, stopped, seen from %s: band %s, logins %s',
  (deviceId, thisDeviceId, isTold, canLogIn) => {
    const device = deviceId && {
      deviceId,
      deviceName: '事務所',
      lastContactedAt: new Date(NOW.getTime() - 3_600_000),
      isStopped: true,
    };
    const reading = { ...readingOf([]), operatingDeviceAnswer: done(device || null), thisDeviceId };
    const text = frameBandsViewOf(reading).operatingDeviceStoppedBand?.text;
    expect(text).toBe(
      isTold
        ? 'メイン PC『事務所』の Selvio が止まっています（最後の連絡: 1 時間前）。'
        : undefined,
    );
    expect(canLogInToPlatformsHereOf(reading)).toBe(canLogIn);
  },
);

test.each([
  ['this', 59, undefined],
  ['this', 60, 'つながるまで、売れてもほかのフリマから取り下げません。'],
  // Perhaps only this PC is cut off, and the main PC still reaches the server.
  ['other', 60, '画面の内容は、最後につながったときのものです。'],
  [null, 60, '画面の内容は、最後につながったときのものです。'],
])('on %s, without the server for %i s: %s', (thisDeviceId, seconds, consequenceText) => {
  const mainPc = { deviceId: 'this', deviceName: '', lastContactedAt: NOW, isStopped: false };
  const view = frameBandsViewOf({
    ...readingOf([]),
    operatingDeviceAnswer: done(mainPc),
    failedAnswers: [NOT_REACHED, NOT_REACHED],
    notReachedSince: new Date(NOW.getTime() - seconds * 1000),
    thisDeviceId,
  });
  expect(view.serverNotReachedBand?.consequenceText).toBe(consequenceText);
  expect(view.notices).toEqual([]);
});

test('a PC from which another one has taken over says so until it is the main one again', () => {
  const deviceOf = (deviceId: string) => ({
    deviceId,
    deviceName: '事務所',
    lastContactedAt: NOW,
    isStopped: false,
  });
  let reading = readingOf([]);
  const bands = ['other', 'this', 'other', 'other', 'this'].map((deviceId) => {
    const next = { ...readingOf([]), operatingDeviceAnswer: done(deviceOf(deviceId)) };
    reading = { ...next, hasLostMainRole: hasLostMainRoleAfter(reading, next) };
    return frameBandsViewOf(reading).mainRoleLostBand?.text;
  });
  const told = 'メイン PC が『事務所』に変わりました。';
  expect(bands).toEqual([undefined, undefined, told, told, undefined]);
});

test('bands stand by age, and one cause is told once', () => {
  const view = frameBandsViewOf({
    ...readingOf([{ ...RELISTING, bulkOperationId: '10', operationKind: null }, RELISTING]),
    failedAnswers: [ABSENT, ABSENT],
  });
  expect(view.bulkOperationBands.map((band) => band.label)).toEqual(['再出品', 'そのほかの操作']);
  expect(view.notices).toHaveLength(1);
});

test('where only the answer was lost, no failure is told', () => {
  const progresses = {
    abortProgresses: new Map([['9', abortProgressOfAnswer(NOT_REACHED, '再出品')]]),
    resumeAnswerProgresses: new Map([['9', resumeAnswerProgressOfAnswer(NOT_REACHED, '再出品')]]),
  };
  const noticesWith = (change: Partial<RunningBulkOperation>) =>
    frameBandsViewOf({ ...readingOf([{ ...RELISTING, ...change }]), ...progresses }).notices;
  expect(noticesWith({ isAwaitingResumeAnswer: true })).toHaveLength(1);
  expect(noticesWith({ wasAborted: true })).toEqual([]);
});

test.each<[string, Partial<RunningBulkOperation>, BulkOperationAbortStep | null, object]>([
  [
    'aborted by the server',
    { wasAborted: true },
    null,
    { text: '中止しました・再出品している 5 件' },
  ],
  [
    'aborted with nothing left',
    { wasAborted: true, pendingItemCount: 0, awaitingResultItemCount: 0 },
    null,
    { text: '中止しました' },
  ],
  ['just aborted', {}, BulkOperationAbortStep.ABORTED, { text: '中止しました' }],
  ['being aborted', {}, BulkOperationAbortStep.ABORTING, { kind: 'ABORTING' }],
  ['asking', { isAwaitingResumeAnswer: true }, null, { kind: 'NONE' }],
  ['all decided', { decidedItemCount: 10 }, null, { kind: 'NONE' }],
  ['of an unknown kind', { operationKind: null }, null, { kind: 'PRESSABLE', hintText: null }],
])('the abort of an operation that is %s', (_case, change, step, abort) => {
  const progress = step && step !== BulkOperationAbortStep.NOT_ABORTED ? { kind: step } : null;
  const [band] = frameBandsViewOf({
    ...readingOf([{ ...RELISTING, ...change }]),
    abortProgresses: new Map(progress ? [['9', progress]] : []),
  }).bulkOperationBands;
  expect(band?.abort).toMatchObject(abort);
});

/** What the work line shows after an operation has ended, while another one is running. */
function lineAfterEndOf(
  operationKind: BulkOperationKind,
  itemCountByState: FinishedItemCounts['itemCountByState'],
  leftOut: Partial<FinishedItemCounts> = {},
  runningOne: Partial<RunningBulkOperation> = {},
) {
  const ended = { bulkOperationId: '1', operationKind };
  const running = { bulkOperationId: '2', ...runningOne };
  const finished = finishedBulkOperationsAfterReading([], bandsOf(ended), bandsOf(running));
  const outcome = done({ failedItemCount: itemCountByState.FAILED, wasAborted: false });
  const nothing = { declinedReasonCounts: [], excludedPlatformCounts: [] };
  const counts = done({ itemCountByState, ...nothing, ...leftOut });
  return frameWorkLineViewOf(
    bandsOf(running),
    finishedBulkOperationsAfterOutcomeReading(finished, '1', outcome, counts),
  );
}

test('what left the running list has finished, and what went well makes way', () => {
  const [first, second] = [{ bulkOperationId: '1' }, { bulkOperationId: '2' }];
  expect(finishedBulkOperationsAfterReading([], null, bandsOf(second))).toEqual([]);

  let finished = finishedBulkOperationsAfterReading([], bandsOf(first, second), bandsOf(second));
  expect(frameWorkLineViewOf([], finished)).toMatchObject({ state: 'finished-unread' });
  const outcome = done({ failedItemCount: 0, wasAborted: false });
  finished = finishedBulkOperationsAfterOutcomeReading(finished, '1', outcome, NOT_REACHED);
  expect(frameWorkLineViewOf([], finished)).toMatchObject({ state: 'finished-unread' });
  finished = finishedBulkOperationsAfterOutcomeReading(finished, '1', outcome, done(null));
  expect(frameWorkLineViewOf([], finished)).toMatchObject({
    tone: 'success',
    title: '再出品が終わりました',
    isDismissedAfterInteraction: true,
  });
  const counts = { itemCountByState: sampleItemCountsOf({ SUCCEEDED: 6, ABORTED: 4 }) };
  const aborted = finishedBulkOperationsAfterOutcomeReading(
    finished,
    '1',
    done({ failedItemCount: 0, wasAborted: true }),
    done({ ...counts, declinedReasonCounts: [], excludedPlatformCounts: [] }),
  );
  expect(frameWorkLineViewOf([], aborted)).toMatchObject({ supplement: '6 / 10 件まで進めました' });
  finished = finishedBulkOperationsAfterReading(finished, bandsOf(second), bandsOf({}));
  expect(finished.map((operation) => operation.bulkOperationId)).toEqual(['2']);
});

test('what had ended until its time came, or the seller answered, is told anew when it has gone on', () => {
  const running = bandsOf({ bulkOperationId: '1' });
  let finished = finishedBulkOperationsAfterReading([], running, []);
  const outcome = done({ failedItemCount: 0, wasAborted: false });
  finished = finishedBulkOperationsAfterOutcomeReading(finished, '1', outcome, done(null));
  finished = finishedBulkOperationsAfterReading(finished, [], running);
  expect(finished).toEqual([]);
  finished = finishedBulkOperationsAfterReading(finished, running, []);
  expect(frameWorkLineViewOf([], finished)).toMatchObject({ state: 'finished-unread' });
});

test('what was not done, or waits for the seller, comes before what runs', () => {
  const { IMPORT, SET_PRICE, TRASH } = BulkOperationKind;
  const countsOf = sampleItemCountsOf;
  expect(lineAfterEndOf(SET_PRICE, countsOf({ SUCCEEDED: 4, FAILED: 3 }))).toMatchObject({
    tone: 'danger',
    supplement: '4 件できました・3 件できませんでした・ほか 1 件が進んでいます',
    opening: { wideLabel: 'できなかった 3 件を見る' },
  });
  const declined = countsOf({ SUCCEEDED: 4, DECLINED: 2 });
  const declinedReasonCounts = [{ reason: 'TRASHING_LISTING_IN_PROGRESS', itemCount: 2 }];
  expect(lineAfterEndOf(TRASH, declined, { declinedReasonCounts })).toMatchObject({
    tone: 'danger',
    supplement: expect.stringMatching(/・2 件は見送りました・.*\u3000出品の処理中です/),
    opening: { wideLabel: 'できなかった 2 件を見る' },
  });
  expect(lineAfterEndOf(IMPORT, countsOf({ DECLINED: 1 }))).toMatchObject({
    tone: 'danger',
    supplement: '0 件できました・1 件は見送りました・ほか 1 件が進んでいます',
  });
  expect(lineAfterEndOf(IMPORT, countsOf({ SUCCEEDED: 4, WARNING_HELD: 1 }))).toMatchObject({
    tone: 'attention',
    supplement: '4 件できました・1 件は確認を待っています・ほか 1 件が進んでいます',
    opening: { kind: 'import-questions' },
    isDismissedAfterInteraction: false,
  });
  const stopped = { isAwaitingResumeAnswer: true };
  expect(lineAfterEndOf(IMPORT, countsOf({ SUCCEEDED: 4, FAILED: 1 }), {}, stopped)).toMatchObject({
    title: '再出品が止まっています',
    supplement: '4 / 10 件・取り込み: 1 件できませんでした',
  });
});

test('products that are listed are done, and the marketplace that did not get them is named', () => {
  const left = { platformName: 'ラクマ', sellRefusalReason: 'NEEDS_SETTING', itemCount: 4 };
  const listing = bandsOf({ operationKind: BulkOperationKind.START_LISTING });
  const finished = finishedBulkOperationsAfterOutcomeReading(
    finishedBulkOperationsAfterReading([], listing, []),
    '9',
    done({ failedItemCount: 0, wasAborted: false }),
    done({
      itemCountByState: sampleItemCountsOf({ SUCCEEDED: 4 }),
      declinedReasonCounts: [],
      excludedPlatformCounts: [left],
    }),
  );
  expect(frameWorkLineViewOf([], finished)).toMatchObject({
    tone: 'success',
    supplement: '4 件すべてできました\u3000ラクマを外したもの 4 件（出品できない状態）',
  });
});

test.each<[string, readonly Partial<RunningBulkOperation>[], object]>([
  [
    'the second one asks',
    [{}, { bulkOperationId: '10', isAwaitingResumeAnswer: true, decidedItemCount: 6 }],
    {
      shownBulkOperationId: '10',
      title: '再出品が止まっています',
      supplement: '6 / 10 件・ほか 1 件が進んでいます',
    },
  ],
  [
    'three run',
    [{}, { operationKind: BulkOperationKind.TRASH }, { decidedItemCount: 9 }],
    {
      title: '一括操作 3 件が進んでいます',
      supplement: '再出品 4 / 10・ゴミ箱に入れる 4 / 10・ほか 1 件',
      progressPercent: 56,
      abort: { kind: 'NONE' },
    },
  ],
  [
    'all wait for the main PC',
    [{ isAwaitingOperatingDevice: true }, { isAwaitingOperatingDevice: true }],
    { title: '一括操作 2 件', tone: 'waiting' },
  ],
  ['one runs', [{}], { title: '再出品しています', titleCount: '4 / 10', progressPercent: 40 }],
])('the work line while %s', (_case, operations, view) => {
  expect(frameWorkLineViewOf(bandsOf(...operations), [])).toMatchObject(view);
});

test('an answered question is no longer asked', () => {
  const reading = readingOf([{ ...RELISTING, isAwaitingResumeAnswer: true }]);
  const resumeAnswerProgresses = new Map([['9', { kind: ResumeAnswerStep.ANSWERED } as const]]);
  const { bulkOperationBands } = frameBandsViewOf({ ...reading, resumeAnswerProgresses });
  expect(frameWorkLineViewOf(bulkOperationBands, [])).toMatchObject({ state: 'running' });
});
