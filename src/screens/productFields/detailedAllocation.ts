import { ProductStockPriceErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import {
  readWholeNumberText,
  WholeNumberReadingKind,
} from '#screens/catalogue/fields/numberFieldPolicy.ts';
import type { InputRefusal } from '#screens/catalogue/fields/screenPartsInputErrorNumber.ts';
import { sortInSellerOrder } from '#screens/catalogue/fields/sellerOrder.ts';
import { type NamedPlatform, platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import type { VariationStock } from '#screens/catalogue/product/detailSectionValues.ts';

export type DetailedAllocation = VariationStock['detailedAllocation'];
type ListingSwitches = VariationStock['listingSwitches'];
type PriorityOrder = DetailedAllocation['priorityOrder'];

/** A marketplace in the order that is served from the top, with what the seller typed. */
export type AllocationEditingLine = {
  readonly listingSwitchId: number;
  readonly platformCode: string;
  readonly platformName: string;
  readonly enteredText: string;
};

export enum AllocationMove {
  UPWARD = 'UPWARD',
  DOWNWARD = 'DOWNWARD',
}

export enum DetailedAllocationSaveKind {
  SAVE = 'SAVE',
  /** There is nothing to save yet. */
  BLOCKED = 'BLOCKED',
  REFUSED_INPUT = 'REFUSED_INPUT',
}

export type DetailedAllocationSaveDecision =
  | { readonly kind: DetailedAllocationSaveKind.SAVE; readonly priorityOrder: PriorityOrder }
  | { readonly kind: DetailedAllocationSaveKind.BLOCKED; readonly blockedReason: string }
  | ({
      readonly kind: DetailedAllocationSaveKind.REFUSED_INPUT;
      readonly listingSwitchId: number;
    } & InputRefusal);

export const OUTSIDE_PRIORITY_ORDER_TEXT = '詳細設定の並びに入っていないので出ません';

/** Marketplaces whose account was released are left out, so that saving removes them. */
export function allocationEditingLinesOf(
  { priorityOrder }: DetailedAllocation,
  listingSwitches: ListingSwitches,
  platforms: readonly NamedPlatform[],
): readonly AllocationEditingLine[] {
  return priorityOrder.flatMap(({ listingSwitchId, enteredQuantity }) => {
    const ownSwitch = usableSwitchesOf(listingSwitches).find(
      (one) => one.listingSwitchId === listingSwitchId,
    );
    return ownSwitch ? [editingLineOf(ownSwitch, String(enteredQuantity), platforms)] : [];
  });
}

export function addableAllocationLinesOf(
  editingLines: readonly AllocationEditingLine[],
  listingSwitches: ListingSwitches,
  platforms: readonly NamedPlatform[],
): readonly AllocationEditingLine[] {
  const addable = usableSwitchesOf(listingSwitches).filter(
    ({ listingSwitchId }) => !editingLines.some((line) => line.listingSwitchId === listingSwitchId),
  );
  return sortInSellerOrder(addable, platforms).map((one) => editingLineOf(one, '1', platforms));
}

/** Changes places with the neighbour; at the end of the list nothing moves. */
export function moveAllocationLine(
  editingLines: readonly AllocationEditingLine[],
  listingSwitchId: number,
  move: AllocationMove,
): readonly AllocationEditingLine[] {
  const place = editingLines.findIndex((line) => line.listingSwitchId === listingSwitchId);
  const newPlace = place + (move === AllocationMove.UPWARD ? -1 : 1);
  const line = editingLines[place];
  const neighbour = editingLines[newPlace];
  return line && neighbour
    ? editingLines.with(place, neighbour).with(newPlace, line)
    : [...editingLines];
}

/** Switches that are on, and still list nothing. */
export function listingSwitchesOutsidePriorityOrderOf(
  { isEnabled, priorityOrder }: DetailedAllocation,
  listingSwitches: ListingSwitches,
  platforms: readonly NamedPlatform[],
): readonly { readonly listingSwitchId: number; readonly platformName: string }[] {
  if (!isEnabled) return [];
  const outside = usableSwitchesOf(listingSwitches).filter(
    ({ listingSwitchId, isOn }) =>
      isOn && !priorityOrder.some((one) => one.listingSwitchId === listingSwitchId),
  );
  return sortInSellerOrder(outside, platforms).map(({ listingSwitchId, platformCode }) => ({
    listingSwitchId,
    platformName: platformNameOf(platformCode, platforms),
  }));
}

/** The first line that can't be read keeps all from being saved. */
export function decideDetailedAllocationSave(
  editingLines: readonly Pick<AllocationEditingLine, 'listingSwitchId' | 'enteredText'>[],
  listingSwitches: ListingSwitches,
): DetailedAllocationSaveDecision {
  if (editingLines.length === 0) {
    return {
      kind: DetailedAllocationSaveKind.BLOCKED,
      blockedReason: '並びに 1 つ以上のフリマを入れてください。',
    };
  }
  const priorityOrder: PriorityOrder[number][] = [];
  for (const { listingSwitchId, enteredText } of editingLines) {
    const reading = readWholeNumberText(enteredText);
    if (reading.kind !== WholeNumberReadingKind.WHOLE_NUMBER) {
      return {
        kind: DetailedAllocationSaveKind.REFUSED_INPUT,
        listingSwitchId,
        errorDescription: ProductStockPriceErrorNumber.ALLOCATION_QUANTITY_TEXT_NOT_WHOLE_NUMBER,
        messageValues: { listingSwitchId, enteredText },
      };
    }
    const enteredQuantity = reading.wholeNumber;
    const ownSwitch = listingSwitches.find((one) => one.listingSwitchId === listingSwitchId);
    if (enteredQuantity > 1 && !ownSwitch?.platformHasQuantity) {
      return {
        kind: DetailedAllocationSaveKind.REFUSED_INPUT,
        listingSwitchId,
        errorDescription:
          ProductStockPriceErrorNumber.ALLOCATION_QUANTITY_ABOVE_ONE_WITHOUT_QUANTITY,
        messageValues: { listingSwitchId, enteredQuantity },
      };
    }
    priorityOrder.push({ listingSwitchId, enteredQuantity });
  }
  return { kind: DetailedAllocationSaveKind.SAVE, priorityOrder };
}

/** What decides how many pieces each marketplace gets. */
export type AllocatedStock = Pick<
  VariationStock,
  'stock' | 'apparentStockQuantity' | 'detailedAllocation'
>;

/** Whether the order gives a marketplace its first piece: the server lists the variation there at once. */
export function isListingElsewhere(
  listingSwitches: ListingSwitches,
  before: AllocatedStock,
  after: AllocatedStock,
): boolean {
  return usableSwitchesOf(listingSwitches).some(
    ({ isOn, listingSwitchId }) =>
      isOn && !isServed(before, listingSwitchId) && isServed(after, listingSwitchId),
  );
}

/** The order is served from the top while pieces last. Without an order, all are served. */
function isServed(
  {
    apparentStockQuantity,
    detailedAllocation: { isEnabled, priorityOrder },
    stock,
  }: AllocatedStock,
  listingSwitchId: number,
): boolean {
  if (!isEnabled) return true;
  const place = priorityOrder.findIndex((one) => one.listingSwitchId === listingSwitchId);
  const givenBefore = priorityOrder
    .slice(0, Math.max(0, place))
    .reduce((total, { enteredQuantity }) => total + enteredQuantity, 0);
  const quantity = Math.min(stock, apparentStockQuantity ?? stock);
  return (priorityOrder[place]?.enteredQuantity ?? 0) > 0 && quantity > givenBefore;
}

function usableSwitchesOf(listingSwitches: ListingSwitches): ListingSwitches {
  return listingSwitches.filter((one) => !one.isPlatformAccountReleased);
}

function editingLineOf(
  { listingSwitchId, platformCode }: ListingSwitches[number],
  enteredText: string,
  platforms: readonly NamedPlatform[],
): AllocationEditingLine {
  const platformName = platformNameOf(platformCode, platforms);
  return { listingSwitchId, platformCode, platformName, enteredText };
}
