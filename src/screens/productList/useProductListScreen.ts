import { useCallback, useEffect, useMemo, useReducer, useState } from 'react';
import { useLocation } from 'react-router';
import { CardTableForm } from '#screens/catalogue/lists/cardTablePolicy.ts';
import { accountPlatformsOf } from '#screens/catalogue/product/attentionLines.ts';
import { productListOpeningOf } from '#screens/catalogue/productList/productListOpening.ts';
import {
  type ProductListQuery,
  productListQueryIdentity,
} from '#screens/catalogue/productList/productListQuery.ts';
import {
  applyProductListScreenChange,
  type ProductListScreenChange,
  ProductListScreenChangeKind,
  type ProductListScreenState,
} from '#screens/catalogue/productList/productListScreenState.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { SelectedPlatformInSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { useIsPhoneWidth } from '#screens/kit/conditions/widthConditions.tsx';
import {
  usePlatformsForNaming,
  useScreenDeclaredPlatforms,
} from '#screens/navigation/declaredPlatformNames.tsx';
import { useRereadOnBulkOperationEnd } from '#screens/navigation/frameBandsHandedDown.tsx';
import {
  usePacedListingStatesReread,
  useRereadOnScreenReturn,
} from '#screens/navigation/rereads/screenRereads.ts';
import {
  NO_SCREEN_REREAD_TRIGGERS,
  PRODUCT_LIST_TRIGGERED_REREAD_INTERVAL_MILLISECONDS,
} from '#screens/navigation/rereads/screenRereadTriggers.ts';
import { useReportedPlatformLogins } from '#screens/session/platformLogout/reportedPlatformLogins.ts';
import type { ProductListContext } from './reading/productListExtension.ts';
import type { ProductListScreenPorts } from './reading/productListScreenPorts.ts';
import {
  useNeedsAttentionCount,
  useSortReturnedWhenRefused,
} from './reading/useProductListNotices.ts';
import { type ProductListReading, useProductListReading } from './reading/useProductListReading.ts';
import {
  useRereadAfterAnswer,
  useRereadAfterFailure,
  useRereadAfterSaving,
  useRereadOnProductListTrigger,
  useRereadWhileAiGenerating,
  useRereadWhileSeen,
} from './reading/useProductListRereads.ts';
import type { BulkSelection } from './state/bulkSelection.ts';
import { offsetWithinTotal } from './state/productListPaging.ts';
import { useViewedPlaceKeeping } from './table/useViewedListPlace.ts';
import { usePhoneSelection } from './usePhoneSelection.ts';

const NO_PLATFORMS: readonly SelectedPlatformInSettings[] = [];

/** What the page shows, and what the seller does to it. */
export function useProductListScreen(ports: ProductListScreenPorts) {
  const { stateMemory } = ports;
  const { key: listVisitIdentity, state: routeState } = useLocation();
  const [selectionOnOpening] = useState(() =>
    stateMemory.openWith(productListOpeningOf(routeState), listVisitIdentity),
  );
  // Only once the list stands there: React may draw it more than once before that.
  useEffect(() => stateMemory.rememberVisit(listVisitIdentity), [stateMemory, listVisitIdentity]);
  const [state, applyChange] = useReducer(
    applyProductListScreenChange,
    undefined,
    stateMemory.recall,
  );
  useEffect(() => stateMemory.remember(state), [stateMemory, state]);

  const reading = useProductListReading(ports, state);
  const { needsAttentionCount, rereadNeedsAttentionCount } = useNeedsAttentionCount(
    ports.productListPort,
  );
  usePageWithinTotal(reading, state, applyChange);
  const { reloadProductList } = reading;
  const rereadAll = useCallback(() => {
    reloadProductList();
    void rereadNeedsAttentionCount();
  }, [reloadProductList, rereadNeedsAttentionCount]);
  useRereads(ports, reading, rereadAll);

  return {
    state,
    applyChange,
    reading,
    rereadAll,
    rereadNeedsAttentionCount,
    needsAttentionCount,
    refusedSortNotice: useSortReturnedWhenRefused(reading.listAnswer, state.sort, applyChange),
    viewedPlaceKeeping: useViewedPlaceKeeping(stateMemory, reading.lastRead),
    ...useSellerFacts(ports, reading),
    ...useListContext(ports, reading, selectionOnOpening),
  };
}

