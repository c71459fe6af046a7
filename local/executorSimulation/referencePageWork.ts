import {
  ClaimedTaskAction,
  TaskClaimAnswerKind,
} from '#executor/jobs/claimedTasks/claimedTaskPolicy.ts';
import { TaskKind } from '#executor/jobs/claimedTasks/taskSendingJobs.ts';
import {
  type ExecutorPorts,
  type ListingShown,
  ListingState,
  MarketplaceRequestKind,
  PageSyncSide,
} from './executorPorts.ts';
import type { PlatformAccount } from './platformAccounts.ts';
import { type ReferenceMarketplaceWork, UNSENT } from './referenceMarketplaceWork.ts';

/** What is done for listings that are there: change, withdraw, see them sold. */
export class ReferencePageWork {
  readonly #ports: ExecutorPorts;
  readonly #work: ReferenceMarketplaceWork;
  readonly #onNewSale: () => void;
  readonly #seenSales = new Set<string>();

  constructor(ports: ExecutorPorts, work: ReferenceMarketplaceWork, onNewSale: () => void) {
    this.#ports = ports;
    this.#work = work;
    this.#onNewSale = onNewSale;
  }

  async syncPages(account: PlatformAccount, side: PageSyncSide): Promise<void> {
    const claimSentAt = this.#ports.clock.now();
    const claim = await this.#ports.server.claimPageSyncs(account.platformAccountId, side);
    if (claim?.kind !== TaskClaimAnswerKind.CLAIMED) return;
    for (const claimed of claim.claimed) {
      const { externalItemId, price } = claimed;
      const { action, task } = await this.#work.keep(
        this.#work.claimedTaskOf(TaskKind.PAGE_SYNC_TASK, account, claimed, claimSentAt),
      );
      if (action !== ClaimedTaskAction.KEEP) continue;
      const before = await this.readPage(account, externalItemId);
      if (before?.state === ListingState.OPEN) {
        await this.#work.ask(
          account,
          side === PageSyncSide.PROTECT
            ? { kind: MarketplaceRequestKind.END_PAGE, externalItemId }
            : { kind: MarketplaceRequestKind.CHANGE_PRICE, externalItemId, price },
          () => this.#work.actionFor(task) === ClaimedTaskAction.KEEP,
        );
      }
      const after = await this.readPage(account, externalItemId);
      if (after) await this.#ports.server.reportPageSync(task, after);
      if (after?.state === ListingState.SOLD) this.#onNewSale();
    }
  }

  async confirmSales(account: PlatformAccount): Promise<void> {
    const claim = await this.#ports.server.claimSaleIntakes(account.platformAccountId);
    if (claim?.kind !== TaskClaimAnswerKind.CLAIMED) return;
    for (const { externalItemId, saleIntakeId } of claim.claimed) {
      const page = await this.readPage(account, externalItemId);
      if (page?.state !== ListingState.SOLD) continue;
      if (await this.#ports.server.confirmSale(saleIntakeId)) this.#onNewSale();
    }
  }

  async readSalesList(account: PlatformAccount): Promise<void> {
    const answer = await this.#work.ask(account, { kind: MarketplaceRequestKind.READ_SALES_LIST });
    if (!answer || answer === UNSENT || answer.httpStatus !== 200) return;
    const soldItemIds = answer.listings.map(({ externalItemId }) => externalItemId);
    const taken = await this.#ports.server.acceptSalesListPage(
      account.platformAccountId,
      soldItemIds,
    );
    if (!taken || soldItemIds.every((id) => this.#seenSales.has(id))) return;
    for (const id of soldItemIds) this.#seenSales.add(id);
    this.#onNewSale();
  }

  async findUncertainListings(account: PlatformAccount): Promise<void> {
    const pages = await this.#ports.server.readPagesToReconcile(account.platformAccountId);
    if (!pages || pages.uncertainListingTasks.length === 0) return;
    const answer = await this.#work.ask(account, {
      kind: MarketplaceRequestKind.READ_OWN_LISTINGS,
    });
    if (!answer || answer === UNSENT) return;
    for (const { listingTaskId, sentTitles } of pages.uncertainListingTasks) {
      const [found, ...others] = answer.listings.filter(
        ({ externalItemId, title }) =>
          sentTitles.includes(title) && !pages.externalItemIds.includes(externalItemId),
      );
      if (found && others.length === 0) {
        await this.#ports.server.reportFoundListing(listingTaskId, found.externalItemId);
      }
    }
  }

  async readPage(account: PlatformAccount, externalItemId: string): Promise<ListingShown | null> {
    const answer = await this.#work.ask(account, {
      kind: MarketplaceRequestKind.READ_PAGE,
      externalItemId,
    });
    return answer && answer !== UNSENT ? (answer.listings[0] ?? null) : null;
  }
}
