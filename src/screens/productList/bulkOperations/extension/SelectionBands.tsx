import { HistoryIcon } from 'lucide-react';
import { type RefObject, useContext, useMemo, useState } from 'react';
import {
  BandOperationMark,
  BandOperationTone,
} from '#screens/catalogue/bands/operationBandPolicy.ts';
import {
  bandOperationMarkOf,
  isBulkOperationChoosable,
  isDangerousBulkOperation,
} from '#screens/catalogue/bulkOperations/bulkOperationChoices.ts';
import { CardTableForm } from '#screens/catalogue/lists/cardTablePolicy.ts';
import { ProductListTab } from '#screens/catalogue/productList/productListConditions.ts';
import {
  buttonLinkClass,
  buttonQuietClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { type BandOperation, OperationBand } from '#screens/kit/operations/OperationBand.tsx';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { BULK_HISTORY_SCREEN_PATH_IN_FRAME } from '#screens/navigation/screenPaths/screenPaths.ts';
import type { ProductListContext } from '#screens/productList/reading/productListExtension.ts';
import { UnsearchedWords } from '#screens/productList/search/unsearchedWords.ts';
import {
  BulkSelectionBandForm,
  BulkSelectionScope,
  bulkSelectionBandFormOf,
  clearBulkSelection,
  isProductChecked,
  isSelectionCheckShown,
  selectAllMatchingProducts,
} from '#screens/productList/state/bulkSelection.ts';
import { offscreenSelectedTextOf } from '#screens/productList/state/productListTexts.ts';
import { PRODUCT_LIST_SELECTION_WORDS as WORDS } from '#screens/productList/state/productListWords.ts';
import { APPARENT_STOCK_LABEL, BULK_OPERATION_BUTTON_LABELS } from '../texts/bulkOperationTexts.ts';
import {
  APPARENT_STOCK_WINDOW,
  offeredChoicesOf,
  SelectionFocusTarget,
  useBulkOperationScreen,
  useSelectionBandFacts,
  useSelectionFocus,
} from './BulkOperationProvider.tsx';
import { PageCheck } from './SelectionChecks.tsx';
import { useListBoxSelectionView } from './useListBoxSelectionView.ts';

type BandInputs = { readonly context: ProductListContext };

/** Under the filters: what the head row of a table has no room for, or what there is no table for. */
export function BandBelowFilters({ context }: BandInputs) {
  const facts = useSelectionBandFacts(context);
  const form = bulkSelectionBandFormOf(facts);
  const { startedChange } = useBulkOperationScreen();
  return (
    <>
      {form !== BulkSelectionBandForm.HIDDEN &&
        (facts.isPhoneWidth ? (
          <PhoneSelectionHeadBand context={context} />
        ) : (
          context.listForm === CardTableForm.CARD && (
            <SelectionCardBand context={context} form={form} />
          )
        ))}
      {startedChange && (
        <div role="status" className="flex flex-col gap-2 text-sm">
          <p>{startedChange.text}</p>
          {startedChange.brokenPromise}
        </div>
      )}
    </>
  );
}

/**
 * Stands beside the filters as long as nothing is selected. A shorter line would wrap, and the rows
 * would move under the pointer with the first tick.
 */
export function SearchLineControls({ context }: BandInputs) {
  const form = bulkSelectionBandFormOf(useSelectionBandFacts(context));
  return (
    context.listForm === CardTableForm.TABLE &&
    form === BulkSelectionBandForm.QUIET && (
      <div className="max-[77rem]:hidden">
        <AllMatchingToggle context={context} />
      </div>
    )
  );
}

export function SearchLineEndControls({ context }: BandInputs) {
  const form = bulkSelectionBandFormOf(useSelectionBandFacts(context));
  return (
    context.listForm === CardTableForm.TABLE &&
    form !== BulkSelectionBandForm.HIDDEN && <HistoryLink labelClass="max-[77rem]:sr-only" />
  );
}

/** Within reach of the thumb, below a short list as well. */
export function BandAtPageEnd({ context }: BandInputs) {
  const facts = useSelectionBandFacts(context);
  return (
    facts.isPhoneWidth &&
    bulkSelectionBandFormOf(facts) === BulkSelectionBandForm.SELECTING && (
      <div className="sticky bottom-0 z-band -mx-4 mt-auto border-t border-line bg-white px-2 py-1">
        <BulkOperationsBand context={context} selectedCount={facts.selectedCount} />
      </div>
    )
  );
}

/** In the head of the selection column. Once something is selected, it takes the whole head row. */
export function SelectionHeadCell({ context }: BandInputs) {
  const facts = useSelectionBandFacts(context);
  if (!isSelectionCheckShown(facts)) return null;
  return facts.isPhoneWidth ? (
    <PageCheck context={context} />
  ) : (
    <SelectingHeadBand context={context} selectedCount={facts.selectedCount} />
  );
}

function SelectingHeadBand({
  context,
  selectedCount,
}: BandInputs & { readonly selectedCount: number }) {
  const { selection } = useBulkOperationScreen();
  const pageCheck = useSelectionFocus(SelectionFocusTarget.PAGE_CHECK);
  const [band, setBand] = useState<HTMLElement | null>(null);
  const { products } = context.pageContent;
  const selectedFlags = useMemo(
    () => products.map(({ productId }) => isProductChecked(selection, productId)),
    [products, selection],
  );
  const isSelecting = selectedCount > 0;
  const { innerWidth, offscreen, revealFirstHiddenProduct } = useListBoxSelectionView(
    isSelecting ? band : null,
    selectedFlags,
    selectedCount,
  );
  return (
    <div
      ref={setBand}
      data-selection-band={
        isSelecting ? BulkSelectionBandForm.SELECTING : BulkSelectionBandForm.QUIET
      }
      className="flex"
    >
      <PageCheck context={context} controlRef={pageCheck} />
      {isSelecting && (
        <fieldset
          aria-label={WORDS.selectingHeadLabel}
          style={{ width: innerWidth ?? undefined }}
          className="pointer-events-none absolute inset-y-0 left-0 flex min-w-0 items-center gap-2 pr-3 pl-10 text-sm text-ink *:pointer-events-auto"
        >
          <SelectedCount count={selectedCount} />
          {selection.scope === BulkSelectionScope.CHECKED_PRODUCTS && offscreen && (
            <OffscreenCount {...offscreen} onReveal={revealFirstHiddenProduct} />
          )}
          <FocusedAllMatchingToggle context={context} />
          <ClearButton />
          <BulkOperationsBand context={context} selectedCount={selectedCount} />
        </fieldset>
      )}
    </div>
  );
}

function SelectionCardBand({
  context,
  form,
}: BandInputs & { readonly form: BulkSelectionBandForm }) {
  const { selectedCount } = useSelectionBandFacts(context);
  const pageCheck = useSelectionFocus(SelectionFocusTarget.PAGE_CHECK);
  const isSelecting = form === BulkSelectionBandForm.SELECTING;
  return (
    <div
      data-selection-band={form}
      className={cn(
        surfaceClass,
        'flex flex-wrap items-center gap-2 px-4 py-2',
        isSelecting && 'sticky top-2 z-band',
      )}
    >
      <PageCheck context={context} controlRef={pageCheck} />
      {isSelecting && <SelectedCount count={selectedCount} />}
      <FocusedAllMatchingToggle context={context} />
      {selectedCount > 0 && <ClearButton />}
      {isSelecting ? (
        <BulkOperationsBand context={context} selectedCount={selectedCount} />
      ) : (
        <span className="ml-auto">
          <HistoryLink />
        </span>
      )}
    </div>
  );
}

function PhoneSelectionHeadBand({ context }: BandInputs) {
  const { selectedCount } = useSelectionBandFacts(context);
  return (
    <div className="sticky top-0 z-band -mx-4 flex items-center justify-between border-b border-line bg-white px-4 py-1">
      <SelectedCount count={selectedCount} />
      <AllMatchingToggle context={context} />
    </div>
  );
}

function SelectedCount({ count }: { readonly count: number }) {
  return (
    <span aria-live="polite" className="shrink-0 text-sm font-semibold tabular-nums">
      選択中 {count} 件
    </span>
  );
}

function OffscreenCount({
  count,
  firstHiddenProductPosition,
  onReveal,
}: {
  readonly count: number;
  /** Null when they all stand on other pages. */
  readonly firstHiddenProductPosition: number | null;
  readonly onReveal: () => void;
}) {
  if (count === 0) return null;
  const text = offscreenSelectedTextOf(count);
  return firstHiddenProductPosition === null ? (
    <span className="shrink-0 text-xs font-normal text-ink-faint">{text}</span>
  ) : (
    <button type="button" onClick={onReveal} className={cn(buttonLinkClass, 'text-xs')}>
      {text}
    </button>
  );
}

function FocusedAllMatchingToggle({ context }: BandInputs) {
  const control = useSelectionFocus(SelectionFocusTarget.ALL_MATCHING);
  return <AllMatchingToggle context={context} controlRef={control} />;
}

function AllMatchingToggle({
  context: { isPageOutdated, pageContent },
  controlRef,
}: BandInputs & { readonly controlRef?: RefObject<HTMLButtonElement | null> }) {
  const { changeSelection, moveFocusTo, selection, showStartedChange } = useBulkOperationScreen();
  const areWordsUnsearched = useContext(UnsearchedWords);
  const isAllMatching = selection.scope === BulkSelectionScope.ALL_MATCHING;
  return (
    <button
      ref={controlRef}
      type="button"
      // With "マグ" typed but not searched yet, the seller would select the whole shop.
      disabled={
        isPageOutdated || pageContent.totalCount === 0 || (areWordsUnsearched && !isAllMatching)
      }
      onClick={() => {
        showStartedChange(null);
        changeSelection(isAllMatching ? clearBulkSelection : selectAllMatchingProducts);
        moveFocusTo(
          isAllMatching ? SelectionFocusTarget.PAGE_CHECK : SelectionFocusTarget.ALL_MATCHING,
        );
      }}
      className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
    >
      {isAllMatching ? '全件選択を解除' : `全件選択 (${pageContent.totalCount})`}
    </button>
  );
}

function ClearButton() {
  const { changeSelection, moveFocusTo } = useBulkOperationScreen();
  return (
    <button
      type="button"
      onClick={() => {
        changeSelection(clearBulkSelection);
        moveFocusTo(SelectionFocusTarget.PAGE_CHECK);
      }}
      className={buttonQuietClass}
    >
      {WORDS.clearSelection}
    </button>
  );
}

function HistoryLink({ labelClass }: { readonly labelClass?: string }) {
  return (
    <LinkConfirmingLeaving
      to={BULK_HISTORY_SCREEN_PATH_IN_FRAME}
      className={cn(buttonQuietClass, 'py-1.5')}
    >
      <HistoryIcon aria-hidden="true" />
      <span className={labelClass}>一括の履歴</span>
    </LinkConfirmingLeaving>
  );
}

/** What can be done with the selected products. */
function BulkOperationsBand({
  context,
  selectedCount,
}: BandInputs & { readonly selectedCount: number }) {
  const { openWindow, showStartedChange } = useBulkOperationScreen();
  const pressingOf = (opened: Parameters<typeof openWindow>[0]) => ({
    unavailableReason: isBulkOperationChoosable(selectedCount)
      ? undefined
      : WORDS.chooseProductsFirst,
    onPress: () => {
      showStartedChange(null);
      openWindow(opened);
    },
  });
  const operations: readonly BandOperation[] = offeredChoicesOf(context).map((choice) => ({
    operationName: choice,
    label: BULK_OPERATION_BUTTON_LABELS[choice],
    tone: isDangerousBulkOperation(choice) ? BandOperationTone.DANGER : BandOperationTone.PLAIN,
    mark: bandOperationMarkOf(choice) ?? undefined,
    ...pressingOf(choice),
  }));
  const apparentStock = {
    operationName: APPARENT_STOCK_WINDOW,
    label: APPARENT_STOCK_LABEL,
    ...pressingOf(APPARENT_STOCK_WINDOW),
  };
  const isInTrash = context.productListQuery.conditions.tab === ProductListTab.TRASH;
  return (
    <OperationBand
      bandLabel={WORDS.operationsLabel}
      operations={isInTrash ? operations : [...operations, apparentStock]}
      otherOperationsLabel={WORDS.otherOperations}
      otherOperationsTitle={WORDS.otherOperationsTitle}
      otherOperationsEnding={{
        label: '一括の履歴を見る',
        destinationPath: BULK_HISTORY_SCREEN_PATH_IN_FRAME,
        mark: BandOperationMark.HISTORY,
      }}
    />
  );
}
