import { createContext, type ReactNode, useContext, useLayoutEffect, useState } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';
import { useScreenTopBarSlot } from '#screens/navigation/screenTopBarSharing.tsx';
import {
  ListingDecidingBandSlot,
  ListingDecidingBandSlotProvider,
} from './destinations/ListingDecidingBandSlot.tsx';
import { BackToList } from './heading/ProductHeadingBand.tsx';
import { TopBandForm, TopBandFormProvider } from './heading/topBandForm.tsx';

type ListingScreenPlaces = {
  /** Drawn once for each `TopBandForm` that has a place on the screen. */
  readonly topBand: ReactNode;
  readonly productStepping: ReactNode;
  readonly notices: ReactNode;
  readonly productOverview: ReactNode;
  /** With enough room, it stays in view beside the others. */
  readonly listingDestinations: ReactNode;
  readonly productDetails: ReactNode;
};

const TopBandWriting = createContext<(topBand: ReactNode) => void>(() => {});

/**
 * Around one product after the other. The band over them stays, so that the buttons which lead from one to the
 * next are still there for the next press.
 */
export function ListingScreenFrame({ children }: { readonly children: ReactNode }) {
  const [topBand, writeTopBand] = useState<ReactNode>(null);
  return (
    <div className="flex grow flex-col px-4">
      {topBand && (
        <div
          data-product-top-band=""
          className="sticky top-0 z-band -mx-4 flex min-h-13 flex-wrap items-center gap-2 border-b border-line bg-white px-4 py-1 [&_button]:-scroll-mt-14"
        >
          {topBand}
        </div>
      )}
      <TopBandWriting value={writeTopBand}>{children}</TopBandWriting>
    </div>
  );
}

/** Where the parts of the product screen stand. A narrow frame takes the top band into its top bar. */
export function ListingScreenLayout({
  topBand,
  productStepping,
  notices,
  productOverview,
  listingDestinations,
  productDetails,
}: ListingScreenPlaces) {
  const bandIn = (form: TopBandForm) =>
    topBand && <TopBandFormProvider form={form}>{topBand}</TopBandFormProvider>;
  const steppingAndOperations = (
    <>
      {productStepping}
      {bandIn(TopBandForm.MORE_OPERATIONS)}
    </>
  );
  const isInTopBar = useScreenTopBarSlot({
    besideTitle: bandIn(TopBandForm.STATUS_BESIDE_FRAME_TITLE),
    trailingOperation: steppingAndOperations,
    // The status needs the room.
    isScreenTitleHidden: Boolean(topBand),
  });
  const writeTopBand = useContext(TopBandWriting);
  useLayoutEffect(() =>
    writeTopBand(
      !isInTopBar && (
        <>
          {bandIn(TopBandForm.HEADING_WITH_STATUS) || (
            <>
              <BackToList />
              <h1 className="text-lg font-semibold">出品</h1>
            </>
          )}
          {steppingAndOperations}
        </>
      ),
    ),
  );
  return (
    <ListingDecidingBandSlotProvider>
      {isInTopBar && bandIn(TopBandForm.HEADING_READ_ALOUD)}
      <div className="mx-auto flex w-full max-w-[84rem] grow flex-col gap-4 py-4">
        {notices}
        <div
          className={cn(
            'grid grid-cols-[minmax(0,1fr)] grid-rows-[auto_auto_1fr] gap-4',
            listingDestinations &&
              '@min-[62.5rem]/screen:grid-cols-[minmax(0,1fr)_21rem] @min-[62.5rem]/screen:grid-rows-[auto_1fr]',
          )}
        >
          <div className="min-w-0 empty:hidden">{productOverview}</div>
          {listingDestinations && (
            <div className="min-w-0 @min-[62.5rem]/screen:sticky @min-[62.5rem]/screen:top-17 @min-[62.5rem]/screen:col-start-2 @min-[62.5rem]/screen:row-span-2 @min-[62.5rem]/screen:row-start-1 @min-[62.5rem]/screen:max-h-[calc(100dvh-12rem)] @min-[62.5rem]/screen:self-start @min-[62.5rem]/screen:overflow-y-auto">
              {listingDestinations}
            </div>
          )}
          {productDetails && (
            <div className="@container/overview flex min-w-0 flex-col gap-4">{productDetails}</div>
          )}
        </div>
      </div>
      <ListingDecidingBandSlot />
    </ListingDecidingBandSlotProvider>
  );
}
