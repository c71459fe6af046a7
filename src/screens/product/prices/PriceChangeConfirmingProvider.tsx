import { type ReactNode, useCallback, useRef } from 'react';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { NOT_REACHED_SAVING_ANSWER, type PriceSavingAnswer } from '../fields/priceSavingAnswer.ts';
import { useSellerSettingsSettling } from '../fields/SellerSettingsReadingProvider.tsx';
import { useOpenQuestion } from '../fields/useOpenQuestion.ts';
import {
  type PriceChangeConfirming,
  PriceChangeConfirmingContext,
  type PriceChangeToConfirm,
} from '../fields/usePriceChangeConfirming.ts';
import { PriceChangeConfirmationWindow } from './PriceChangeConfirmationWindow.tsx';
import {
  PriceChangeConfirmingStepKind,
  type PriceChangeWindowContents,
  priceChangeConfirmingStepOf,
} from './priceChangeConfirmingStep.ts';

type OpenedWindow = PriceChangeWindowContents &
  Pick<PriceChangeToConfirm, 'sendPriceEdit'> & { readonly windowNumber: number };

/** Stands around the page of a product. Every price that is changed there goes through it. */
export function PriceChangeConfirmingProvider({
  productOnScreen,
  children,
}: {
  /** Null until the page has read it. */
  readonly productOnScreen: ProductDetail | null;
  readonly children: ReactNode;
}) {
  const settleSellerSettings = useSellerSettingsSettling();
  const latestProduct = useLatestValue(productOnScreen);
  const isShown = useIsShown();
  const lastWindowNumber = useRef(0);
  const { question, ask, settle } = useOpenQuestion<OpenedWindow, PriceSavingAnswer>();

  const confirm = useCallback<PriceChangeConfirming>(
    async ({ committedPrice, productId, isWindowOpenable, sendPriceEdit }) => {
      const sellerSettingsReading = await settleSellerSettings();
      const product = latestProduct.current;
      const step = priceChangeConfirmingStepOf({
        committedPrice,
        sellerSettingsReading,
        productOnScreen: product?.productId === productId ? product : null,
        isWindowOpenable: isWindowOpenable && isShown.current,
      });
      switch (step.kind) {
        case PriceChangeConfirmingStepKind.SEND_WITHOUT_WINDOW:
          return sendPriceEdit(step.priceEdit);
        case PriceChangeConfirmingStepKind.NOT_SENT:
          return step.savingAnswer;
        case PriceChangeConfirmingStepKind.OPEN_WINDOW: {
          lastWindowNumber.current += 1;
          const windowNumber = lastWindowNumber.current;
          const answer = await ask({ ...step.windowContents, sendPriceEdit, windowNumber });
          return answer ?? NOT_REACHED_SAVING_ANSWER;
        }
      }
    },
    [settleSellerSettings, latestProduct, isShown, ask],
  );
  return (
    <PriceChangeConfirmingContext value={confirm}>
      {children}
      {question && (
        <PriceChangeConfirmationWindow
          key={question.windowNumber}
          contents={question}
          onSave={question.sendPriceEdit}
          onEnd={settle}
        />
      )}
    </PriceChangeConfirmingContext>
  );
}
