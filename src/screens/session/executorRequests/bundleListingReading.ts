import {
  BundleListingObservedState,
  type bundleListingDetailsAnswerOf,
} from '#executor/requests/bundleListingDetailsRequest.ts';
import type { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import { BundleRequestAnswerErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { executorGuideOf } from './executorGuide.ts';
import { type ExecutorRequestResult, noticeOfError } from './executorRequestResult.ts';

/** The listing under which a bundle is sold, as the marketplace shows it. */
export type BundleListing = Extract<
  ReturnType<typeof bundleListingDetailsAnswerOf>,
  { readonly isRead: true }
>['bundleListing'];

export type BundleListingReading =
  | { readonly isRead: true; readonly bundleListing: BundleListing }
  | { readonly isRead: false; readonly failureNotice: CustomerNotice };

/** For a screen that can't ask the executor. */
export const BUNDLE_LISTING_READING_ABSENT: BundleListingReading = {
  isRead: false,
  failureNotice: noticeOfError(BundleRequestAnswerErrorNumber.BUNDLE_LISTING_READING_ABSENT),
};

export function bundleListingReadingOf(
  result: ExecutorRequestResult<ExecutorRequestKind.READ_BUNDLE_LISTING_DETAILS>,
): BundleListingReading {
  if (!result.isAnswered) return { isRead: false, failureNotice: result.failureNotice };
  const { bundleListingDetails: details } = result.executorAnswer;
  if (details.isRead) return { isRead: true, bundleListing: details.bundleListing };
  return {
    isRead: false,
    failureNotice: {
      text:
        executorGuideOf(details) ??
        BundleRequestAnswerErrorNumber.BUNDLE_LISTING_NOT_READ.customerGuide,
      errorNumber: details.errorNumber,
    },
  };
}

export function bundleListingSummaryOf({ title, price, observedState }: BundleListing): string {
  const priceText =
    price === null ? '価格は読み込めませんでした' : `${price.toLocaleString('ja-JP')} 円`;
  return `「${title}」（${priceText}・${STATE_TEXTS[observedState]}）`;
}

const STATE_TEXTS: Readonly<Record<BundleListingObservedState, string>> = {
  [BundleListingObservedState.OPEN]: '出品中',
  [BundleListingObservedState.PAUSED]: '公開停止中',
  [BundleListingObservedState.SOLD]: '売れています',
};
