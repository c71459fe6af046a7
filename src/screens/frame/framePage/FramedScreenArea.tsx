import { type RefObject, Suspense, useLayoutEffect, useRef } from 'react';
import { Outlet, useLocation } from 'react-router';
import { cn } from '#screens/kit/basics/cn.ts';
import { useIsNarrowFrameWidth } from '#screens/kit/conditions/widthConditions.tsx';
import type { FrameCounts } from '#screens/navigation/frameCounts.ts';
import { TitleSwitchSize } from '#screens/navigation/topBarPolicy.ts';
import { ProductContentSaveQueuesProvider } from '#screens/productFields/ProductContentSaveQueuesProvider.tsx';
import type { FramedScreen } from '../navigation/framedScreen.ts';
import { ScreenTitleSwitch, useIsTitleSwitchShown } from '../topBar/ScreenTitleSwitch.tsx';
import { ScreenLoadingBoundary } from './ScreenLoadingBoundary.tsx';
import { useFocusInScreen } from './useFocusInScreen.ts';

export type FramedScreenAreaInputs = {
  readonly framedScreens: readonly FramedScreen[];
  readonly frameCounts: FrameCounts;
};

/** Scrolls by itself. The screens change their form with its width, not with that of the window. */
export function FramedScreenArea(inputs: FramedScreenAreaInputs) {
  const area = useRef<HTMLElement>(null);
  useFocusInScreen(area);
  return (
    <main
      ref={area}
      tabIndex={-1}
      data-framed-screen-area=""
      className={cn(
        '@container/screen relative flex min-h-0 flex-1 flex-col overflow-y-auto outline-hidden',
        // What is scrolled to, or comes to have the focus, doesn't hide under a band that stays in view.
        'has-[[data-product-top-band]]:scroll-pt-14 has-[[data-deciding-operation-band]]:scroll-pb-20',
      )}
    >
      <StartingAtTop area={area} />
      {!useIsNarrowFrameWidth() && <TitleSwitchColumn {...inputs} />}
      <ProductContentSaveQueuesProvider>
        <ScreenLoadingBoundary screenPath={useLocation().pathname}>
          <Suspense fallback={null}>
            <Outlet />
          </Suspense>
        </ScreenLoadingBoundary>
      </ProductContentSaveQueuesProvider>
    </main>
  );
}

/** Stands before the screen, which may then scroll back to where the seller had left it. */
function StartingAtTop({ area }: { readonly area: RefObject<HTMLElement | null> }) {
  const { pathname } = useLocation();
  // biome-ignore lint/correctness/useExhaustiveDependencies: with every path
  useLayoutEffect(() => void area.current?.scrollTo({ top: 0 }), [area, pathname]);
  return null;
}

/** In the widest column of its screens, so that the titles stay where they are. */
function TitleSwitchColumn({ framedScreens, frameCounts }: FramedScreenAreaInputs) {
  if (!useIsTitleSwitchShown(framedScreens)) return null;
  return (
    <div className="mx-auto w-full max-w-[1040px] shrink-0 px-4 pt-3">
      <ScreenTitleSwitch
        framedScreens={framedScreens}
        titleSwitchSize={TitleSwitchSize.SCREEN_TOP}
        frameCounts={frameCounts}
      />
    </div>
  );
}
