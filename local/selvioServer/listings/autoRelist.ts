import { preferenceOf, type SellerSettings } from '../seller/sellerSettings.ts';
import type { ListingSetting } from './listing.ts';
import { giveUpTasks } from './listingTasks.ts';

/** Whether what runs out there is listed anew by itself. */
export function isAutoRelisted(
  { autoRelist, platformCode }: Pick<ListingSetting, 'autoRelist' | 'platformCode'>,
  settings: SellerSettings,
): boolean {
  const { defaultAutoRelist } = preferenceOf(settings, platformCode);
  return (autoRelist === 'INHERIT' ? defaultAutoRelist : autoRelist) === 'ENABLED';
}

/** After a change of the choice: what has run out already may still wait. */
export function stopAutoRelisting(setting: ListingSetting, settings: SellerSettings): void {
  if (isAutoRelisted(setting, settings)) return;
  giveUpTasks(setting, ({ origin }) => origin === 'AUTO_RELIST');
}
