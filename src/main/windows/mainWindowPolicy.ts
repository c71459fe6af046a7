type ScreenArea = {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
};

type MainWindowPlacement = {
  /** Without a place the system picks one. */
  readonly bounds: ScreenArea | { readonly width: number; readonly height: number };
  readonly isMaximized: boolean;
};

const DEFAULT_SIZE = { width: 1280, height: 800 };

/** Where the window opens, by what was kept of it; a screen that it stood on may be gone. */
export function decideMainWindowPlacement(
  kept: unknown,
  nearestScreenAreaOf: (area: ScreenArea) => ScreenArea,
): MainWindowPlacement {
  const fields: Readonly<Record<string, unknown>> = Object(kept);
  const area = screenAreaOf(fields);
  return {
    bounds: area && isTitleInReach(area, nearestScreenAreaOf) ? area : DEFAULT_SIZE,
    isMaximized: fields.isMaximized === true,
  };
}

const START_WITHOUT_MAIN_WINDOW_MILLISECONDS = 600_000;

/**
 * An update that was installed while the window was hidden does not open it. The flag holds the time
 * of its writing; an old one was left by an install that never started Selvio again.
 */
export function decideMainWindowOpeningAtStart(flagText: string | null, now: number): boolean {
  const age = now - Number(flagText || Number.NaN);
  return !(age >= 0 && age < START_WITHOUT_MAIN_WINDOW_MILLISECONDS);
}

/** A development start works on the marketplaces only when asked to. */
export function decideExecutorWindowOpeningAtStart(start: {
  readonly isPackaged: boolean;
  readonly executorWindowSwitch: string | undefined;
}): boolean {
  return start.isPackaged || Boolean(start.executorWindowSwitch);
}

function screenAreaOf({
  x,
  y,
  width,
  height,
}: Readonly<Record<string, unknown>>): ScreenArea | null {
  const isArea =
    isWholeNumber(x) &&
    isWholeNumber(y) &&
    isWholeNumber(width) &&
    isWholeNumber(height) &&
    width > 0 &&
    height > 0;
  return isArea ? { x, y, width, height } : null;
}

function isWholeNumber(value: unknown): value is number {
  return Number.isSafeInteger(value);
}

const TITLE_HEIGHT = 30;
const LEAST_TITLE_IN_REACH = { width: 100, height: 20 };

/** Whether the seller can see and drag it. Windows lays an invisible frame around each window. */
function isTitleInReach(
  area: ScreenArea,
  nearestScreenAreaOf: (area: ScreenArea) => ScreenArea,
): boolean {
  const title = { ...area, height: TITLE_HEIGHT };
  const screen = nearestScreenAreaOf(title);
  const width = sharedLengthOf([title.x, title.width], [screen.x, screen.width]);
  const height = sharedLengthOf([title.y, title.height], [screen.y, screen.height]);
  return width >= LEAST_TITLE_IN_REACH.width && height >= LEAST_TITLE_IN_REACH.height;
}

type Stretch = readonly [start: number, length: number];

function sharedLengthOf([start, length]: Stretch, [otherStart, otherLength]: Stretch): number {
  return Math.min(start + length, otherStart + otherLength) - Math.max(start, otherStart);
}
