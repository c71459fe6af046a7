import * as z from 'zod/mini';
import { listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';
import {
  type ExclusionReasonGroup,
  type OperationResultSummary,
  reasonTextOf,
} from '../notices/operationResultPolicy.ts';
import { type NamedPlatform, platformNameOf } from '../platforms/platformNames.ts';
import {
  UnmetExistenceCondition,
  unmetExistenceConditionTextOf,
} from '../serverAnswers/unmetExistenceCondition.ts';
import { UNKNOWN_DECLINED_REASON_TEXT } from './bulkDeclineReasons.ts';
import { PLAN, planItemShapeOf } from './bulkOperationRecords.ts';
import {
  summaryOfPlanItems,
  type WaitingProducts,
  waitingProductsOf,
} from './itemsPlanConfirmation.ts';

export const RELISTING_DESCRIPTION =
  'チェックを入れたフリマの出品を、いったん終えてから再出品します。';

/** Why a listing is not ended and listed again. */
export enum RelistExclusionReason {
  PLATFORM_HAS_QUANTITY = 'PLATFORM_HAS_QUANTITY',
  PAGE_NOT_ON_SALE_NOR_EXPIRED = 'PAGE_NOT_ON_SALE_NOR_EXPIRED',
  LISTING_IN_PROGRESS = 'LISTING_IN_PROGRESS',
  LISTING_TASK_REMAINING = 'LISTING_TASK_REMAINING',
  LISTED_ON_OTHER_PAGE = 'LISTED_ON_OTHER_PAGE',
  LISTING_TASK_CANNOT_EXIST = 'LISTING_TASK_CANNOT_EXIST',
  NO_PAGE_TO_RELIST = 'NO_PAGE_TO_RELIST',
}

export const relistingPlan = record({
  ...PLAN,
  items: listOf(
    record({
      ...planItemShapeOf(RelistExclusionReason),
      /** Every listing that was considered. */
      relistTargets: listOf(
        record({
          listingPageId: z.int(),
          platformCode: z.string(),
          isRelisted: z.boolean(),
          exclusionReason: z.nullable(z.enum(RelistExclusionReason)),
          errorNumber: z.nullable(z.string()),
          /** Why no new listing could exist. */
          unmetExistenceConditions: listOf(z.enum(UnmetExistenceCondition)),
        }),
      ),
    }),
  ),
  /** Listings that are relisted. */
  relistedPageCount: z.int(),
});

export type RelistingPlan = RecordOf<typeof relistingPlan>;

export type RelistingConfirmation = {
  readonly resultSummary: OperationResultSummary;
  /** Listings that are left out of products that are relisted elsewhere. */
  readonly excludedPageGroups: readonly ExclusionReasonGroup[];
  readonly relistedPagesText: string;
  readonly waitingProducts: WaitingProducts | null;
};

export function relistExclusionTextOf(
  reason: string,
  unmetExistenceConditions: readonly string[],
): string {
  const text = reasonTextOf(TEXT_BY_EXCLUSION_REASON, reason) ?? UNKNOWN_DECLINED_REASON_TEXT;
  if (
    reason !== RelistExclusionReason.LISTING_TASK_CANNOT_EXIST ||
    unmetExistenceConditions.length === 0
  ) {
    return text;
  }
  const conditionTexts = unmetExistenceConditions.map(unmetExistenceConditionTextOf);
  return `${text.replace(/。$/, '')}（理由: ${conditionTexts.join('')}）。`;
}

export function confirmationOfRelistingPlan(
  { items, relistedPageCount, productsWaitingInOtherBulkOperation }: RelistingPlan,
  platforms: readonly NamedPlatform[],
): RelistingConfirmation {
  return {
    resultSummary: summaryOfPlanItems(items, (declinedReason, { relistTargets }) =>
      relistExclusionTextOf(
        declinedReason,
        relistTargets.find(({ exclusionReason }) => exclusionReason === declinedReason)
          ?.unmetExistenceConditions ?? [],
      ),
    ),
    excludedPageGroups: excludedPageGroupsOf(items, platforms),
    relistedPagesText: `フリマの出品 ${relistedPageCount} 件を再出品します。`,
    waitingProducts: waitingProductsOf(productsWaitingInOtherBulkOperation),
  };
}

function excludedPageGroupsOf(
  items: RelistingPlan['items'],
  platforms: readonly NamedPlatform[],
): readonly ExclusionReasonGroup[] {
  const pages = items
    .filter(({ declinedReason }) => declinedReason === null)
    .flatMap(({ targetName, relistTargets }) =>
      relistTargets.map((target) => ({
        ...target,
        targetName: `${targetName}（${platformNameOf(target.platformCode, platforms)}）`,
        declinedReason: target.exclusionReason,
      })),
    );
  return summaryOfPlanItems(pages, (declinedReason, { unmetExistenceConditions }) =>
    relistExclusionTextOf(declinedReason, unmetExistenceConditions),
  ).exclusionReasonGroups;
}

const TEXT_BY_EXCLUSION_REASON: Readonly<Record<RelistExclusionReason, string>> = {
  PLATFORM_HAS_QUANTITY: 'このフリマの出品は再出品できません。',
  PAGE_NOT_ON_SALE_NOR_EXPIRED: '出品中でないため、再出品できません。',
  LISTING_IN_PROGRESS:
    '出品の処理中のため、再出品できません。処理が終わってから、再度お試しください。',
  LISTING_TASK_REMAINING: '出品の予定が残っているため、再出品できません。',
  LISTED_ON_OTHER_PAGE: 'このフリマにはほかの出品が出ているため、再出品できません。',
  LISTING_TASK_CANNOT_EXIST: 'この出品は今は再出品できません。',
  NO_PAGE_TO_RELIST: '選んだフリマに出品がありません。',
};
