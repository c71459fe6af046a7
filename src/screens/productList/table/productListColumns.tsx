import {
  CardTablePlace,
  CardTableShownIn,
  CardTableYielding,
} from '#screens/catalogue/lists/cardTablePolicy.ts';
import { productNameOnScreenOf } from '#screens/catalogue/product/productName.ts';
import {
  type ProductSteppingOrder,
  productSteppingRouteStateOf,
} from '#screens/catalogue/product/productStepping.ts';
import type { ProductRow } from '#screens/catalogue/productList/productListPage.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';
import type { CardTableColumn } from '#screens/kit/tables/cardTableInputs.ts';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { productScreenPathOf } from '#screens/navigation/screenPaths/productScreenPath.ts';
import {
  type CellSurroundings,
  OverallStateBadge,
  ProductMarkBadges,
  ProductNotes,
  ProductPlatformMarks,
  ProductPriceCell,
} from './ProductCells.tsx';
import { CardPhoto, ProductCoverImage } from './ProductCoverImage.tsx';
import { ProductPinToggle } from './ProductPinToggle.tsx';
import {
  priceColumnHeadingOf,
  productOpeningFocusOf,
  reactionCellOf,
  skuCellTextOf,
  stockTextOf,
} from './productCellTexts.ts';
import { CARD_COLUMN_LABELS, TABLE_COLUMN_LABELS } from './productTableLabels.ts';
import type { PinToggling } from './useProductPinToggling.ts';

type ColumnInputs = {
  readonly surroundings: CellSurroundings;
  /** Null where products can't be pinned. */
  readonly pinToggling: PinToggling | null;
  readonly productSteppingOrder: ProductSteppingOrder | null;
  /** A press on a card then chooses the product instead of opening it. */
  readonly isPhoneSelecting: boolean;
};

export function productListColumnsOf(inputs: ColumnInputs): readonly CardTableColumn<ProductRow>[] {
  return [
    ...tableColumnsOf(inputs).map((column) => ({
      ...column,
      shownIn: CardTableShownIn.TABLE_ONLY,
    })),
    ...cardColumnsOf(inputs).map((column) => ({
      ...column,
      heading: column.cardLabel,
      shownIn: CardTableShownIn.CARD_ONLY,
    })),
  ];
}

function tableColumnsOf({
  surroundings,
  pinToggling,
  productSteppingOrder,
}: ColumnInputs): readonly CardTableColumn<ProductRow>[] {
  const { platformsForNaming, priceDisplay } = surroundings;
  const figureClass = 'text-right tabular-nums';
  return [
    {
      columnName: 'coverImage',
      heading: TABLE_COLUMN_LABELS.coverImage,
      place: CardTablePlace.HEADING,
      cellClassName: 'w-px pr-0',
      headClassName: 'pr-0',
      valueOf: ({ coverImage, name }) => (
        <ProductCoverImage coverImage={coverImage} productName={name} />
      ),
    },
    {
      columnName: 'name',
      heading: TABLE_COLUMN_LABELS.name,
      place: CardTablePlace.HEADING,
      isSubjectHeading: true,
      cellClassName: 'w-full min-w-48 whitespace-normal',
      valueOf: (product) => (
        <div className="flex items-center gap-1">
          {pinToggling && <ProductPinToggle product={product} pinToggling={pinToggling} />}
          <div className="min-w-0">
            <ProductLink
              product={product}
              productSteppingOrder={productSteppingOrder}
              className="line-clamp-2 rounded-sm font-medium wrap-anywhere hover:underline"
            />
            <ProductNotes product={product} surroundings={surroundings} />
          </div>
        </div>
      ),
    },
    {
      columnName: 'platformMarks',
      heading: TABLE_COLUMN_LABELS.platformMarks,
      place: CardTablePlace.BODY,
      valueOf: (product) => <ProductPlatformMarks product={product} surroundings={surroundings} />,
    },
    {
      columnName: 'price',
      heading: priceColumnHeadingOf(priceDisplay.priceColumnPlatformCode, platformsForNaming),
      place: CardTablePlace.BODY,
      headClassName: 'text-right',
      cellClassName: figureClass,
      valueOf: (product) => <ProductPriceCell product={product} surroundings={surroundings} />,
    },
    {
      columnName: 'totalStock',
      heading: TABLE_COLUMN_LABELS.totalStock,
      place: CardTablePlace.BODY,
      headClassName: 'text-right',
      cellClassName: figureClass,
      valueOf: ({ totalStock }) => totalStock,
    },
    {
      columnName: 'sku',
      heading: TABLE_COLUMN_LABELS.sku,
      place: CardTablePlace.DETAIL,
      yielding: CardTableYielding.FIRST,
      valueOf: ({ skuColumn }) => (
        <span
          title={skuColumn.firstSkuCode === null ? undefined : skuCellTextOf(skuColumn)}
          className="block max-w-32 truncate"
        >
          {skuCellTextOf(skuColumn)}
        </span>
      ),
    },
    {
      columnName: 'reaction',
      heading: TABLE_COLUMN_LABELS.reaction,
      place: CardTablePlace.DETAIL,
      yielding: CardTableYielding.SECOND,
      valueOf: ({ reactionTotal }) => {
        const reaction = reactionCellOf(reactionTotal);
        return (
          <span title={reaction?.hint} className="text-xs text-ink-faint tabular-nums">
            {reaction?.text ?? '無し'}
          </span>
        );
      },
    },
    {
      columnName: 'productState',
      heading: TABLE_COLUMN_LABELS.productState,
      place: CardTablePlace.BODY,
      valueOf: (product) => (
        <div className="flex flex-col items-start gap-1">
          <OverallStateBadge product={product} />
          <ProductMarkBadges product={product} />
        </div>
      ),
    },
  ];
}

