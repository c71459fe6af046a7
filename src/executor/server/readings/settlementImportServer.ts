import * as z from 'zod/mini';
import { SettlementImportErrorNumber } from '#executor/jobs/settlementImport/settlementImportErrorNumber.ts';
import type { SettlementImportServer } from '#executor/jobs/settlementImport/settlementImportRun.ts';
import {
  type SettlementImportReportAnswer,
  SettlementImportReportAnswerKind,
} from '#executor/jobs/settlementImport/settlementImportStatus.ts';
import {
  type SettlementImportHistoriesReading,
  type SettlementOrderedDateReportAnswer,
  SettlementOrderedDateReportAnswerKind,
} from '#executor/jobs/settlementImport/settlementOrderedDateReading.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { type ServerAnswer, ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import { fieldOf, ITSELF, listOf, record, time } from '#shared/serverClient/serverRecords.ts';
import { undeliveredTaskServerAnswerOf } from '../executorServerAnswers.ts';
import {
  checkNotDelivered,
  ExecutorServerPort,
  type ExecutorServerPortParts,
  readDoneBody,
} from '../executorServerPort.ts';
import {
  SETTLEMENT_IMPORT_REPORT_PART_LIMITS,
  type SettlementImportReportPartLimits,
  settlementImportReportPartsOf,
} from './settlementImportReportParts.ts';

const READ_HISTORIES = 'read_settlement_imports';
const IMPORT_SETTLEMENTS = 'import_settlements';
const IMPORT_ORDERED_DATES = 'import_settlement_ordered_dates';
const ORDERED_DATE_REPORT_LIMIT = 200;

