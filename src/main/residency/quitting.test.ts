import { expect, test, vi } from 'vitest';
import { QuitCause } from './quitPolicy.ts';
import { Quitting } from './quitting.ts';

vi.mock('../hostLog.ts');

/** Notes what happens in order; the seller and the executor answer when the test says so. */
function startQuitting({ isAllSaved = true } = {}) {
  const events: string[] = [];
  const seller = Promise.withResolvers<boolean>();
  const executor = Promise.withResolvers<void>();
  const quitting = new Quitting({
    isBulkOperationInProgress: () => true,
    isPhotoPostingInProgress: () => false,
    askSeller: ({ message, detail }) => {
      events.push(`ask: ${message === '保存していない変更があります' ? message : detail}`);
      return seller.promise;
    },
    saveTypedValues: async () => isAllSaved,
    showQuestion: () => events.push('show'),
    stopExecutor: () => {
      events.push('stop');
      return executor.promise;
    },
    onQuitAllowed: () => events.push('allowed'),
    quit: () => request(QuitCause.SELLER),
    startNext: () => events.push('start next'),
  });
  const request = (cause: QuitCause) => {
    let isPrevented = false;
    quitting.receiveQuitRequest(cause, {
      preventDefault: () => {
        isPrevented = true;
      },
    });
    if (!isPrevented) events.push('quit');
  };
  return { events, seller, executor, quitting, request };
}

const settled = () => new Promise<void>((resolve) => setImmediate(resolve));

test('Selvio quits once the seller agreed and the executor has stopped', async () => {
  const { events, seller, executor, request } = startQuitting();
  request(QuitCause.SELLER);
  request(QuitCause.SELLER);
  seller.resolve(true);
  await settled();
  request(QuitCause.SELLER);
  expect(events).toEqual(['ask: 途中の一括操作が止まります。', 'show', 'stop']);
  executor.resolve();
  await settled();
  expect(events.slice(3)).toEqual(['allowed', 'quit']);
});

test('a Selvio that is started while it ends starts again after that, once', async () => {
  const { events, seller, executor, quitting, request } = startQuitting();
  request(QuitCause.SELLER);
  expect(quitting.receiveStart()).toBe(true);
  seller.resolve(true);
  await settled();
  expect([quitting.receiveStart(), quitting.receiveStart()]).toEqual([false, false]);
  executor.resolve();
  await settled();
  expect(events.slice(2)).toEqual(['allowed', 'start next', 'quit']);
});

test('a seller who cancels is asked again the next time', async () => {
  const { events, seller, quitting, request } = startQuitting();
  request(QuitCause.SELLER);
  seller.resolve(false);
  await settled();
  expect(quitting.hasBegun).toBe(false);
  request(QuitCause.SELLER);
  expect(events).toHaveLength(2);
});

test('a question that can not be asked is asked again the next time', async () => {
  const { events, seller, request } = startQuitting();
  request(QuitCause.SELLER);
  seller.reject(new Error('No window can be made.'));
  await settled();
  request(QuitCause.SELLER);
  expect(events).toHaveLength(2);
});

test('what can not be saved is asked about before the executor stops', async () => {
  const { events, seller, request } = startQuitting({ isAllSaved: false });
  request(QuitCause.SELLER);
  seller.resolve(true);
  await settled();
  expect(events.slice(1)).toEqual(['ask: 保存していない変更があります', 'stop']);
});

test('the end of the session does not wait for the seller, but for the executor', async () => {
  const { events, seller, executor, request } = startQuitting();
  request(QuitCause.SELLER);
  request(QuitCause.SESSION_END);
  request(QuitCause.SESSION_END);
  seller.resolve(false);
  await settled();
  executor.resolve();
  await settled();
  expect(events.slice(1)).toEqual(['stop', 'allowed', 'quit']);
});

test('an update install quits at once, unless its installer did not start', () => {
  const { events, request } = startQuitting();
  request(QuitCause.FAILED_INSTALL);
  expect(events).toEqual([]);
  request(QuitCause.UPDATE_INSTALL);
  request(QuitCause.SELLER);
  expect(events).toEqual(['allowed', 'quit', 'quit']);
});
