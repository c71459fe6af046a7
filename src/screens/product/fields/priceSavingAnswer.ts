import { removedPlatformPriceNoticesOf } from '#screens/catalogue/fields/platformPriceFields.ts';
import {
  type PriceRangeProblem,
  priceRangeProblemsInSellerOrder,
} from '#screens/catalogue/fields/priceFieldPolicy.ts';
import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import type { RemovedPlatformPrice } from '#screens/catalogue/product/productEdits.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { priceRangeProblemText } from '#screens/kit/fields/priceRangeProblemText.ts';
import type { ConfirmedSendingOutcome } from '#screens/server/product/requestedConfirmationSending.ts';

/** What became of changed prices. Also fits as what a field's `save` answers. */
export type PriceSavingAnswer = {
  readonly end: SaveEnd;
  /** Says the same as the range problems, for where these aren't shown. */
  readonly notice: CustomerNotice | null;
  /** Marketplace prices that the change took away. */
  readonly removedNotices: readonly string[];
  /** Why marketplaces refuse the new prices. */
  readonly rangeProblems: readonly PriceRangeProblem[];
};

type PricesSaved = { readonly removedPlatformPrices: readonly RemovedPlatformPrice[] };

/** For a price that could not be sent: the field keeps it, and sends it again. */
export const NOT_REACHED_SAVING_ANSWER: PriceSavingAnswer = priceSavingAnswerWithout(
  SaveEnd.NOT_REACHED,
);

/** For a price whose page went before the seller confirmed what it does to the marketplaces' prices. */
export const UNCONFIRMED_SAVING_ANSWER: PriceSavingAnswer = {
  ...NOT_REACHED_SAVING_ANSWER,
  notice: {
    text: 'フリマごとの価格を確認していないため、価格を保存していません。再度価格を入力してください。',
    errorNumber: '',
  },
};

/** For prices whose answer got lost, when a later reading holds them. */
export const FOUND_SAVED_ANSWER: PriceSavingAnswer = priceSavingAnswerWithout(SaveEnd.SAVED);

/** For a price whose confirmation the seller dismissed. */
export const DECLINED_SAVING_ANSWER: PriceSavingAnswer = priceSavingAnswerWithout(SaveEnd.DECLINED);

export function priceSavingAnswerOf(
  outcome: ConfirmedSendingOutcome<PricesSaved>,
  lastAnswer: ServerAnswer | null,
  platformsForNaming: readonly NamedPlatform[],
): PriceSavingAnswer {
  const rangeProblems =
    lastAnswer?.kind === ServerAnswerKind.REFUSED
      ? priceRangeProblemsInSellerOrder(
          lastAnswer.finalPricesOutsideRange ?? [],
          platformsForNaming,
        )
      : [];
  return {
    end: outcome.end,
    notice:
      outcome.notice && rangeProblems.length > 0
        ? { ...outcome.notice, text: rangeProblems.map(priceRangeProblemText).join('、') }
        : outcome.notice,
    removedNotices:
      outcome.end === SaveEnd.SAVED
        ? removedPlatformPriceNoticesOf(outcome.doneBody.removedPlatformPrices, platformsForNaming)
        : [],
    rangeProblems,
  };
}

function priceSavingAnswerWithout(end: SaveEnd): PriceSavingAnswer {
  return { end, notice: null, removedNotices: [], rangeProblems: [] };
}
