const MINUTE = 60_000;

/** What keeps the executor from harm. A test takes one away and sees the simulation find the harm. */
export type ReferenceRules = {
  /** A task whose sending was never answered is looked for before it is listed again. */
  readonly isSilencePerhapsDone: boolean;
  /** From the last sending on, a list that doesn't show the listing proves nothing for so long. */
  readonly listDelayMilliseconds: number;
  /** What was sold at once is in no selling list. */
  readonly isSoldLookedFor: boolean;
  /** What another PC has done as the main PC stands in no note here. */
  readonly isOtherPcRemembered: boolean;
  readonly isLeaseAskedBeforeCreating: boolean;
  readonly isSaleBringingConfirmationForward: boolean;
  readonly isPaced: boolean;
};

export const REFERENCE_RULES: ReferenceRules = {
  isSilencePerhapsDone: true,
  listDelayMilliseconds: 10 * MINUTE,
  isSoldLookedFor: true,
  isOtherPcRemembered: true,
  isLeaseAskedBeforeCreating: true,
  isSaleBringingConfirmationForward: true,
  isPaced: true,
};
