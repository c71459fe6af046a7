import { useState } from 'react';
import type { CommittedPrice, PriceEdit } from '#screens/catalogue/fields/committedPrice.ts';
import { priceEditOfEnteredPlatformPrices } from '#screens/catalogue/fields/platformPriceFields.ts';
import { PriceCommitOccasion } from '#screens/catalogue/fields/priceFieldPolicy.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import { sendWithRequestedConfirmation } from '#screens/server/product/requestedConfirmationSending.ts';
import { type PriceSavingAnswer, priceSavingAnswerOf } from './priceSavingAnswer.ts';
import { usePriceChangeConfirming } from './usePriceChangeConfirming.ts';

type PriceSendingParts = {
  readonly productId: number;
  /** In the seller's order, which is that of the notices. */
  readonly platformsForNaming: readonly NamedPlatform[];
  readonly serverPort: Pick<ProductDetailServerPort, 'editProductContent'>;
};

type EnteredPlatformPrices = Parameters<typeof priceEditOfEnteredPlatformPrices>[0];

/** For whoever shows the answers in a place of its own. */
export function usePriceSending(
  parts: PriceSendingParts,
): (committedPrice: CommittedPrice, occasion?: PriceCommitOccasion) => Promise<PriceSavingAnswer> {
  const confirm = usePriceChangeConfirming();
  return (committedPrice, occasion = PriceCommitOccasion.FIELD_LEFT) =>
    confirm({
      committedPrice,
      productId: parts.productId,
      isWindowOpenable: occasion === PriceCommitOccasion.FIELD_LEFT,
      sendPriceEdit: (edit) => sendPriceEdit(parts, edit),
    });
}

/** Keeps the last answer, to be shown beside the fields. Null before the first one. */
export function usePriceSaving(parts: PriceSendingParts) {
  const sendPrice = usePriceSending(parts);
  const [lastAnswer, setLastAnswer] = useState<PriceSavingAnswer | null>(null);
  const keep = async (saving: Promise<PriceSavingAnswer>) => {
    const answer = await saving;
    setLastAnswer(answer);
    return answer;
  };
  return {
    lastAnswer,
    savePrice: (committedPrice: CommittedPrice, occasion?: PriceCommitOccasion) =>
      keep(sendPrice(committedPrice, occasion)),
    /** The seller entered these prices themselves, so there is nothing to confirm. */
    savePlatformPrices: (platformPrices: EnteredPlatformPrices) =>
      keep(sendPriceEdit(parts, priceEditOfEnteredPlatformPrices(platformPrices))),
  };
}

async function sendPriceEdit(
  { productId, platformsForNaming, serverPort }: PriceSendingParts,
  edit: PriceEdit,
): Promise<PriceSavingAnswer> {
  let lastAnswer: ServerAnswer | null = null;
  const outcome = await sendWithRequestedConfirmation(
    async (isConfirmed) => {
      const answer = await serverPort.editProductContent(
        productId,
        edit,
        isConfirmed,
        ScreenOperation.CHANGE_PRICE,
      );
      lastAnswer = answer;
      return answer;
    },
    platformsForNaming.map(({ platformCode, platformName }) => ({
      platformCode,
      displayName: platformName,
    })),
  );
  return priceSavingAnswerOf(outcome, lastAnswer, platformsForNaming);
}
