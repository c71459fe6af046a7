import { expect, test, vi } from 'vitest';
import { readNothing } from '#shared/serverClient/serverBodyReading.ts';
import { askServer } from './screenServerPort.ts';

const photo = [{ fieldName: 'image', file: new Blob(['photo']), fileName: 'photo.jpg' }];

test.each([
  [{ get: 'api/sales/' }, ['GET', 'api/sales/', null, undefined]],
  [
    { get: 'api/sales/', query: { offset: 0, tab: undefined, name: 'a b', is_new: false } },
    ['GET', 'api/sales/?offset=0&name=a+b&is_new=false', null, undefined],
  ],
  [{ post: 'api/sales/1/' }, ['POST', 'api/sales/1/', null]],
  [{ post: 'api/sales/1/', body: { a: 1 } }, ['POST', 'api/sales/1/', { a: 1 }]],
  [{ post: 'api/images/', formParts: photo }, ['api/images/', photo]],
])('%j is sent as %j', async (request, expected) => {
  const sent: unknown[][] = [];
  const answer = async (...request: unknown[]) => {
    sent.push(request);
    return { isReached: true, httpStatus: 200, answerBody: {} } as const;
  };
  const parts = {
    serverClient: { send: answer, sendForm: answer },
    contractMismatches: { logContractMismatch: () => {} },
  };
  const call = { ...request, operationId: 'read_sales', readDoneBody: readNothing };
  expect(await askServer(parts, call)).toEqual({ kind: 'DONE', doneBody: null });
  expect(sent).toEqual([expected]);
});

test('a fault of ours counts as a server that was not reached', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const failure = new Error('thrown');
  const parts = {
    serverClient: { send: () => Promise.reject(failure), sendForm: () => Promise.reject(failure) },
    contractMismatches: { logContractMismatch: () => {} },
  };
  const call = { operationId: 'read_sales', get: 'api/sales/', readDoneBody: readNothing };
  const unbuildable = () => {
    throw failure;
  };
  expect(await askServer(parts, call)).toEqual({ kind: 'NOT_REACHED' });
  expect(await askServer(parts, unbuildable)).toEqual({ kind: 'NOT_REACHED' });
  expect(log).toHaveBeenCalledTimes(2);
  log.mockRestore();
});
