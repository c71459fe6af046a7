import { PLATFORM_FALLBACK_NAME } from '#screens/catalogue/platforms/platformNames.ts';

export const PLATFORM_CHANGE_READING_INTERVAL_MILLISECONDS = 60_000;

/** A marketplace that seems to have changed something on its side. */
type PlatformChangeSuspicion = { readonly platformCode: string; readonly platformName: string };

export type PlatformChangeBandLine = {
  readonly platformCode: string;
  readonly text: string;
  readonly noteText: string;
};

export function platformChangeBandLinesOf(
  suspicions: readonly PlatformChangeSuspicion[],
): readonly PlatformChangeBandLine[] {
  return suspicions.map(({ platformCode, platformName }) => {
    const name = platformName || PLATFORM_FALLBACK_NAME;
    return {
      platformCode,
      text: `${name}側の変更で、今${name}への操作が失敗しています。運営が対応中です`,
      noteText: 'お客様の設定の問題ではありません。',
    };
  });
}
