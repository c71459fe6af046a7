import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import { ContentItem } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import {
  destinationDetailPlatformsOf,
  namedDestinationOf,
  PageUnit,
  pageUnitOf,
} from './pageUnits.ts';

type TextSending = {
  readonly platformName: string;
  readonly pageUnit: PageUnit | null;
  readonly sentItems: readonly ContentItem[];
  readonly itemsNotReflected: readonly ContentItem[];
};

/** Which texts of the variations a marketplace does not get, at all or on its open pages. */
export function variationTextSendingNotesOf(product: ProductDetail): readonly string[] {
  const sendings = textSendingsOf(product);
  return [
    // On a page of its own, a variation is named by the title.
    ...notesOf(sendings, '種類名', ({ pageUnit }) => pageUnit && NAME_ITEM_BY_PAGE_UNIT[pageUnit]),
    ...notesOf(sendings, 'SKU ', () => ContentItem.SKU_CODE),
  ];
}

const NAME_ITEM_BY_PAGE_UNIT: Readonly<Record<PageUnit, ContentItem>> = {
  [PageUnit.PRODUCT]: ContentItem.VARIATION_NAME,
  [PageUnit.VARIATION]: ContentItem.TITLE,
};

function textSendingsOf(product: ProductDetail): readonly TextSending[] {
  return destinationDetailPlatformsOf(product).flatMap((platform) => {
    const { itemsSentToPlatform } = platform;
    if (!itemsSentToPlatform) return [];
    const openPages = product.listingSettings
      .filter((one) => one.platformCode === platform.platformCode && one.releaseCause === null)
      .flatMap((setting) => setting.listingPages)
      .filter((page) => page.state !== PageState.ENDED);
    return [
      {
        platformName: namedDestinationOf(platform).platformName,
        pageUnit: pageUnitOf(platform),
        sentItems: itemsSentToPlatform,
        itemsNotReflected: openPages.flatMap((page) => page.itemsNotReflectedOnOpenPage),
      },
    ];
  });
}

function notesOf(
  sendings: readonly TextSending[],
  label: string,
  carryingItemOf: (sending: TextSending) => ContentItem | null,
): readonly string[] {
  const namesWhere = (isConcerned: (sending: TextSending, item: ContentItem) => boolean) =>
    sendings
      .filter((sending) => {
        const item = carryingItemOf(sending);
        return item !== null && isConcerned(sending, item);
      })
      .map(({ platformName }) => platformName)
      .join('・');
  const notSent = namesWhere(({ sentItems }, item) => !sentItems.includes(item));
  const notReflected = namesWhere(({ itemsNotReflected }, item) =>
    itemsNotReflected.includes(item),
  );
  return [
    ...(notSent ? [`${label}は、${notSent}には送られません。`] : []),
    ...(notReflected ? [`${label}は、${notReflected}の出品中のページには反映されません。`] : []),
  ];
}
