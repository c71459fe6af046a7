import { createHash } from 'node:crypto';
import { expect, test, vi } from 'vitest';
import { redactPersonalValuesInText } from '#executor/platformSessions/triage/personalValueRedaction.ts';
import { answerTimeOf, productPhotoUrlOf, shiftJisTextOf } from './answerTexts.ts';
import { md5HexOf } from './md5.ts';

test('MD5 is that of RFC 1321 for every length around a block', () => {
  expect(md5HexOf('message digest')).toBe('f96b697d7cb7938d525a2f31aaf161d0');
  for (let length = 0; length <= 130; length += 1) {
    const text = '売a'.repeat(length).slice(0, length);
    expect(md5HexOf(text)).toBe(createHash('md5').update(text).digest('hex'));
  }
});

test.each([
  ['連絡先は taro.yamada+x@mail.example.co.jp です', '連絡先は [REDACTED] です'],
  ['090-1234-5678と03-1234-5678', '[REDACTED]と[REDACTED]'],
  ['08012345678、0312345678、0120 123 456', '[REDACTED]、[REDACTED]、[REDACTED]'],
  ['+81 90-1234-5678 / +81312345678', '[REDACTED] / [REDACTED]'],
  ['〒150-0001 東京都', '〒[REDACTED] 東京都'],
  ['注文 0901234567890123、商品 m12345678901', '注文 0901234567890123、商品 m12345678901'],
  [
    '1150-00012 と 2024-01-02 と 0123-456 と 1,000円',
    '1150-00012 と 2024-01-02 と 0123-456 と 1,000円',
  ],
  ['SNS は @selvio', 'SNS は @selvio'],
])('redacts %s', (text, redacted) => {
  expect(redactPersonalValuesInText(text)).toBe(redacted);
});

test('a long text without blanks is redacted in one go', () => {
  const text = 'a.'.repeat(500_000);
  expect(redactPersonalValuesInText(text)).toBe(text);
});

test('half a character at the end of a Shift_JIS name costs neither the name nor its end', () => {
  const name = [0x83, 0x81, 0x83, 0x8b, 0x31];
  expect(shiftJisTextOf(new Uint8Array([...name, 0x83, 0x2c, 0x31]))).toBe('メル1\ufffd,1');
});

test.each([
  ['2026-03-05T10:00:00', '2026-03-05T01:00:00.000Z'],
  ['2026-03-05T10:00:00.5Z', '2026-03-05T10:00:00.500Z'],
  ['2026-03-05T10:00+01:00', '2026-03-05T09:00:00.000Z'],
  ['soon', undefined],
])('the time %s is %s', (text, time) => {
  expect(answerTimeOf(text)?.toISOString()).toBe(time);
});

test.each([
  ['https://a', 'https://a'],
  ['http://img.localhost:4000/1.jpg', 'http://img.localhost:4000/1.jpg'],
  ['https://', null],
  ['http://a.example/1.jpg', null],
  [undefined, null],
])('the photo address of %s is %s', (value, url) => {
  const marketplaceOrigins = JSON.stringify({ rakumaImage: 'http://img.localhost:4000' });
  vi.stubGlobal('selvioBridge', { marketplaceOrigins });
  expect(productPhotoUrlOf(value)).toBe(url);
});
