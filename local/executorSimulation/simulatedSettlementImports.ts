import type { SettlementImportHistory } from '#executor/jobs/settlementImport/settlementImportPlan.ts';
import { japanDayOf } from '#shared/japanDay.ts';
import type { SettlementShown } from './executorPorts.ts';
import type { Invariants } from './invariants.ts';
import { FIRST_ACCOUNTS, platformCodeOf } from './platformAccounts.ts';
import type { SimulatedMarketplace } from './simulatedMarketplace.ts';
import type { SimulatedTime } from './simulatedTime.ts';

type SimulatedSettlementImportsParts = {
  readonly time: SimulatedTime;
  readonly invariants: Invariants;
  readonly marketplaceOf: (platformAccountId: string) => SimulatedMarketplace;
};

type SettlementImport = {
  readonly fetchedAt: Date;
  readonly periodTo: string;
  readonly oldestPendingDate: string | null;
};

const OLDEST_READABLE_DATE = '2024-04-01';

/** What the marketplaces have paid, as far as the server knows. */
export class SimulatedSettlementImports {
  readonly #parts: SimulatedSettlementImportsParts;
  readonly #savedIds: string[] = [];
  /** By marketplace, whichever of its accounts was read. */
  readonly #lastImports = new Map<string, SettlementImport>();

  constructor(parts: SimulatedSettlementImportsParts) {
    this.#parts = parts;
  }

  readHistories(): readonly SettlementImportHistory[] {
    return FIRST_ACCOUNTS.map(({ platformCode }) => {
      const last = this.#lastImports.get(platformCode);
      return {
        platformCode,
        representativePlatformCode: platformCode,
        hasSettlementSourceSpec: true,
        lastImport: last ? { fetchedAt: last.fetchedAt, rejectedSettlementCount: 0 } : null,
        lastCleanImport: last ?? null,
        oldestPendingSettlementDate: last?.oldestPendingDate ?? null,
        activeAccountActivatedAt: new Date(0),
        reachableRange: {
          isMeasured: true,
          oldestReadableDate: OLDEST_READABLE_DATE,
          hasUnreachablePeriod: false,
        },
        externalSettlementIdsWithoutOrderedDate: [],
      };
    });
  }

  /** Gives how many were new. */
  take(
    platformAccountId: string,
    settlements: readonly SettlementShown[],
    periodTo: string,
  ): number {
    const pendingDates = settlements.filter(({ isPaid }) => !isPaid).map(({ soldOn }) => soldOn);
    const newIds = settlements
      .filter(({ isPaid, settlementId }) => isPaid && !this.#savedIds.includes(settlementId))
      .map(({ settlementId }) => settlementId);
    this.#savedIds.push(...newIds);
    this.#lastImports.set(platformCodeOf(platformAccountId), {
      fetchedAt: new Date(this.#parts.time.now()),
      periodTo,
      oldestPendingDate: pendingDates.sort()[0] ?? null,
    });
    return newIds.length;
  }

  /** After an import that the seller has asked for at the given time. */
  checkEnd(askedAt: number, loggedInAccountIds: readonly string[]): void {
    for (const platformAccountId of loggedInAccountIds) {
      const marketplace = this.#parts.marketplaceOf(platformAccountId);
      const period = { periodFrom: OLDEST_READABLE_DATE, periodTo: japanDayOf(new Date(askedAt)) };
      for (const { isPaid, settlementId } of marketplace.settlementsAt(
        askedAt,
        period,
        platformAccountId,
      )) {
        const savedCount = this.#savedIds.filter((id) => id === settlementId).length;
        this.#parts.invariants.hold(
          !isPaid || savedCount === 1,
          () => `settlement ${settlementId} is there ${savedCount} times`,
        );
      }
    }
  }
}
