import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { OrderedDatesRead } from '#executor/jobs/adapterPorts/settlementPorts.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import {
  type PlatformFailureTextsPort,
  reportScreenPlatformCallFailure,
} from '#executor/jobs/ports/platformCallReporting.ts';
import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { LoginEvidenceProcessing } from '../shared/loginStatePolicy.ts';
import { ScreenPlatformCallScene } from '../shared/screenPlatformCallFailure.ts';
import { SettlementImportErrorNumber } from './settlementImportErrorNumber.ts';
import type { SettlementImportHistory } from './settlementImportPlan.ts';
import type { SettlementImportStatus } from './settlementImportStatus.ts';
import {
  isOrderedDateSliceUnreachable,
  orderedDateReadingSliceOf,
  unreadExternalSettlementIdsToReportOf,
} from './settlementSourceReading.ts';

export enum SettlementOrderedDateReportAnswerKind {
  ACCEPTED = 'ACCEPTED',
  REFUSED = 'REFUSED',
  NOT_DELIVERED = 'NOT_DELIVERED',
}

export type SettlementOrderedDateReportAnswer =
  | {
      readonly kind: SettlementOrderedDateReportAnswerKind.REFUSED;
      readonly errorNumber: string;
    }
  | {
      readonly kind: Exclude<
        SettlementOrderedDateReportAnswerKind,
        SettlementOrderedDateReportAnswerKind.REFUSED
      >;
    };

export type SettlementImportHistoriesReading =
  | {
      readonly isDelivered: true;
      readonly historiesOfPlatforms: readonly SettlementImportHistory[];
    }
  | { readonly isDelivered: false; readonly refusedErrorNumber?: string };

export type SettlementOrderedDateServer = {
  readonly readSettlementImportHistories: () => Promise<SettlementImportHistoriesReading>;
  readonly reportSettlementOrderedDates: (report: {
    readonly platformCode: string;
    readonly platformAccountId: string;
    readonly orderedDates: OrderedDatesRead['orderedDates'];
    readonly unreadExternalSettlementIds: readonly string[];
  }) => Promise<SettlementOrderedDateReportAnswer>;
};

export type SettlementOrderedDateReadingPorts = Pick<JobPorts, 'loginEvidence'> & {
  readonly platformAdapters: ReadonlyMap<string, PlatformAdapter>;
  readonly platformFailureTexts: PlatformFailureTextsPort;
  readonly settlementImportServer: SettlementOrderedDateServer;
};

type ReadingToStart = {
  readonly platformAccountId: string;
  readonly importHistory: SettlementImportHistory;
  /** To be shown once the reading has ended. */
  readonly statusAfterReading: SettlementImportStatus;
};

type OrderedDateReading = ReadingToStart & {
  readonly orderedDateReadingRound: number;
  readonly externalSettlementIdsToRead: readonly string[];
};

export type FinishedOrderedDateReading = {
  readonly sourcePlatformCode: string;
  readonly statusAfterReading: SettlementImportStatus;
};

/** Looks up when the sold items were bought, a few at each turn of the account's job. */
export class SettlementImportOrderedDateReading {
  readonly #ports: SettlementOrderedDateReadingPorts;
  readonly #readingByAccountId = new Map<string, OrderedDateReading>();
  #lastOrderedDateReadingRound = 0;

  constructor(ports: SettlementOrderedDateReadingPorts) {
    this.#ports = ports;
  }

  isReadingOrderedDatesOf(platformAccountId: string): boolean {
    return this.#readingByAccountId.has(platformAccountId);
  }

