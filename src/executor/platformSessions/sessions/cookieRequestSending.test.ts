import { expect, test } from 'vitest';
import { base64OfBytes, bytesOfBase64 } from '#executor/platformSessions/requests/base64Bytes.ts';
import {
  MultipartFilePlacement,
  type PlatformExchange,
  type PlatformRequest,
  type PlatformRequestBody,
  PlatformRequestBodyKind,
  PlatformRequestMethod,
  responseBodyBytesOf,
  SendingContext,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { SAMPLE_REQUEST } from '#executor/platformSessions/testing/sampleRequest.ts';
import type {
  PlatformCookieAnswer,
  PlatformCookieRequest,
} from '#shared/windowBridge/bridgeRecords.ts';
import { sendCookieRequest } from './cookieRequestSending.ts';

const REQUEST: PlatformRequest = {
  ...SAMPLE_REQUEST,
  platformCode: 'YAHOO_FURIMA',
  method: PlatformRequestMethod.POST,
};

const PHOTO = {
  fieldName: 'photo',
  fileName: 'a"\r\n.jpg',
  contentType: 'image/jpeg',
  fileBytes: new Uint8Array([0x89, 0x50]),
};
const PHOTO_PART =
  '--B\r\nContent-Disposition: form-data; name="photo"; filename="a%22%0D%0A.jpg"\r\nContent-Type: image/jpeg\r\n\r\n\x89P\r\n';
const FIELD_PART = '--B\r\nContent-Disposition: form-data; name="名"\r\n\r\n売\n値\r\n';

test.each<[PlatformRequestBody, string | undefined, string | null]>([
  [{ kind: PlatformRequestBodyKind.NONE }, undefined, null],
  [
    { kind: PlatformRequestBodyKind.TEXT, contentType: 'application/json', bodyText: '{"a":"売"}' },
    'application/json',
    '{"a":"売"}',
  ],
  [
    {
      kind: PlatformRequestBodyKind.FORM_FIELDS,
      formFields: [
        { fieldName: 'b', fieldText: '1 &' },
        { fieldName: 'a', fieldText: '売' },
        { fieldName: 'b', fieldText: '' },
      ],
    },
    'application/x-www-form-urlencoded',
    'b=1+%26&a=%E5%A3%B2&b=',
  ],
  ...[
    [MultipartFilePlacement.BEFORE_FORM_FIELDS, `${PHOTO_PART}${FIELD_PART}--B--\r\n`] as const,
    [MultipartFilePlacement.AFTER_FORM_FIELDS, `${FIELD_PART}${PHOTO_PART}--B--\r\n`] as const,
  ].map(([filePlacement, text]): [PlatformRequestBody, string, string] => [
    {
      kind: PlatformRequestBodyKind.MULTIPART,
      filePlacement,
      formFields: [{ fieldName: '名', fieldText: '売\n値' }],
      files: [PHOTO],
    },
    'multipart/form-data; boundary=B',
    text,
  ]),
])('encodes the body %j', async (body, contentType, text) => {
  const { sent } = await exchangeOf({ body });
  expect(sent.headers['content-type']).toBe(contentType);
  expect(sent.body).toBe(text === null ? null : base64OfBytes(bytesOfMixedText(text)));
  // The host process gives a request with files more time, since photos take long on a slow line.
  expect(sent.hasFiles).toBe(body.kind === PlatformRequestBodyKind.MULTIPART);
});

test('the host process gets what it needs to send the request', async () => {
  const body = {
    kind: PlatformRequestBodyKind.TEXT,
    contentType: 'text/plain',
    bodyText: '',
  } as const;
  const { sent } = await exchangeOf({
    body,
    headers: { 'Content-Type': 'application/json' },
    sendingContext: SendingContext.WITHOUT_CREDENTIALS,
  });
  expect(sent).toEqual({
    platformKey: 'YAHOO',
    method: 'POST',
    url: REQUEST.url,
    headers: { 'Content-Type': 'application/json' },
    body: '',
    hasFiles: false,
    withCookies: false,
    shouldFollowRedirects: false,
    timeoutMs: 30_000,
  });
});

test.each([
  ['text/csv; charset="Shift_JIS"', [0x94, 0x84], '売'],
  ['text/html', [0xe5, 0xa3, 0xb2], '売'],
  ['text/html; charset=no-such-charset', [0xe5, 0xa3, 0xb2], '売'],
  ['image/jpeg', [0xff, 0xd8], '\ufffd\ufffd'],
  [undefined, [], ''],
])('an answer of type %s is read by its charset', async (contentType, bytes, bodyText) => {
  const { exchange } = await exchangeOf({}, contentType, bytes);
  expect(exchange).toMatchObject({ isReceived: true, response: { httpStatus: 200, bodyText } });
});

test('the bytes of an answer come only when they were asked for', async () => {
  const asked = { ...REQUEST, shouldReceiveBodyBytes: true };
  const [{ exchange: withBytes }, { exchange: withoutBytes }] = await Promise.all([
    exchangeOf(asked, undefined, [1, 2]),
    exchangeOf(REQUEST, undefined, [1, 2]),
  ]);
  if (!withBytes.isReceived || !withoutBytes.isReceived) throw new Error('not received');
  expect([...responseBodyBytesOf(asked, withBytes.response)]).toEqual([1, 2]);
  expect(() => responseBodyBytesOf(REQUEST, withBytes.response)).toThrow('E-SESSION-020');
  expect(() => responseBodyBytesOf(asked, withoutBytes.response)).toThrow('E-SESSION-021');
});

test('large files survive base64', () => {
  const bytes = Uint8Array.from({ length: 200_000 }, (_, index) => index % 251);
  expect(bytesOfBase64(base64OfBytes(bytes))).toEqual(bytes);
});

async function exchangeOf(
  request: Partial<PlatformRequest>,
  contentType?: string,
  bytes: readonly number[] = [],
): Promise<{ readonly sent: PlatformCookieRequest; readonly exchange: PlatformExchange }> {
  const sent: PlatformCookieRequest[] = [];
  const answer: PlatformCookieAnswer = {
    ok: true,
    httpStatus: 200,
    headers: contentType === undefined ? {} : { 'content-type': contentType },
    body: base64OfBytes(new Uint8Array(bytes)),
    finalUrl: REQUEST.url,
  };
  const exchange = await sendCookieRequest(
    { ...REQUEST, ...request },
    {
      newBoundary: () => 'B',
      platformSessionBridge: {
        platformSessionSendRequest: async (one) => {
          sent.push(one);
          return answer;
        },
      },
    },
  );
  const [first] = sent;
  if (!first) throw new Error('nothing was sent');
  return { sent: first, exchange };
}

/** UTF-8, but for the photo's first byte. */
function bytesOfMixedText(text: string): Uint8Array {
  const [before = '', after] = text.split('\x89');
  const bytesOf = (part: string): number[] => [...new TextEncoder().encode(part)];
  return new Uint8Array(
    after === undefined ? bytesOf(before) : [...bytesOf(before), 0x89, ...bytesOf(after)],
  );
}
