import {
  createContext,
  type ReactNode,
  type RefObject,
  useCallback,
  useContext,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import {
  type BulkOperationChoice,
  bulkOperationChoicesOf,
} from '#screens/catalogue/bulkOperations/bulkOperationChoices.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { useIsPhoneWidth } from '#screens/kit/conditions/widthConditions.tsx';
import type { ProductListContext } from '#screens/productList/reading/productListExtension.ts';
import {
  type BulkSelection,
  type BulkSelectionBandFacts,
  bulkSelectionFor,
  emptyBulkSelectionFor,
  selectedProductCountOf,
} from '#screens/productList/state/bulkSelection.ts';
import type { StartedChange } from '../window/useBulkStart.ts';

/** A control that takes the keyboard focus where another one has gone. */
export enum SelectionFocusTarget {
  PAGE_CHECK = 'PAGE_CHECK',
  ALL_MATCHING = 'ALL_MATCHING',
}

/** Not a `BulkOperationChoice`: in this window each product gets values of its own. */
export const APPARENT_STOCK_WINDOW = 'APPARENT_STOCK';

type OpenedWindow = BulkOperationChoice | typeof APPARENT_STOCK_WINDOW;

type SelectionHolding = {
  readonly selection: BulkSelection;
  readonly changeSelection: (change: (selection: BulkSelection) => BulkSelection) => void;
};

type BulkOperationScreen = SelectionHolding & {
  readonly openedWindow: OpenedWindow | null;
  readonly openWindow: (opened: OpenedWindow | null) => void;
  /** The latest change that left out promised products, until the seller goes on elsewhere. */
  readonly startedChange: StartedChange | null;
  readonly showStartedChange: (started: StartedChange | null) => void;
  readonly focusTarget: SelectionFocusTarget | null;
  readonly moveFocusTo: (target: SelectionFocusTarget | null) => void;
};

// Two contexts, so that opening a window leaves the check boxes of the rows alone.
const HeldSelection = createContext<SelectionHolding | null>(null);
const HeldScreen = createContext<BulkOperationScreen | null>(null);

/** Keeps what the seller has selected for as long as the list has the same conditions. */
export function BulkOperationProvider({
  context,
  children,
}: {
  readonly context: ProductListContext;
  readonly children: ReactNode;
}) {
  const holding = useHeldSelection(context);
  const [openedWindow, openWindow] = useState<OpenedWindow | null>(null);
  const [startedChange, showStartedChange] = useState<StartedChange | null>(null);
  const [focusTarget, setFocusTarget] = useState<SelectionFocusTarget | null>(null);
  const isPhoneWidth = useIsPhoneWidth();
  const moveFocusTo = useCallback(
    // A phone has none of these controls: a target left waiting would take the focus much later.
    (target: SelectionFocusTarget | null) => setFocusTarget(isPhoneWidth ? null : target),
    [isPhoneWidth],
  );
  const screen = useMemo(
    () => ({
      ...holding,
      openedWindow,
      openWindow,
      startedChange,
      showStartedChange,
      focusTarget,
      moveFocusTo,
    }),
    [holding, openedWindow, startedChange, focusTarget, moveFocusTo],
  );
  return (
    <HeldSelection value={holding}>
      <HeldScreen value={screen}>{children}</HeldScreen>
    </HeldSelection>
  );
}

function useHeldSelection({
  phoneSelection: { finishedRound },
  productListQuery,
  selectionOnOpening,
}: ProductListContext): SelectionHolding {
  const [held, setHeld] = useState(() => ({
    selection: bulkSelectionFor(selectionOnOpening, productListQuery),
    finishedRound,
  }));
  const selection =
    held.finishedRound === finishedRound
      ? bulkSelectionFor(held.selection, productListQuery)
      : emptyBulkSelectionFor(productListQuery);
  if (held.selection !== selection) setHeld({ selection, finishedRound });

  const latestQuery = useLatestValue(productListQuery);
  const changeSelection = useCallback<SelectionHolding['changeSelection']>(
    (change) =>
      setHeld((before) => ({
        ...before,
        selection: change(bulkSelectionFor(before.selection, latestQuery.current)),
      })),
    [latestQuery],
  );
  return useMemo(() => ({ selection, changeSelection }), [selection, changeSelection]);
}

export function useSelectionHolding(): SelectionHolding {
  return insideProvider(useContext(HeldSelection));
}

export function useBulkOperationScreen(): BulkOperationScreen {
  return insideProvider(useContext(HeldScreen));
}

function insideProvider<Held>(held: Held | null): Held {
  if (held) return held;
  throw new Error(
    'useBulkOperationScreen: BulkOperationProvider の外で使われた（BULK_OPERATION_EXTENSION の ListProvider が頁を包んでいるかを確かめる）',
  );
}

/** Empty where nothing can be done with many products. */
export function offeredChoicesOf({
  ports,
  productListQuery,
}: Pick<ProductListContext, 'ports' | 'productListQuery'>): readonly BulkOperationChoice[] {
  return ports.bulkOperationPorts ? bulkOperationChoicesOf(productListQuery.conditions.tab) : [];
}

export function useSelectionBandFacts(context: ProductListContext): BulkSelectionBandFacts {
  const { selection } = useSelectionHolding();
  return {
    hasOperations: offeredChoicesOf(context).length > 0,
    isPhoneWidth: useIsPhoneWidth(),
    isPhoneSelecting: context.phoneSelection.isSelecting,
    selectedCount: selectedProductCountOf(selection, context.pageContent.totalCount),
  };
}

/** The control with this reference takes the focus that is meant for it. */
export function useSelectionFocus(
  target: SelectionFocusTarget,
): RefObject<HTMLButtonElement | null> {
  const control = useRef<HTMLButtonElement>(null);
  const { focusTarget, moveFocusTo } = useBulkOperationScreen();
  useLayoutEffect(() => {
    if (focusTarget !== target || !control.current) return;
    control.current.focus({ preventScroll: true });
    moveFocusTo(null);
  }, [focusTarget, target, moveFocusTo]);
  return control;
}
