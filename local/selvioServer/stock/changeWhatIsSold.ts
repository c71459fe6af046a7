import { notePagesInStep } from '../bulkOperations/bulkKind.ts';
import { dropEmptyTasks } from '../listings/listingTasks.ts';
import {
  type ListingSurroundings,
  listSwitches,
  unmetConditionsOf,
} from '../listings/listSwitches.ts';
import { changeWithPageEndings } from '../listings/pageEndings.ts';
import { endIncompleteBundles } from '../messages/endIncompleteBundles.ts';
import { type Product, variationIdsOf } from '../products/product.ts';

const ALLOCATION_CONDITIONS: readonly string[] = ['NOT_IN_PRIORITY_ORDER', 'ENTERED_ZERO'];

/**
 * Changes how much of a product the marketplaces get. The seller is asked first about pages that are left
 * with nothing to sell. A marketplace that the allocation alone had kept out gets its listing once it is in.
 */
export function changeWhatIsSold(
  surroundings: ListingSurroundings,
  product: Product,
  confirmation: { readonly errorNumber: string; readonly isConfirmed: boolean },
  change: () => void,
): void {
  const keptOut = product.listingSettings.map((setting) => ({
    setting,
    ids: setting.switches
      .filter((one) => {
        const unmet = unmetConditionsOf(surroundings.seller, product, setting, one);
        return unmet.length > 0 && unmet.every((name) => ALLOCATION_CONDITIONS.includes(name));
      })
      .map(({ listingSwitchId }) => listingSwitchId),
  }));
  changeWithPageEndings(surroundings.seller, product, confirmation, change);
  dropEmptyTasks(product);
  endIncompleteBundles(surroundings, variationIdsOf(product));
  for (const { ids, setting } of keptOut) listSwitches(surroundings, product, setting, ids);
  product.updatedAt = surroundings.now.toISOString();
  notePagesInStep(surroundings, product);
}
