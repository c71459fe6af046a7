import { app, type Cookie } from 'electron';
import {
  cookieAddressOf,
  cookieSessionNameOf,
  cookiesToRemoveOf,
  cookieToSetOf,
} from './cookieSessionPolicy.ts';
import { KeptCookies } from './keptCookies.ts';
import { marketplaceSessionOf } from './marketplaceSession.ts';

const cookiesBySessionName = new Map<string, KeptCookies<Cookie>>();

export function marketplaceCookiesOf(platformKey: string): KeptCookies<Cookie> {
  const name = cookieSessionNameOf(platformKey);
  const kept = cookiesBySessionName.get(name);
  if (kept) return kept;
  const { cookies } = marketplaceSessionOf(platformKey);
  const created = new KeptCookies<Cookie>({
    read: () => cookies.get({}),
    write: (cookie) => cookies.set(cookieToSetOf(cookie)),
    endOf: ({ expirationDate = -1 }) => expirationDate,
  });
  // Put back at once: cookies that come later could replace a login that the seller has just made.
  app.on('child-process-gone', () => void created.secure());
  cookiesBySessionName.set(name, created);
  return created;
}

export function removeMarketplaceCookies(
  platformKey: string,
  cookieDomains: readonly string[],
): Promise<readonly PromiseSettledResult<void>[]> {
  const { cookies } = marketplaceSessionOf(platformKey);
  return marketplaceCookiesOf(platformKey).remove(
    (present) => cookiesToRemoveOf(present, cookieDomains),
    async (removed) => {
      const removals = await Promise.allSettled(
        removed.map((cookie) => cookies.remove(cookieAddressOf(cookie), cookie.name)),
      );
      // Without this, a crash within seconds would bring the removed cookies back.
      await cookies.flushStore();
      return removals;
    },
  );
}
