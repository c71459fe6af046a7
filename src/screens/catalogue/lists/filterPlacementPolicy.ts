/** Where a list's filter conditions stand: above the list, or in a sheet behind a button. */
export enum FilterPlacement {
  BAND = 'band',
  SHEET = 'sheet',
}

export function filterPlacementOf(
  isPhoneWidth: boolean,
  isWindowAlsoOnWideScreens = false,
): FilterPlacement {
  return isPhoneWidth || isWindowAlsoOnWideScreens ? FilterPlacement.SHEET : FilterPlacement.BAND;
}

export function isAppliedConditionCountShown(appliedConditionCount: number): boolean {
  return appliedConditionCount > 0;
}

export function isConditionClearingAvailable(appliedConditionCount: number): boolean {
  return appliedConditionCount >= 1;
}
