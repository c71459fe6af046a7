import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type {
  SettlementReadingRequest,
  SettlementSourceRead,
  SettlementSourceReadingPort,
} from '#executor/jobs/adapterPorts/settlementPorts.ts';
import { sourceBodySha256Of } from '#executor/jobs/settlementImport/settlementSourceDigest.ts';
import {
  type PlatformRequest,
  PlatformRequestBodyKind,
  PlatformRequestMethod,
  SendingContext,
} from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { RakumaEndpoint } from '#executor/platforms/rakuma/requests/rakumaResponseTriageTable.ts';
import { sendAndReadWithClue } from '#executor/platforms/rakuma/requests/rakumaSendAndRead.ts';
import { monthsBetween, type YearAndMonth } from '#shared/japanDay.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import { readSalesResultsMonthPage } from './salesResultsMonthPage.ts';
import { salesResultsReadingClueOf } from './salesResultsReadingClue.ts';

/** Rakuma shows its sales results month by month. */
export class RakumaSettlementReading implements SettlementSourceReadingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async readSettlementSource({
    period,
  }: SettlementReadingRequest): Promise<PlatformCallOutcome<SettlementSourceRead>> {
    const bodies: Uint8Array[] = [];
    const sourceSettlements: SettlementSourceRead['sourceSettlements'][number][] = [];
    const sourcePayouts: SettlementSourceRead['sourceSettlements'][number][] = [];
    for (const yearAndMonth of monthsBetween(period.periodFrom, period.periodTo)) {
      const month = await this.#readMonth(yearAndMonth);
      if (!month.isSucceeded) return month;
      const { readValue, receivedResponse } = month.succeededValue;
      bodies.push(new TextEncoder().encode(receivedResponse.bodyText));
      sourceSettlements.push(...readValue.settlements);
      sourcePayouts.push(...readValue.payouts);
    }
    return {
      isSucceeded: true,
      succeededValue: {
        sourceSettlements,
        sourceBodySha256: await sourceBodySha256Of(bodies),
        readPeriod: {
          periodFrom: `${period.periodFrom.slice(0, 7)}-01`,
          periodTo: period.periodTo,
        },
        sourcePayouts,
      },
    };
  }

  #readMonth(yearAndMonth: YearAndMonth) {
    return sendAndReadWithClue(this.#session, monthRequestOf(yearAndMonth), (bodyText) => {
      const reading = readSalesResultsMonthPage(bodyText, yearAndMonth);
      return reading.isRead
        ? { isRead: true, readValue: reading }
        : { isRead: false, readingClue: salesResultsReadingClueOf(reading.unreadMonth) };
    });
  }
}

function monthRequestOf({ month, year }: YearAndMonth): PlatformRequest {
  return {
    platformCode: 'RAKUMA',
    endpoint: RakumaEndpoint.SALES_RESULTS,
    method: PlatformRequestMethod.GET,
    url: `${marketplaceOrigins().rakumaWebApplication}/v2/sales_results?year=${year}&month=${month}`,
    headers: {},
    body: { kind: PlatformRequestBodyKind.NONE },
    sendingContext: SendingContext.SESSION_COOKIES,
    shouldFollowRedirects: false,
    timeoutMilliseconds: 20_000,
  };
}
