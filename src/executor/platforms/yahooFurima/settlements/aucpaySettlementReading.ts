import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type {
  SettlementPeriod,
  SettlementReadingRequest,
  SettlementSourceRead,
  SettlementSourceReadingPort,
} from '#executor/jobs/adapterPorts/settlementPorts.ts';
import { sourceBodySha256Of } from '#executor/jobs/settlementImport/settlementSourceDigest.ts';
import {
  type PlatformRequest,
  PlatformRequestBodyKind,
  PlatformRequestMethod,
  responseBodyBytesOf,
  SendingContext,
} from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { shiftJisTextOf } from '#executor/platforms/answerValues/answerTexts.ts';
import { AucpaySettlementReadingErrorNumber } from '#executor/platforms/errors/settlementReadingErrorNumber.ts';
import { sendAndRead } from '#executor/platforms/yahooFurima/requests/yahooFurimaExchangeReading.ts';
import {
  YAHOO_FURIMA_PLATFORM_CODE,
  YAHOO_FURIMA_TIMEOUT_MILLISECONDS,
  YahooFurimaEndpoint,
} from '#executor/platforms/yahooFurima/requests/yahooFurimaRequests.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { isCalendarDay, monthsBetween, type YearAndMonth } from '#shared/japanDay.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import { readReceiveDetailCsv } from './receiveDetailCsv.ts';

type MonthRead = {
  readonly csvBytes: Uint8Array;
  readonly sourceSettlements: SettlementSourceRead['sourceSettlements'];
};

/** The marketplace's sales are paid out through Aucpay, which tells them month by month. */
export class AucpaySettlementReading implements SettlementSourceReadingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async readSettlementSource({
    period,
  }: SettlementReadingRequest): Promise<PlatformCallOutcome<SettlementSourceRead>> {
    const monthsRead: MonthRead[] = [];
    for (const yearAndMonth of monthsOf(period)) {
      const month = await this.readMonthCsv(yearAndMonth);
      if (!month.isSucceeded) return month;
      monthsRead.push(month.succeededValue);
    }
    return {
      isSucceeded: true,
      succeededValue: {
        sourceSettlements: monthsRead.flatMap(({ sourceSettlements }) => sourceSettlements),
        sourceBodySha256: await sourceBodySha256Of(monthsRead.map(({ csvBytes }) => csvBytes)),
        readPeriod: {
          periodFrom: `${period.periodFrom.slice(0, 7)}-01`,
          periodTo: period.periodTo,
        },
      },
    };
  }

  readMonthCsv(yearAndMonth: YearAndMonth): Promise<PlatformCallOutcome<MonthRead>> {
    const request = monthRequestOf(yearAndMonth);
    return sendAndRead(this.#session, request, (response) => {
      const csvBytes = responseBodyBytesOf(request, response);
      const sourceSettlements = readReceiveDetailCsv(shiftJisTextOf(csvBytes), yearAndMonth);
      return sourceSettlements ? { csvBytes, sourceSettlements } : null;
    });
  }
}

function monthRequestOf({ month, year }: YearAndMonth): PlatformRequest {
  const fieldText = `${String(year).padStart(4, '0')}${String(month).padStart(2, '0')}`;
  return {
    platformCode: YAHOO_FURIMA_PLATFORM_CODE,
    endpoint: YahooFurimaEndpoint.AUCPAY_RECEIVE_DETAIL_CSV,
    method: PlatformRequestMethod.POST,
    url: `${marketplaceOrigins().yahooAucpay}/detail-front/ReceiveDetailListDownload`,
    headers: {},
    body: {
      kind: PlatformRequestBodyKind.FORM_FIELDS,
      formFields: [{ fieldName: '_indication', fieldText }],
    },
    sendingContext: SendingContext.SESSION_COOKIES,
    shouldFollowRedirects: false,
    timeoutMilliseconds: YAHOO_FURIMA_TIMEOUT_MILLISECONDS,
    shouldReceiveBodyBytes: true,
  };
}

function monthsOf({ periodFrom, periodTo }: SettlementPeriod): readonly YearAndMonth[] {
  if (!isCalendarDay(periodFrom) || !isCalendarDay(periodTo) || periodFrom > periodTo) {
    throw new CallerMistakeError(AucpaySettlementReadingErrorNumber.READING_PERIOD_MALFORMED, {
      periodFrom,
      periodTo,
    });
  }
  return monthsBetween(periodFrom, periodTo);
}
