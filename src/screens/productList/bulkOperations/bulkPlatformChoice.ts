import { BulkOperationChoice } from '#screens/catalogue/bulkOperations/bulkOperationChoices.ts';
import {
  type NamedPlatform,
  platformsInSellerOrder,
} from '#screens/catalogue/platforms/platformNames.ts';
import { PlatformListingCondition } from '#screens/catalogue/productList/productListConditions.ts';
import type { ProductListQuery } from '#screens/catalogue/productList/productListQuery.ts';

type PlatformConditions = ProductListQuery['conditions']['platformConditions'];

/** The operation is meant for the marketplaces that the list filters by this condition. */
const MEANT_CONDITION_BY_CHOICE: Readonly<
  Partial<Record<BulkOperationChoice, PlatformListingCondition>>
> = {
  [BulkOperationChoice.WITHDRAW]: PlatformListingCondition.LISTED,
  [BulkOperationChoice.RELIST]: PlatformListingCondition.LISTED,
  [BulkOperationChoice.START_LISTING]: PlatformListingCondition.NOT_LISTED,
  [BulkOperationChoice.RESCHEDULE]: PlatformListingCondition.NOT_LISTED,
};

// Every list of codes is in the seller's order.

export function allPlatformCodesOf(selectedPlatforms: readonly NamedPlatform[]): readonly string[] {
  return platformsInSellerOrder(selectedPlatforms).map(({ platformCode }) => platformCode);
}

export function filteredPlatformCodesOf(
  choice: BulkOperationChoice,
  platformConditions: PlatformConditions,
  selectedPlatforms: readonly NamedPlatform[],
): readonly string[] {
  const meantCondition = MEANT_CONDITION_BY_CHOICE[choice];
  return allPlatformCodesOf(selectedPlatforms).filter(
    (code) => meantCondition !== undefined && platformConditions[code] === meantCondition,
  );
}

/** What is ticked when the window opens. */
export function initialPlatformCodesOf(
  choice: BulkOperationChoice,
  platformConditions: PlatformConditions,
  selectedPlatforms: readonly NamedPlatform[],
): readonly string[] {
  const filteredCodes = filteredPlatformCodesOf(choice, platformConditions, selectedPlatforms);
  return filteredCodes.length > 0 ? filteredCodes : allPlatformCodesOf(selectedPlatforms);
}

export function togglePlatformChoice(
  chosenCodes: readonly string[],
  platformCode: string,
  selectedPlatforms: readonly NamedPlatform[],
): readonly string[] {
  return allPlatformCodesOf(selectedPlatforms).filter(
    (code) => chosenCodes.includes(code) !== (code === platformCode),
  );
}
