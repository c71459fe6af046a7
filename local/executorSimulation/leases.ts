import type { ClaimedTask } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import { TaskClaimAnswerKind } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import type { Claim, ClaimOfServer } from './executorPorts.ts';
import type { Lease } from './serverRecords.ts';
import type { SimulatedTime } from './simulatedTime.ts';

const LEASE_SECONDS = 120;

/** Nobody else gets what the main PC has claimed, for a while. */
export class Leases {
  readonly #time: SimulatedTime;
  #lastClaimNumber = 0;
  operatingDeviceId: string;

  constructor(time: SimulatedTime, operatingDeviceId: string) {
    this.#time = time;
    this.operatingDeviceId = operatingDeviceId;
  }

  isFree(lease: Lease | null): boolean {
    return lease === null || lease.endsAt <= this.#time.now();
  }

  claim<Thing extends { lease: Lease | null }, Claimed>(
    deviceId: string,
    things: readonly Thing[],
    claimedOf: (thing: Thing, claim: Omit<ClaimOfServer, 'taskId'>) => Claimed,
  ): Claim<Claimed> {
    if (deviceId !== this.operatingDeviceId) return { kind: TaskClaimAnswerKind.REFUSED };
    const claimed = things.map((thing) => {
      this.#lastClaimNumber += 1;
      const claimId = `claim ${this.#lastClaimNumber}`;
      thing.lease = { claimId, endsAt: this.#leaseEnd() };
      return claimedOf(thing, { claimId, leaseDurationSeconds: LEASE_SECONDS });
    });
    return { kind: TaskClaimAnswerKind.CLAIMED, claimed };
  }

  renew(
    lease: Lease | null | undefined,
    { claimId }: ClaimedTask,
  ): { readonly isRenewed: boolean } {
    if (lease?.claimId !== claimId || this.isFree(lease)) return { isRenewed: false };
    lease.endsAt = this.#leaseEnd();
    return { isRenewed: true };
  }

  #leaseEnd(): number {
    return this.#time.now() + LEASE_SECONDS * 1000;
  }
}
