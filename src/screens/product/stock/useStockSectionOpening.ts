import { useEffect, useLayoutEffect, useState, useSyncExternalStore } from 'react';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { useIsPhoneWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { ProductScreenFocusKind } from '#screens/navigation/screenPaths/productScreenPath.ts';
import { isVariationNameRequired } from '#screens/productFields/productContentCheck.ts';
import { productSavingPlacesOf } from '#screens/productFields/productSavingPlaces.ts';
import { useStockAnswerHolder } from '#screens/productFields/useStockAnswerHolder.ts';
import type { VariationSection } from '#screens/productFields/useVariationSection.ts';
import { apparentStockFieldOf } from '#screens/productFields/VariationApparentStockList.tsx';
import { VariationTextFieldPlacement } from '#screens/productFields/variationTextFields.ts';
import { listenForArrivalAt } from '../ports/productScreenScrolling.ts';
import { isStockLineOpenAtFirstOf } from '../variations/pageUnits.ts';
import { StockAndVariationsFoldKind } from './ApparentStockFold.tsx';

type FoldRequest = {
  readonly foldKind: StockAndVariationsFoldKind;
  /** Whose field gets the focus. */
  readonly variationId: number | null;
};

/** What is open in the section. It opens by itself where an answer has to be seen. */
export function useStockSectionOpening({
  variationStocks: variations,
  product,
  account,
}: Pick<VariationSection, 'variationStocks' | 'product' | 'account'>) {
  const isPhoneWidth = useIsPhoneWidth();
  const [variationCountAtFirst] = useState(variations.length);
  /** Null until something has opened or closed the line: a window made narrow must not open its sheet. */
  const [isLineSetOpen, setIsLineOpen] = useState<boolean | null>(null);
  const isLineOpen = isLineSetOpen ?? isStockLineOpenAtFirstOf(variationCountAtFirst, isPhoneWidth);
  const [openFolds, setOpenFolds] = useState<readonly StockAndVariationsFoldKind[]>([]);
  // A new one for every press, so that a second press scrolls again.
  const [request, setRequest] = useState<FoldRequest | null>(null);
  const [content, setContent] = useState<HTMLDivElement | null>(null);

  const setFoldOpen = (foldKind: StockAndVariationsFoldKind, isOpen: boolean) =>
    setOpenFolds((open) => [
      ...open.filter((one) => one !== foldKind),
      ...(isOpen ? [foldKind] : []),
    ]);
  const openFold = (foldKind: StockAndVariationsFoldKind) => {
    setIsLineOpen(true);
    setFoldOpen(foldKind, true);
  };
  const lineHolder = useStockAnswerHolder({
    product,
    account,
    onAnswers: () => setIsLineOpen(true),
    onFieldAnswer: ({ placement }) => {
      if (placement === VariationTextFieldPlacement.VARIATION_FIELDS_FOLD) {
        openFold(StockAndVariationsFoldKind.VARIATION_FIELDS);
      } else setIsLineOpen(true);
    },
  });
  const apparentStockHolder = useStockAnswerHolder({
    product,
    account,
    onAnswers: () => openFold(StockAndVariationsFoldKind.APPARENT_STOCK),
  });

  // Unseen, a text that could not be saved would hold the listing. It may have moved here, too: the name
  // of the last variation does.
  const hasTextIn = (foldKind: StockAndVariationsFoldKind) =>
    variations
      .flatMap(({ variationId }) => fieldIdsIn(foldKind, variationId, account))
      .some((id) => account.unsavedFieldIds().includes(id) && !account.isFieldShown(id));
  const closedFoldWithText = useSyncExternalStore(account.listenForChange, () =>
    Object.values(StockAndVariationsFoldKind).find(hasTextIn),
  );
  useEffect(() => {
    if (!isLineOpen || !closedFoldWithText) return;
    setOpenFolds((open) => [...new Set([...open, closedFoldWithText])]);
  }, [isLineOpen, closedFoldWithText]);

  useEffect(() => {
    if (!request || !content) return;
    const { foldKind, variationId } = request;
    const fold = content.querySelector(`[data-stock-and-variations-fold="${foldKind}"]`);
    const field = fold && variationId !== null ? apparentStockFieldOf(fold, variationId) : null;
    (field ?? fold)?.scrollIntoView({ block: 'nearest' });
    field?.focus({ preventScroll: true });
  }, [request, content]);

  const requestFold = (newRequest: FoldRequest) => {
    openFold(newRequest.foldKind);
    setRequest(newRequest);
  };

  // Before the screen leads there, which it may do as soon as it is drawn.
  useLayoutEffect(
    () =>
      listenForArrivalAt({ kind: ProductScreenFocusKind.STOCK_AND_VARIATIONS }, () =>
        setIsLineOpen(true),
      ),
    [],
  );

  // The cards of a phone show a name, and the fold below them has its field.
  const isMissingNameInFold =
    isPhoneWidth &&
    isVariationNameRequired(variations.length) &&
    variations.some(({ name }) => !name?.trim());
  useEffect(() => {
    if (!isLineOpen || !isMissingNameInFold) return;
    const foldKind = StockAndVariationsFoldKind.VARIATION_FIELDS;
    setOpenFolds((open) => [...new Set([...open, foldKind])]);
    setRequest({ foldKind, variationId: null });
  }, [isLineOpen, isMissingNameInFold]);

  return {
    contentHolder: setContent,
    lineHolder,
    apparentStockHolder,
    isLineOpen,
    changeLineOpen: (isOpen: boolean) => {
      // The refused text would be out of sight.
      if (!isOpen && lineHolder.hasFieldInputNotice) return;
      setIsLineOpen(isOpen);
      setRequest(null);
    },
    foldOpeningOf: (foldKind: StockAndVariationsFoldKind) => ({
      isOpen: openFolds.includes(foldKind),
      onOpenChange: (isOpen: boolean) => setFoldOpen(foldKind, isOpen),
    }),
    openApparentStock: (variationId: number) =>
      requestFold({ foldKind: StockAndVariationsFoldKind.APPARENT_STOCK, variationId }),
    openVariationFields: () =>
      requestFold({ foldKind: StockAndVariationsFoldKind.VARIATION_FIELDS, variationId: null }),
  };
}

/** What waits for its button may stay in a closed fold, until the button could not save it. */
function fieldIdsIn(
  foldKind: StockAndVariationsFoldKind,
  variationId: number,
  account: SavingAccount,
): readonly string[] {
  const places = productSavingPlacesOf(account);
  if (foldKind === StockAndVariationsFoldKind.APPARENT_STOCK) {
    const { allocation, apparentStock } = places.stockOf(variationId);
    const hasFailed = account.fieldOf(allocation.fieldId).unsavedNotice() !== null;
    return [apparentStock.fieldId, ...(hasFailed ? [allocation.fieldId] : [])];
  }
  return [
    places.variationName(variationId),
    places.skuCode(variationId),
    places.janCode(variationId),
    places.variationTitle(variationId),
    places.variationDescription(variationId),
  ].map(({ fieldId }) => fieldId);
}
