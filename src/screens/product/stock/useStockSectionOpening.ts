import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { useIsPhoneWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { productSavingPlacesOf } from '#screens/productFields/productSavingPlaces.ts';
import { useStockAnswerHolder } from '#screens/productFields/useStockAnswerHolder.ts';
import type { VariationSection } from '#screens/productFields/useVariationSection.ts';
import { apparentStockFieldOf } from '#screens/productFields/VariationApparentStockList.tsx';
import { VariationTextFieldPlacement } from '#screens/productFields/variationTextFields.ts';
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
  const content = useRef<HTMLDivElement>(null);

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

  // The name of the last variation moves here with what was typed, and would hold the listing unseen.
  const hasTextInClosedFold = useSyncExternalStore(account.listenForChange, () =>
    variations
      .flatMap(({ variationId }) => textFieldIdsOf(variationId, account))
      .some((id) => account.unsavedFieldIds().includes(id) && !account.isFieldShown(id)),
  );
  useEffect(() => {
    if (!isLineOpen || !hasTextInClosedFold) return;
    setOpenFolds((open) => [...new Set([...open, StockAndVariationsFoldKind.VARIATION_FIELDS])]);
  }, [isLineOpen, hasTextInClosedFold]);

  useEffect(() => {
    if (!request || !content.current) return;
    const { foldKind, variationId } = request;
    const fold = content.current.querySelector(`[data-stock-and-variations-fold="${foldKind}"]`);
    const field = fold && variationId !== null ? apparentStockFieldOf(fold, variationId) : null;
    (field ?? fold)?.scrollIntoView({ block: 'nearest' });
    field?.focus({ preventScroll: true });
  }, [request]);

  const requestFold = (newRequest: FoldRequest) => {
    openFold(newRequest.foldKind);
    setRequest(newRequest);
  };
  return {
    content,
    lineHolder,
    apparentStockHolder,
    isLineOpen,
    changeLineOpen: (isOpen: boolean) => {
      // The refused text would be out of sight.
      if (isOpen || !lineHolder.hasFieldInputNotice) setIsLineOpen(isOpen);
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

function textFieldIdsOf(variationId: number, account: SavingAccount): readonly string[] {
  const places = productSavingPlacesOf(account);
  return [
    places.variationName(variationId),
    places.skuCode(variationId),
    places.janCode(variationId),
    places.variationTitle(variationId),
    places.variationDescription(variationId),
  ].map(({ fieldId }) => fieldId);
}
