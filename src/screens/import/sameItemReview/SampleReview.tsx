import { useEffect } from 'react';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import type { StartedImport } from '#screens/listingLinks/ImportStartForm.tsx';
import type { ListingSnapshot } from '#screens/server/imports/listingSnapshots.ts';
import type { ImportScreenPorts } from '../importScreenPorts.ts';
import { SAMPLE_PLATFORMS, SAMPLE_TRAITS } from '../sampleImportScreen.ts';
import type { ImportStartOrder } from '../starting/importStartOrder.ts';
import { SameItemReviewPane } from './SameItemReviewPane.tsx';
import { useSameItemReview } from './useSameItemReview.ts';

const nothing = () => {};

/** For samples and tests: a review that opens by itself. */
export function SampleReview({
  ports,
  listings,
  targets = listings,
  onStarted = nothing,
  onImportOneByOne = nothing,
}: {
  readonly ports: ImportScreenPorts;
  readonly listings: readonly ListingSnapshot[];
  readonly targets?: readonly ListingSnapshot[];
  readonly onStarted?: (started: StartedImport) => void;
  readonly onImportOneByOne?: (order: ImportStartOrder) => void;
}) {
  const review = useSameItemReview({
    ports,
    listings,
    platforms: SAMPLE_PLATFORMS,
    traits: SAMPLE_TRAITS,
    onStarted,
  });
  const latestOpening = useLatestValue(() => review.openReview(targets, targets.length === 1));
  useEffect(() => void latestOpening.current(), [latestOpening]);
  return (
    <SameItemReviewPane
      review={review}
      ports={ports}
      platforms={SAMPLE_PLATFORMS}
      traits={SAMPLE_TRAITS}
      onImportOneByOne={onImportOneByOne}
    />
  );
}
