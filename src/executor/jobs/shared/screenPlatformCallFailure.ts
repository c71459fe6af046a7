import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';

/** What a screen had asked of a marketplace. */
export enum ScreenPlatformCallScene {
  MARKET_RESEARCH = 'MARKET_RESEARCH',
  LISTING_VARIATIONS_READING = 'LISTING_VARIATIONS_READING',
  BUNDLE_CANDIDATE_LOOKUP = 'BUNDLE_CANDIDATE_LOOKUP',
  PLATFORM_BRANDS_READING = 'PLATFORM_BRANDS_READING',
  PUBLIC_COMMENTS_READING = 'PUBLIC_COMMENTS_READING',
  PUBLIC_COMMENT_DELETION = 'PUBLIC_COMMENT_DELETION',
  PLATFORM_MESSAGES_READING = 'PLATFORM_MESSAGES_READING',
  TRADE_MESSAGE_SENDING = 'TRADE_MESSAGE_SENDING',
  SETTLEMENT_SOURCE_READING = 'SETTLEMENT_SOURCE_READING',
  SNAPSHOT_REFRESH_READING = 'SNAPSHOT_REFRESH_READING',
}

/** In code points. */
export const MAX_PLATFORM_ERROR_CODE_LENGTH = 200;
export const MAX_PLATFORM_MESSAGE_LENGTH = 2000;

/** Lets the operators look up, by its number, what the marketplace itself said. */
export type ScreenPlatformCallFailure = {
  readonly scene: ScreenPlatformCallScene;
  readonly platformCode: string;
  readonly errorNumber: string;
  readonly platformErrorCode: string | null;
  readonly platformMessage: string | null;
};

/** Null when the marketplace said nothing. */
export function screenPlatformCallFailureOf(
  { platformCode, scene }: Pick<ScreenPlatformCallFailure, 'platformCode' | 'scene'>,
  { errorNumber, platformErrorCode, platformMessage }: PlatformTriage,
): ScreenPlatformCallFailure | null {
  if (platformErrorCode === null && platformMessage === null) return null;
  return {
    scene,
    platformCode,
    errorNumber,
    platformErrorCode: cutTo(MAX_PLATFORM_ERROR_CODE_LENGTH, platformErrorCode),
    platformMessage: cutTo(MAX_PLATFORM_MESSAGE_LENGTH, platformMessage),
  };
}

const cutTo = (length: number, text: string | null): string | null =>
  text && [...text].slice(0, length).join('');
