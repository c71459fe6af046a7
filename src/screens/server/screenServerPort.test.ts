import { expect, test } from 'vitest';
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
