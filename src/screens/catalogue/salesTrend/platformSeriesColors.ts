import {
  PlatformTone,
  platformAppearanceOf,
} from '#screens/catalogue/platforms/platformAppearance.ts';

/** Marketplaces of one tone are told apart by their lightness, in the order given. */
export function platformSeriesColorsOf(
  platformCodes: readonly string[],
): ReadonlyMap<string, string> {
  const countByTone = new Map<PlatformTone, number>();
  return new Map(
    platformCodes.map((platformCode) => {
      const { tone } = platformAppearanceOf({ platformCode, platformName: '' });
      const placeInTone = countByTone.get(tone) ?? 0;
      countByTone.set(tone, placeInTone + 1);
      const { hue, saturation, lightness } = BASE_COLOR_BY_TONE[tone];
      const lightnessChange = LIGHTNESS_CHANGES[placeInTone % LIGHTNESS_CHANGES.length] ?? 0;
      return [platformCode, `hsl(${hue} ${saturation}% ${lightness + lightnessChange}%)`];
    }),
  );
}

const LIGHTNESS_CHANGES = [0, -16, 16];

const BASE_COLOR_BY_TONE: Readonly<
  Record<PlatformTone, { hue: number; saturation: number; lightness: number }>
> = {
  [PlatformTone.ROSE]: { hue: 350, saturation: 89, lightness: 60 },
  [PlatformTone.RED]: { hue: 0, saturation: 72, lightness: 45 },
  [PlatformTone.PINK]: { hue: 330, saturation: 81, lightness: 60 },
  [PlatformTone.VIOLET]: { hue: 258, saturation: 90, lightness: 66 },
  [PlatformTone.AMBER]: { hue: 38, saturation: 92, lightness: 50 },
  [PlatformTone.NEUTRAL]: { hue: 240, saturation: 5, lightness: 55 },
};
