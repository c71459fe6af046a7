import { createContext, type ReactNode, useCallback, useContext } from 'react';
import type { StockRestoration } from '#screens/catalogue/product/productEdits.ts';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';
import { useOpenQuestion } from '../fields/useOpenQuestion.ts';
import { StockRestorationDialog } from './StockRestorationDialog.tsx';
import type { StockRestorationChoices } from './stockRestorationAnswer.ts';

type StockRestorationQuestion = {
  readonly variationId: number;
  readonly stockAfter: number;
  readonly choices: StockRestorationChoices;
};

/** Gives null when the seller gives up: the stock stays 0. */
export type StockRestorationAsking = (
  question: StockRestorationQuestion,
) => Promise<StockRestoration | null>;

const HandedDownAsking = createContext<StockRestorationAsking | null>(null);

/** Stands around the page of a product, and asks for every stock field in it. */
export function StockRestorationQuestionPlace({ children }: { readonly children: ReactNode }) {
  const { question, ask, settle } = useOpenQuestion<StockRestorationQuestion, StockRestoration>();
  const isShown = useIsShown();
  const askWhileShown = useCallback<StockRestorationAsking>(
    async (newQuestion) => {
      if (isShown.current) return ask(newQuestion);
      // The seller typed the stock and left at once. It is saved, and nothing is listed unasked.
      return { stockBefore: 0, stockAfter: newQuestion.stockAfter, listingSwitchIdsToList: [] };
    },
    [ask, isShown],
  );
  return (
    <HandedDownAsking value={askWhileShown}>
      {children}
      {question && (
        <StockRestorationDialog
          key={question.variationId}
          isOpen
          stockAfter={question.stockAfter}
          choices={question.choices}
          onSettle={settle}
        />
      )}
    </HandedDownAsking>
  );
}

/** Null outside a place. */
export function useStockRestorationQuestionPlace(): StockRestorationAsking | null {
  return useContext(HandedDownAsking);
}
