import { connect } from 'node:net';
import { text } from 'node:stream/consumers';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type SelvioServer, startSelvioServer } from './selvioServer.ts';

let server: SelvioServer;

beforeAll(async () => {
  server = await startSelvioServer();
});

afterAll(() => server.close());

test.each([
  ['api/token/', '{"username":', 400],
  ['api/token/', '[]', 400],
  ['api/token/', '{}', 401],
  ['api/nowhere/', '{}', 404],
  ['%E0%A4%A/', '{}', 404],
])('a damaged request to %s with %s is answered %i', async (path, body, httpStatus) => {
  const response = await fetch(`${server.address}/${path}`, { method: 'POST', body });
  expect(response.status).toBe(httpStatus);
  expect(await response.json()).toHaveProperty('error_number');
});

test('lives on after a route failed and after bytes that are no request', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  server.switches.beforeAnswer = () => Promise.reject(new Error('A route failed.'));
  expect((await fetch(`${server.address}/api/server-contract/`)).status).toBe(500);
  server.switches.beforeAnswer = () => undefined;

  const socket = connect(Number(new URL(server.address).port), '127.0.0.1');
  socket.end('no request\r\n\r\n');
  expect(await text(socket)).toContain('400');
  expect((await fetch(`${server.address}/api/server-contract/`)).status).toBe(200);
});
