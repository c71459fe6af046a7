import * as z from 'zod/mini';
import { JobExecutorStartOutcome } from '#executor/jobs/executor/jobExecutorOutcomes.ts';
import { relayedSettlementImportStatusesOf } from '#executor/jobs/settlementImport/relayedSettlementImportStatuses.ts';
import { SettlementImportTrigger } from '#executor/jobs/settlementImport/settlementImportPlan.ts';
import { LoginWindowCheckVerdict } from '#executor/jobs/shared/loginStatePolicy.ts';
import { SnapshotRefreshStatusKind } from '#executor/jobs/snapshotRefresh/snapshotRefreshPolicy.ts';
import type { ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import { nonEmptyText, positiveWholeNumber, readAs } from '#shared/relayedValues.ts';
import { listOf } from '#shared/serverClient/serverRecords.ts';
import { confirmationRereadTriggerKindOf } from '#shared/windowBridge/screenRereadTrigger.ts';
import { AssemblyErrorNumber } from './assemblyErrorNumber.ts';
import {
  bundleListingDetailsAnswerOf,
  bundleListingDetailsRequestValuesOf,
} from './bundleListingDetailsRequest.ts';
import { listingUrlIdAnswerOf, listingUrlIdRequestValuesOf } from './listingUrlIdRequest.ts';
import { listingVariationsAnswerOf } from './listingVariationsRequest.ts';
import {
  marketResearchAnswerOf,
  marketResearchPlatformsOf,
  marketResearchRequestValuesOf,
} from './marketResearchRequest.ts';
import { platformBrandsAnswerOf, platformBrandsRequestValuesOf } from './platformBrandsRequest.ts';
import {
  inboxPageRequestValuesOf,
  relayedInboxesOf,
  relayedInboxPageOf,
  relayedMessageThreadTargetKindsOf,
  relayedThreadReadingOf,
  tradeMessageSendingAcceptanceOf,
  tradeMessageSendingRequestValuesOf,
  tradeMessageSendingStateOf,
  tradeMessageSendingStateRequestValuesOf,
  tradeMessageThreadRequestValuesOf,
} from './platformMessagesRequest.ts';
import {
  publicCommentDeletionAnswerOf,
  publicCommentDeletionRequestValuesOf,
  publicCommentDeletionStateAnswerOf,
  publicCommentDeletionStateRequestValuesOf,
  publicCommentsAnswerOf,
  publicCommentsRequestValuesOf,
} from './publicCommentsRequest.ts';

/** What the screens, and the host process for its login windows, ask of the executor window. */
export enum ExecutorRequestKind {
  REQUEST_SNAPSHOT_REFRESH = 'REQUEST_SNAPSHOT_REFRESH',
  READ_SNAPSHOT_REFRESH_STATUSES = 'READ_SNAPSHOT_REFRESH_STATUSES',
  READ_LISTING_VARIATIONS = 'READ_LISTING_VARIATIONS',
  REQUEST_SETTLEMENT_IMPORT = 'REQUEST_SETTLEMENT_IMPORT',
  READ_SETTLEMENT_IMPORT_STATUSES = 'READ_SETTLEMENT_IMPORT_STATUSES',
  REPORT_SCREEN_REREAD_NOT_FINISHED = 'REPORT_SCREEN_REREAD_NOT_FINISHED',
  REPORT_LOGIN_OPERATION_COMPLETED = 'REPORT_LOGIN_OPERATION_COMPLETED',
  REPORT_LOGOUT_FROM_PLATFORM = 'REPORT_LOGOUT_FROM_PLATFORM',
  REPORT_LOGOUT_STARTED = 'REPORT_LOGOUT_STARTED',
  REPORT_LOGIN_WINDOW_OPENED = 'REPORT_LOGIN_WINDOW_OPENED',
  READ_BUNDLE_LISTING_DETAILS = 'READ_BUNDLE_LISTING_DETAILS',
  READ_LISTING_URL_ID = 'READ_LISTING_URL_ID',
  READ_MARKET_RESEARCH_PLATFORMS = 'READ_MARKET_RESEARCH_PLATFORMS',
  RESEARCH_MARKET = 'RESEARCH_MARKET',
  READ_PLATFORM_INBOXES = 'READ_PLATFORM_INBOXES',
  READ_PLATFORM_INBOX_PAGE = 'READ_PLATFORM_INBOX_PAGE',
  READ_TRADE_MESSAGE_THREAD = 'READ_TRADE_MESSAGE_THREAD',
  SEND_TRADE_MESSAGE = 'SEND_TRADE_MESSAGE',
  READ_TRADE_MESSAGE_SENDING = 'READ_TRADE_MESSAGE_SENDING',
  READ_MESSAGE_THREAD_TARGET_KINDS = 'READ_MESSAGE_THREAD_TARGET_KINDS',
  READ_PUBLIC_COMMENTS = 'READ_PUBLIC_COMMENTS',
  DELETE_PUBLIC_COMMENT = 'DELETE_PUBLIC_COMMENT',
  READ_PUBLIC_COMMENT_DELETION = 'READ_PUBLIC_COMMENT_DELETION',
  READ_PLATFORM_BRANDS = 'READ_PLATFORM_BRANDS',
  START_AS_OPERATING_DEVICE = 'START_AS_OPERATING_DEVICE',
  REQUEST_CONFIRMATION_NOW = 'REQUEST_CONFIRMATION_NOW',
  REQUEST_CATEGORY_INFERENCE_NOW = 'REQUEST_CATEGORY_INFERENCE_NOW',
  CHECK_LOGIN_FOR_LOGIN_WINDOW = 'CHECK_LOGIN_FOR_LOGIN_WINDOW',
}

export enum ExecutorRequestRefusal {
  EXECUTOR_NOT_ASSEMBLED = 'EXECUTOR_NOT_ASSEMBLED',
  EXECUTOR_NOT_RUNNING = 'EXECUTOR_NOT_RUNNING',
  REQUEST_NOT_UNDERSTOOD = 'REQUEST_NOT_UNDERSTOOD',
  REQUEST_FAILED_UNEXPECTEDLY = 'REQUEST_FAILED_UNEXPECTEDLY',
  EXECUTOR_NOT_STARTED_IN_WINDOW = 'EXECUTOR_NOT_STARTED_IN_WINDOW',
}

export const EXECUTOR_REQUEST_REFUSAL_ERRORS: Readonly<
  Record<ExecutorRequestRefusal, ErrorNumberEntry>
> = {
  EXECUTOR_NOT_ASSEMBLED: AssemblyErrorNumber.EXECUTOR_NOT_ASSEMBLED_FOR_REQUEST,
  EXECUTOR_NOT_RUNNING: AssemblyErrorNumber.EXECUTOR_NOT_RUNNING_FOR_REQUEST,
  REQUEST_NOT_UNDERSTOOD: AssemblyErrorNumber.EXECUTOR_REQUEST_NOT_UNDERSTOOD,
  REQUEST_FAILED_UNEXPECTEDLY: AssemblyErrorNumber.EXECUTOR_REQUEST_FAILED_UNEXPECTEDLY,
  EXECUTOR_NOT_STARTED_IN_WINDOW: AssemblyErrorNumber.EXECUTOR_NOT_STARTED_IN_WINDOW,
};

const withoutValues = readAs<object>(z.object({}));
const platformCodeOf = readAs(z.object({ platformCode: nonEmptyText }));
const accountListOf = readAs(z.object({ platformAccountIds: listOf(positiveWholeNumber) }));

const confirmationRereadTriggerKind = z.custom<
  NonNullable<ReturnType<typeof confirmationRereadTriggerKindOf>>
>((value) => confirmationRereadTriggerKindOf(value) !== null);

/** Reads what a request carries beside its kind. */
const REQUEST_VALUES_OF_KIND = {
  REQUEST_SNAPSHOT_REFRESH: accountListOf,
  READ_SNAPSHOT_REFRESH_STATUSES: accountListOf,
  READ_LISTING_VARIATIONS: readAs(
    z.object({
      platformAccountId: positiveWholeNumber,
      externalItemId: nonEmptyText,
    }),
  ),
  REQUEST_SETTLEMENT_IMPORT: readAs(z.object({ trigger: z.enum(SettlementImportTrigger) })),
  READ_SETTLEMENT_IMPORT_STATUSES: withoutValues,
  REPORT_SCREEN_REREAD_NOT_FINISHED: readAs(
    z.object({ triggerKind: confirmationRereadTriggerKind }),
  ),
  REPORT_LOGIN_OPERATION_COMPLETED: platformCodeOf,
  REPORT_LOGOUT_FROM_PLATFORM: platformCodeOf,
  REPORT_LOGOUT_STARTED: platformCodeOf,
  REPORT_LOGIN_WINDOW_OPENED: platformCodeOf,
  READ_BUNDLE_LISTING_DETAILS: bundleListingDetailsRequestValuesOf,
  READ_LISTING_URL_ID: listingUrlIdRequestValuesOf,
  READ_MARKET_RESEARCH_PLATFORMS: withoutValues,
  RESEARCH_MARKET: marketResearchRequestValuesOf,
  READ_PLATFORM_INBOXES: withoutValues,
  READ_PLATFORM_INBOX_PAGE: inboxPageRequestValuesOf,
  READ_TRADE_MESSAGE_THREAD: tradeMessageThreadRequestValuesOf,
  SEND_TRADE_MESSAGE: tradeMessageSendingRequestValuesOf,
  READ_TRADE_MESSAGE_SENDING: tradeMessageSendingStateRequestValuesOf,
  READ_MESSAGE_THREAD_TARGET_KINDS: withoutValues,
  READ_PUBLIC_COMMENTS: publicCommentsRequestValuesOf,
  DELETE_PUBLIC_COMMENT: publicCommentDeletionRequestValuesOf,
  READ_PUBLIC_COMMENT_DELETION: publicCommentDeletionStateRequestValuesOf,
  READ_PLATFORM_BRANDS: platformBrandsRequestValuesOf,
  START_AS_OPERATING_DEVICE: withoutValues,
  REQUEST_CONFIRMATION_NOW: withoutValues,
  REQUEST_CATEGORY_INFERENCE_NOW: platformCodeOf,
  CHECK_LOGIN_FOR_LOGIN_WINDOW: platformCodeOf,
} satisfies Record<ExecutorRequestKind, (received: unknown) => object | null>;

const snapshotRefreshStatus = z.union([
  z.object({
    kind: z.literal([SnapshotRefreshStatusKind.READING, SnapshotRefreshStatusKind.READ]),
  }),
  z.object({
    kind: z.literal([SnapshotRefreshStatusKind.NOT_READ, SnapshotRefreshStatusKind.SKIPPED]),
    errorNumber: nonEmptyText,
  }),
]);

/** Reads the one field of an answer. A kind that is not named here is only acknowledged. */
const ANSWER_FIELD_OF_KIND = {
  READ_SNAPSHOT_REFRESH_STATUSES: {
    snapshotRefreshStatuses: readAs(
      listOf(
        z.object({
          platformAccountId: positiveWholeNumber,
          snapshotRefreshStatus: z.nullable(snapshotRefreshStatus),
        }),
      ),
    ),
  },
  READ_LISTING_VARIATIONS: { listingVariations: listingVariationsAnswerOf },
  READ_SETTLEMENT_IMPORT_STATUSES: { settlementImportStatuses: relayedSettlementImportStatusesOf },
  READ_BUNDLE_LISTING_DETAILS: { bundleListingDetails: bundleListingDetailsAnswerOf },
  READ_LISTING_URL_ID: { listingUrlId: listingUrlIdAnswerOf },
  READ_MARKET_RESEARCH_PLATFORMS: { marketResearchPlatforms: marketResearchPlatformsOf },
  RESEARCH_MARKET: { marketResearch: marketResearchAnswerOf },
  READ_PLATFORM_INBOXES: { platformInboxes: relayedInboxesOf },
  READ_PLATFORM_INBOX_PAGE: { platformInboxPage: relayedInboxPageOf },
  READ_TRADE_MESSAGE_THREAD: { tradeMessageThread: relayedThreadReadingOf },
  SEND_TRADE_MESSAGE: { tradeMessageSending: tradeMessageSendingAcceptanceOf },
  READ_TRADE_MESSAGE_SENDING: { tradeMessageSendingState: tradeMessageSendingStateOf },
  READ_MESSAGE_THREAD_TARGET_KINDS: { messageThreadTargetKinds: relayedMessageThreadTargetKindsOf },
  READ_PUBLIC_COMMENTS: { publicComments: publicCommentsAnswerOf },
  DELETE_PUBLIC_COMMENT: { publicCommentDeletion: publicCommentDeletionAnswerOf },
  READ_PUBLIC_COMMENT_DELETION: { publicCommentDeletionState: publicCommentDeletionStateAnswerOf },
  READ_PLATFORM_BRANDS: { platformBrands: platformBrandsAnswerOf },
  START_AS_OPERATING_DEVICE: { startOutcome: readAs(z.enum(JobExecutorStartOutcome)) },
  CHECK_LOGIN_FOR_LOGIN_WINDOW: {
    loginWindowCheckVerdict: readAs(z.enum(LoginWindowCheckVerdict)),
  },
} satisfies Partial<
  Record<ExecutorRequestKind, Readonly<Record<string, (received: unknown) => unknown>>>
>;

type AnswerFieldsOf<Kind extends ExecutorRequestKind> =
  Kind extends keyof typeof ANSWER_FIELD_OF_KIND
    ? {
        readonly [Name in keyof (typeof ANSWER_FIELD_OF_KIND)[Kind]]: (typeof ANSWER_FIELD_OF_KIND)[Kind][Name] extends (
          received: unknown,
        ) => infer Value
          ? NonNullable<Value>
          : never;
      }
    : unknown;

type ExecutorRequestOf<Kind extends ExecutorRequestKind> = {
  readonly requestKind: Kind;
} & NonNullable<ReturnType<(typeof REQUEST_VALUES_OF_KIND)[Kind]>>;

export type ExecutorRequest = {
  [Kind in ExecutorRequestKind]: ExecutorRequestOf<Kind>;
}[ExecutorRequestKind];

type AnsweredExecutorRequest<Kind extends ExecutorRequestKind> = {
  readonly isAnswered: true;
  readonly requestKind: Kind;
} & AnswerFieldsOf<Kind>;

export type RefusedExecutorRequest = {
  readonly isAnswered: false;
  readonly refusal: ExecutorRequestRefusal;
  readonly errorNumber: string;
};

export type ExecutorRequestAnswer<Kind extends ExecutorRequestKind = ExecutorRequestKind> =
  | (Kind extends ExecutorRequestKind ? AnsweredExecutorRequest<Kind> : never)
  | RefusedExecutorRequest;

const requestKindOf = readAs(z.object({ requestKind: z.enum(ExecutorRequestKind) }));

/** The request that a received value holds, or null when it is not understood. */
export function executorRequestOf(received: unknown): ExecutorRequest | null {
  const kind = requestKindOf(received);
  const values = kind && REQUEST_VALUES_OF_KIND[kind.requestKind](received);
  return values && ({ ...kind, ...values } as ExecutorRequest); // kind and values belong together
}

const refusedAnswerOf = readAs(
  z.object({
    isAnswered: z.literal(false),
    refusal: z.enum(ExecutorRequestRefusal),
    errorNumber: nonEmptyText,
  }),
);
const answeredKindOf = readAs(z.object({ isAnswered: z.literal(true), requestKind: nonEmptyText }));

/** The answer to this request that a received value holds, or null when it does not read. */
export function executorRequestAnswerOf<Kind extends ExecutorRequestKind>(
  request: { readonly requestKind: Kind },
  received: unknown,
): ExecutorRequestAnswer<Kind> | null {
  if (answeredKindOf(received)?.requestKind !== request.requestKind) {
    return refusedAnswerOf(received);
  }
  const fields: Record<string, unknown> = {};
  for (const [name, read] of Object.entries(answerFieldReadingsOf(request.requestKind))) {
    const value = read((received as Record<string, unknown>)[name]); // a record, as checked above
    if (value === null) return null;
    fields[name] = value;
  }
  return {
    isAnswered: true,
    requestKind: request.requestKind,
    ...fields,
  } as unknown as ExecutorRequestAnswer<Kind>; // the table gives this kind its field
}

function answerFieldReadingsOf(
  kind: ExecutorRequestKind,
): Readonly<Record<string, (received: unknown) => unknown>> {
  const readings: Partial<
    Record<ExecutorRequestKind, Record<string, (value: unknown) => unknown>>
  > = ANSWER_FIELD_OF_KIND;
  return readings[kind] ?? {};
}
