import { expect, test, vi } from 'vitest';
import { createBackgroundWorkStore } from '#screens/session/busyWorkStores.ts';
import { BulkOperationRestartBlocking } from './bulkOperationRestartBlocking.ts';
import { nextIdleSince, planMandatoryRestart } from './mandatoryRestartPlan.ts';
import { parseReleaseNotes } from './releaseNotes.ts';

test.each([
  [4999, { action: 'wait', reason: 'quiet' }],
  [5000, { action: 'countdown', secondsLeft: 30 }],
  [34_001, { action: 'countdown', secondsLeft: 1 }],
  [35_000, { action: 'restart' }],
])('after %i ms without work the plan is %o', (idleMilliseconds, plan) => {
  const facts = { ready: true, busy: false, idleSince: 1000, now: 1000 + idleMilliseconds };
  expect(planMandatoryRestart({ phase: 'ready', ...facts })).toEqual(plan);
});

test('work and a development start hold the restart back, and the quiet time begins anew', () => {
  const facts = { ready: true, busy: true, idleSince: 0, now: 90_000 };
  expect(planMandatoryRestart({ phase: 'ready', ...facts })).toMatchObject({ reason: 'work' });
  expect(planMandatoryRestart({ phase: 'unsupported', ...facts, busy: false })).toMatchObject({
    reason: 'unsupported',
  });
  const idleSince = nextIdleSince(facts);
  expect(nextIdleSince({ ...facts, busy: false, idleSince })).toBe(90_000);
});

test('each piece of work ends by itself, and once', () => {
  const store = createBackgroundWorkStore();
  const listener = vi.fn();
  store.subscribe(listener);
  const [endFirst, endSecond] = [store.begin('写真'), store.begin('写真')];
  endFirst();
  endFirst();
  expect(store.getSnapshot()).toEqual({ busy: true, labels: ['写真'] });
  endSecond();
  expect(store.getSnapshot()).toEqual({ busy: false, labels: [] });
  expect(listener).toHaveBeenCalledTimes(4);
});

test('what is told of a bulk operation holds over an earlier question', async () => {
  const work = createBackgroundWorkStore();
  const reading = Promise.withResolvers<boolean>();
  let tell: (isInProgress: boolean) => void = () => {};
  const blocking = new BulkOperationRestartBlocking({
    appBusy: { beginAppBusy: work.begin },
    failures: { reportUnexpectedFailure: () => {} },
  });
  const stop = blocking.startListening({
    readBulkOperationProgress: () => reading.promise,
    onBulkOperationProgress: (listener) => {
      tell = listener;
      return () => {};
    },
  });
  tell(true);
  tell(true);
  reading.resolve(false);
  await reading.promise;
  expect(work.getSnapshot().labels).toEqual(['一括操作']);
  tell('broken' as never); // an older host process
  expect(work.getSnapshot().busy).toBe(true);
  stop();
  expect(work.getSnapshot().busy).toBe(false);
});

test.each([
  ['!必須\r\n在庫の不具合を直しました', { required: true, summary: '在庫の不具合を直しました' }],
  ['!important\n\nSummary', null],
  [' \n\n', null],
  [
    '\n- 速く\n・軽く\n\n## ラクマ\n- 送料',
    {
      required: false,
      summary: '速く 軽く',
      details: [
        { kind: 'heading', text: 'ラクマ' },
        { kind: 'item', text: '送料' },
      ],
    },
  ],
  [
    [{ note: '2.1' }, { note: 7 }, { note: '2.0' }],
    { required: false, summary: '2.1', details: [{ kind: 'heading', text: '2.0' }] },
  ],
])('release notes %j', (releaseNotes, parsed) => {
  const notes = parseReleaseNotes(releaseNotes);
  if (parsed) expect(notes).toMatchObject(parsed);
  else expect(notes).toBeNull();
});
