import { ListingTaskState } from '#screens/catalogue/product/listingStateEnums.ts';
import type {
  ListingSetting,
  ListingTask,
  ProductDetail,
} from '#screens/catalogue/product/productDetail.ts';
import type { ListingSwitchOffer } from './listingSwitchOffers.ts';
import {
  platformOnlyContentNamesOf,
  platformOnlyContentsOf,
} from './platformSettingSheetContents.ts';

export enum OpenedLineListingTaskLook {
  FAILURE_BOX = 'failure-box',
  PLAIN_LINE = 'plain-line',
}

export const OPENED_LINE_PRICE_LABEL = '価格（このフリマ）';
export const OPENED_LINE_DETAILED_SETTINGS_LABEL = '詳しい設定';

export function openedLineDetailedSettingNamesOf({
  platformCode,
  product,
  listingSetting,
  hasProductDetailPort,
}: {
  readonly platformCode: string;
  readonly product: Pick<ProductDetail, 'images' | 'detailPlatforms'>;
  readonly listingSetting: Pick<ListingSetting, 'titleOverride' | 'selectedProductImageIds'>;
  readonly hasProductDetailPort: boolean;
}): readonly string[] {
  return platformOnlyContentNamesOf(
    platformOnlyContentsOf({ ...listingSetting, platformCode }, product, hasProductDetailPort),
  );
}

export function isListingSwitchLineShownOf({
  variationName,
  canTurnOn,
  canTurnOff,
}: ListingSwitchOffer): boolean {
  return variationName !== null || canTurnOn || canTurnOff;
}

export function openedLineListingTaskLookOf({
  state,
}: Pick<ListingTask, 'state'>): OpenedLineListingTaskLook {
  return state === ListingTaskState.FAILED
    ? OpenedLineListingTaskLook.FAILURE_BOX
    : OpenedLineListingTaskLook.PLAIN_LINE;
}
