import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import { BRIDGE_MEMBERS } from '#shared/windowBridge/bridgeMembers.ts';
import type { HostAnswer, PlatformSessionClearAnswer } from '#shared/windowBridge/bridgeRecords.ts';
import { failureTextOf } from '../failureText.ts';
import { hostLog } from '../hostLog.ts';
import { answerWindowRequest } from '../windowChannels.ts';
import { answersUnderWayOf } from './cookieRequests.ts';
import {
  cookiesForAddressOf,
  originsToClearOf,
  platformKeysOfSameLogin,
} from './cookieSessionPolicy.ts';
import type { HiddenPlatformPages } from './hiddenPages.ts';
import { marketplaceCookiesOf, removeMarketplaceCookies } from './marketplaceCookies.ts';
import { marketplaceSessionOf } from './marketplaceSession.ts';

export function registerCookieStores(
  hiddenPages: Pick<HiddenPlatformPages, 'dropPage'>,
  marketplaceOrigins: MarketplaceOrigins,
): void {
  answerWindowRequest(BRIDGE_MEMBERS.platformSessionClear, async (value) => {
    const { platformKey, cookieDomains } = clearingOf(value);
    // The pages go before the cookies, or they may still write some.
    for (const key of platformKeysOfSameLogin(platformKey)) hiddenPages.dropPage(key);
    return clearLogin(platformKey, cookieDomains, marketplaceOrigins);
  });
  answerWindowRequest(BRIDGE_MEMBERS.platformSessionFlushCookies, (value) =>
    flushCookies(platformKeyOf(value)),
  );
  answerWindowRequest(BRIDGE_MEMBERS.platformSessionHoldsCookies, async (value) => {
    const { address }: { address?: unknown } = Object(value);
    const cookies = await marketplaceCookiesOf(platformKeyOf(value)).secure();
    // A login that nobody can look for counts as there: what sells would go unseen otherwise.
    return cookies === null || cookiesForAddressOf(cookies, String(address)).length > 0;
  });
}

/** Removes the cookies, and what the marketplace's pages have stored about the seller. */
export async function clearLogin(
  platformKey: string,
  cookieDomains: readonly string[],
  marketplaceOrigins: MarketplaceOrigins,
): Promise<PlatformSessionClearAnswer> {
  await removeMarketplaceCookies(platformKey, cookieDomains);
  // Requests that were sent before or meanwhile may still bring the login back.
  await Promise.all(platformKeysOfSameLogin(platformKey).flatMap(answersUnderWayOf));
  const removals = [
    ...(await removeMarketplaceCookies(platformKey, cookieDomains)),
    ...(await clearPageStorages(platformKey, originsToClearOf(marketplaceOrigins, cookieDomains))),
  ];
  const failed = removals.filter((removal) => removal.status === 'rejected').length;
  if (failed === 0) return { ok: true };
  hostLog.warn(`[platform-session] ${platformKey} の Cookie を削除できなかった`, removals);
  return { ok: false, failed, error: `${failed} 件の Cookie を削除できませんでした` };
}

/** Cleared beside the cookies: marketplaces may keep names, addresses and tokens there. */
const STORAGES = [
  'localstorage',
  'indexdb',
  'cachestorage',
  'serviceworkers',
  'filesystem',
] as const;

function clearPageStorages(
  platformKey: string,
  origins: readonly (string | null)[],
): Promise<readonly PromiseSettledResult<void>[]> {
  const session = marketplaceSessionOf(platformKey);
  return Promise.allSettled([
    ...origins.map((origin) =>
      session.clearStorageData({ ...(origin !== null && { origin }), storages: [...STORAGES] }),
    ),
    session.clearCache(),
  ]);
}

async function flushCookies(platformKey: string): Promise<HostAnswer> {
  try {
    await marketplaceSessionOf(platformKey).cookies.flushStore();
    return { ok: true };
  } catch (failure) {
    return { ok: false, error: failureTextOf(failure) };
  }
}

/** An empty list of domains stands for every cookie, so anything else than a list is refused. */
function clearingOf(value: unknown) {
  const { cookieDomains }: { cookieDomains?: unknown } = Object(value);
  if (
    !Array.isArray(cookieDomains) ||
    !cookieDomains.every((domain) => typeof domain === 'string')
  ) {
    throw new Error('The cookie domains are no list of texts');
  }
  return { platformKey: platformKeyOf(value), cookieDomains: cookieDomains as readonly string[] }; // checked just above
}

function platformKeyOf(value: unknown): string {
  const { platformKey }: { platformKey?: unknown } = Object(value);
  if (typeof platformKey !== 'string' || !platformKey)
    throw new Error('The platform key is missing');
  return platformKey;
}
