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

const LIGHTNESS_CHANGES = [0, -20, 20];

// Each stands out from white by 3:1. The hues lie close together, so it is the lightness that tells them
// apart, also for eyes that see no red or no green.
const BASE_COLOR_BY_TONE: Readonly<
  Record<PlatformTone, { hue: number; saturation: number; lightness: number }>
> = {
  [PlatformTone.ROSE]: { hue: 350, saturation: 80, lightness: 66 },
  [PlatformTone.RED]: { hue: 0, saturation: 90, lightness: 44 },
  [PlatformTone.PINK]: { hue: 330, saturation: 60, lightness: 41 },
  [PlatformTone.VIOLET]: { hue: 258, saturation: 84, lightness: 40 },
  [PlatformTone.AMBER]: { hue: 38, saturation: 100, lightness: 39 },
  [PlatformTone.NEUTRAL]: { hue: 240, saturation: 5, lightness: 38 },
};
