import { shortJapanTimeTextOf } from '#screens/catalogue/fields/japanTimePolicy.ts';
import { platformFailureInquiryLineOf } from '#screens/catalogue/guides/inquiryLine.ts';
import {
  NEEDS_SETTING_REASON_GUIDES,
  UNKNOWN_NEEDS_SETTING_GUIDE,
} from '#screens/catalogue/product/needsSettingReasons.ts';
import {
  ProductStepKind,
  productSteppingOf,
  readProductSteppingOrder,
} from '#screens/catalogue/product/productStepping.ts';
import { refusalTextOfReason } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  UnmetExistenceCondition,
  unmetExistenceConditionTextOf,
} from '#screens/catalogue/serverAnswers/unmetExistenceCondition.ts';
import type { ListingStartAnswer } from '#screens/server/product/listingScreenServer.ts';

/** What the seller is told about one marketplace. */
export type ListingStartNotice = {
  readonly platformCode: string;
  /** The first text stands by itself, the others in a list below it. */
  readonly texts: readonly string[];
  readonly errorNumber: string | null;
};

/** One for each marketplace on which not everything was started. */
export function listingStartNoticesOf({
  platformOutcomes,
}: ListingStartAnswer): readonly ListingStartNotice[] {
  return platformOutcomes.flatMap((outcome) => {
    const texts = textsOfOutcome(outcome);
    if (texts.length === 0) return [];
    const errorNumbers = [outcome, ...outcome.listingSwitchOutcomes].map((one) => one.errorNumber);
    return [
      {
        platformCode: outcome.platformCode,
        texts,
        errorNumber: errorNumbers.find((errorNumber) => errorNumber !== null) ?? null,
      },
    ];
  });
}

export function listingStartedTextOf(
  platformCount: number,
  scheduledAt: Date | undefined,
  now: Date,
): string {
  const text = `${platformCount} つのフリマに出品します`;
  return scheduledAt ? `${shortJapanTimeTextOf(scheduledAt, now)} に、${text}` : text;
}

/** Null unless the product was opened among products that were made together. */
export function nextCreatedProductIdOf(routeState: unknown, productId: number): number | null {
  const order = readProductSteppingOrder(routeState);
  if (!order?.isOfCreatedProducts || order.remainingOrderQuery !== null) return null;
  const nextStep = productSteppingOf(order, productId)?.nextStep;
  return nextStep?.kind === ProductStepKind.OPEN_PRODUCT ? nextStep.productId : null;
}

/** With notices, the seller stays to read them. */
export function productIdAfterListingStartOf(
  noticeCount: number,
  nextCreatedProductId: number | null,
): number | null {
  return noticeCount === 0 ? nextCreatedProductId : null;
}

type PlatformOutcome = ListingStartAnswer['platformOutcomes'][number];

const GUIDE_BY_REASON: ReadonlyMap<string, { readonly text: string }> = new Map(
  Object.entries(NEEDS_SETTING_REASON_GUIDES),
);

function textsOfOutcome(outcome: PlatformOutcome): readonly string[] {
  if (outcome.refusalReason === 'NEEDS_SETTING') {
    return [
      '要設定のため出品していません。',
      ...outcome.needsSettingReasons.map(
        (reason) => (GUIDE_BY_REASON.get(reason) ?? UNKNOWN_NEEDS_SETTING_GUIDE).text,
      ),
    ];
  }
  if (outcome.refusalReason !== null) return [refusalTextOf(outcome.refusalReason, outcome)];
  const isSelling = outcome.listingSwitchOutcomes.some(isListedOrAbout);
  const texts = outcome.listingSwitchOutcomes.flatMap((one) => {
    if (one.refusalReason !== null) return [refusalTextOf(one.refusalReason, one)];
    return one.listingTaskId === null
      ? one.unmetExistenceConditions
          .filter((condition) => !isSelling || !NO_NEWS_BESIDE_WHAT_SELLS.has(condition))
          .map(unmetExistenceConditionTextOf)
      : [];
  });
  return [...new Set(texts)];
}

const { OUT_OF_STOCK, UNENDED_PAGE_ON_LISTING_SETTING } = UnmetExistenceCondition;

/** Told of one variation while others sell, these would seem to be about the whole product. */
const NO_NEWS_BESIDE_WHAT_SELLS: ReadonlySet<string> = new Set([
  OUT_OF_STOCK,
  UNENDED_PAGE_ON_LISTING_SETTING,
]);

/** Whether the variation sells or is about to. A page that was to end, and is there still, sells again. */
function isListedOrAbout({
  listingTaskId,
  unmetExistenceConditions,
}: PlatformOutcome['listingSwitchOutcomes'][number]): boolean {
  return (
    listingTaskId !== null || unmetExistenceConditions.join() === UNENDED_PAGE_ON_LISTING_SETTING
  );
}

function refusalTextOf(
  refusalReason: string,
  { errorNumber }: { readonly errorNumber: string | null },
): string {
  return refusalTextOfReason(refusalReason) ?? failureTextOf(errorNumber);
}

function failureTextOf(errorNumber: string | null): string {
  const text = '出品できませんでした。\n時間をおいてから、再度「出品する」を押してください。';
  return errorNumber === null ? text : `${text}\n${platformFailureInquiryLineOf(errorNumber)}`;
}
