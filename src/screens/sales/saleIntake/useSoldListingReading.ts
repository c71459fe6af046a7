import { useState } from 'react';
import { AssemblyErrorNumber } from '#executor/requests/assemblyErrorNumber.ts';
import type { SaleIntakeAwaitingAnswer } from '#screens/catalogue/sales/saleRecords.ts';
import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import {
  BUNDLE_LISTING_READING_ABSENT,
  type BundleListing,
  type BundleListingReading,
} from '#screens/session/executorRequests/bundleListingReading.ts';
import type { BundleListingReadingPort } from '#screens/session/executorRequests/executorBundleListingReadingPort.ts';
import type { SoldListingReading } from './SoldListing.tsx';

/** Null where the screen can't ask the executor. */
export function useSoldListingReading(
  port: BundleListingReadingPort | undefined,
  { externalItemId, platformAccountId, soldPrice }: SaleIntakeAwaitingAnswer,
): SoldListingReading | null {
  const [reading] = useState(
    () =>
      new RecordReading<BundleListing>(async () => {
        const answer = port
          ? await port.readBundleListing(platformAccountId, externalItemId)
          : BUNDLE_LISTING_READING_ABSENT;
        return answer.isRead
          ? { isRead: true, record: answer.bundleListing }
          : { isRead: false, notice: noticeOfUnreadSale(answer.failureNotice) };
      }),
  );
  const latest = useRecordReading(reading);
  if (!port) return null;
  // Some marketplaces show no price any more where something has sold. The sale has one.
  const record = latest.record && { ...latest.record, price: latest.record.price ?? soldPrice };
  return { ...latest, record, reread: reading.reread };
}

/** The usual text advises another listing, which is no help about the one that has sold. */
function noticeOfUnreadSale(notice: CustomerNotice): CustomerNotice {
  return notice.errorNumber === AssemblyErrorNumber.BUNDLE_LISTING_DETAILS_NOT_IN_LOOKUP.number
    ? { ...notice, text: '売れた出品の内容は、フリマの画面でご確認ください。' }
    : notice;
}

/** What was sold changes no more: the marketplace is asked once, for the list and for the window. */
export function readingEachListingOnce(port: BundleListingReadingPort): BundleListingReadingPort {
  const answers = new Map<string, Promise<BundleListingReading>>();
  return {
    readBundleListing: async (platformAccountId, externalItemId) => {
      const identity = `${platformAccountId}:${externalItemId}`;
      const answer =
        answers.get(identity) ?? port.readBundleListing(platformAccountId, externalItemId);
      answers.set(identity, answer);
      if (!(await answer).isRead) answers.delete(identity);
      return answer;
    },
  };
}
