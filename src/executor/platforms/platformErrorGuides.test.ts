import { expect, test } from 'vitest';
import { customerGuideOfPlatformErrorNumber } from './platformErrorGuides.ts';

test('a guide is shown without its mark as unsettled', () => {
  expect(customerGuideOfPlatformErrorNumber('E-ADAPTER-420')).toMatch(/^おまかせ配送など、/);
});

test.each(['E-ADAPTER-133', 'E-PLATFORM-001', ''])('%j has no guide of its own', (errorNumber) => {
  expect(customerGuideOfPlatformErrorNumber(errorNumber)).toBeNull();
});