type CardColumn = Omit<CardTableColumn<ProductRow>, 'heading'>;

function cardColumnsOf({
  surroundings,
  pinToggling,
  productSteppingOrder,
  isPhoneSelecting,
}: ColumnInputs): readonly CardColumn[] {
  return [
    {
      columnName: 'photo',
      cardLabel: CARD_COLUMN_LABELS.photo,
      place: CardTablePlace.PHOTO,
      valueOf: (product) => (
        <div className="relative">
          <CardPhoto coverImage={product.coverImage} />
          {pinToggling && (
            <ProductPinToggle product={product} pinToggling={pinToggling} isOnPhoto />
          )}
        </div>
      ),
    },
    {
      columnName: 'title',
      cardLabel: CARD_COLUMN_LABELS.title,
      place: CardTablePlace.TITLE,
      valueOf: (product) =>
        isPhoneSelecting ? (
          <CardTitleForChoosing name={productNameOnScreenOf(product.name)} />
        ) : (
          <ProductLink
            product={product}
            productSteppingOrder={productSteppingOrder}
            // Covers the whole card, so that a press anywhere opens the product.
            className="line-clamp-2 text-sm font-medium after:absolute after:inset-0 focus-visible:ring-0 focus-visible:after:ring-2 focus-visible:after:ring-accent focus-visible:after:ring-inset"
          />
        ),
    },
    {
      columnName: 'figures',
      cardLabel: CARD_COLUMN_LABELS.figures,
      place: CardTablePlace.FIGURES,
      valueOf: (product) => (
        <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
          <ProductPriceCell product={product} surroundings={surroundings} isInCard />
          <span
            className={cn(
              'text-xs tabular-nums',
              product.totalStock === 0 ? 'font-semibold' : 'text-ink-soft',
            )}
          >
            {stockTextOf(product.totalStock)}
          </span>
          <span className="ml-auto empty:hidden">
            <OverallStateBadge product={product} />
          </span>
        </div>
      ),
    },
    {
      columnName: 'marks',
      cardLabel: CARD_COLUMN_LABELS.marks,
      place: CardTablePlace.MARKS,
      valueOf: (product) => (
        <div className="flex flex-wrap items-center gap-1.5">
          <ProductPlatformMarks product={product} surroundings={surroundings} />
          <ProductMarkBadges product={product} />
          {product.skuColumn.firstSkuCode !== null && (
            <span className="ml-auto max-w-full truncate text-xs text-ink-faint">
              {skuCellTextOf(product.skuColumn)}
            </span>
          )}
        </div>
      ),
    },
    {
      columnName: 'note',
      cardLabel: CARD_COLUMN_LABELS.note,
      place: CardTablePlace.NOTE,
      valueOf: (product) => <ProductNotes product={product} surroundings={surroundings} />,
    },
  ];
}

function ProductLink({
  product,
  productSteppingOrder,
  className,
}: {
  readonly product: ProductRow;
  readonly productSteppingOrder: ProductSteppingOrder | null;
  readonly className: string;
}) {
  return (
    <LinkConfirmingLeaving
      to={productScreenPathOf(product.productId, productOpeningFocusOf(product))}
      state={productSteppingOrder && productSteppingRouteStateOf(productSteppingOrder)}
      title={product.name}
      className={cn(focusRingClass, className)}
    >
      {productNameOnScreenOf(product.name)}
    </LinkConfirmingLeaving>
  );
}

/** Whoever doesn't see the card presses its check box itself. */
function CardTitleForChoosing({ name }: { readonly name: string }) {
  return (
    <>
      <span className="line-clamp-2 text-sm font-medium">{name}</span>
      <button
        type="button"
        aria-hidden="true"
        tabIndex={-1}
        data-choosing-press=""
        onClick={({ currentTarget }) => {
          const row = currentTarget.closest('tr');
          row?.querySelector<HTMLElement>('[data-card-selection] [role=checkbox]')?.click();
        }}
        className="absolute inset-0"
      />
    </>
  );
}
