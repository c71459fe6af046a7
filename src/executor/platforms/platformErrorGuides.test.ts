import { expect, test } from 'vitest';
import { customerGuideOfPlatformErrorNumber } from './platformErrorGuides.ts';

test.each([
  ['without its mark as unsettled', 'E-ADAPTER-420', /^おまかせ配送など、/],
  ['for a photo that cannot be opened', 'E-IMAGE-003', /開けない画像を入れ替えて/],
  ['for a full disk', 'E-JOB-608', /ディスクの空き/],
  ['for a full account on Yahoo! Auctions', 'E-PLATFORM-504', /出品数の上限に達したため/],
])('a guide is shown %s', (_case, errorNumber, guide) => {
  expect(customerGuideOfPlatformErrorNumber(errorNumber)).toMatch(guide);
});

test.each(['E-ADAPTER-133', 'E-PLATFORM-001', ''])('%j has no guide of its own', (errorNumber) => {
  expect(customerGuideOfPlatformErrorNumber(errorNumber)).toBeNull();
});
