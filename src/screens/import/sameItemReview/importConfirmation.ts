import type { ReviewConfirmation } from './reviewConfirmation.ts';
import {
  CONFIRM_LINE_LABELS,
  confirmBundleCountText,
  confirmTitleText,
  createdProductCountText,
  importCountText,
  listingCountText,
  newlyPendingText,
  priceDifferingText,
  removedByOtherDeviceText,
  SAME_ITEM_WORDS,
} from './sameItemWords.ts';

export type ImportConfirmationDescription = {
  readonly titleText: string;
  readonly lines: readonly {
    readonly label: string;
    readonly countText: string;
    readonly isDeferred: boolean;
    readonly noteText: string | null;
  }[];
  readonly footnotes: readonly string[];
  readonly topNotices: readonly string[];
  /** Back to the questions that have come up. */
  readonly offersRecheck: boolean;
  readonly confirmLabel: string;
  readonly unavailableReason: string | null;
};

export function describeImportConfirmation({
  counts,
  newlyPendingCount,
  removedByOtherDeviceCount,
}: Pick<ReviewConfirmation, 'newlyPendingCount' | 'removedByOtherDeviceCount'> &
  Pick<ReviewConfirmation['settlement'], 'counts'>): ImportConfirmationDescription {
  const { bundledGroupCount, deferredListingCount, linkedListingCount } = counts;
  const lines = [
    {
      count: bundledGroupCount,
      label: CONFIRM_LINE_LABELS.bundle,
      countText: confirmBundleCountText(bundledGroupCount, counts.bundledListingCount),
    },
    {
      count: linkedListingCount,
      label: CONFIRM_LINE_LABELS.link,
      countText: listingCountText(linkedListingCount),
    },
    {
      count: counts.newProductListingCount,
      label: CONFIRM_LINE_LABELS.newProduct,
      countText: listingCountText(counts.newProductListingCount),
    },
    {
      count: deferredListingCount,
      label: CONFIRM_LINE_LABELS.deferred,
      countText: listingCountText(deferredListingCount),
      isDeferred: true,
      noteText: SAME_ITEM_WORDS.deferredNote,
    },
  ];
  return {
    titleText: confirmTitleText(counts.sentListingCount),
    lines: lines
      .filter(({ count }) => count > 0)
      .map(({ label, countText, isDeferred = false, noteText = null }) => ({
        label,
        countText,
        isDeferred,
        noteText,
      })),
    footnotes: [
      createdProductCountText(counts.createdProductCount),
      ...(bundledGroupCount + linkedListingCount > 0 ? [SAME_ITEM_WORDS.contentKeptNote] : []),
      ...textIfAny(counts.priceDifferingGroupCount, priceDifferingText),
    ],
    topNotices: [
      ...textIfAny(removedByOtherDeviceCount, removedByOtherDeviceText),
      ...textIfAny(newlyPendingCount, newlyPendingText),
    ],
    offersRecheck: newlyPendingCount > 0,
    confirmLabel: importCountText(counts.sentListingCount),
    unavailableReason:
      counts.sentListingCount === 0 ? nothingToSendReason(deferredListingCount) : null,
  };
}

/** Where no listing was skipped, another PC has imported them all. */
const nothingToSendReason = (deferredListingCount: number): string =>
  deferredListingCount > 0
    ? SAME_ITEM_WORDS.confirmNothingToSend
    : SAME_ITEM_WORDS.confirmNothingLeft;

const textIfAny = (count: number, textOf: (count: number) => string): readonly string[] =>
  count > 0 ? [textOf(count)] : [];
