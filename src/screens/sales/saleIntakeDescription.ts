import { elapsedTextSinceContact } from '#screens/catalogue/fields/elapsedTextSinceContact.ts';
import { formatNumberJa } from '#screens/catalogue/fields/japaneseNumberTexts.ts';
import {
  type SaleIntakeAwaitingAnswer,
  SaleIntakeAwaitingAnswerState,
} from '#screens/catalogue/sales/saleRecords.ts';
import { SOLD_PRICE_PENDING_TEXTS } from '#screens/catalogue/trades/soldSaleVocabulary.ts';
import { isLinkedSinceSale } from './saleIntakeAnswers.ts';

export type SaleIntakeDescription = {
  /** What was sold, as far as it is known. */
  readonly headline: string;
  readonly stateLabel: string;
  readonly factTexts: readonly string[];
  readonly elapsedText: string;
  readonly stockNotice: string | null;
};

export function describeSaleIntake(
  intake: SaleIntakeAwaitingAnswer,
  now: Date,
  /** The listing's title on the marketplace. */
  titleRead: string | null = null,
): SaleIntakeDescription {
  const { externalItemId, platformName, quantity, soldPrice } = intake;
  const itemIdText = `出品 ID ${externalItemId}`;
  const headline = intake.listingTitle ?? intake.product?.productName ?? titleRead ?? itemIdText;
  return {
    headline,
    factTexts: [
      platformName,
      ...(headline === itemIdText ? [] : [itemIdText]),
      soldPrice === null ? SOLD_PRICE_PENDING_TEXTS.inCard : `${formatNumberJa(soldPrice)} 円`,
      ...(quantity >= 2 ? [`${quantity} 個`] : []),
    ],
    elapsedText: elapsedTextSinceContact(intake.firstSeenAt, now),
    ...(isLinkedSinceSale(intake) ? TEXTS_ONCE_LINKED : TEXTS_BY_STATE[intake.state]),
  };
}

/** Selvio then has nothing but the listing's ID, until it has asked the marketplace. */
export function isUnknownToSelvio({ listingTitle, product }: SaleIntakeAwaitingAnswer): boolean {
  return listingTitle === null && product === null;
}

const TEXTS_ONCE_LINKED = {
  stateLabel: '取り込んだ出品の売却',
  stockNotice: '「売れた」を選ぶまで、この売却は記録しません。',
};

const TEXTS_BY_STATE: Readonly<
  Record<SaleIntakeAwaitingAnswerState, Pick<SaleIntakeDescription, 'stateLabel' | 'stockNotice'>>
> = {
  [SaleIntakeAwaitingAnswerState.UNLINKED]: {
    stateLabel: '取り込んでいない出品の売却',
    stockNotice: '紐付けるまで、この売却で在庫は減りません。',
  },
  [SaleIntakeAwaitingAnswerState.UNCONFIRMED]: {
    stateLabel: '売れたか確かめられない売却',
    stockNotice: null,
  },
};
