import { expect, test } from 'vitest';
import {
  chosenPlatformCodesOf,
  nextChosenOf,
  unavailablePlatformChoicesOf,
} from './platformChoicePolicy.ts';

test('an unavailable choice stays as it is and still counts', () => {
  const held = choiceOf('RAKUMA', true, 'ログインしてください');
  const free = choiceOf('MERCARI', true, '');
  expect(nextChosenOf(held)).toBeNull();
  expect(nextChosenOf(free)).toBe(false);
  expect(chosenPlatformCodesOf([held, choiceOf('EBAY', false), free])).toEqual([
    'RAKUMA',
    'MERCARI',
  ]);
  expect(unavailablePlatformChoicesOf([free, held])).toEqual([
    { platform: held.platform, unavailableReason: 'ログインしてください' },
  ]);
});

function choiceOf(platformCode: string, isChosen: boolean, unavailableReason?: string) {
  return { platform: { platformCode, platformName: platformCode }, isChosen, unavailableReason };
}
