import { CommittedPriceKind } from '#screens/catalogue/fields/committedPrice.ts';
import { ClearableMoneyField } from '#screens/kit/fields/MoneyField.tsx';
import { priceRangeProblemText } from '#screens/kit/fields/priceRangeProblemText.ts';
import { useClearablePriceEntering } from '#screens/kit/fields/usePriceEntering.ts';
import { productSavingPlacesOf } from '#screens/productFields/productSavingPlaces.ts';
import {
  type StockAnswerHolder,
  useInputNoticeInHolder,
  useKeptFailureInHolder,
} from '#screens/productFields/useStockAnswerHolder.ts';
import type { VariationSection } from '#screens/productFields/useVariationSection.ts';
import {
  NO_SENT_ANSWERS,
  VARIATION_PRICE_FIELD,
} from '#screens/productFields/variationFieldAnswers.ts';
import { variationPricePlaceholderOf } from '#screens/productFields/variationLines.ts';
import {
  shownVariationNameOf,
  VariationTextFieldPlacement,
} from '#screens/productFields/variationTextFields.ts';
import { usePriceSending } from '../fields/usePriceSaving.ts';

/** A variation's own price. Empty, the variation follows the product's. Its line shows the answers. */
export function VariationPriceField({
  variation: { variationId, name },
  section: { product, variationPrices, selectedPlatforms, serverPort, readingNumber, account },
  answerHolder,
}: {
  readonly variation: { readonly variationId: number; readonly name: string | null };
  readonly section: Pick<
    VariationSection<'editProductContent'>,
    'product' | 'variationPrices' | 'selectedPlatforms' | 'serverPort' | 'readingNumber' | 'account'
  >;
  readonly answerHolder: StockAnswerHolder;
}) {
  const identity = {
    placement: VariationTextFieldPlacement.VARIATION_TABLE,
    variationId,
    field: VARIATION_PRICE_FIELD,
  } as const;
  const sendPrice = usePriceSending({
    productId: product.productId,
    platformsForNaming: selectedPlatforms,
    serverPort,
  });
  const place = productSavingPlacesOf(account).variationPrice(variationId);
  const entering = useClearablePriceEntering(
    variationPrices.find((one) => one.variationId === variationId)?.variationPrice ?? null,
    async (price) => {
      const kind = CommittedPriceKind.VARIATION_PRICE;
      const answer = await sendPrice({ kind, variationId, price });
      answerHolder.showFieldSentAnswers(identity, {
        notices: answer.notice && answer.rangeProblems.length === 0 ? [answer.notice] : [],
        problemLines: answer.rangeProblems.map(priceRangeProblemText),
        doneLines: answer.removedNotices,
      });
      return {
        ...answer,
        onFoundSaved: () => answerHolder.showFieldSentAnswers(identity, NO_SENT_ANSWERS),
      };
    },
    readingNumber,
    place,
  );
  useInputNoticeInHolder(answerHolder, identity, entering.inputNotice);
  useKeptFailureInHolder(answerHolder, identity, place);
  return (
    <ClearableMoneyField
      aria-label={`${shownVariationNameOf(name)}の価格`}
      placeholder={variationPricePlaceholderOf(product.basePrice)}
      entering={{
        ...entering,
        setEnteredText: (text) => {
          if (text !== entering.enteredText) {
            answerHolder.showFieldSentAnswers(identity, NO_SENT_ANSWERS);
          }
          entering.setEnteredText(text);
        },
      }}
      commitsOnLeaving
      showsInputNotice={false}
    />
  );
}
