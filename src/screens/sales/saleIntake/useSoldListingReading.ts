import { useState } from 'react';
import type { SaleIntakeAwaitingAnswer } from '#screens/catalogue/sales/saleRecords.ts';
import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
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
  { externalItemId, platformAccountId }: SaleIntakeAwaitingAnswer,
): SoldListingReading | null {
  const [reading] = useState(
    () =>
      new RecordReading<BundleListing>(async () => {
        const answer = port
          ? await port.readBundleListing(platformAccountId, externalItemId)
          : BUNDLE_LISTING_READING_ABSENT;
        return answer.isRead
          ? { isRead: true, record: answer.bundleListing }
          : { isRead: false, notice: answer.failureNotice };
      }),
  );
  const latest = useRecordReading(reading);
  return port ? { ...latest, reread: reading.reread } : null;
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
