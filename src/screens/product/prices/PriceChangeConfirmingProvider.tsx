import { type ReactNode, useCallback, useRef, useSyncExternalStore } from 'react';
import { CommittedPriceKind } from '#screens/catalogue/fields/committedPrice.ts';
import type { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';
import type { ReadProduct } from '#screens/productFields/productReading.ts';
import {
  NOT_REACHED_SAVING_ANSWER,
  type PriceSavingAnswer,
  UNCONFIRMED_SAVING_ANSWER,
} from '../fields/priceSavingAnswer.ts';
import { useSellerSettingsSettling } from '../fields/SellerSettingsReadingProvider.tsx';
import {
  platformPriceEnablingOf,
  SELLER_SETTINGS_WITHOUT_READING,
} from '../fields/sellerSettingsReading.ts';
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
  reading,
  children,
}: {
  readonly reading: RecordReading<ReadProduct>;
  readonly children: ReactNode;
}) {
  const settleSellerSettings = useSellerSettingsSettling();
  const { record } = useSyncExternalStore(reading.listenForChange, reading.latest);
  const isShown = useIsShown();
  const lastWindowNumber = useRef(0);
  const { question, ask, settle } = useOpenQuestion<OpenedWindow, PriceSavingAnswer>();

  const confirm = useCallback<PriceChangeConfirming>(
    async ({ committedPrice, productId, isWindowOpenable, sendPriceEdit }) => {
      // No other price follows a marketplace's own one, so there is nothing to wait for.
      const sellerSettingsReading =
        committedPrice.kind === CommittedPriceKind.PLATFORM_PRICE
          ? SELLER_SETTINGS_WITHOUT_READING
          : await settleSellerSettings();
      if (platformPriceEnablingOf(sellerSettingsReading)) {
        // The window sends every price that it shows: one from before the last save would undo it.
        const notice = await reading.noticeBeforeSending();
        if (notice) return { ...NOT_REACHED_SAVING_ANSWER, notice };
      }
      const product = reading.latest().record?.product;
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
          let sending: Promise<PriceSavingAnswer | null> = Promise.resolve(null);
          const answer = await ask({
            ...step.windowContents,
            windowNumber,
            sendPriceEdit: (priceEdit) => {
              const sent = sendPriceEdit(priceEdit);
              sending = sent;
              return sent;
            },
          });
          // The page may go while the price is on its way.
          return answer ?? (await sending) ?? UNCONFIRMED_SAVING_ANSWER;
        }
      }
    },
    [settleSellerSettings, reading, isShown, ask],
  );
  return (
    <PriceChangeConfirmingContext value={confirm}>
      {children}
      {question && (
        <PriceChangeConfirmationWindow
          key={question.windowNumber}
          contents={question}
          product={record?.product ?? null}
          noticeBeforeSending={reading.noticeBeforeSending}
          onSave={async (priceEdit) => {
            const answer = await question.sendPriceEdit(priceEdit);
            // The field reads the product again only once the window has ended.
            if (answer.end === SaveEnd.NOT_REACHED) void reading.reread();
            return answer;
          }}
          onEnd={settle}
        />
      )}
    </PriceChangeConfirmingContext>
  );
}
