import { SettlementImportErrorNumber } from '#executor/jobs/settlementImport/settlementImportErrorNumber.ts';
import type { SettlementImportHistory } from '#executor/jobs/settlementImport/settlementImportPlan.ts';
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
import {
  type BodyObject,
  objectsOf,
  type ServerBodyReading,
} from '#shared/serverClient/serverBodyReading.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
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
    const historiesOfPlatforms = readDoneBody(
      READ_HISTORIES,
      answer,
      'SettlementImports',
      (body, reading) =>
        objectsOf(reading, body, 'login_providers').flatMap((provider) =>
          historiesOf(provider, reading),
        ),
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
        return readDoneBody(IMPORT_SETTLEMENTS, answer, 'SettlementImportDone', acceptedReportOf);
      }
      continuationMark = readDoneBody(
        IMPORT_SETTLEMENTS,
        answer,
        'SettlementImportDone',
        (body, reading) => reading.textOf(body, 'continuation_mark'),
      );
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
      return readDoneBody(
        IMPORT_ORDERED_DATES,
        answer,
        'SettlementOrderedDateImportDone',
        (body, reading) => ({
          kind: SettlementOrderedDateReportAnswerKind.ACCEPTED,
          tally: {
            savedOrderedDateCount: reading.integerOf(body, 'saved_ordered_date_count'),
            alreadyHeldOrderedDateCount: reading.integerOf(body, 'already_held_ordered_date_count'),
            unsavedSettlementCount: reading.integerOf(body, 'unsaved_settlement_count'),
            unreadableOrderedDateCount: reading.integerOf(body, 'unreadable_ordered_date_count'),
          },
        }),
      );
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

function acceptedReportOf(
  body: BodyObject,
  reading: ServerBodyReading,
): SettlementImportReportAnswer {
  return {
    kind: SettlementImportReportAnswerKind.ACCEPTED,
    tally: {
      savedCount: reading.integerOf(body, 'saved_settlement_count'),
      alreadySavedCount: reading.integerOf(body, 'already_saved_settlement_count'),
      excludedCount: reading.integerOf(body, 'excluded_settlement_count'),
      rejectedCount: reading.integerOf(body, 'rejected_settlement_count'),
      conflictingSettlementCount: reading.integerOf(body, 'conflicting_settlement_count'),
    },
    fetchedAt: reading.timeOf(body, 'received_at'),
  };
}

/** One for each marketplace of the login. */
function historiesOf(
  provider: BodyObject,
  reading: ServerBodyReading,
): readonly SettlementImportHistory[] {
  const lastImport = reading.nullableObjectOf(provider, 'latest_import');
  const lastCleanImport = reading.nullableObjectOf(provider, 'latest_successful_import');
  const range = reading.nullableObjectOf(provider, 'lookback_range');
  const history: Omit<SettlementImportHistory, 'platformCode'> = {
    representativePlatformCode: reading.textOf(provider, 'representative_platform_code'),
    hasSettlementSourceSpec: reading.booleanOf(provider, 'has_settlement_source_spec'),
    lastImport: lastImport && {
      fetchedAt: reading.timeOf(lastImport, 'received_at'),
      rejectedSettlementCount: reading.integerOf(lastImport, 'rejected_settlement_count'),
    },
    lastCleanImport: lastCleanImport && {
      fetchedAt: reading.timeOf(lastCleanImport, 'received_at'),
      periodTo: reading.textOf(lastCleanImport, 'period_to'),
    },
    oldestPendingSettlementDate:
      lastImport && reading.nullableTextOf(lastImport, 'oldest_awaiting_confirmation_date'),
    activeAccountActivatedAt: reading.nullableTimeOf(provider, 'platform_account_in_use_since'),
    reachableRange: range
      ? {
          isMeasured: true,
          oldestReadableDate: reading.textOf(range, 'oldest_readable_date'),
          hasUnreachablePeriod: reading.booleanOf(range, 'has_unreachable_period'),
        }
      : { isMeasured: false },
    externalSettlementIdsWithoutOrderedDate: reading.textListOf(
      provider,
      'external_settlement_ids_without_ordered_date',
    ),
  };
  return reading
    .textListOf(provider, 'platform_codes')
    .map((platformCode) => ({ ...history, platformCode }));
}
