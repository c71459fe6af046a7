import { PLATFORM_FALLBACK_NAME } from '#screens/catalogue/platforms/platformNames.ts';

export const PLATFORM_CHANGE_READING_INTERVAL_MILLISECONDS = 60_000;

type NamedPlatform = { readonly platformCode: string; readonly platformName: string };

type PlatformTroubles = {
  /** Marketplaces that seem to have changed something on their side. */
  readonly platformChangeSuspicions: readonly NamedPlatform[];
  readonly closedPlatforms?: readonly NamedPlatform[];
};

export type PlatformChangeBandLine = {
  readonly platformCode: string;
  readonly text: string;
  readonly noteText: string;
};

export function platformChangeBandLinesOf({
  closedPlatforms = [],
  platformChangeSuspicions,
}: PlatformTroubles): readonly PlatformChangeBandLine[] {
  const linesOf = (platforms: readonly NamedPlatform[], textOf: (name: string) => string) =>
    platforms.map(({ platformCode, platformName }) => ({
      platformCode,
      text: textOf(platformName || PLATFORM_FALLBACK_NAME),
      noteText: 'お客様の設定の問題ではありません。',
    }));
  return [
    ...linesOf(
      platformChangeSuspicions,
      (name) => `${name}側の変更で、今${name}への操作が失敗しています。運営が対応中です`,
    ),
    ...linesOf(
      closedPlatforms,
      (name) => `${name}はメンテナンス中のようです。変更と取り下げは、再開したら反映します`,
    ),
  ];
}
