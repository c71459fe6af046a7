import type { ChoiceOffer } from '#screens/catalogue/choices/choiceLinePolicy.ts';
import { BundleRequestAnswerErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import {
  type SaleIntakeAwaitingAnswer,
  SaleIntakeAwaitingAnswerState,
  SaleIntakeIgnoreCause,
  SaleIntakeStateAfterTreatingAsSold,
} from '#screens/catalogue/sales/saleRecords.ts';

/** What the seller can say about a sale that Selvio could not settle. */
export enum SaleIntakeChoice {
  TREAT_AS_SOLD = 'TREAT_AS_SOLD',
  LINK_TO_PRODUCT = 'LINK_TO_PRODUCT',
  LINK_AS_BUNDLE = 'LINK_AS_BUNDLE',
  DECLARE_UNSOLD = 'DECLARE_UNSOLD',
  IGNORE = 'IGNORE',
}

/** These can't be taken back, so they are confirmed. The others open a window of their own. */
export type ConfirmedSaleIntakeChoice = Exclude<
  SaleIntakeChoice,
  SaleIntakeChoice.LINK_TO_PRODUCT | SaleIntakeChoice.LINK_AS_BUNDLE
>;

export type SaleIntakeChoiceOffer = ChoiceOffer & { readonly choiceName: SaleIntakeChoice };

/** The listing was imported after the sale: there is nothing left to link. */
export function isLinkedSinceSale({
  product,
  state,
}: Pick<SaleIntakeAwaitingAnswer, 'product' | 'state'>): boolean {
  return state === SaleIntakeAwaitingAnswerState.UNLINKED && product !== null;
}

export function saleIntakeChoiceOffersOf(
  saleIntake: Pick<SaleIntakeAwaitingAnswer, 'product' | 'state'>,
  canReadBundleListing: boolean,
): readonly SaleIntakeChoiceOffer[] {
  if (isLinkedSinceSale(saleIntake)) return [SOLD_OFFER, IGNORE_OFFER];
  return OFFERS_BY_STATE[saleIntake.state].map((offer) =>
    offer.choiceName === SaleIntakeChoice.LINK_AS_BUNDLE && !canReadBundleListing
      ? { ...offer, ...BUNDLE_UNAVAILABLE }
      : offer,
  );
}

export const CONFIRMATION_BY_CHOICE: Readonly<
  Record<
    ConfirmedSaleIntakeChoice,
    { readonly title: string; readonly description: string; readonly confirmLabel: string }
  >
> = {
  [SaleIntakeChoice.TREAT_AS_SOLD]: {
    title: '売れたことにして記録しますか？',
    description:
      '売却として記録し、在庫を減らします。在庫が 0 になった商品は、ほかのフリマの出品を取り下げます。元に戻せません。',
    confirmLabel: '売れたとして記録する',
  },
  [SaleIntakeChoice.DECLARE_UNSOLD]: {
    title: '売れていなかったことにしますか？',
    description: 'この売却は記録せず、在庫も減らしません。元に戻せません。',
    confirmLabel: '売れていない',
  },
  [SaleIntakeChoice.IGNORE]: {
    title: 'この売却を対象外にしますか？',
    description: '対象外にすると、この売却は記録せず、在庫も減らしません。元に戻せません。',
    confirmLabel: '対象外にする',
  },
};

export const IGNORING_BY_CHOICE = {
  [SaleIntakeChoice.DECLARE_UNSOLD]: {
    ignoreCause: SaleIntakeIgnoreCause.DECLARED_UNSOLD,
    screenOperation: ScreenOperation.REGISTER_NOT_SOLD,
  },
  [SaleIntakeChoice.IGNORE]: {
    ignoreCause: SaleIntakeIgnoreCause.MANUAL,
    screenOperation: ScreenOperation.IGNORE_SALE,
  },
} as const;

/** The server refuses a sale so when it can't tell which variation was sold. */
export const VARIATION_CHOICE_MISSING_REASON = 'VARIATION_CHOICE_MISSING';

/** The headline first. */
export const OUTCOME_TEXTS_OF_TREATING_AS_SOLD: Readonly<
  Record<SaleIntakeStateAfterTreatingAsSold, readonly string[]>
> = {
  [SaleIntakeStateAfterTreatingAsSold.RECORDED]: [
    '売却を記録し、在庫を減らしました。',
    '在庫が 0 になった商品は、ほかのフリマの出品を取り下げます。',
  ],
  [SaleIntakeStateAfterTreatingAsSold.UNLINKED]: [
    'この出品は Selvio の商品に紐付いていないため、売却は記録していません。',
    '在庫は減らしていません。必要であれば、商品の画面で在庫を修正してください。',
  ],
  [SaleIntakeStateAfterTreatingAsSold.BEFORE_LISTING]: [
    'Selvio で出品する前に入った注文のため、売却は記録していません。',
    '在庫は減らしていません。',
  ],
};

const SOLD_OFFER = {
  choiceName: SaleIntakeChoice.TREAT_AS_SOLD,
  label: '売れた',
  description:
    '売却として記録し、在庫を減らします。在庫が 0 になった商品は、ほかのフリマの出品を取り下げます。',
};

const IGNORE_OFFER = {
  choiceName: SaleIntakeChoice.IGNORE,
  label: '対象外にする',
  description: 'この売却は記録せず、在庫も減らしません。',
};

const OFFERS_BY_STATE: Readonly<
  Record<SaleIntakeAwaitingAnswerState, readonly SaleIntakeChoiceOffer[]>
> = {
  [SaleIntakeAwaitingAnswerState.UNLINKED]: [
    {
      choiceName: SaleIntakeChoice.LINK_TO_PRODUCT,
      label: '商品に紐付ける',
      description: 'Selvio の商品に紐付け、その商品の在庫を減らします。',
    },
    {
      choiceName: SaleIntakeChoice.LINK_AS_BUNDLE,
      label: 'まとめ商品として紐付ける',
      description: 'まとめて売れた商品として、中身の商品の在庫を減らします。',
    },
    IGNORE_OFFER,
  ],
  [SaleIntakeAwaitingAnswerState.UNCONFIRMED]: [
    SOLD_OFFER,
    {
      choiceName: SaleIntakeChoice.DECLARE_UNSOLD,
      label: '売れていない',
      description: 'この売却は記録せず、在庫も減らしません。',
    },
  ],
};

const { customerGuide, number } = BundleRequestAnswerErrorNumber.BUNDLE_LISTING_READING_ABSENT;
const BUNDLE_UNAVAILABLE = { unavailableReason: customerGuide, unavailableErrorNumber: number };
