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
  isEndOpen,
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
import { useLostAnswer } from '#screens/kit/saving/useLostAnswer.ts';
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
  | { readonly isDone: false; readonly failureNotice: CustomerNotice };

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
  const [sendingProductId, setSendingProductId] = useState<number | null>(null);
  const [outcome, setOutcome] = useState<Outcome | null>(null);
  const lookForResult = useLostAnswer(context);
  /** `act` gives null when the seller thought better of it. */
  const run = async (
    productId: number,
    act: () => Promise<ServerAnswer | null>,
    doneText: string,
  ) => {
    setSendingProductId(productId);
    const answer = await act();
    setSendingProductId(null);
    if (!answer) return;
    setOutcome(
      answer.kind === ServerAnswerKind.DONE
        ? { isDone: true, doneText }
        : { isDone: false, failureNotice: noticeOfFailedAnswer(answer) },
    );
    // Done is an action after which the same page no longer has the product.
    const isDoneOn = (latest: ProductListContext) =>
      !latest.isPageOutdated &&
      pageIdentityOf(latest) === pageIdentityOf(context) &&
      !latest.pageContent.products.some((one) => one.productId === productId);
    lookForResult(isEndOpen(answer) ? { isDoneOn, onFoundDone: () => setOutcome(null) } : null);
    reloadProductList();
  };
  const restore = ({ name, productId }: ProductRow) =>
    run(
      productId,
      () => productListPort.restoreProduct(productId),
      restoredTextOf(productNameOnScreenOf(name)),
    );
  const deleteForGood = ({ name, productId }: ProductRow) => {
    const productName = productNameOnScreenOf(name);
    const send = async () => {
      const { answer, end } = await deleteTrashedProductWithConfirmation({
        productName,
        askUser: askConfirmation,
        send: (confirmedCount) => productListPort.deleteProduct(productId, confirmedCount),
      });
      return end === ConfirmedSendingEnd.DECLINED ? null : answer;
    };
    return run(productId, send, deletedTextOf(productName));
  };
  return (
    <Actions value={{ sendingProductId, outcome, restore, deleteForGood }}>{children}</Actions>
  );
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
  return <ScreenNoticeLine notice={outcome.failureNotice} />;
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
