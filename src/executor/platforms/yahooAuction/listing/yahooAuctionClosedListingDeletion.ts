import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';
import {
  readAcceptedAnyBody,
  sendAndRead,
} from '#executor/platforms/yahooAuction/requests/yahooAuctionExchangeReading.ts';
import {
  closedListingDeletionRequest,
  closedUnsoldListRequest,
} from '#executor/platforms/yahooAuction/requests/yahooAuctionRequests.ts';

export type ClosedListingNotDeleted = {
  readonly externalItemId: string;
} & Pick<PlatformTriage, 'errorNumber' | 'platformErrorCode' | 'platformMessage'>;

export type ClosedListingNotDeletedLog = {
  readonly logClosedListingNotDeleted: (notDeleted: ClosedListingNotDeleted) => void;
};

/** Clears an ended auction from the seller's list. The ending itself stands without it. */
export class YahooAuctionClosedListingDeletion {
  readonly #session: PlatformSession;
  readonly #notDeletedLog: ClosedListingNotDeletedLog;

  constructor(ports: {
    readonly session: PlatformSession;
    readonly notDeletedLog: ClosedListingNotDeletedLog;
  }) {
    this.#session = ports.session;
    this.#notDeletedLog = ports.notDeletedLog;
  }

  /** Never fails: what goes wrong is logged. */
  async deleteFromClosedList(auctionId: string): Promise<void> {
    try {
      const deletion = await this.#delete(auctionId);
      if (deletion.isSucceeded) return;
      const { errorNumber, platformErrorCode, platformMessage } = deletion.triage;
      this.#notDeletedLog.logClosedListingNotDeleted({
        externalItemId: auctionId,
        errorNumber,
        platformErrorCode,
        platformMessage,
      });
    } catch (failure) {
      console.warn('[executor] 終了一覧からの削除の失敗を記録できなかった', failure);
    }
  }

  async #delete(auctionId: string): Promise<PlatformCallOutcome<true>> {
    const csrfToken = await sendAndRead(
      this.#session,
      closedUnsoldListRequest(),
      ({ headers }) => headers['x-csrf-token'] || null,
    );
    if (!csrfToken.isSucceeded) return csrfToken;
    const request = closedListingDeletionRequest(auctionId, csrfToken.succeededValue);
    return sendAndRead(this.#session, request, readAcceptedAnyBody);
  }
}
