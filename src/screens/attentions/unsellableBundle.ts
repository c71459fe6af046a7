import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import type { Confirmation } from '#screens/catalogue/confirmations/confirmation.ts';
import { UnsellableBundleAlternativeKind } from '#screens/catalogue/notifications/notificationKinds.ts';
import { ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';

export const UNSELLABLE_BUNDLE_LABELS = {
  withdraw: '承諾を取り下げる',
  [UnsellableBundleAlternativeKind.ADJUST_STOCK]: '在庫を調整',
  [UnsellableBundleAlternativeKind.RESTORE_FROM_TRASH]: 'ゴミ箱から戻す',
} as const;

export const UNSELLABLE_BUNDLE_ANSWER_TEXTS = {
  withdrawn: 'まとめ買いの承諾の取り下げを受け付けました。',
  alreadyWithdrawn: 'このまとめ買いの承諾は、すでに取り下げています。',
  listingEnded: 'このまとめ買いの出品は、すでに終了しています。',
  switchAbsent: 'このまとめ買いの出品が見つかりませんでした。',
  noShortComponent: '在庫が足りない商品はありません。',
  restored: 'ゴミ箱から戻しました。',
  noTrashedComponent: 'ゴミ箱から戻せる商品はありません。',
} as const;

export enum AcceptanceWithdrawalKind {
  TURN_OFF = 'TURN_OFF',
  ALREADY_WITHDRAWN = 'ALREADY_WITHDRAWN',
  LISTING_ENDED = 'LISTING_ENDED',
  SWITCH_ABSENT = 'SWITCH_ABSENT',
}

export enum UnsellableBundleOperation {
  WITHDRAW = 'WITHDRAW',
  ADJUST_STOCK = 'ADJUST_STOCK',
  RESTORE_FROM_TRASH = 'RESTORE_FROM_TRASH',
}

export type BundleComponents = NonNullable<ProductDetail['bundlePage']>['components'];

type Component = BundleComponents[number];

/** The acceptance is withdrawn by turning off the bundle's listing. */
export function acceptanceWithdrawalOf(
  { listingSettings }: Pick<ProductDetail, 'listingSettings'>,
  platformAccountId: number,
):
  | { readonly kind: AcceptanceWithdrawalKind.TURN_OFF; readonly listingSwitchId: number }
  | { readonly kind: Exclude<AcceptanceWithdrawalKind, AcceptanceWithdrawalKind.TURN_OFF> } {
  const setting = listingSettings.find((one) => one.platformAccountId === platformAccountId);
  const [listingSwitch] = setting?.listingSwitches ?? [];
  if (!setting || !listingSwitch) return { kind: AcceptanceWithdrawalKind.SWITCH_ABSENT };
  const { listingPages } = setting;
  if (listingPages.length > 0 && listingPages.every(({ state }) => state === PageState.ENDED)) {
    return { kind: AcceptanceWithdrawalKind.LISTING_ENDED };
  }
  const { isOn, listingSwitchId } = listingSwitch;
  return isOn
    ? { kind: AcceptanceWithdrawalKind.TURN_OFF, listingSwitchId }
    : { kind: AcceptanceWithdrawalKind.ALREADY_WITHDRAWN };
}

/** The components that lack the stock for one bundle. */
export function shortComponentProductIdsOf(
  components: BundleComponents,
  products: readonly ProductDetail[],
): readonly number[] {
  return productIdsOf(components, products, (product, { componentVariationId, quantityPerSet }) =>
    product.variations.some(
      ({ stock, variationId }) => variationId === componentVariationId && stock < quantityPerSet,
    ),
  );
}

export function trashedComponentProductIdsOf(
  components: BundleComponents,
  products: readonly ProductDetail[],
): readonly number[] {
  return productIdsOf(components, products, ({ state }) => state === ProductState.TRASHED);
}

export function withdrawalConfirmationOf(platformName: string): Confirmation {
  return {
    title: 'まとめ買いの承諾を取り下げますか？',
    description: `${platformName}のまとめ買いの出品を取り下げます。購入者は、このまとめ買いを購入できなくなります。`,
    sections: [],
    confirmLabel: UNSELLABLE_BUNDLE_LABELS.withdraw,
  };
}

/** Each one once, in the order of the components. */
function productIdsOf(
  components: BundleComponents,
  products: readonly ProductDetail[],
  isMeant: (product: ProductDetail, component: Component) => boolean,
): readonly number[] {
  const meant = components.filter((component) => {
    const product = products.find((one) => one.productId === component.productId);
    return product !== undefined && isMeant(product, component);
  });
  return [...new Set(meant.map(({ productId }) => productId))];
}
