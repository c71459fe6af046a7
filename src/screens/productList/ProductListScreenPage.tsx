import { memo, useId, useMemo, useState } from 'react';
import {
  type NamedPlatform,
  platformsInSellerOrder,
} from '#screens/catalogue/platforms/platformNames.ts';
import { ProductListScreenChangeKind } from '#screens/catalogue/productList/productListScreenState.ts';
import { withLogoutsSeenHere } from '#screens/catalogue/productList/sellerAttentionReading.ts';
import { noticeOfFailedAnswer } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { useIsPhoneWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { PageHead } from '#screens/kit/layouts/PageHead.tsx';
import { RoomKept } from '#screens/kit/layouts/RoomKept.tsx';
import { ReadingFailure } from '#screens/kit/notices/ReadingFailure.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { RereadButton, RereadButtonForm } from '#screens/kit/operations/RereadButton.tsx';
import { PlatformMarkLegendOpening } from '#screens/kit/platforms/PlatformMarkLegend.tsx';
import { ScreenWithPorts } from '#screens/session/screenHost/ScreenWithPorts.tsx';
import { createProductListScreenPorts } from './createProductListScreenPorts.ts';
import type { DuplicateProductPairsPorts } from './duplicatePairs/duplicateProductPairsPorts.ts';
import { PRODUCT_LIST_EXTENSIONS } from './extensions/productListExtensions.ts';
import { SellerAttentionBandPlacement, shouldGuidePlatformSelection } from './headLineAttention.ts';
import { ProductListBody } from './ProductListBody.tsx';
import { ProductListAttention, ProductListHeadLine } from './ProductListHeadLine.tsx';
import { PlatformSelectionGuideBand } from './ProductListNoticeLines.tsx';
import {
  isPhoneSelectionOfferedIn,
  type PhoneSelection,
  type ProductListExtension,
} from './reading/productListExtension.ts';
import type { ProductListScreenPorts } from './reading/productListScreenPorts.ts';
import { RELOADED_NOTICE_TEXT, useReloadedNotice } from './reading/useProductListNotices.ts';
import type { ProductListReading } from './reading/useProductListReading.ts';
import {
  ProductListAppliedFilterTags,
  ProductListTopPickersLine,
} from './search/ProductListPickers.tsx';
import { ProductListSearchAndFilters } from './search/ProductListSearchAndFilters.tsx';
import { ProductListTabs } from './search/ProductListTabs.tsx';
import { hasUnsearchedWords, UnsearchedWords } from './search/unsearchedWords.ts';
import { DEVICE_SAVED_PLATFORM_PRICE_DISPLAY_MEMORY } from './state/platformPriceDisplayMemory.ts';
import { isListWithoutProductsToSelect } from './state/productListEmptiness.ts';
import { PRODUCT_LIST_SELECTION_WORDS, PRODUCT_LIST_TITLE } from './state/productListWords.ts';
import { ProductListLoadingTable } from './table/ProductListTable.tsx';
import { isPlatformPriceDisplayOffered } from './table/productCellTexts.ts';
import { useSelectionEndedWhenNotOffered } from './usePhoneSelection.ts';
import { useProductListScreen } from './useProductListScreen.ts';

/** The seller's products: the first screen of the main window. */
export function ProductListScreenPage({
  ports,
  extensions = PRODUCT_LIST_EXTENSIONS,
}: {
  readonly ports?: ProductListScreenPorts;
  readonly extensions?: readonly ProductListExtension[];
}) {
  return (
    <ScreenWithPorts ports={ports} createPorts={createProductListScreenPorts}>
      {(usedPorts) => <ProductList ports={usedPorts} extensions={extensions} />}
    </ScreenWithPorts>
  );
}

function ProductList({
  ports,
  extensions,
}: {
  readonly ports: ProductListScreenPorts;
  readonly extensions: readonly ProductListExtension[];
}) {
  const isPhoneWidth = useIsPhoneWidth();
  const panelId = useId();
  const screen = useProductListScreen(ports);
  const { applyChange, context, phoneSelection, reading, selectedPlatforms, state } = screen;
  const { counts, lastRead, listAnswer, settings, settingsNotice } = reading;
  const totalCount = lastRead?.content.totalCount ?? null;
  const listNotice =
    listAnswer && listAnswer.kind !== ServerAnswerKind.DONE
      ? noticeOfFailedAnswer(listAnswer)
      : null;
  const [besideFilters, setBesideFilters] = useState<HTMLElement | null>(null);
  const [lineEnd, setLineEnd] = useState<HTMLElement | null>(null);
  const searchLinePlaces = useMemo(() => ({ besideFilters, lineEnd }), [besideFilters, lineEnd]);
  const [isPlatformPriceShown, showPlatformPrices] = usePlatformPriceDisplay(ports);
  const duplicatePairsPorts = useDuplicatePairsPorts(ports, screen.rereadAll);

  const isSelectionOffered =
    context && lastRead
      ? isPhoneWidth &&
        !isListWithoutProductsToSelect(lastRead.content.totalCount, lastRead.query.conditions) &&
        isPhoneSelectionOfferedIn(extensions, context)
      : null;
  useSelectionEndedWhenNotOffered(phoneSelection, isSelectionOffered);

  const fields = {
    state,
    counts,
    selectedPlatforms,
    applyChange,
    platformPriceDisplay:
      lastRead &&
      isPlatformPriceDisplayOffered({
        isPlatformPriceEnabled: settings?.isPlatformPriceEnabled ?? false,
        priceColumnPlatformCode: lastRead.content.priceColumnPlatformCode,
      })
        ? { isPlatformPriceShown, onShownChange: showPlatformPrices }
        : null,
  };
  const isRoomKept = !isPhoneWidth && !lastRead && listAnswer === null;
  const attentionFacts = {
    duplicatePairsPorts,
    sellerAttentions: lastRead
      ? withLogoutsSeenHere(lastRead.content, screen.accountPlatforms, screen.reportedLogins)
      : undefined,
    accountPlatforms: screen.accountPlatforms,
    reportedLogins: screen.reportedLogins,
    attentionProductCount: screen.needsAttentionCount,
    onAttentionProductsShown: () =>
      applyChange({ kind: ProductListScreenChangeKind.NEEDS_ATTENTION, needsAttention: true }),
  };
  const head = (
    <ProductListHead
      samplePlatform={platformsInSellerOrder(selectedPlatforms)[0] ?? null}
      isBeingRead={!settings}
      phoneSelection={isSelectionOffered ? phoneSelection : null}
    />
  );
  const tabs = <ProductListTabs {...fields} panelId={panelId} isInHeadLine={!isPhoneWidth} />;
  return (
    <div className="flex flex-col gap-3 px-4 pt-3 pb-2 max-md:grow">
      {isPhoneWidth ? (
        head
      ) : (
        <ProductListHeadLine
          head={head}
          tabs={tabs}
          attention={
            <ProductListAttention
              placement={SellerAttentionBandPlacement.HEAD_LINE}
              {...attentionFacts}
            />
          }
        />
      )}
      {shouldGuidePlatformSelection(settings?.selectedPlatforms ?? null) && (
        <PlatformSelectionGuideBand />
      )}
      {settingsNotice && settingsNotice.text !== listNotice?.text && (
        <ReadingFailure notice={settingsNotice} onReread={reading.readSettings} />
      )}
      <ProductListSearchAndFilters
        {...fields}
        totalCount={totalCount}
        lineEnd={
          <>
            {!isPhoneWidth && <div ref={setBesideFilters} className="flex gap-2 empty:hidden" />}
            {isRoomKept && <RoomKept className="w-27.75 max-[77rem]:hidden" />}
            <ListRereading
              reading={reading}
              onReread={screen.rereadNeedsAttentionCount}
              isPhoneWidth={isPhoneWidth}
            />
            {!isPhoneWidth && <div ref={setLineEnd} className="flex gap-2 empty:hidden" />}
            {isRoomKept && <RoomKept className="w-27 max-[77rem]:w-8" />}
          </>
        }
      />
      {isPhoneWidth ? (
        <>
          {!phoneSelection.isSelecting && tabs}
          <ProductListTopPickersLine {...fields} totalCount={totalCount} />
          {!phoneSelection.isSelecting && (
            <ProductListAttention
              placement={SellerAttentionBandPlacement.BELOW_TABS}
              {...attentionFacts}
            />
          )}
        </>
      ) : (
        <ProductListAppliedFilterTags {...fields} />
      )}
      {screen.refusedSortNotice && <ScreenNoticeLine notice={screen.refusedSortNotice} />}
      {listNotice && <ReadingFailure notice={listNotice} onReread={reading.reloadProductList} />}
      <div
        id={panelId}
        role="tabpanel"
        aria-label={PRODUCT_LIST_TITLE}
        className="flex flex-col gap-3 max-md:grow"
      >
        {context && lastRead ? (
          <UnsearchedWords value={hasUnsearchedWords(state)}>
            <ProductListBody
              context={context}
              lastRead={lastRead}
              offset={state.offset}
              listReadingNumber={reading.listReadingNumber}
              extensions={extensions}
              searchLinePlaces={searchLinePlaces}
              accountPlatforms={screen.accountPlatforms}
              reportedLogins={screen.reportedLogins}
              isPlatformPriceShown={isPlatformPriceShown}
              viewedPlaceKeeping={screen.viewedPlaceKeeping}
              applyChange={applyChange}
              onListFormChange={screen.setListForm}
            />
          </UnsearchedWords>
        ) : (
          (listAnswer === null || reading.isReading) && (
            <div className="flex flex-col gap-2">
              <ProductListLoadingTable selectedPlatforms={selectedPlatforms} />
              {isRoomKept && <RoomKept className="h-7" />}
            </div>
          )
        )}
      </div>
    </div>
  );
}

/** Apart from the page, so that the frame's top bar isn't written anew with every key press. */
const ProductListHead = memo(function ProductListHead({
  samplePlatform,
  isBeingRead,
  phoneSelection,
}: {
  readonly samplePlatform: NamedPlatform | null;
  readonly isBeingRead: boolean;
  /** Null where nothing can be selected. */
  readonly phoneSelection: PhoneSelection | null;
}) {
  return (
    <PageHead
      title={PRODUCT_LIST_TITLE}
      besideTitle={
        samplePlatform ? (
          <PlatformMarkLegendOpening samplePlatform={samplePlatform} />
        ) : (
          isBeingRead && <RoomKept className="size-5" />
        )
      }
      trailingOperation={
        phoneSelection && (
          <button
            type="button"
            onClick={
              phoneSelection.isSelecting
                ? phoneSelection.finishSelecting
                : phoneSelection.startSelecting
            }
            className={buttonLinkClass}
          >
            {phoneSelection.isSelecting
              ? PRODUCT_LIST_SELECTION_WORDS.finishSelecting
              : PRODUCT_LIST_SELECTION_WORDS.startSelecting}
          </button>
        )
      }
    />
  );
});

function ListRereading({
  reading,
  onReread,
  isPhoneWidth,
}: {
  readonly reading: ProductListReading;
  readonly onReread: () => unknown;
  readonly isPhoneWidth: boolean;
}) {
  const { isReloadedNoticeShown, reloadPressed } = useReloadedNotice(reading);
  return (
    <>
      <span
        role="status"
        className={cn('text-xs text-success empty:hidden', isPhoneWidth && 'sr-only')}
      >
        {isReloadedNoticeShown && RELOADED_NOTICE_TEXT}
      </span>
      <RereadButton
        form={isPhoneWidth ? RereadButtonForm.MARK_ONLY : RereadButtonForm.WORD_AND_MARK}
        isReading={reading.isReading}
        isRereadDone={isReloadedNoticeShown}
        onReread={() => {
          reloadPressed();
          void onReread();
        }}
      />
    </>
  );
}

function usePlatformPriceDisplay({
  platformPriceDisplayMemory: memory = DEVICE_SAVED_PLATFORM_PRICE_DISPLAY_MEMORY,
}: ProductListScreenPorts): readonly [boolean, (isShown: boolean) => void] {
  const [isShown, setIsShown] = useState(memory.recall);
  return [
    isShown,
    (isShownNext) => {
      setIsShown(isShownNext);
      memory.remember(isShownNext);
    },
  ];
}

/** A merged product leaves the list too. */
function useDuplicatePairsPorts(
  { duplicateProductPairsPorts: ports }: ProductListScreenPorts,
  rereadAll: () => void,
): DuplicateProductPairsPorts | undefined {
  return useMemo(
    () =>
      ports && {
        ...ports,
        mergingPorts: {
          ...ports.mergingPorts,
          trashProduct: async (...merged) => {
            const answer = await ports.mergingPorts.trashProduct(...merged);
            rereadAll();
            return answer;
          },
        },
      },
    [ports, rereadAll],
  );
}
