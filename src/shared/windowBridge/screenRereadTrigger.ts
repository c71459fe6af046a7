/** What the executor tells the screens to read again. */
export enum ScreenRereadTriggerKind {
  NOTIFICATIONS = 'NOTIFICATIONS',
  PRODUCT_LIST = 'PRODUCT_LIST',
  LISTING_STATES = 'LISTING_STATES',
}

export function screenRereadTriggerKindOf(value: unknown): ScreenRereadTriggerKind | null {
  return Object.values(ScreenRereadTriggerKind).find((kind) => kind === value) ?? null;
}

/** The kinds that stand for something read in the executor's confirmation. */
export function confirmationRereadTriggerKindOf(
  value: unknown,
): Exclude<ScreenRereadTriggerKind, ScreenRereadTriggerKind.LISTING_STATES> | null {
  const kind = screenRereadTriggerKindOf(value);
  return kind === ScreenRereadTriggerKind.LISTING_STATES ? null : kind;
}

/** A failed reread does not take a shown answer away from the seller. */
export function answerShownAfterTriggeredReread<Answer extends { readonly kind: string }>(
  shownAnswer: Answer | null,
  newAnswer: Answer,
): Answer {
  return newAnswer.kind !== 'DONE' && shownAnswer?.kind === 'DONE' ? shownAnswer : newAnswer;
}
