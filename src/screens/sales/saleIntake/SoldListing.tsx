import {
  type SaleIntakeAwaitingAnswer,
  SaleIntakeAwaitingAnswerState,
} from '#screens/catalogue/sales/saleRecords.ts';
import type { ReadRecord } from '#screens/catalogue/saving/recordReading.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { RereadButton, RereadButtonForm } from '#screens/kit/operations/RereadButton.tsx';
import { PlatformPageLink } from '#screens/kit/tradesAndListings/PlatformPageLink.tsx';
import {
  type BundleListing,
  bundleListingSummaryOf,
} from '#screens/session/executorRequests/bundleListingReading.ts';
import { soldListingPageUrlOf } from './soldListingPageUrl.ts';

export type SoldListingReading = ReadRecord<BundleListing> & {
  readonly reread: () => Promise<void>;
};

/** What was sold, as the marketplace shows it. */
export function SoldListing({
  saleIntake,
  reading: { notice, record, reread },
}: {
  readonly saleIntake: SaleIntakeAwaitingAnswer;
  readonly reading: SoldListingReading;
}) {
  if (!record && notice) {
    return (
      <div className="flex flex-col items-start gap-2">
        <ScreenNoticeLine notice={notice} />
        <RereadButton form={RereadButtonForm.WORD_AND_MARK} onReread={reread} />
      </div>
    );
  }
  const pageUrl = record && soldListingPageUrlOf(saleIntake, record);
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
      <p role="status" className="text-sm leading-6 wrap-anywhere">
        {record ? listingTextOf(saleIntake, record) : '売れた出品を読んでいます…'}
      </p>
      {pageUrl && <PlatformPageLink url={pageUrl} />}
    </div>
  );
}

/** An unconfirmed sale shows no state of the listing: it is "sold" after a cancellation, too. */
function listingTextOf({ state }: SaleIntakeAwaitingAnswer, listing: BundleListing): string {
  return state === SaleIntakeAwaitingAnswerState.UNCONFIRMED
    ? `「${listing.title}」`
    : bundleListingSummaryOf(listing);
}
