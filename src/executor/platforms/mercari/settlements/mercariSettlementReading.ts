import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type {
  SettlementReadingRequest,
  SettlementSourceRead,
  SettlementSourceReadingPort,
} from '#executor/jobs/adapterPorts/settlementPorts.ts';
import { sourceBodySha256Of } from '#executor/jobs/settlementImport/settlementSourceDigest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { mercariOutcomeOf } from '#executor/platforms/mercari/requests/mercariCall.ts';
import {
  MercariEndpoint,
  mercariReadingRequest,
} from '#executor/platforms/mercari/requests/mercariRequests.ts';
import {
  type MercariSoldHistoriesPage,
  mercariSettlementPeriodBoundsOf,
  readMercariSoldHistoriesPage,
} from './mercariSoldHistories.ts';

type PageRead = MercariSoldHistoriesPage & { readonly bodyBytes: Uint8Array };

export class MercariSettlementReading implements SettlementSourceReadingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  /** The list begins with the trade that finished last. */
  async readSettlementSource({
    period,
  }: SettlementReadingRequest): Promise<PlatformCallOutcome<SettlementSourceRead>> {
    const { endsAt, startsAt } = mercariSettlementPeriodBoundsOf(period);
    const bodies: Uint8Array[] = [];
    const sourceSettlements: SettlementSourceRead['sourceSettlements'][number][] = [];
    let offset = 0;
    let isListRead = false;
    while (!isListRead) {
      const page = await this.#readPage(offset);
      if (!page.isSucceeded) return page;
      const { bodyBytes, soldHistories, totalCount } = page.succeededValue;
      bodies.push(bodyBytes);
      for (const { finishedTime, sourceSettlement } of soldHistories) {
        if (finishedTime >= startsAt && finishedTime <= endsAt) {
          sourceSettlements.push(sourceSettlement);
        }
      }
      offset += soldHistories.length;
      isListRead =
        soldHistories.length === 0 ||
        offset >= totalCount ||
        soldHistories.some(({ finishedTime }) => finishedTime < startsAt);
    }
    return {
      isSucceeded: true,
      succeededValue: {
        sourceSettlements,
        sourceBodySha256: await sourceBodySha256Of(bodies),
        readPeriod: period,
      },
    };
  }

  async #readPage(offset: number): Promise<PlatformCallOutcome<PageRead>> {
    const request = mercariReadingRequest(
      MercariEndpoint.SOLD_HISTORIES,
      `limit=100&offset=${offset}`,
    );
    const exchange = await this.#session.sendRequest(request);
    const bodyText = exchange.isReceived ? exchange.response.bodyText : '';
    return mercariOutcomeOf(request, exchange, (body) => {
      const page = readMercariSoldHistoriesPage(body);
      return page && { ...page, bodyBytes: new TextEncoder().encode(bodyText) };
    });
  }
}
