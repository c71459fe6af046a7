import * as z from 'zod/mini';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { record } from '#shared/serverClient/serverRecords.ts';

/** What an operation over many products or listings did with one of them. */
export type OperationResult = {
  readonly targetName: string;
  /** Null when the target was included. */
  readonly exclusion: { readonly reasonText: string; readonly errorNumber: string } | null;
};

export type OperationResultSummary = {
  readonly includedCount: number;
  readonly excludedCount: number;
  readonly includedTargetNames: readonly string[];
  /** The largest group first. */
  readonly exclusionReasonGroups: readonly ExclusionReasonGroup[];
};

export type ExclusionReasonGroup = {
  readonly notice: CustomerNotice;
  readonly targetNames: readonly string[];
};

export type OperationResultPhrasing = {
  readonly countSentence: string;
  readonly excludedCountLabel: string;
  readonly setAsideListingsLabel?: string;
  readonly includedNamesLabel: string;
};

/** What the caller leaves out by itself, beside what the summary excludes. */
export type SetAsideResultGroup = {
  readonly notice: CustomerNotice;
  readonly count: number;
  readonly names: readonly string[];
};

/** Stands in place of the number of an exclusion that the server sent without one. */
export const MISSING_ERROR_NUMBER_TEXT = 'なし';

export function reasonTextOf(
  textByReasonCode: Readonly<Record<string, string>>,
  reasonCode: string,
): string | null {
  return Object.hasOwn(textByReasonCode, reasonCode)
    ? (textByReasonCode[reasonCode] ?? null)
    : null;
}

export function summarizeOperationResults(
  results: readonly OperationResult[],
): OperationResultSummary {
  const includedTargetNames = results
    .filter(({ exclusion }) => exclusion === null)
    .map(({ targetName }) => targetName);
  return {
    includedCount: includedTargetNames.length,
    excludedCount: results.length - includedTargetNames.length,
    includedTargetNames,
    exclusionReasonGroups: exclusionReasonGroupsOf(results),
  };
}

export function exclusionErrorNumberOf(errorNumber: string | null): string {
  return errorNumber ?? MISSING_ERROR_NUMBER_TEXT;
}

/** Reported, so that a server answer without a number gets noticed. */
export function unnumberedReasonCodesOf(
  reasons: readonly { readonly reasonCode: string | null; readonly errorNumber: string | null }[],
): readonly string[] {
  return [
    ...new Set(
      reasons.flatMap(({ reasonCode, errorNumber }) =>
        reasonCode !== null && errorNumber === null ? [reasonCode] : [],
      ),
    ),
  ];
}

/** Why a withdrawal leaves a listing out. */
export enum WithdrawalExclusionReason {
  LISTING_IN_PROGRESS = 'LISTING_IN_PROGRESS',
  PLATFORM_ACCOUNT_RELEASED = 'PLATFORM_ACCOUNT_RELEASED',
}

/** A listing that a withdrawal leaves as it is. */
export const withdrawalExcludedListingSwitch = record({
  listingSwitchId: z.int(),
  platformCode: z.string(),
  exclusionReason: z.enum(WithdrawalExclusionReason),
  errorNumber: z.string(),
});

export const WITHDRAWAL_EXCLUSION_TEXTS: Readonly<Record<WithdrawalExclusionReason, string>> = {
  LISTING_IN_PROGRESS: '操作中のものがありますが、これらは処理されないので後で再度行ってください。',
  PLATFORM_ACCOUNT_RELEASED:
    '解除したアカウントのフリマの出品は取り下げません（出品スイッチは ON のまま残ります）。',
};

export const WITHDRAWAL_EXCLUSION_REASONS_IN_ORDER: readonly WithdrawalExclusionReason[] = [
  WithdrawalExclusionReason.LISTING_IN_PROGRESS,
  WithdrawalExclusionReason.PLATFORM_ACCOUNT_RELEASED,
];

function exclusionReasonGroupsOf(
  results: readonly OperationResult[],
): readonly ExclusionReasonGroup[] {
  const groups: { notice: CustomerNotice; targetNames: string[] }[] = [];
  for (const { targetName, exclusion } of results) {
    if (exclusion === null) continue;
    const { reasonText: text, errorNumber } = exclusion;
    const group = groups.find(
      ({ notice }) => notice.text === text && notice.errorNumber === errorNumber,
    );
    if (group) group.targetNames.push(targetName);
    else groups.push({ notice: { text, errorNumber }, targetNames: [targetName] });
  }
  return groups.toSorted((one, other) => other.targetNames.length - one.targetNames.length);
}
