import { createContext, type ReactNode, useContext, useState } from 'react';
import { ConfirmedSendingEnd } from '#screens/catalogue/confirmations/confirmedSending.ts';
import { productNameOnScreenOf } from '#screens/catalogue/product/productName.ts';
import { RESTORING_BUTTON_LABEL } from '#screens/catalogue/product/trashedProductGuide.ts';
import type { ProductRow } from '#screens/catalogue/productList/productListPage.ts';
import { productListQueryIdentity } from '#screens/catalogue/productList/productListQuery.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  buttonSecondaryClass,
  buttonSecondaryDangerClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import type { ProductListContext, ProductListExtension } from '../reading/productListExtension.ts';
import {
  DELETION_BUTTON_LABEL,
  deletedTextOf,
  deleteTrashedProductWithConfirmation,
  deletionButtonNameOf,
  isTrashedProductActionShown,
  restoredTextOf,
  restoringButtonNameOf,
  SENDING_BUTTON_LABEL,
  TRASHED_PRODUCT_ACTION_HEADING,
} from './trashedProductActions.ts';

/** What stands in the trash can be taken out of it, or deleted for good. */
export const TRASHED_PRODUCT_ACTIONS_EXTENSION: ProductListExtension = {
  extensionName: 'trashed-product-actions',
  ListProvider: TrashedProductActionsProvider,
  BandBelowFilters: OutcomeBand,
  productActionColumn: {
    heading: TRASHED_PRODUCT_ACTION_HEADING,
    isShownIn: isInTrash,
    RowCell: ActionButtons,
  },
};

type Outcome =
  | { readonly isDone: true; readonly doneText: string }
  | {
      readonly isDone: false;
      readonly failureNotice: CustomerNotice;
      /** Only the answer got lost, perhaps: its page without the product shows that it was done. */
      readonly unanswered: ProductInPage | null;
    };

type ProductInPage = { readonly productId: number; readonly pageIdentity: string };

type TrashedProductActions = {
  /** One action runs at a time, its question included. */
  readonly sendingProductId: number | null;
  readonly outcome: Outcome | null;
  readonly restore: (product: ProductRow) => void;
  readonly deleteForGood: (product: ProductRow) => void;
};

const Actions = createContext<TrashedProductActions | null>(null);

function useTrashedProductActions(): TrashedProductActions {
  const actions = useContext(Actions);
  if (!actions) throw new Error('The actions of trashed products stand outside their provider.');
  return actions;
}

function TrashedProductActionsProvider({
  context,
  children,
}: {
  readonly context: ProductListContext;
  readonly children: ReactNode;
}) {
  const {
    ports: { productListPort },
    reloadProductList,
  } = context;
  const pageIdentity = pageIdentityOf(context);
  const [sendingProductId, setSendingProductId] = useState<number | null>(null);
  const [outcome, setOutcome] = useState<Outcome | null>(null);
  /** Without an outcome the seller thought better of it. */
  const run = async (productId: number, act: () => Promise<Outcome | null>) => {
    setSendingProductId(productId);
    const actOutcome = await act();
    setSendingProductId(null);
    if (!actOutcome) return;
    setOutcome(actOutcome);
    reloadProductList();
  };
  const restore = ({ name, productId }: ProductRow) =>
    run(productId, async () =>
      outcomeOf(
        { productId, pageIdentity },
        await productListPort.restoreProduct(productId),
        restoredTextOf(productNameOnScreenOf(name)),
      ),
    );
  const deleteForGood = ({ name, productId }: ProductRow) =>
    run(productId, async () => {
      const productName = productNameOnScreenOf(name);
      const { answer, end } = await deleteTrashedProductWithConfirmation({
        productName,
        askUser: askConfirmation,
        send: (confirmedCount) => productListPort.deleteProduct(productId, confirmedCount),
      });
      return end === ConfirmedSendingEnd.DECLINED
        ? null
        : outcomeOf({ productId, pageIdentity }, answer, deletedTextOf(productName));
    });
  return (
    <Actions value={{ sendingProductId, outcome, restore, deleteForGood }}>{children}</Actions>
  );
}

function outcomeOf(product: ProductInPage, answer: ServerAnswer, doneText: string): Outcome {
  return answer.kind === ServerAnswerKind.DONE
    ? { isDone: true, doneText }
    : {
        isDone: false,
        failureNotice: noticeOfFailedAnswer(answer),
        unanswered: answer.kind === ServerAnswerKind.NOT_REACHED ? product : null,
      };
}

function pageIdentityOf({ offset, productListQuery }: ProductListContext): string {
  return `${offset} ${productListQueryIdentity(productListQuery)}`;
}

function isInTrash({ productListQuery }: ProductListContext): boolean {
  return isTrashedProductActionShown(productListQuery.conditions.tab);
}

function OutcomeBand({ context }: { readonly context: ProductListContext }) {
  const { outcome } = useTrashedProductActions();
  if (!outcome || !isInTrash(context)) return null;
  if (outcome.isDone) {
    return (
      <p role="status" className="text-sm text-success">
        {outcome.doneText}
      </p>
    );
  }
  const { failureNotice, unanswered } = outcome;
  const isFoundDone =
    unanswered?.pageIdentity === pageIdentityOf(context) &&
    !context.pageContent.products.some(({ productId }) => productId === unanswered.productId);
  return !isFoundDone && <ScreenNoticeLine notice={failureNotice} />;
}

function ActionButtons({
  context,
  product,
}: {
  readonly context: ProductListContext;
  readonly product: ProductRow;
}) {
  const { deleteForGood, restore, sendingProductId } = useTrashedProductActions();
  const productName = productNameOnScreenOf(product.name);
  const isDisabled = context.isPageOutdated || sendingProductId !== null;
  return (
    <div className="flex gap-2 @min-[48rem]/table:@max-[60rem]/table:flex-col">
      <button
        type="button"
        aria-label={restoringButtonNameOf(productName)}
        disabled={isDisabled}
        onClick={() => restore(product)}
        className={cn(buttonSecondaryClass, buttonSizeClass.small)}
      >
        {sendingProductId === product.productId ? SENDING_BUTTON_LABEL : RESTORING_BUTTON_LABEL}
      </button>
      <button
        type="button"
        aria-label={deletionButtonNameOf(productName)}
        disabled={isDisabled}
        onClick={() => deleteForGood(product)}
        className={cn(buttonSecondaryDangerClass, buttonSizeClass.small)}
      >
        {DELETION_BUTTON_LABEL}
      </button>
    </div>
  );
}
