export type Measurement = {
  readonly name: string;
  readonly median: number;
  readonly unit: string;
  /** In the same unit. More than that is too much. */
  readonly limit?: number;
};

/** At 60 frames a second. What takes longer is seen. */
export const FRAME_MILLISECONDS = 16.7;

/** Until the login screen is usable, beside what a Chromium takes to start. */
export const LOGIN_MILLISECONDS = 500;

export function medianOf(values: readonly number[]): number {
  const sorted = values.toSorted((one, other) => one - other);
  return sorted[Math.floor(sorted.length / 2)] ?? Number.NaN;
}

/** In milliseconds. */
export async function durationOf(work: () => unknown): Promise<number> {
  const startedAt = performance.now();
  await work();
  return performance.now() - startedAt;
}
