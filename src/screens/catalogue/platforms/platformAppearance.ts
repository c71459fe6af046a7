/** The colour family of a marketplace's text badge, chip ring and chart series. */
export enum PlatformTone {
  ROSE = 'ROSE',
  RED = 'RED',
  PINK = 'PINK',
  VIOLET = 'VIOLET',
  AMBER = 'AMBER',
  NEUTRAL = 'NEUTRAL',
}

export type PlatformAppearance = {
  readonly shortLabel: string;
  readonly tone: PlatformTone;
};

export function platformAppearanceOf(platform: {
  readonly platformCode: string;
  readonly platformName: string;
}): PlatformAppearance {
  const [firstCharacter = ''] = platform.platformName;
  return (
    APPEARANCE_BY_PLATFORM_CODE.get(platform.platformCode) ?? {
      shortLabel: firstCharacter,
      tone: PlatformTone.NEUTRAL,
    }
  );
}

const APPEARANCE_BY_PLATFORM_CODE: ReadonlyMap<string, PlatformAppearance> = new Map([
  ['MERCARI', { shortLabel: 'M', tone: PlatformTone.ROSE }],
  ['MERCARI_SHOPS', { shortLabel: 'MS', tone: PlatformTone.RED }],
  ['RAKUMA', { shortLabel: 'R', tone: PlatformTone.PINK }],
  ['YAHOO_FURIMA', { shortLabel: 'Y', tone: PlatformTone.RED }],
  ['YAHOO_AUCTION', { shortLabel: 'YA', tone: PlatformTone.VIOLET }],
  ['EBAY', { shortLabel: 'E', tone: PlatformTone.AMBER }],
]);