export class SelvioSettlementImportServer
  extends ExecutorServerPort
  implements SettlementImportServer
{
  readonly #partLimits: SettlementImportReportPartLimits;

  constructor(
    parts: ExecutorServerPortParts,
    partLimits: SettlementImportReportPartLimits = SETTLEMENT_IMPORT_REPORT_PART_LIMITS,
  ) {
    super(parts);
    this.#partLimits = partLimits;
  }

  async readSettlementImportHistories(): Promise<SettlementImportHistoriesReading> {
    const answer = await this.get('api/settlement-imports/');
    if (answer.kind !== ServerAnswerKind.DONE) {
      return undeliveredTaskServerAnswerOf(READ_HISTORIES, answer);
    }
    const historiesOfPlatforms = readDoneBody(READ_HISTORIES, answer, historiesOfLogins).flatMap(
      ({ platformCodes, ...history }) =>
        platformCodes.map((platformCode) => ({ ...history, platformCode })),
    );
    return { isDelivered: true, historiesOfPlatforms };
  }

  /** The parts go one after another; the first that isn't taken ends the report. */
  async reportSettlementImport({
    platformAccountId,
    platformCode,
    sourceRead,
  }: Parameters<
    SettlementImportServer['reportSettlementImport']
  >[0]): Promise<SettlementImportReportAnswer> {
    const { readPeriod, sourceBodySha256, sourcePayouts = [], sourceSettlements } = sourceRead;
    const parts = settlementImportReportPartsOf(sourceSettlements, this.#partLimits);
    const reportFields = {
      platform_account_id: serverIdOf(IMPORT_SETTLEMENTS, 'platformAccountId', platformAccountId),
      representative_platform_code: platformCode,
      period_from: readPeriod.periodFrom,
      period_to: readPeriod.periodTo,
      content_sha256: sourceBodySha256,
      part_count: parts.length,
    };
    let continuationMark: string | null = null;
    for (let partNumber = 1; ; partNumber++) {
      const isLastPart = partNumber === parts.length;
      const answer: ServerAnswer = await this.post('api/settlement-imports/import/', {
        ...reportFields,
        source_settlements: parts[partNumber - 1],
        part_number: partNumber,
        continuation_mark: continuationMark,
        ...(isLastPart && sourcePayouts.length > 0 && { source_payouts: sourcePayouts }),
      });
      if (answer.kind !== ServerAnswerKind.DONE) return untakenReportAnswerOf(answer);
      if (isLastPart) {
        return {
          kind: SettlementImportReportAnswerKind.ACCEPTED,
          ...readDoneBody(IMPORT_SETTLEMENTS, answer, settlementImport),
        };
      }
      const mark = fieldOf('continuation_mark', z.string());
      continuationMark = readDoneBody(IMPORT_SETTLEMENTS, answer, mark);
    }
  }

  async reportSettlementOrderedDates({
    orderedDates,
    platformAccountId,
    platformCode,
    unreadExternalSettlementIds,
  }: Parameters<
    SettlementImportServer['reportSettlementOrderedDates']
  >[0]): Promise<SettlementOrderedDateReportAnswer> {
    const orderedDateCount = orderedDates.length;
    const unreadCount = unreadExternalSettlementIds.length;
    const reportedCount = orderedDateCount + unreadCount;
    if (reportedCount < 1 || reportedCount > ORDERED_DATE_REPORT_LIMIT) {
      throw new CallerMistakeError(
        SettlementImportErrorNumber.ORDERED_DATES_OUTSIDE_REPORT_LIMITS,
        { orderedDateCount, unreadCount },
      );
    }
    const answer = await this.post('api/settlement-dates/import-ordered-dates/', {
      platform_account_id: serverIdOf(IMPORT_ORDERED_DATES, 'platformAccountId', platformAccountId),
      representative_platform_code: platformCode,
      ordered_dates: orderedDates.map(({ externalSettlementId, orderedDateSourceValue }) => ({
        external_settlement_id: externalSettlementId,
        ordered_date_source_value: orderedDateSourceValue,
      })),
      unread_external_settlement_ids: unreadExternalSettlementIds,
    });
    if (answer.kind === ServerAnswerKind.DONE) {
      return { kind: SettlementOrderedDateReportAnswerKind.ACCEPTED };
    }
    if (answer.kind === ServerAnswerKind.REFUSED) {
      const { errorNumber } = answer;
      return { kind: SettlementOrderedDateReportAnswerKind.REFUSED, errorNumber };
    }
    checkNotDelivered(IMPORT_ORDERED_DATES, answer);
    return { kind: SettlementOrderedDateReportAnswerKind.NOT_DELIVERED };
  }
}

function untakenReportAnswerOf(answer: ServerAnswer): SettlementImportReportAnswer {
  if (answer.kind === ServerAnswerKind.REFUSED) {
    return { kind: SettlementImportReportAnswerKind.REFUSED, errorNumber: answer.errorNumber };
  }
  if (answer.kind === ServerAnswerKind.NOT_ACCEPTED && answer.httpStatus === 413) {
    const { number } = ServerPortErrorNumber.SETTLEMENT_IMPORT_BODY_REFUSED_BEFORE_SERVER;
    return {
      kind: SettlementImportReportAnswerKind.BODY_TOO_LARGE,
      errorNumber: answer.errorNumber ?? number,
    };
  }
  checkNotDelivered(IMPORT_SETTLEMENTS, answer);
  return { kind: SettlementImportReportAnswerKind.NOT_DELIVERED };
}

const settlementImport = record(
  {
    tally: record(
      {
        savedCount: z.int(),
        alreadySavedCount: z.int(),
        excludedCount: z.int(),
        rejectedCount: z.int(),
        conflictingSettlementCount: z.int(),
      },
      {
        savedCount: 'saved_settlement_count',
        alreadySavedCount: 'already_saved_settlement_count',
        excludedCount: 'excluded_settlement_count',
        rejectedCount: 'rejected_settlement_count',
      },
    ),
    fetchedAt: time,
  },
  { tally: ITSELF, fetchedAt: 'received_at' },
);

const reachableRange = z.pipe(
  z.nullable(record({ oldestReadableDate: z.string(), hasUnreachablePeriod: z.boolean() })),
  z.transform((range) =>
    range ? ({ isMeasured: true, ...range } as const) : ({ isMeasured: false } as const),
  ),
);

/** Marketplaces that share a login share one history. */
const historiesOfLogins = fieldOf(
  'login_providers',
  listOf(
    record(
      {
        platformCodes: listOf(z.string()),
        representativePlatformCode: z.string(),
        hasSettlementSourceSpec: z.boolean(),
        lastImport: z.nullable(
          record(
            { fetchedAt: time, rejectedSettlementCount: z.int() },
            { fetchedAt: 'received_at' },
          ),
        ),
        oldestPendingSettlementDate: z.nullable(
          fieldOf('oldest_awaiting_confirmation_date', z.nullable(z.string())),
        ),
        lastCleanImport: z.nullable(
          record({ fetchedAt: time, periodTo: z.string() }, { fetchedAt: 'received_at' }),
        ),
        activeAccountActivatedAt: z.nullable(time),
        reachableRange,
        externalSettlementIdsWithoutOrderedDate: listOf(z.string()),
      },
      {
        lastImport: 'latest_import',
        oldestPendingSettlementDate: 'latest_import',
        lastCleanImport: 'latest_successful_import',
        activeAccountActivatedAt: 'platform_account_in_use_since',
        reachableRange: 'lookback_range',
      },
    ),
  ),
);
