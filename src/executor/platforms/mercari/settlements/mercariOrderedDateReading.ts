import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import {
  isOrderedDateReadingStoppedBy,
  ORDERED_DATE_READING_INTERVAL_MILLISECONDS,
  type OrderedDatesRead,
  type SettlementOrderedDateReadingPort,
} from '#executor/jobs/adapterPorts/settlementPorts.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';
import { callMercari } from '#executor/platforms/mercari/requests/mercariCall.ts';
import {
  MercariEndpoint,
  mercariReadingRequest,
} from '#executor/platforms/mercari/requests/mercariRequests.ts';
import { fieldOf, integerOf } from '#executor/platforms/mercari/requests/mercariResponseBody.ts';

type Waiting = { readonly waitMilliseconds: (milliseconds: number) => Promise<void> };

/** A sale is named by its item. */
export class MercariOrderedDateReading implements SettlementOrderedDateReadingPort {
  readonly #session: PlatformSession;
  readonly #wait: Waiting;

  constructor(session: PlatformSession, wait: Waiting) {
    this.#session = session;
    this.#wait = wait;
  }

  async readOrderedDates({
    externalSettlementIds,
  }: {
    readonly externalSettlementIds: readonly string[];
  }): Promise<PlatformCallOutcome<OrderedDatesRead>> {
    const orderedDates: OrderedDatesRead['orderedDates'][number][] = [];
    const externalSettlementIdsSkipped: string[] = [];
    const unreadableTriages: PlatformTriage[] = [];
    for (const externalSettlementId of externalSettlementIds) {
      await this.#wait.waitMilliseconds(ORDERED_DATE_READING_INTERVAL_MILLISECONDS);
      const orderedAt = await this.#readOrderedSecond(externalSettlementId);
      if (orderedAt.isSucceeded) {
        orderedDates.push({
          externalSettlementId,
          orderedDateSourceValue: orderedAt.succeededValue,
        });
      } else if (isOrderedDateReadingStoppedBy(orderedAt.triage)) {
        return orderedAt;
      } else {
        externalSettlementIdsSkipped.push(externalSettlementId);
        unreadableTriages.push(orderedAt.triage);
      }
    }
    return {
      isSucceeded: true,
      succeededValue: { orderedDates, externalSettlementIdsSkipped, unreadableTriages },
    };
  }

  #readOrderedSecond(itemId: string): Promise<PlatformCallOutcome<number>> {
    const request = mercariReadingRequest(
      MercariEndpoint.TRANSACTION_EVIDENCE,
      `item_id=${encodeURIComponent(itemId)}&_datetime_format=U`,
    );
    return callMercari(this.#session, request, (body) =>
      integerOf(fieldOf(body, ['data', 'created'])),
    );
  }
}
