import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import {
  type SettlementPeriod,
  type SettlementReadingRequest,
  SettlementSourceReadFailureKind,
  type SettlementSourceReadingPort,
  settlementSourceReadFailureKindOf,
} from '#executor/jobs/adapterPorts/settlementPorts.ts';
import { sourceBodySha256Of } from '#executor/jobs/settlementImport/settlementSourceDigest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { MercariShopsSettlementReadingErrorNumber } from '#executor/platforms/errors/settlementReadingErrorNumber.ts';
import { callMercariShops } from '#executor/platforms/mercariShops/requests/mercariShopsCall.ts';
import { MERCARI_SHOPS_DOCUMENTS } from '#executor/platforms/mercariShops/requests/mercariShopsDocuments.ts';
import { MercariShopsEndpoint } from '#executor/platforms/mercariShops/requests/mercariShopsEndpoint.ts';
import { graphqlRequestOf } from '#executor/platforms/mercariShops/requests/mercariShopsRequestFrame.ts';
import {
  bodyFieldOf,
  fieldOf,
  idOf,
  textOf,
} from '#executor/platforms/mercariShops/requests/mercariShopsResponseBody.ts';
import type { DeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  type CreatedSalesReport,
  isCreatedSalesReportReusable,
  isPositiveUnixSeconds,
  isSalesReportPeriod,
  isSalesReportStatus,
  periodReadOf,
  unixSecondsOf,
} from './createdSalesReport.ts';
import { CreatedSalesReportMemory } from './createdSalesReportMemory.ts';
import { salesReportBytesOf, sourceSettlementsOfSalesReport } from './salesReportCsv.ts';

export const SALES_REPORT_POLLING_INTERVAL_MILLISECONDS = 1500;
export const SALES_REPORT_POLLING_LIMIT = 40;

const REPORT_STILL_BEING_CREATED = 'E-PLATFORM-250';

type MercariShopsSettlementReadingPorts = {
  readonly session: PlatformSession;
  readonly readingWait: { readonly waitMilliseconds: (milliseconds: number) => Promise<void> };
  readonly deviceStorage: DeviceStorage;
  readonly clock: { readonly now: () => Date };
};

type ReportToFetch = Omit<CreatedSalesReport, 'businessId' | 'expiredAtUnixSeconds'>;

export class MercariShopsSettlementReading implements SettlementSourceReadingPort {
  readonly #ports: MercariShopsSettlementReadingPorts;
  readonly #memory: CreatedSalesReportMemory;

  constructor(ports: MercariShopsSettlementReadingPorts) {
    this.#ports = ports;
    this.#memory = new CreatedSalesReportMemory(ports.deviceStorage);
  }

  async readSettlementSource({
    period,
    shouldRestartSourcePreparation,
  }: SettlementReadingRequest): ReturnType<SettlementSourceReadingPort['readSettlementSource']> {
    if (!isSalesReportPeriod(period)) {
      const { periodFrom, periodTo } = period;
      throw new CallerMistakeError(
        MercariShopsSettlementReadingErrorNumber.READING_PERIOD_MALFORMED,
        { periodFrom, periodTo },
      );
    }
    const businessId = await this.#readBusinessId();
    if (!businessId.isSucceeded) return businessId;
    const report = await this.#reportFor(
      businessId.succeededValue,
      period,
      shouldRestartSourcePreparation ?? false,
    );
    if (!report.isSucceeded) return report;
    const { creationRequestedAtUnixSeconds, salesReportId } = report.succeededValue;

    const fetched = await this.#pollReport(salesReportId);
    if (!fetched.isSucceeded) {
      const { triage } = fetched;
      if (triage.errorNumber === REPORT_STILL_BEING_CREATED) {
        return {
          isSucceeded: false,
          triage,
          isSourceBeingPrepared: true,
          sourcePreparationRequestedAtUnixSeconds: creationRequestedAtUnixSeconds,
        };
      }
      const failureKind = settlementSourceReadFailureKindOf(triage);
      if (failureKind === SettlementSourceReadFailureKind.SETTLEMENT_SHAPE_CHANGED) {
        await this.#memory.forgetCreatedSalesReport();
      }
      return fetched;
    }
    await this.#memory.forgetCreatedSalesReport();
    const { reportBytes, sourceSettlements } = fetched.succeededValue;
    return {
      isSucceeded: true,
      succeededValue: {
        sourceSettlements,
        sourceBodySha256: await sourceBodySha256Of([reportBytes]),
        readPeriod: periodReadOf(report.succeededValue, this.#ports.clock.now()),
      },
    };
  }

