import { type ListingPage, type ListingSetting, variationIdsOn } from './listing.ts';
import { dropTasksOfPage } from './listingTasks.ts';
import { hasPageToKeep } from './listSwitches.ts';

/**
 * A page that was taken for ended or stopped is there after all. It sells what was to be listed anew; where
 * that is listed already, it ends as the second one.
 */
export function reopenPage(
  setting: ListingSetting,
  page: ListingPage,
  standing: Pick<ListingPage, 'state' | 'stopCause'>,
): void {
  const onPage = variationIdsOn(page);
  const switches = setting.switches.filter(({ variationId }) => onPage.includes(variationId));
  if (page.state === 'ENDED') {
    const isSecond = switches.some((one) => hasPageToKeep(setting, one));
    page.endingCause = isSecond ? 'DUPLICATE' : null;
  }
  dropTasksOfPage(setting, page);
  Object.assign(page, standing, { endedAt: null });
}
