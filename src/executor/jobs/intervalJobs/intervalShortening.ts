/** Divides the executor's intervals, for development. 1 leaves them as they are. */
export type IntervalShortening = { readonly divisor: number };

export const NO_INTERVAL_SHORTENING: IntervalShortening = { divisor: 1 };

/** In the local storage of the executor window; holds the divisor. */
export const EXECUTOR_INTERVAL_SHORTENING_STORAGE_NAME = 'selvio.executorIntervalShortening';

const LARGEST_DIVISOR = 60;

export function decideExecutorIntervalShortening(
  environmentName: string,
  storedText: string | null,
): IntervalShortening {
  const isForDevelopment = environmentName === 'development' || environmentName === 'test';
  if (!isForDevelopment || storedText === null || !/^[0-9]+$/.test(storedText)) {
    return NO_INTERVAL_SHORTENING;
  }
  const divisor = Number(storedText);
  return divisor >= 1 && divisor <= LARGEST_DIVISOR ? { divisor } : NO_INTERVAL_SHORTENING;
}

export function shortenedMilliseconds(
  milliseconds: number,
  { divisor }: IntervalShortening,
): number {
  return divisor === 1 ? milliseconds : Math.max(1000, Math.round(milliseconds / divisor));
}

export function shortenedSeconds(seconds: number, { divisor }: IntervalShortening): number {
  return divisor === 1 ? seconds : Math.max(1, Math.round(seconds / divisor));
}
