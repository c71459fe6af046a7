/** The values stand in the list's `data-choice-line-form`. */
export enum ChoiceLineForm {
  /** Pressing a line sends its choice at once. */
  DECIDES_ON_PRESS = 'decides-on-press',
  /** Pressing a line only marks it; the screen decides later. */
  CHOSEN_BEFORE_DECIDING = 'chosen-before-deciding',
}

export type ChoiceOffer = {
  /** Unique within one list; what a press sends. */
  readonly choiceName: string;
  readonly label: string;
  readonly description?: string;
  /** A text makes the choice unavailable and says why. */
  readonly unavailableReason?: string | null;
  readonly unavailableErrorNumber?: string | null;
  /** Stands at the end of the line, such as the amount that the choice would give. */
  readonly effectText?: string;
};

export function isChoiceAvailable(offer: ChoiceOffer): boolean {
  return !offer.unavailableReason;
}

/** Null when the press sends nothing. */
export function choiceNameSentByPress(offer: ChoiceOffer, isSending: boolean): string | null {
  return isChoiceAvailable(offer) && !isSending ? offer.choiceName : null;
}

/** An unavailable offer is never shown as chosen. */
export function chosenOfferOf<Offer extends ChoiceOffer>(
  offers: readonly Offer[],
  chosenChoiceName: string | null,
): Offer | null {
  const offer = offers.find((one) => one.choiceName === chosenChoiceName);
  return offer && isChoiceAvailable(offer) ? offer : null;
}
