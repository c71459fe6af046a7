export enum BandOperationTone {
  PLAIN = 'plain',
  DANGER = 'danger',
}

export enum BandOperationMark {
  LISTING = 'listing',
  WITHDRAWAL = 'withdrawal',
  PRICE = 'price',
  SCHEDULE = 'schedule',
  RELISTING = 'relisting',
  COMMENT = 'comment',
  COPY = 'copy',
  STOCK = 'stock',
  RESTORATION = 'restoration',
  DELETION = 'deletion',
  MORE = 'more',
  HISTORY = 'history',
}

export const PHONE_SHOWN_OPERATION_COUNT = 3;

/** Each list keeps the band's order. */
export type OperationGroups<Operation> = {
  readonly shownOperations: readonly Operation[];
  readonly plainOtherOperations: readonly Operation[];
  readonly dangerOtherOperations: readonly Operation[];
};

/** An estimate in pixels, made before the button is drawn. */
export function operationButtonWidthOf(label: string): number {
  const textWidth = Array.from(label).reduce(
    (width, character) =>
      width + (character <= '~' ? NARROW_CHARACTER_WIDTH_PX : WIDE_CHARACTER_WIDTH_PX),
    0,
  );
  return textWidth + BUTTON_PADDING_PX;
}

/** How many operations stand on the band; the others go under its other-operations button. */
export function shownOperationCountOf(band: {
  readonly operationLabels: readonly string[];
  /** In pixels; null before the first measurement. */
  readonly operationAreaWidth: number | null;
  readonly isPhoneWidth: boolean;
  readonly otherOperationsLabel: string;
  /** The other operations end with a link of their own. */
  readonly hasOtherOperationsEnding: boolean;
}): number {
  const { operationLabels, operationAreaWidth } = band;
  const operationCount = operationLabels.length;
  if (band.isPhoneWidth) return Math.min(PHONE_SHOWN_OPERATION_COUNT, operationCount);
  if (operationAreaWidth === null || operationAreaWidth <= 0) return operationCount;
  if (
    !band.hasOtherOperationsEnding &&
    fittingOperationCountOf(operationLabels, operationAreaWidth) === operationCount
  ) {
    return operationCount;
  }
  const otherOperationsWidth =
    operationButtonWidthOf(band.otherOperationsLabel) + CHEVRON_WIDTH_PX + BUTTON_GAP_PX;
  const room = operationAreaWidth - otherOperationsWidth;
  return Math.min(operationCount, Math.max(1, fittingOperationCountOf(operationLabels, room)));
}

export function isOtherOperationsButtonShown(
  operationCount: number,
  shownOperationCount: number,
  hasOtherOperationsEnding: boolean,
): boolean {
  return shownOperationCount < operationCount || hasOtherOperationsEnding;
}

export function operationGroupsOf<Operation extends { readonly tone?: BandOperationTone }>(
  operations: readonly Operation[],
  shownOperationCount: number,
): OperationGroups<Operation> {
  const isDangerous = (operation: Operation) => operation.tone === BandOperationTone.DANGER;
  const otherOperations = operations.slice(shownOperationCount);
  return {
    shownOperations: operations.slice(0, shownOperationCount),
    plainOtherOperations: otherOperations.filter((operation) => !isDangerous(operation)),
    dangerOtherOperations: otherOperations.filter(isDangerous),
  };
}

const NARROW_CHARACTER_WIDTH_PX = 8;
const WIDE_CHARACTER_WIDTH_PX = 14;
const BUTTON_PADDING_PX = 26;
const BUTTON_GAP_PX = 8;
const CHEVRON_WIDTH_PX = 22;

function fittingOperationCountOf(labels: readonly string[], room: number): number {
  let usedWidth = -BUTTON_GAP_PX;
  const firstUnfitting = labels.findIndex((label) => {
    usedWidth += BUTTON_GAP_PX + operationButtonWidthOf(label);
    return usedWidth > room;
  });
  return firstUnfitting < 0 ? labels.length : firstUnfitting;
}