/** A list that got shorter moves to its last page. */
function usePageWithinTotal(
  { listAnswer }: ProductListReading,
  { offset }: ProductListScreenState,
  applyChange: (change: ProductListScreenChange) => void,
): void {
  const latestOffset = useLatestValue(offset);
  useEffect(() => {
    if (listAnswer?.kind !== ServerAnswerKind.DONE) return;
    const offsetWithin = offsetWithinTotal(latestOffset.current, listAnswer.doneBody.totalCount);
    if (offsetWithin === latestOffset.current) return;
    applyChange({ kind: ProductListScreenChangeKind.PAGE, offset: offsetWithin });
  }, [listAnswer, latestOffset, applyChange]);
}

function useRereads(
  { rereadTriggers = NO_SCREEN_REREAD_TRIGGERS }: ProductListScreenPorts,
  reading: ProductListReading,
  rereadAll: () => void,
): void {
  const rereadAfterAnswer = useRereadAfterAnswer(rereadAll, reading);
  useRereadAfterFailure(reading, rereadAll);
  useRereadAfterSaving(rereadAfterAnswer);
  useRereadOnScreenReturn(rereadAll, reading.isReading);
  useRereadWhileSeen(rereadAfterAnswer);
  useRereadOnBulkOperationEnd(rereadAfterAnswer);
  useRereadOnProductListTrigger(rereadTriggers, reading, rereadAll);
  usePacedListingStatesReread(
    rereadTriggers,
    PRODUCT_LIST_TRIGGERED_REREAD_INTERVAL_MILLISECONDS,
    rereadAfterAnswer,
  );
  useRereadWhileAiGenerating(reading.lastRead?.content.products ?? null, reading.reloadProductList);
}

/** The seller's marketplaces and accounts; none until the settings are read. */
function useSellerFacts(
  { loggedInAccountPort }: ProductListScreenPorts,
  { settings }: ProductListReading,
) {
  const declaredPlatforms = useScreenDeclaredPlatforms();
  return {
    accountPlatforms: useMemo(
      () => accountPlatformsOf(settings?.platformAccounts ?? [], declaredPlatforms),
      [settings, declaredPlatforms],
    ),
    reportedLogins: useReportedPlatformLogins(loggedInAccountPort),
  };
}

function hasConditionsOf({ conditions }: ProductListQuery, query: ProductListQuery): boolean {
  const identity = productListQueryIdentity({ conditions, sort: query.sort });
  return identity === productListQueryIdentity(query);
}

/** The context is null until a page was read. */
function useListContext(
  ports: ProductListScreenPorts,
  { counts, lastRead, query, reloadProductList, settings }: ProductListReading,
  selectionOnOpening: BulkSelection,
) {
  const isPhoneWidth = useIsPhoneWidth();
  const phoneSelection = usePhoneSelection(
    isPhoneWidth && selectionOnOpening.checkedProductIds.length > 0,
  );
  const [listForm, setListForm] = useState(CardTableForm.TABLE);
  const selectedPlatforms = settings?.selectedPlatforms ?? NO_PLATFORMS;
  const { selectedPlatforms: platformsForNaming } = usePlatformsForNaming(selectedPlatforms);
  const context = useMemo<ProductListContext | null>(
    () =>
      lastRead && query
        ? {
            ports,
            productListQuery: query,
            pageContent: lastRead.content,
            isPageOutdated: !hasConditionsOf(lastRead.query, query),
            selectionOnOpening,
            offset: lastRead.offset,
            counts,
            sellerSettings: settings,
            selectedPlatforms,
            platformsForNaming,
            isPlatformPriceEnabled: settings?.isPlatformPriceEnabled ?? false,
            reloadProductList,
            phoneSelection,
            listForm,
          }
        : null,
    [
      ports,
      query,
      lastRead,
      selectionOnOpening,
      counts,
      settings,
      selectedPlatforms,
      platformsForNaming,
      reloadProductList,
      phoneSelection,
      listForm,
    ],
  );
  return { context, selectedPlatforms, phoneSelection, setListForm };
}
