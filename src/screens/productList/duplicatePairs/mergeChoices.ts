import type { ChoiceOffer } from '#screens/catalogue/choices/choiceLinePolicy.ts';
import type {
  Confirmation,
  ConfirmationSection,
} from '#screens/catalogue/confirmations/confirmation.ts';
import { platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import type {
  DuplicateProductPair,
  ListingPageToMove,
  MergeDirection,
  PairedProduct,
} from '#screens/catalogue/productList/duplicateProductPair.ts';
import { firstMergeBlockerNoticeOf } from './mergeNotices.ts';

type Platforms = Parameters<typeof platformNameOf>[1];

export enum MergeChoiceName {
  KEEP_FIRST = 'KEEP_FIRST',
  KEEP_SECOND = 'KEEP_SECOND',
  DIFFERENT_ITEMS = 'DIFFERENT_ITEMS',
}

export function mergeChoiceOffersOf(
  pair: DuplicateProductPair,
  platforms: Platforms,
): readonly ChoiceOffer[] {
  const [keepFirst, keepSecond] = pair.mergeDirections;
  return [
    mergeOfferOf(MergeChoiceName.KEEP_FIRST, keepFirst, pair, platforms),
    mergeOfferOf(MergeChoiceName.KEEP_SECOND, keepSecond, pair, platforms),
    {
      choiceName: MergeChoiceName.DIFFERENT_ITEMS,
      label: '別の品物です',
      description: 'この組を、この端末では出さなくします',
    },
  ];
}

export function mergeConfirmationOf(
  direction: MergeDirection,
  pair: DuplicateProductPair,
  platforms: Platforms,
): Confirmation {
  const { listingPagesToMove, listingTaskCountToDelete } = direction;
  const keptProduct = productOf(pair, direction.keptProductId);
  const keptLabel = labelOf(keptProduct, pair, platforms);
  const absorbedLabel = labelOf(productOf(pair, direction.absorbedProductId), pair, platforms);
  return {
    title: `「${absorbedLabel}」を「${keptLabel}」に 1 つにしますか`,
    description: '',
    sections: [
      ...(listingPagesToMove.length > 0
        ? [movedPagesSectionOf(listingPagesToMove, keptProduct, platforms)]
        : []),
      {
        heading: absorbedLabel,
        lines: [
          'ゴミ箱に入れます。',
          ...(listingTaskCountToDelete > 0
            ? [`出品の予約 ${listingTaskCountToDelete} 件は取り消します。`]
            : []),
        ],
      },
      {
        heading: '変わらないもの',
        lines: [`在庫は ${keptProduct.totalStock} のままです。売れた記録は移しません。`],
      },
    ],
    confirmLabel: '1 つにする',
  };
}

function mergeOfferOf(
  choiceName: MergeChoiceName,
  direction: MergeDirection,
  pair: DuplicateProductPair,
  platforms: Platforms,
): ChoiceOffer {
  const { listingPagesToMove } = direction;
  const keptLabel = labelOf(productOf(pair, direction.keptProductId), pair, platforms);
  const blockerNotice = firstMergeBlockerNoticeOf(direction);
  return {
    choiceName,
    label: `「${keptLabel}」に 1 つにする`,
    description:
      listingPagesToMove.length === 0
        ? '出品はそのままで、もう片方をゴミ箱に入れます'
        : `${platformNamesOf(listingPagesToMove, platforms)}の出品を、この商品の出品にします`,
    ...(blockerNotice && {
      unavailableReason: blockerNotice.text,
      unavailableErrorNumber: blockerNotice.errorNumber,
    }),
  };
}

function movedPagesSectionOf(
  pages: readonly ListingPageToMove[],
  keptProduct: PairedProduct,
  platforms: Platforms,
): ConfirmationSection {
  return {
    heading: '出品',
    lines: [
      `${platformNamesOf(pages, platforms)}の出品が、残す商品の出品になります。`,
      ...pages.flatMap(({ platformCode, priceAfterMerge, titleAfterMerge }) => {
        const platformName = platformNameOf(platformCode, platforms);
        const priceText = `${priceAfterMerge.toLocaleString('ja-JP')} 円`;
        const valueText = titleAfterMerge === null ? priceText : `${titleAfterMerge}・${priceText}`;
        // Photos and text follow the kept product, at the latest with its next change.
        const keptText = titleAfterMerge === null ? '価格' : '商品名と価格';
        const ownItems = [
          ...(titleAfterMerge !== null && titleAfterMerge !== keptProduct.name ? ['商品名'] : []),
          ...(priceAfterMerge === keptProduct.basePrice ? [] : ['価格']),
        ];
        return [
          `${platformName}に出ている${keptText}は変わりません（${valueText}）。`,
          ...(ownItems.length > 0
            ? [`Selvio では、${platformName}用の${ownItems.join('・')}として残ります。`]
            : []),
        ];
      }),
    ],
  };
}

function productOf({ products }: DuplicateProductPair, productId: number): PairedProduct {
  return products.find((product) => product.productId === productId) ?? products[0];
}

/** Tells two products of one name apart. */
function labelOf(
  { name, platformCodesOnSale }: PairedProduct,
  { products: [first, second] }: DuplicateProductPair,
  platforms: Platforms,
): string {
  if (first.name !== second.name) return name;
  const codes = platformCodesOnSale.map((platformCode) => ({ platformCode }));
  return codes.length === 0
    ? `${name}（出品なし）`
    : `${name}（${platformNamesOf(codes, platforms)}に出品中）`;
}

function platformNamesOf(
  places: readonly { readonly platformCode: string }[],
  platforms: Platforms,
): string {
  return [...new Set(places.map((one) => platformNameOf(one.platformCode, platforms)))].join('・');
}
