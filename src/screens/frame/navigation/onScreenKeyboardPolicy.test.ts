import { expect, test } from 'vitest';
import { isOnScreenKeyboardAssumed } from './onScreenKeyboardPolicy.ts';

test.each([
  ['INPUT', null, true],
  ['INPUT', 'Email', true],
  ['INPUT', 'checkbox', false],
  ['textarea', null, true],
  ['BUTTON', null, false],
])('on a touch screen, %s of the type %s brings the keyboard: %s', (tagName, inputType, isUp) => {
  const focusedControl = { tagName, inputType, isContentEditable: false };
  expect(isOnScreenKeyboardAssumed({ isTouchScreen: true, focusedControl })).toBe(isUp);
  expect(isOnScreenKeyboardAssumed({ isTouchScreen: false, focusedControl })).toBe(false);
});
