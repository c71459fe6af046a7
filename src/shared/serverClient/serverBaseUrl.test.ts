import { expect, test } from 'vitest';
import { BUILT_IN_SELVIO_API_BASE_URL, decideEndstateServerBaseUrl } from './serverBaseUrl.ts';

test.each([
  [BUILT_IN_SELVIO_API_BASE_URL, BUILT_IN_SELVIO_API_BASE_URL],
  ['http://127.0.0.1:8000//', 'http://127.0.0.1:8000'],
  ['https://selvio.example/base/', 'https://selvio.example/base'],
  [undefined, 'E-SERVERPORT-102'],
  ['', 'E-SERVERPORT-102'],
  ['selvio.example', 'E-SERVERPORT-103'],
  ['file:///etc/passwd', 'E-SERVERPORT-103'],
])('%j: %s', (addressText, expected) => {
  const decision = decideEndstateServerBaseUrl(addressText);
  expect(decision.isDecided ? decision.apiBaseUrl : decision.errorNumber).toBe(expected);
});
