import { useState } from 'react';
import { createPortal } from 'react-dom';
import {
  DecidingBandArrangement,
  DecidingBandPinning,
} from '#screens/catalogue/bands/decidingBandPolicy.ts';
import { PLATFORM_FALLBACK_NAME } from '#screens/catalogue/platforms/platformNames.ts';
import type { NeedsSettingDestination } from '#screens/catalogue/product/needsSettingReasons.ts';
import { DecidingOperationBand } from '#screens/kit/bands/DecidingOperationBand.tsx';
import { SYSTEM_CLOCK } from '#shared/systemClock.ts';
import type { ListingDestination } from '../facts/listingDestinations.ts';
import { ProductRestoringBand } from '../heading/ProductRestoringBand.tsx';
import { useProductRestoring } from '../heading/ProductRestoringProvider.tsx';
import { useListingDecidingBandSlotElement } from './ListingDecidingBandSlot.tsx';
import {
  type ListingDecidingBandContent,
  ListingDecidingOperationKind,
} from './listingDecidingBand.ts';
import { ScheduledListingStartWindow } from './ScheduledListingStartWindow.tsx';
import { scheduledListingStartOfferOf } from './scheduledListingStart.ts';

type ListingDecidingBandInputs = {
  readonly content: ListingDecidingBandContent;
  readonly destinations: readonly ListingDestination[];
  /** Also while a marketplace is being chosen or withdrawn. */
  readonly isBusy: boolean;
  readonly clock: { readonly now: () => Date } | undefined;
  /** Lists the product wherever it can be listed once everything typed is saved. */
  readonly onStart: () => Promise<void>;
  readonly onScheduledStart: (platformCodes: readonly string[], scheduledAt: Date) => Promise<void>;
  readonly onStepToNextProduct: () => void;
  readonly onPlatformOpened: (platformCode: string) => void;
  readonly onNeedsSettingPressed: (destination: NeedsSettingDestination) => void;
};

/** Says what "出品する" would do or what it still needs, and does it. */
export function ListingDecidingBand({
  content,
  destinations,
  isBusy,
  clock = SYSTEM_CLOCK,
  onStart,
  onScheduledStart,
  onStepToNextProduct,
  onPlatformOpened,
  onNeedsSettingPressed,
}: ListingDecidingBandInputs) {
  const slotElement = useListingDecidingBandSlotElement();
  const restoring = useProductRestoring();
  /** As they were when the seller pressed "予約して出品". */
  const [scheduledPlatformCodes, setScheduledPlatformCodes] = useState<readonly string[] | null>(
    null,
  );
  const { status, operation } = content;
  const { needsSettingDestination, failedPlatformCode } = status;
  const isStep = operation.kind === ListingDecidingOperationKind.STEP_TO_NEXT_PRODUCT;
  const scheduledStart = scheduledListingStartOfferOf(content);
  const place = slotElement
    ? { pinning: DecidingBandPinning.NONE, arrangement: DecidingBandArrangement.SIDE_BY_SIDE }
    : {
        pinning: DecidingBandPinning.NARROW_SCREEN_BOTTOM,
        arrangement: DecidingBandArrangement.STACKED,
      };

  const onStatusPress = () => {
    if (failedPlatformCode !== null) onPlatformOpened(failedPlatformCode);
    else if (needsSettingDestination) onNeedsSettingPressed(needsSettingDestination);
  };
  const band = restoring?.isOffered ? (
    <ProductRestoringBand restoring={restoring} {...place} />
  ) : (
    <DecidingOperationBand
      {...place}
      status={{
        text: status.text,
        tone: status.tone,
        supplement: status.supplement ?? undefined,
        supplementTone: status.supplementTone,
        onPress: failedPlatformCode !== null || needsSettingDestination ? onStatusPress : undefined,
      }}
      primaryOperation={{
        label: operation.label,
        unavailableReason: operation.unavailableReason ?? undefined,
        isReasonLookedInto: !isStep,
        isSending: isBusy,
        onPress: () => (isStep ? onStepToNextProduct() : onStart()),
      }}
      secondaryOperations={
        scheduledStart
          ? [
              {
                label: scheduledStart.label,
                unavailableReason: scheduledStart.unavailableReason ?? undefined,
                isSending: isBusy,
                onPress: () => setScheduledPlatformCodes(scheduledStart.targetPlatformCodes),
              },
            ]
          : []
      }
    />
  );
  return (
    <>
      {slotElement ? createPortal(band, slotElement) : band}
      {scheduledPlatformCodes && (
        <ScheduledListingStartWindow
          platformNames={scheduledPlatformCodes.map(
            (code) =>
              destinations.find((one) => one.platformCode === code)?.platformName ??
              PLATFORM_FALLBACK_NAME,
          )}
          clock={clock}
          onSchedule={async (scheduledAt) => {
            await onScheduledStart(scheduledPlatformCodes, scheduledAt);
            setScheduledPlatformCodes(null);
          }}
          onClose={() => setScheduledPlatformCodes(null)}
        />
      )}
    </>
  );
}
