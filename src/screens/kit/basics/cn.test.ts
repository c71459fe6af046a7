import { expect, test } from 'vitest';
import { buttonSecondaryClass, buttonSizeClass } from './buttonClasses.ts';
import { cn } from './cn.ts';

test.each([
  ['the later of two paddings', ['p-4', { 'p-2': true, hidden: false }], 'p-2'],
  ['the later of two layers', ['z-popover', 'z-window'], 'z-window'],
  ['a colour and a size of text', ['text-ink-faint', 'text-2xs'], 'text-ink-faint text-2xs'],
  ['nothing of absent values', ['', undefined, null, false, ['flex']], 'flex'],
])('keeps %s', (_name, values, joined) => {
  expect(cn(...values)).toBe(joined);
});

test("a caller's size replaces the room of a button", () => {
  const classes = cn(buttonSecondaryClass, buttonSizeClass.medium, 'px-1').split(' ');
  expect(classes).toContain('px-1');
  expect(classes).not.toContain('px-3');
});