  readingAccountIds(): readonly string[] {
    return [...this.#readingByAccountId.keys()];
  }

  orderedDatesLeftCountsBySource(): ReadonlyMap<string, number> {
    return new Map(
      [...this.#readingByAccountId.values()].map(
        ({ externalSettlementIdsToRead, importHistory }) => [
          importHistory.platformCode,
          externalSettlementIdsToRead.length,
        ],
      ),
    );
  }

  /** False when there is nothing to read. */
  async startOrderedDateReading(toStart: ReadingToStart): Promise<boolean> {
    const { platformCode } = toStart.importHistory;
    const { platformAdapters, settlementImportServer } = this.#ports;
    if (!platformAdapters.get(platformCode)?.settlementOrderedDateReading) return false;
    // The import has just brought new settlements.
    const histories = await settlementImportServer.readSettlementImportHistories();
    if (!histories.isDelivered) return false;
    const externalSettlementIdsToRead =
      histories.historiesOfPlatforms.find((history) => history.platformCode === platformCode)
        ?.externalSettlementIdsWithoutOrderedDate ?? [];
    if (externalSettlementIdsToRead.length === 0) return false;
    this.#lastOrderedDateReadingRound += 1;
    this.#readingByAccountId.set(toStart.platformAccountId, {
      ...toStart,
      orderedDateReadingRound: this.#lastOrderedDateReadingRound,
      externalSettlementIdsToRead,
    });
    return true;
  }

  /** Null while there is more to read. */
  async readNextSliceOf(platformAccountId: string): Promise<FinishedOrderedDateReading | null> {
    const reading = this.#readingByAccountId.get(platformAccountId);
    if (!reading) {
      throw new CallerMistakeError(SettlementImportErrorNumber.ORDERED_DATE_SLICE_WITHOUT_READING, {
        platformAccountId,
      });
    }
    const slice = orderedDateReadingSliceOf(reading.externalSettlementIdsToRead);
    const stillSought = await this.#readAndReport(reading, slice.externalSettlementIdsToRead);
    if (this.#readingByAccountId.get(platformAccountId) !== reading) return finishedOf(reading);
    const externalSettlementIdsToRead = [
      ...(stillSought ?? []),
      ...slice.externalSettlementIdsLeftAfterSlice,
    ];
    if (!stillSought || externalSettlementIdsToRead.length === 0) {
      return this.endReadingOf(platformAccountId);
    }
    this.#readingByAccountId.set(platformAccountId, { ...reading, externalSettlementIdsToRead });
    return null;
  }

  endReadingOf(platformAccountId: string): FinishedOrderedDateReading | null {
    const reading = this.#readingByAccountId.get(platformAccountId);
    this.#readingByAccountId.delete(platformAccountId);
    return reading ? finishedOf(reading) : null;
  }

  /**
   * Gives the settlements whose search goes on. Null ends the reading: what is left comes back with a later
   * import.
   */
  async #readAndReport(
    { importHistory, orderedDateReadingRound, platformAccountId }: OrderedDateReading,
    externalSettlementIds: readonly string[],
  ): Promise<readonly string[] | null> {
    const { platformCode } = importHistory;
    const { platformAdapters, settlementImportServer } = this.#ports;
    const port = platformAdapters.get(platformCode)?.settlementOrderedDateReading;
    if (!port) return null;
    const outcome = await port.readOrderedDates({ externalSettlementIds, orderedDateReadingRound });
    if (!outcome.isSucceeded) {
      reportSettlementReadingFailure(this.#ports, platformCode, outcome.triage);
      return null;
    }
    const datesRead = outcome.succeededValue;
    for (const triage of datesRead.unreadableTriages) {
      reportSettlementReadingFailure(this.#ports, platformCode, triage);
    }
    if (isOrderedDateSliceUnreachable(datesRead)) return null;
    const { externalSettlementIdsStillSought = [], orderedDates } = datesRead;
    const unreadExternalSettlementIds = unreadExternalSettlementIdsToReportOf(datesRead);
    if (orderedDates.length + unreadExternalSettlementIds.length === 0) {
      return externalSettlementIdsStillSought;
    }
    const answer = await settlementImportServer.reportSettlementOrderedDates({
      platformCode,
      platformAccountId,
      orderedDates,
      unreadExternalSettlementIds,
    });
    return answer.kind === SettlementOrderedDateReportAnswerKind.ACCEPTED
      ? externalSettlementIdsStillSought
      : null;
  }
}

export function reportSettlementReadingFailure(
  ports: Pick<SettlementOrderedDateReadingPorts, 'loginEvidence' | 'platformFailureTexts'>,
  platformCode: string,
  triage: PlatformTriage,
): void {
  const scene = ScreenPlatformCallScene.SETTLEMENT_SOURCE_READING;
  const processing = LoginEvidenceProcessing.READING;
  reportScreenPlatformCallFailure(ports, { scene, platformCode, triage }, processing);
}

const finishedOf = ({
  importHistory,
  statusAfterReading,
}: OrderedDateReading): FinishedOrderedDateReading => ({
  sourcePlatformCode: importHistory.platformCode,
  statusAfterReading,
});
