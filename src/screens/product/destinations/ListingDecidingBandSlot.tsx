import { createContext, type ReactNode, useContext, useMemo, useState } from 'react';
import { useMediaCondition } from '#screens/kit/conditions/useMediaCondition.ts';
import { useIsNarrowFrameWidth } from '#screens/kit/conditions/widthConditions.tsx';

type BandSlot = {
  readonly slotElement: HTMLElement | null;
  readonly setSlotElement: (element: HTMLElement | null) => void;
};

const HandedDownSlot = createContext<BandSlot | null>(null);

/** From here on the marketplaces have a column of their own, which stays in view with its button. */
const WITHOUT_SIDE_COLUMN_MEDIA_QUERY = '(max-width: 1191px)';

/** Around the product screen: without a side column, the band with "出品する" stands at the foot of it all. */
export function ListingDecidingBandSlotProvider({ children }: { readonly children: ReactNode }) {
  const [slotElement, setSlotElement] = useState<HTMLElement | null>(null);
  const slot = useMemo(() => ({ slotElement, setSlotElement }), [slotElement]);
  return <HandedDownSlot value={slot}>{children}</HandedDownSlot>;
}

/** Ends the body of the screen, and stays in view while the seller scrolls. */
export function ListingDecidingBandSlot() {
  const slot = useContext(HandedDownSlot);
  const isNarrowFrame = useIsNarrowFrameWidth();
  const hasNoSideColumn = useMediaCondition(WITHOUT_SIDE_COLUMN_MEDIA_QUERY) || isNarrowFrame;
  return (
    slot &&
    hasNoSideColumn && (
      <div
        ref={slot.setSlotElement}
        data-listing-deciding-band-slot=""
        className="sticky bottom-0 z-band -mx-4"
      />
    )
  );
}

/** Null where the band stays under the marketplaces. */
export function useListingDecidingBandSlotElement(): HTMLElement | null {
  return useContext(HandedDownSlot)?.slotElement ?? null;
}
