import { isBodyObject } from '#shared/serverClient/serverBodyReading.ts';

export type NamedPlatform = {
  readonly platformCode: string;
  readonly platformName: string;
  /** The seller's order, smaller first. */
  readonly displayOrder: number;
};

/** A marketplace as the server declares it, whether the seller selected it or not. */
export type DeclaredPlatform = {
  readonly platformCode: string;
  readonly platformName: string;
  readonly canSendTradeMessages?: boolean;
  readonly maxPublicCommentLength?: number;
};

/** Names a marketplace whose name is known to no list. */
export const PLATFORM_FALLBACK_NAME = 'フリマ';

export function platformsInSellerOrder<Platform extends { readonly displayOrder: number }>(
  platforms: readonly Platform[],
): readonly Platform[] {
  return platforms.toSorted((one, other) => one.displayOrder - other.displayOrder);
}

/** A name in `platforms` wins over the one in `declaredPlatforms`. */
export function platformNameOf(
  platformCode: string,
  platforms: readonly CodeAndName[],
  declaredPlatforms: readonly CodeAndName[] = [],
): string {
  const hasCode = (platform: CodeAndName) => platform.platformCode === platformCode;
  const platform = platforms.find(hasCode) ?? declaredPlatforms.find(hasCode);
  return platform?.platformName ?? PLATFORM_FALLBACK_NAME;
}

/** Reads the body of the server's answer about its platforms; what is unreadable is left out. */
export function declaredPlatformNamesOf(body: unknown): readonly DeclaredPlatform[] {
  const platforms = isBodyObject(body) ? body.platforms : null;
  return Array.isArray(platforms) ? platforms.flatMap(declaredPlatformsIn) : [];
}

/** For names and order: what only the server declares comes after all of the seller's platforms. */
export function platformsForNamingOf<Platform extends NamedPlatform>(
  sellerPlatforms: readonly Platform[],
  declaredPlatforms: readonly DeclaredPlatform[],
): readonly (Platform | (DeclaredPlatform & NamedPlatform))[] {
  return [
    ...sellerPlatforms,
    ...platformsMissingIn(sellerPlatforms, declaredPlatforms).map((platform) => ({
      ...platform,
      displayOrder: Number.MAX_SAFE_INTEGER,
    })),
  ];
}

/** Adds no `displayOrder`: the result serves for names only. */
export function namedPlatformsWithDeclaredOf<Platform extends CodeAndName>(
  platforms: readonly Platform[],
  declaredPlatforms: readonly DeclaredPlatform[],
): readonly (Platform | DeclaredPlatform)[] {
  return [...platforms, ...platformsMissingIn(platforms, declaredPlatforms)];
}

type CodeAndName = Pick<NamedPlatform, 'platformCode' | 'platformName'>;

function platformsMissingIn(
  platforms: readonly CodeAndName[],
  declaredPlatforms: readonly DeclaredPlatform[],
): readonly DeclaredPlatform[] {
  const codes = new Set(platforms.map((platform) => platform.platformCode));
  return declaredPlatforms.filter((platform) => !codes.has(platform.platformCode));
}

function declaredPlatformsIn(element: unknown): readonly DeclaredPlatform[] {
  if (!isBodyObject(element)) return [];
  const {
    platform_code: platformCode,
    platform_name: platformName,
    can_send_trade_messages: canSendTradeMessages,
    max_public_comment_length: maxPublicCommentLength,
  } = element;
  if (!isNonEmptyText(platformCode) || !isNonEmptyText(platformName)) return [];
  return [
    {
      platformCode,
      platformName,
      ...(typeof canSendTradeMessages === 'boolean' && { canSendTradeMessages }),
      ...(isPositiveWholeNumber(maxPublicCommentLength) && { maxPublicCommentLength }),
    },
  ];
}

function isNonEmptyText(value: unknown): value is string {
  return typeof value === 'string' && value !== '';
}

function isPositiveWholeNumber(value: unknown): value is number {
  return Number.isSafeInteger(value) && Number(value) > 0;
}
