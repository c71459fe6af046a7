import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import { withBidLoss } from '#screens/catalogue/confirmations/bidLoss.ts';
import type { Confirmation } from '#screens/catalogue/confirmations/confirmation.ts';
import {
  confirmationDialogContentOf,
  type PlatformDisplayName,
} from '#screens/catalogue/confirmations/confirmationDialogContent.ts';
import {
  hasPagesToConfirm,
  type RequestedConfirmation,
  RequestedConfirmationKind,
} from '#screens/catalogue/confirmations/requestedConfirmation.ts';
import { PLATFORM_FALLBACK_NAME } from '#screens/catalogue/platforms/platformNames.ts';
import { ListingTaskState, ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import { areBidsLostOn } from '#screens/catalogue/product/listingsLeftToBids.ts';
import type { ListingSetting, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import {
  requestedConfirmationOfAnswer,
  type ServerAnswer,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';

export enum ProductTrashingEnd {
  ANSWERED = 'ANSWERED',
  /** The seller declined a question, and nothing more was sent. */
  DECLINED = 'DECLINED',
}

export type ProductTrashingOutcome =
  | { readonly end: ProductTrashingEnd.ANSWERED; readonly answer: ServerAnswer }
  | { readonly end: ProductTrashingEnd.DECLINED };

export const PRODUCT_TRASHING_BUTTON_LABEL = 'ゴミ箱に入れる';

export function isProductTrashingOffered(
  { state }: Pick<ProductDetail, 'state'>,
  hasProductDetailServerPort: boolean,
): boolean {
  return hasProductDetailServerPort && state === ProductState.ACTIVE;
}

/** The listings that the seller knows to end with the product. */
export function unendedPageIdsShownOnTrashing(product: ListedProduct): readonly number[] {
  return keptSettingsOf(product)
    .flatMap((setting) => setting.listingPages)
    .filter((page) => page.state !== PageState.ENDED)
    .map((page) => page.listingPageId);
}

export function trashingConfirmationOf(
  product: ListedProduct,
  platformNames: readonly PlatformDisplayName[],
): Confirmation {
  const settings = keptSettingsOf(product);
  const withdrawnCodes = new Set(
    settings.filter(isWithdrawnWithProduct).map((setting) => setting.platformCode),
  );
  const namedPlatforms = platformNames.filter((one) => withdrawnCodes.has(one.platformCode));
  const namedCodes = new Set(namedPlatforms.map((one) => one.platformCode));
  const lines = [
    ...namedPlatforms.map((one) => one.displayName),
    ...[...withdrawnCodes]
      .filter((platformCode) => !namedCodes.has(platformCode))
      .map(() => PLATFORM_FALLBACK_NAME),
  ];
  const isWithdrawing = lines.length > 0;
  const hasPlannedListing = settings
    .flatMap((setting) => setting.listingSwitches)
    .some(({ listingTask }) => listingTask && listingTask.state !== ListingTaskState.IN_FLIGHT);
  const question = {
    title: 'ゴミ箱に入れますか？',
    description: [
      isWithdrawing
        ? 'この商品をゴミ箱に入れ、次のフリマの出品を取り下げます。'
        : 'この商品をゴミ箱に入れます。',
      '商品はゴミ箱から元に戻せます。',
      isWithdrawing ? '取り下げた出品は戻りません。' : '',
      hasPlannedListing ? '出品の予定は戻りません。' : '',
    ].join(''),
    sections: isWithdrawing ? [{ heading: '取り下げるフリマ', lines }] : [],
    confirmLabel: PRODUCT_TRASHING_BUTTON_LABEL,
    cancelLabel: 'やめる',
  };
  return withBidLoss(question, areBidsLostOn([...withdrawnCodes], product));
}

/** Asks a second time only about listings that the first question did not cover. */
export async function sendProductTrashing({
  product,
  platformNames,
  trash,
  askUser,
}: {
  readonly product: ListedProduct;
  readonly platformNames: readonly PlatformDisplayName[];
  readonly trash: (isPageEndingConfirmed: boolean) => Promise<ServerAnswer>;
  readonly askUser: (confirmation: Confirmation) => Promise<boolean>;
}): Promise<ProductTrashingOutcome> {
  const shownPageIds = new Set(unendedPageIdsShownOnTrashing(product));
  if (!(await askUser(trashingConfirmationOf(product, platformNames)))) {
    return { end: ProductTrashingEnd.DECLINED };
  }
  const answer = await trash(false);
  const requested = requestedConfirmationOfAnswer(answer);
  if (requested === null || !hasPagesToConfirm(requested)) {
    return { end: ProductTrashingEnd.ANSWERED, answer };
  }
  const isConfirmed =
    endsOnlyPagesOf(shownPageIds, requested) ||
    (await askUser(confirmationDialogContentOf(requested, platformNames)));
  return isConfirmed
    ? { end: ProductTrashingEnd.ANSWERED, answer: await trash(true) }
    : { end: ProductTrashingEnd.DECLINED };
}

type ListedProduct = Pick<ProductDetail, 'basePrice' | 'listingSettings' | 'variations'>;

/** Listings of released accounts are only shown: nothing can be withdrawn there. */
function keptSettingsOf({ listingSettings }: ListedProduct): readonly ListingSetting[] {
  return listingSettings.filter((setting) => setting.releaseCause === null);
}

function isWithdrawnWithProduct({ listingPages, listingSwitches }: ListingSetting): boolean {
  return (
    listingPages.some((page) => page.state !== PageState.ENDED) ||
    listingSwitches.some((one) => one.listingTask?.state === ListingTaskState.IN_FLIGHT)
  );
}

function endsOnlyPagesOf(
  shownPageIds: ReadonlySet<number>,
  requested: RequestedConfirmation,
): boolean {
  return (
    requested.kind === RequestedConfirmationKind.PAGE_ENDING &&
    requested.endingPages.every((page) => shownPageIds.has(page.listingPageId))
  );
}
