import { BulkOperationItemSending } from '#executor/jobs/bulkOperationSending/bulkOperationItemSending.ts';
import { DeviceContactAnswerKind } from '#executor/jobs/executor/operatingDeviceSignalSending.ts';
import { ReconcileListKind } from '#executor/jobs/shared/reconcileRecords.ts';
import { MarketplaceWork } from './marketplaceWork.ts';
import { type ServerPorts, serverPortsOf } from './serverPorts.ts';
import type { Shop } from './shop.ts';

const MINUTE = 60_000;
/** While nothing happens it looks ever more rarely: all would be as before. */
const LONGEST_WAIT = 4 * MINUTE;
const ROUNDS_IN_A_ROW = 6;

/** Does on the marketplaces what the server hands out, as the executor does. */
export class WorkingPc {
  readonly deviceId: string;
  isAsleep = false;
  readonly #shop: Shop;
  readonly #server: ServerPorts;
  readonly #marketplaceWork: MarketplaceWork;
  readonly #bulkItems: BulkOperationItemSending;
  #isAtWork = false;
  #nextWait = MINUTE;
  #callOffWork = () => {};

  constructor(shop: Shop, deviceId: string) {
    const { clock, server, time } = shop;
    this.deviceId = deviceId;
    this.#shop = shop;
    this.#server = serverPortsOf({ serverClient: server.client, clock, deviceId });
    this.#marketplaceWork = new MarketplaceWork(shop, this.#server);
    this.#bulkItems = new BulkOperationItemSending(
      {
        ...this.#server,
        clock,
        delayTimer: time,
        jobFailures: { reportUnexpectedJobFailure: (failure) => shop.fail(failure) },
        newPrices: { receiveNewPrices: () => {} },
        bulkOperationProgressReports: { reportBulkOperationInProgress: () => {} },
        planningTimer: { repeatEvery: () => () => {} }, // this PC sends after each look
      },
      deviceId,
    );
  }

  async becomeMainPc(): Promise<void> {
    await this.#server.operatingDevice.switchPlatformOperatingDevice({
      deviceId: this.deviceId,
      deviceName: this.deviceId,
      shouldTakeOver: true,
    });
    this.#bulkItems.startSending();
    this.lookWithin(0);
  }

  /** There may be something new. */
  lookWithin(milliseconds: number): void {
    this.#nextWait = MINUTE;
    if (this.#isAtWork) return;
    this.#callOffWork();
    this.#callOffWork = this.#shop.time.runAfter(milliseconds, () => this.#lookAndGoOn());
  }

  #lookAndGoOn(): void {
    this.#isAtWork = true;
    this.#look()
      .catch((failure: unknown) => this.#shop.fail(failure))
      .finally(() => {
        this.#isAtWork = false;
        const wait = this.#nextWait;
        this.lookWithin(wait);
        this.#nextWait = Math.min(2 * wait, LONGEST_WAIT);
      });
  }

  async #look(): Promise<void> {
    if (this.isAsleep) return;
    const contact = await this.#server.contact.registerDeviceContact(this.deviceId);
    if (contact.kind !== DeviceContactAnswerKind.REGISTERED) return;
    for (let round = 1; round <= ROUNDS_IN_A_ROW; round += 1) {
      const { accountsInUse } = this.#shop;
      const toRead =
        round === 1 ? accountsInUse.filter((one) => this.#marketplaceWork.isWorthReading(one)) : [];
      if (round === 1) {
        await this.#server.logins.reportLogins(accountsInUse);
        await this.#marketplaceWork.readSales(toRead);
      }
      const confirmation = await this.#server.confirmation.confirm({
        requestedReconcileLists: toRead.map(({ platformAccountId }) => ({
          platformAccountId,
          reconcileListKind: ReconcileListKind.SELLING,
        })),
      });
      if (!confirmation.isDelivered) return;
      const { claimableTaskCounts, reconcileJobs } = confirmation.answer;
      // The seller may give an account up while its work goes on.
      const marketplaceOf = (accountId: string) => {
        const account = accountsInUse.find((one) => one.platformAccountId === accountId);
        return account && this.#shop.marketplaceOf(account.platformCode);
      };
      for (const { platformAccountId, taskKind } of claimableTaskCounts) {
        const marketplace = marketplaceOf(platformAccountId);
        if (marketplace) {
          await this.#marketplaceWork.doTasks(platformAccountId, marketplace, taskKind);
        }
      }
      for (const read of reconcileJobs) {
        const marketplace = marketplaceOf(read.platformAccountId);
        if (marketplace) await this.#marketplaceWork.readSellingList(read, marketplace);
      }
      if (claimableTaskCounts.length === 0) break;
      this.#nextWait = MINUTE;
    }
    this.#bulkItems.sendSoon();
  }
}
