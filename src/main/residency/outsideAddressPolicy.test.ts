import { expect, test } from 'vitest';
import { MARKETPLACE_ORIGINS } from '#shared/marketplaceOrigins.ts';
import {
  addressForLog,
  configuredOriginsOf,
  decideExternalOpening,
  decideImageFetching,
  decideNewWindowOpening,
  textForLog,
} from './outsideAddressPolicy.ts';

test.each<[unknown, string]>([
  ['https://FRIL.jp/item/1', 'https://fril.jp/item/1'],
  ['https://item.fril.jp/a?b=1', 'https://item.fril.jp/a?b=1'],
  ['https://evilfril.jp/', 'host_not_allowed'],
  ['https://fril.jp@example.com/', 'host_not_allowed'],
  ['http://fril.jp/', 'protocol_not_allowed'],
  ['file:///C:/Windows/System32/calc.exe', 'protocol_not_allowed'],
  ['fril.jp', 'invalid_url'],
  [null, 'invalid_url'],
])('opening %j', (address, outcome) => {
  const decision = decideExternalOpening(address, ['fril.jp']);
  expect(decision.isAllowed ? decision.address : decision.refusal).toBe(outcome);
});

test('images come over https, or from an address that Selvio is set up with', () => {
  const configured = ['http://127.0.0.11:4000'];
  expect(decideImageFetching('https://example.com/a.jpg', configured)).not.toBeNull();
  expect(decideImageFetching('http://127.0.0.11:4000/a.jpg', configured)).not.toBeNull();
  for (const address of ['http://127.0.0.11:4001/a.jpg', 'file:///etc/passwd', 5]) {
    expect(decideImageFetching(address, configured)).toBeNull();
  }
});

test('a wrong server address opens neither files nor anything else', () => {
  const addresses = ['http://127.0.0.1:4000/base/', 'localhost:8000', 'file:///srv', 'server'];
  const configured = configuredOriginsOf(addresses, MARKETPLACE_ORIGINS);
  expect(configured).toEqual(['http://127.0.0.1:4000', ...Object.values(MARKETPLACE_ORIGINS)]);
  expect(decideImageFetching('file:///etc/passwd', configured)).toBeNull();
});

test('a link to a new window reaches the system over https only', () => {
  expect(decideNewWindowOpening('https://example.com/')).toBe('https://example.com/');
  expect(decideNewWindowOpening('ms-msdt:/id')).toBeNull();
});

test('neither a query nor a photo reaches the log', () => {
  const photo = 'data:image/png;base64,iVBORw0KGgo=';
  expect(addressForLog(photo)).toBe('data:');
  expect(textForLog(`Error: '${photo}' of { data: 5 }`)).toBe("Error: 'data:' of { data: 5 }");
  expect(addressForLog('https://a:b@example.com/path?token=1#2')).toBe('https://example.com/path');
  expect(
    textForLog('Error: https://example.com/a.jpg?signature=x: 403 ("http://b.example/?c", 3?)'),
  ).toBe('Error: https://example.com/a.jpg 403 ("http://b.example/", 3?)');
});
