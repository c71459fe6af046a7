import type { CategoryInferenceTarget } from '#executor/jobs/shared/categoryInferenceKinds.ts';
import type { ClaimedTask } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import { type ClaimableTaskCount, TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import type { Claim, ImportRequestClaim, TakenReport } from './executorPorts.ts';
import type { Leases } from './leases.ts';
import { PLATFORM_ACCOUNTS } from './platformAccounts.ts';
import type { Lease } from './serverRecords.ts';

type ImportRequest = {
  readonly taskId: string;
  readonly platformAccountId: string;
  isRead: boolean;
  lease: Lease | null;
};

type ListingSetting = CategoryInferenceTarget & {
  readonly platformAccountId: string;
  hasCategory: boolean;
};

const CLAIM_LIMIT = 10;

/** What keeps an account busy for minutes, and nothing else waiting that protects from a second sale. */
export class SimulatedLongWork {
  readonly #leases: Leases;
  readonly #importRequests: ImportRequest[] = [];
  readonly #listingSettings: ListingSetting[] = [];

  constructor(leases: Leases) {
    this.#leases = leases;
  }

  importListings(platformAccountId: string, count: number): void {
    for (let index = 0; index < count; index += 1) {
      const taskId = `import ${this.#importRequests.length + 1}`;
      this.#importRequests.push({ taskId, platformAccountId, isRead: false, lease: null });
    }
  }

  askForCategories(platformAccountId: string, count: number): void {
    for (let index = 0; index < count; index += 1) {
      const listingSettingId = String(this.#listingSettings.length + 1);
      this.#listingSettings.push({
        listingSettingId,
        platformAccountId,
        productId: listingSettingId,
        categoryInferenceInputHash: listingSettingId,
        imagePaths: [],
        title: '商品',
        hasCategory: false,
      });
    }
  }

  isAskingForCategories(): boolean {
    return this.#listingSettings.length > 0;
  }

  claimableCounts(): readonly ClaimableTaskCount[] {
    return PLATFORM_ACCOUNTS.map(({ platformAccountId }) => ({
      platformAccountId,
      taskKind: TaskKind.IMPORT_REQUEST,
      claimableCount: this.#claimable(platformAccountId).length,
    }));
  }

  claimImports(deviceId: string, platformAccountId: string): Claim<ImportRequestClaim> {
    const claimable = this.#claimable(platformAccountId).slice(0, CLAIM_LIMIT);
    return this.#leases.claim(deviceId, claimable, ({ taskId }, claim) => ({ ...claim, taskId }));
  }

  reportImport({ claimId, taskId }: ClaimedTask): TakenReport {
    const request = this.#importRequests.find((one) => one.taskId === taskId);
    if (request?.lease?.claimId !== claimId) return { isSkipped: true };
    request.isRead = true;
    request.lease = null;
    return { isSkipped: false };
  }

  leaseOf(taskId: string): Lease | null | undefined {
    return this.#importRequests.find((one) => one.taskId === taskId)?.lease;
  }

  readCategoryTargets(
    platformAccountId: string,
    limit: number,
  ): readonly CategoryInferenceTarget[] {
    return this.#listingSettings
      .filter((one) => one.platformAccountId === platformAccountId && !one.hasCategory)
      .slice(0, limit);
  }

  takeCategory(listingSettingId: string): TakenReport {
    const setting = this.#listingSettings.find((one) => one.listingSettingId === listingSettingId);
    if (setting) setting.hasCategory = true;
    return { isSkipped: false };
  }

  #claimable(platformAccountId: string): readonly ImportRequest[] {
    return this.#importRequests.filter(
      (one) =>
        one.platformAccountId === platformAccountId &&
        !one.isRead &&
        this.#leases.isFree(one.lease),
    );
  }
}