  #readBusinessId(): Promise<PlatformCallOutcome<string>> {
    const request = graphqlRequestOf(
      MercariShopsEndpoint.OWN_SHOPS,
      MERCARI_SHOPS_DOCUMENTS.ownBusiness,
      {},
    );
    return callMercariShops(this.#ports.session, request, (bodyText) => {
      const ownShops = bodyFieldOf(bodyText, 'data', 'ownShops');
      return Array.isArray(ownShops) ? idOf(fieldOf(ownShops[0], 'business', 'id')) : null;
    });
  }

  async #reportFor(
    businessId: string,
    period: SettlementPeriod,
    shouldRestart: boolean,
  ): Promise<PlatformCallOutcome<ReportToFetch>> {
    const now = this.#ports.clock.now();
    if (shouldRestart) await this.#memory.forgetCreatedSalesReport();
    const remembered = shouldRestart ? null : await this.#memory.readCreatedSalesReport();
    return remembered && isCreatedSalesReportReusable(remembered, { businessId, period, now })
      ? { isSucceeded: true, succeededValue: remembered }
      : this.#createReport(businessId, period, unixSecondsOf(now));
  }

  async #createReport(
    businessId: string,
    { periodFrom, periodTo }: SettlementPeriod,
    creationRequestedAtUnixSeconds: number,
  ): Promise<PlatformCallOutcome<ReportToFetch>> {
    const request = graphqlRequestOf(
      MercariShopsEndpoint.CREATE_BUSINESS_SALES_REPORT,
      MERCARI_SHOPS_DOCUMENTS.salesReportCreation,
      {
        businessId,
        shopIds: [],
        fromDate: periodFrom.replaceAll('-', ''),
        toDate: periodTo.replaceAll('-', ''),
      },
    );
    const creation = await callMercariShops(this.#ports.session, request, (bodyText) => {
      const report = bodyFieldOf(bodyText, 'data', 'createBusinessSalesReport');
      const salesReportId = idOf(fieldOf(report, 'id'));
      const expiredAt = fieldOf(report, 'expiredAt');
      const status = fieldOf(report, 'status');
      return salesReportId === null ? null : { salesReportId, expiredAt, status };
    });
    if (!creation.isSucceeded) return creation;
    const { expiredAt, salesReportId, status } = creation.succeededValue;
    const report = { salesReportId, periodFrom, periodTo, creationRequestedAtUnixSeconds };
    if (isPositiveUnixSeconds(expiredAt) && isSalesReportStatus(status)) {
      await this.#memory.keepCreatedSalesReport({
        ...report,
        businessId,
        expiredAtUnixSeconds: expiredAt,
      });
    }
    return { isSucceeded: true, succeededValue: report };
  }

  async #pollReport(id: string) {
    for (let pollCount = 1; ; pollCount += 1) {
      await this.#ports.readingWait.waitMilliseconds(SALES_REPORT_POLLING_INTERVAL_MILLISECONDS);
      const request = graphqlRequestOf(
        MercariShopsEndpoint.ENCODED_SALES_REPORT,
        MERCARI_SHOPS_DOCUMENTS.encodedSalesReport,
        { id, encoding: 'ENCODING_SJIS' },
      );
      const report = await callMercariShops(this.#ports.session, request, (bodyText) => {
        const base64 = textOf(bodyFieldOf(bodyText, 'data', 'encodedSalesreport'));
        const reportBytes = base64 === null ? null : salesReportBytesOf(base64);
        const sourceSettlements = reportBytes && sourceSettlementsOfSalesReport(reportBytes);
        return sourceSettlements && { reportBytes, sourceSettlements };
      });
      const isStillBeingCreated =
        !report.isSucceeded && report.triage.errorNumber === REPORT_STILL_BEING_CREATED;
      if (!isStillBeingCreated || pollCount === SALES_REPORT_POLLING_LIMIT) return report;
    }
  }
}
