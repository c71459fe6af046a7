import { useCallback, useEffect, useMemo, useState } from 'react';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type { ProductRow } from '#screens/catalogue/productList/productListPage.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { ChangeListeners } from '#shared/changeListeners.ts';
import type { Removal } from '#shared/windowBridge/bridgeRecords.ts';
import type { ProductListContext } from '../reading/productListExtension.ts';
import {
  EMPTY_PIN_SENDING,
  finishPinSending,
  type PinSending,
  pinSendingAfterListReading,
  startPinSending,
} from './pinSending.ts';

/** Stays the same for as long as the list is shown: a pin that moves draws only its own toggle again. */
export type PinToggling = {
  readonly listenForChange: (listener: () => void) => Removal;
  readonly sending: () => PinSending;
  readonly togglePin: (product: ProductRow) => Promise<void>;
};

export function useProductPinToggling(
  {
    ports: { productListPort },
    reloadProductList,
  }: {
    readonly ports: Pick<ProductListContext['ports'], 'productListPort'>;
    readonly reloadProductList: () => void;
  },
  listReadingNumber: number,
): { readonly pinToggling: PinToggling; readonly pinFailureNotice: CustomerNotice | null } {
  const [sendings] = useState(() => new PinSendings());
  const [pinFailureNotice, setPinFailureNotice] = useState<CustomerNotice | null>(null);
  const latestNumber = useLatestValue(listReadingNumber);
  useEffect(() => {
    sendings.change((before) => pinSendingAfterListReading(before, listReadingNumber));
  }, [sendings, listReadingNumber]);

  const togglePin = useCallback(
    async (product: ProductRow) => {
      const start = startPinSending(sendings.latest(), product);
      if (!start) return;
      sendings.change(() => start.sending);
      setPinFailureNotice(null);
      const { productId } = product;
      const answer = await productListPort.organizeProduct(
        productId,
        { isPinned: start.nextIsPinned },
        ScreenOperation.CHANGE_PIN,
      );
      const isDone = answer.kind === ServerAnswerKind.DONE;
      const listReadingNumberAtAnswer = latestNumber.current;
      sendings.change((before) =>
        finishPinSending(before, productId, { isDone, listReadingNumberAtAnswer }),
      );
      if (isDone) reloadProductList();
      else setPinFailureNotice(noticeOfFailedAnswer(answer));
    },
    [sendings, latestNumber, productListPort, reloadProductList],
  );
  const pinToggling = useMemo(
    () => ({ listenForChange: sendings.listenForChange, sending: sendings.latest, togglePin }),
    [sendings, togglePin],
  );
  return { pinToggling, pinFailureNotice };
}

class PinSendings {
  readonly #listeners = new ChangeListeners('[productListScreen] ピン留めの聞き手が投げた');
  #sending = EMPTY_PIN_SENDING;

  readonly latest = (): PinSending => this.#sending;

  readonly listenForChange = (listener: () => void): Removal => this.#listeners.add(listener);

  change(next: (before: PinSending) => PinSending): void {
    this.#sending = next(this.#sending);
    this.#listeners.tellAll();
  }
}
