import { expect, test } from 'vitest';
import { decideMainWindowOpeningAtStart, decideMainWindowPlacement } from './mainWindowPolicy.ts';

const SCREEN = { x: 0, y: 0, width: 1920, height: 1080 };
const DEFAULT = { width: 1280, height: 800 };

test.each<[string, unknown, unknown]>([
  [
    'a place on the screen',
    { x: 100, y: 50, width: 900, height: 700, isMaximized: false },
    { bounds: { x: 100, y: 50, width: 900, height: 700 }, isMaximized: false },
  ],
  [
    'a screen that is no longer there',
    { x: 1920, y: 0, width: 900, height: 700, isMaximized: true },
    { bounds: DEFAULT, isMaximized: true },
  ],
  [
    'a place of which only the invisible frame is on the screen',
    { x: 1913, y: 0, width: 974, height: 1047, isMaximized: false },
    { bounds: DEFAULT, isMaximized: false },
  ],
  [
    'a place whose title is above the screen',
    { x: 100, y: -790, width: 900, height: 800, isMaximized: false },
    { bounds: DEFAULT, isMaximized: false },
  ],
  ['nothing kept', undefined, { bounds: DEFAULT, isMaximized: false }],
  [
    'a damaged record',
    { x: null, y: 0, width: -5, height: '700', isMaximized: 'yes' },
    { bounds: DEFAULT, isMaximized: false },
  ],
])('the main window opens by %s', (_what, kept, placement) => {
  expect(decideMainWindowPlacement(kept, () => SCREEN)).toEqual(placement);
});

test.each<[string | null, boolean]>([
  [null, true],
  ['', true],
  ['damaged', true],
  ['1000000', false],
  ['400001', false],
  ['400000', true],
  ['1000001', true],
])('at 1000000, a start with the flag %j opens the main window: %s', (flagText, isOpened) => {
  expect(decideMainWindowOpeningAtStart(flagText, 1_000_000)).toBe(isOpened);
});
