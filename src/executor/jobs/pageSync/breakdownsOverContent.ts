import {
  isBreakdown,
  isMarketplaceDown,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import type { PageToSync } from '../shared/pageSyncRecords.ts';

type Breakdowns = { readonly contentText: string; readonly count: number };

/**
 * A marketplace that breaks down over a request has not judged it, unless it does so each time. Kept in
 * memory: after a restart the content gets its tries anew.
 */
export class BreakdownsOverContent {
  readonly #breakdownsByPage = new Map<string, Breakdowns>();

  /** Gives how often this content has met one, with this failure. */
  countFailure(page: PageToSync, triage: PlatformTriage): number {
    const contentText = JSON.stringify(page.pageSyncToSend.contentToSend);
    const earlier = this.#breakdownsByPage.get(nameOf(page));
    const earlierCount = earlier?.contentText === contentText ? earlier.count : 0;
    if (!isBreakdown(triage) || isMarketplaceDown(triage)) return earlierCount;
    const count = earlierCount + 1;
    this.#breakdownsByPage.set(nameOf(page), { contentText, count });
    return count;
  }

  forget(page: PageToSync): void {
    this.#breakdownsByPage.delete(nameOf(page));
  }
}

const nameOf = ({ externalItemId, platformAccountId }: PageToSync): string =>
  `${platformAccountId} ${externalItemId}`;
