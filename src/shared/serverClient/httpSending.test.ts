import { createServer } from 'node:http';
import { text } from 'node:stream/consumers';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { closeServer, listen } from '#local/listeningServer.ts';
import { FetchHttpSending, type HttpRequest } from './httpSending.ts';

const server = createServer(async (request, response) => {
  if (request.url === '/silent') return;
  if (request.url === '/elsewhere') response.writeHead(302, { location: '/' });
  response.end(await text(request));
});
let address = '';

beforeAll(async () => {
  address = `http://127.0.0.1:${await listen(server)}`;
});

afterAll(() => closeServer(server));

test('sends form parts in their order', async () => {
  const reply = await new FetchHttpSending().sendHttpRequest(
    requestTo('/', [
      { fieldName: 'order', text: '1' },
      { fieldName: 'image', file: new Blob(['picture']), fileName: '写真.jpg' },
      { fieldName: 'order', text: '2' },
    ]),
  );
  const bodyText = reply.isReached ? reply.bodyText : '';
  expect(bodyText).toMatch(/name="order"\s+1\s.*filename="写真\.jpg".*picture.*\s2\s/s);
});

const SHORT_LIMITS = { milliseconds: 1, withFormMilliseconds: 1 };

test.each([
  { end: 'a time limit', path: '/silent', sending: new FetchHttpSending(SHORT_LIMITS) },
  { end: 'a cancellation', path: '/silent', cancellation: AbortSignal.abort() },
  { end: 'a redirect', path: '/elsewhere' },
  { end: 'no address', path: ':99999' },
])('$end leaves the server not reached', async ({ cancellation, path, sending }) => {
  const reply = await (sending ?? new FetchHttpSending()).sendHttpRequest({
    ...requestTo(path, null),
    cancellation,
  });
  expect(reply).toEqual({ isReached: false });
});

function requestTo(path: string, body: HttpRequest['body']): HttpRequest {
  return { method: body ? 'POST' : 'GET', url: address + path, headers: {}, body };
}
