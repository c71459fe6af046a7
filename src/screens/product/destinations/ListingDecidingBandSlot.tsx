import { createContext, type ReactNode, useContext, useMemo, useState } from 'react';
import { useIsNarrowFrameWidth } from '#screens/kit/conditions/widthConditions.tsx';

type BandSlot = {
  readonly slotElement: HTMLElement | null;
  readonly setSlotElement: (element: HTMLElement | null) => void;
};

const HandedDownSlot = createContext<BandSlot | null>(null);

/** Around the product screen: in a narrow window, the band with "出品する" stands at the foot of it all. */
export function ListingDecidingBandSlotProvider({ children }: { readonly children: ReactNode }) {
  const [slotElement, setSlotElement] = useState<HTMLElement | null>(null);
  const slot = useMemo(() => ({ slotElement, setSlotElement }), [slotElement]);
  return <HandedDownSlot value={slot}>{children}</HandedDownSlot>;
}

/** Ends the body of the screen, and stays in view while the seller scrolls. */
export function ListingDecidingBandSlot() {
  const slot = useContext(HandedDownSlot);
  const isNarrowFrame = useIsNarrowFrameWidth();
  return (
    slot &&
    isNarrowFrame && (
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
