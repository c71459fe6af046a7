import { newId } from '../sellerState.ts';
import {
  type ListingSetting,
  type ListingTask,
  listingSettingRecord,
  variationIdsOn,
} from './listing.ts';
import { taskOfSwitch } from './listingTasks.ts';
import type { ListingSurroundings } from './listSwitches.ts';

/**
 * Ends the open pages of a listing setting and makes a listing task in the place of each, which waits until
 * its page has ended. Gives the tasks; none where nothing is open.
 */
export function relist(
  { now, state }: Pick<ListingSurroundings, 'now' | 'state'>,
  setting: ListingSetting,
  origin: ListingTask['origin'] = 'MANUAL',
): readonly ListingTask[] {
  return setting.pages
    .filter((page) => page.state === 'OPEN' && page.endingCause === null)
    .flatMap((page) => {
      const onPage = variationIdsOn(page);
      const listingSwitchIds = setting.switches
        .filter(
          (one) => onPage.includes(one.variationId) && one.isOn && !taskOfSwitch(setting, one),
        )
        .map(({ listingSwitchId }) => listingSwitchId);
      if (listingSwitchIds.length === 0) return [];
      page.endingCause = 'RELIST';
      const task = listingTaskRecord.parse({
        listingTaskId: newId(state),
        listingSwitchIds,
        origin,
        scheduledAt: now.toISOString(),
      });
      setting.tasks.push(task);
      return [task];
    });
}

const listingTaskRecord = listingSettingRecord.shape.tasks.unwrap().element;
