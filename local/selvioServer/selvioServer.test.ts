import { mkdtemp } from 'node:fs/promises';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { DEMO_SELLER } from './sellerState.ts';
import { type SelvioServer, startSelvioServer } from './selvioServer.ts';
import { newTryOutState } from './startContent/tryOutState.ts';
import { requestsTo } from './testing/requestsTo.ts';

let server: SelvioServer;

beforeAll(async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  server = await startSelvioServer();
});

afterAll(() => server.close());

test.each([
  ['api/token/', '{"username":', 400],
  ['api/token/', '[]', 400],
  ['api/token/', '{"username":"nobody","password":""}', 401],
  ['api/nowhere/', '{}', 404],
  ['%E0%A4%A/', '{}', 404],
])('a damaged request to %s with %s is answered %i', async (path, body, httpStatus) => {
  const response = await fetch(`${server.address}/${path}`, { method: 'POST', body });
  expect(response.status).toBe(httpStatus);
  expect(await response.json()).toHaveProperty('error_number');
});

test('a request that does not fit is told which fields are wrong', async () => {
  const { post } = requestsTo(server);
  expect(await post('api/token/', { username: 7, pasword: '' })).toEqual({
    httpStatus: 400,
    body: {
      error_number: 'E-SERVER-400',
      malformed_parameters: ['username', 'password', 'pasword'],
      detail: expect.stringContaining('username: Invalid input: expected string, received number'),
    },
  });
});

test('a used refresh token gets the same new one until that is used too', async () => {
  const { post } = requestsTo(server);
  const { body: login } = await post('api/token/', DEMO_LOGIN);
  const renew = (refresh: string) => post('api/token/refresh/', { refresh });
  const first = await renew(login.refresh);
  expect(first.httpStatus).toBe(200);
  expect((await renew(login.refresh)).body.refresh).toBe(first.body.refresh);
  expect((await renew(first.body.refresh)).httpStatus).toBe(200);
  expect((await renew(login.refresh)).httpStatus).toBe(401);
});

test('lives on after a route failed and after bytes that are no request', async () => {
  server.switches.beforeAnswer = () => Promise.reject(new Error('A route failed.'));
  expect((await fetch(`${server.address}/api/server-contract/`)).status).toBe(500);
  server.switches.beforeAnswer = () => undefined;

  const socket = connect(Number(new URL(server.address).port), '127.0.0.1');
  socket.end('no request\r\n\r\n');
  expect(await text(socket)).toContain('400');
  expect((await fetch(`${server.address}/api/server-contract/`)).status).toBe(200);
});

test('what a step has changed before it fails is forgotten', () => {
  const before = structuredClone(server.state);
  expect(() =>
    server.change((state) => {
      state.sellers.length = 0;
      throw new Error('halfway');
    }),
  ).toThrow('halfway');
  expect(server.state).toEqual(before);
});

test('a seller finds the try-out again after a restart, photos included', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'selvio-server-'));
  const start = () => startSelvioServer({ folder, newState: newTryOutState });
  const firstRun = await start();
  const { get, post } = requestsTo(firstRun);
  const { body: list } = await get(PRODUCT_LIST);
  await post(`api/products/${list.products[0].product_id}/organize/`, { memo: '値下げを考える' });
  await firstRun.close();

  await using cleanUp = new AsyncDisposableStack();
  const secondRun = cleanUp.adopt(await start(), (started) => started.close());
  const { body: found } = await requestsTo(secondRun).get(
    `${PRODUCT_LIST}&search=値下げ&search_scope=MEMO`,
  );
  expect(found.total_count).toBe(1);
  const photo = await fetch(found.products[0].cover_image.signed_url);
  expect(photo.headers.get('content-type')).toBe('image/jpeg');
});

const DEMO_LOGIN = { username: DEMO_SELLER.username, password: DEMO_SELLER.password };
const PRODUCT_LIST =
  'api/product-list/?tab=ALL&sort_field=CREATED_AT&is_descending=true&offset=0&limit=20';
