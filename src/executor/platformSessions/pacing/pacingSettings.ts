export type PacingSettings = {
  readonly defaultUnitRestMilliseconds: number;
  readonly unitRestMillisecondsByPlatformCode: Readonly<Record<string, number>>;
  /** After the first, second, … answer in a row with HTTP status 429; the last one repeats. */
  readonly sendingHoldMillisecondsAfterRateLimits: readonly number[];
};

export const DEFAULT_UNIT_REST_MILLISECONDS = 1000;

/** Marketplaces that need a longer rest than the default. */
export const UNIT_REST_MILLISECONDS_BY_PLATFORM_CODE: Readonly<Record<string, number>> = {};

export const SENDING_HOLD_MILLISECONDS_AFTER_RATE_LIMITS: readonly number[] = [
  60_000, 120_000, 240_000, 480_000, 900_000,
];

export function shortenedPacingSettings(
  settings: PacingSettings,
  { divisor }: { readonly divisor: number },
): PacingSettings {
  const shortened = (milliseconds: number): number => Math.round(milliseconds / divisor);
  return {
    defaultUnitRestMilliseconds: shortened(settings.defaultUnitRestMilliseconds),
    unitRestMillisecondsByPlatformCode: Object.fromEntries(
      Object.entries(settings.unitRestMillisecondsByPlatformCode).map(([platformCode, rest]) => [
        platformCode,
        shortened(rest),
      ]),
    ),
    sendingHoldMillisecondsAfterRateLimits:
      settings.sendingHoldMillisecondsAfterRateLimits.map(shortened),
  };
}
