import { ChevronDownIcon, TriangleAlertIcon } from 'lucide-react';
import { useMemo, useState } from 'react';
import {
  CardTableItemLook,
  CardTablePlace,
  CardTableShownIn,
  cardDetailToggleTextOf,
} from '#screens/catalogue/lists/cardTablePolicy.ts';
import type { SoldSale } from '#screens/catalogue/sales/saleRecords.ts';
import { SOLD_PRICE_PENDING_TEXTS } from '#screens/catalogue/trades/soldSaleVocabulary.ts';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { BADGE_TONE_OF_STATUS_COLOR, StatusBadge } from '#screens/kit/conditions/StatusBadge.tsx';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';
import { CardTable } from '#screens/kit/tables/CardTable.tsx';
import type { CardTableColumn } from '#screens/kit/tables/cardTableInputs.ts';
import type { MessageThreadTargetKindsOfAccount } from '#screens/session/executorRequests/executorMessageThreadTargetKindsPort.ts';
import { SoldSaleDetails } from './SoldSaleDetails.tsx';
import { type SoldSaleView, soldSaleViewOf, tradeFromSaleOf } from './soldSales.ts';

/** Each sale opens to its details, in place. */
export function SoldSalesTable({
  sales,
  readAt,
  targetKinds,
  onReturn,
}: {
  readonly sales: readonly SoldSale[];
  readonly readAt: Date;
  /** Null until the executor has answered. */
  readonly targetKinds: readonly MessageThreadTargetKindsOfAccount[] | null;
  readonly onReturn: (sale: SoldSale) => void;
}) {
  const [openSaleIds, setOpenSaleIds] = useState<ReadonlySet<number>>(new Set());
  const views = useMemo(() => sales.map((sale) => soldSaleViewOf(sale, readAt)), [sales, readAt]);
  const columns = useMemo(
    () =>
      columnsOf({
        isOpen: ({ sale }) => openSaleIds.has(sale.saleId),
        toggle: ({ sale }) => setOpenSaleIds((ids) => toggled(ids, sale.saleId)),
        detailsOf: (view) => (
          <SoldSaleDetails
            view={view}
            tradeFromSale={tradeFromSaleOf(view.sale, sales, targetKinds)}
            onReturn={onReturn}
          />
        ),
      }),
    [openSaleIds, sales, targetKinds, onReturn],
  );
  return (
    <CardTable
      subjects={views}
      subjectIdentityOf={({ sale }) => String(sale.saleId)}
      columns={columns}
      itemLook={CardTableItemLook.LINED_WITH_PHOTO}
      rowPressInTableForm={{
        rowNameOf: ({ sale }) => `${sale.productName}の詳しく`,
        onPress: ({ sale }) => setOpenSaleIds((ids) => toggled(ids, sale.saleId)),
      }}
    />
  );
}

function toggled(ids: ReadonlySet<number>, id: number): ReadonlySet<number> {
  const others = new Set(ids);
  return others.delete(id) ? others : others.add(id);
}

type Column = CardTableColumn<SoldSaleView>;

const isCardOnly = { shownIn: CardTableShownIn.CARD_ONLY };
const isTableOnly = { shownIn: CardTableShownIn.TABLE_ONLY };

function columnsOf({
  isOpen,
  toggle,
  detailsOf,
}: {
  readonly isOpen: (view: SoldSaleView) => boolean;
  readonly toggle: (view: SoldSaleView) => void;
  readonly detailsOf: Column['valueOf'];
}): readonly Column[] {
  return [
    {
      columnName: 'cardTitle',
      heading: '商品',
      place: CardTablePlace.TITLE,
      ...isCardOnly,
      valueOf: (view) => (
        <button
          type="button"
          aria-expanded={isOpen(view)}
          onClick={() => toggle(view)}
          className="text-left font-medium outline-hidden after:absolute after:inset-0 focus-visible:after:ring-2 focus-visible:after:ring-accent focus-visible:after:ring-inset"
        >
          <ProductName view={view} />
        </button>
      ),
    },
    {
      columnName: 'cardFigures',
      heading: '売れた価格・状態',
      place: CardTablePlace.FIGURES,
      ...isCardOnly,
      valueOf: (view) => (
        <span className="flex flex-wrap items-center justify-between gap-2">
          <SoldPrice view={view} pendingText={SOLD_PRICE_PENDING_TEXTS.inCard} />
          <TradeBadge view={view} />
        </span>
      ),
    },
    {
      columnName: 'cardMarks',
      heading: 'フリマ・売れた日時',
      place: CardTablePlace.MARKS,
      ...isCardOnly,
      valueOf: (view) => (
        <span className="flex items-center gap-2 text-xs text-ink-soft tabular-nums">
          <Platform view={view} />
          <span className="shrink-0">{view.soldAtText}</span>
          {view.sale.quantity >= 2 && <span className="shrink-0">{view.sale.quantity} 個</span>}
          <Chevron isOpen={isOpen(view)} className="ml-auto text-mark" />
        </span>
      ),
    },
    {
      columnName: 'cardNote',
      heading: '言葉の行・詳しく',
      place: CardTablePlace.NOTE,
      ...isCardOnly,
      valueOf: (view, position) => (
        <>
          <Caution view={view} />
          {isOpen(view) && <div className="relative z-1">{detailsOf(view, position)}</div>}
        </>
      ),
    },
    {
      columnName: 'soldAt',
      heading: '売れた日時',
      place: CardTablePlace.BODY,
      ...isTableOnly,
      cellClassName: 'align-top tabular-nums',
      valueOf: ({ soldAtText }) => soldAtText,
    },
    {
      columnName: 'product',
      heading: '商品',
      place: CardTablePlace.BODY,
      ...isTableOnly,
      isSubjectHeading: true,
      cellClassName: 'w-full min-w-48 align-top whitespace-normal wrap-anywhere',
      valueOf: (view, position) => (
        <>
          <span className="font-medium">
            <ProductName view={view} />
          </span>
          <Caution view={view} />
          {isOpen(view) && detailsOf(view, position)}
        </>
      ),
    },
    {
      columnName: 'platform',
      heading: 'フリマ',
      place: CardTablePlace.BODY,
      ...isTableOnly,
      cellClassName: 'align-top',
      // Where the product's name needs the room, the marketplace's mark stands alone.
      valueOf: (view) => <Platform view={view} nameClassName="@max-[60rem]/table:sr-only" />,
    },
    {
      columnName: 'quantity',
      heading: '数量',
      place: CardTablePlace.BODY,
      ...isTableOnly,
      headClassName: 'text-right',
      cellClassName: 'text-right align-top tabular-nums',
      valueOf: ({ sale }) => sale.quantity,
    },
    {
      columnName: 'soldPrice',
      heading: '売れた価格',
      place: CardTablePlace.BODY,
      ...isTableOnly,
      headClassName: 'text-right',
      cellClassName: 'text-right align-top',
      valueOf: (view) => <SoldPrice view={view} pendingText={SOLD_PRICE_PENDING_TEXTS.inColumn} />,
    },
    {
      columnName: 'state',
      heading: '状態',
      place: CardTablePlace.BODY,
      ...isTableOnly,
      cellClassName: 'align-top',
      valueOf: (view) => <TradeBadge view={view} />,
    },
    {
      columnName: 'toggle',
      heading: <span className="sr-only">{cardDetailToggleTextOf(false)}</span>,
      place: CardTablePlace.BODY,
      ...isTableOnly,
      cellClassName: 'py-2 align-top',
      valueOf: (view) => (
        <button
          type="button"
          aria-expanded={isOpen(view)}
          onClick={() => toggle(view)}
          className={buttonLinkClass}
        >
          <span className="@max-[60rem]/table:sr-only">{cardDetailToggleTextOf(isOpen(view))}</span>
          <Chevron isOpen={isOpen(view)} />
        </button>
      ),
    },
  ];
}

type ViewInputs = { readonly view: SoldSaleView };

function ProductName({ view: { sale } }: ViewInputs) {
  return (
    <>
      {sale.productName}
      {sale.variationName && (
        <span className="text-xs font-normal text-ink-soft"> {sale.variationName}</span>
      )}
    </>
  );
}

function SoldPrice({
  view: { soldPrice },
  pendingText,
}: ViewInputs & { readonly pendingText: string }) {
  const { amountText, isVoided } = soldPrice;
  return amountText === null ? (
    <span className="text-xs text-ink-faint">{pendingText}</span>
  ) : (
    <span className={cn('font-semibold tabular-nums', isVoided && 'text-ink-faint')}>
      {amountText}
    </span>
  );
}

function TradeBadge({ view: { tradeBadge } }: ViewInputs) {
  return (
    <StatusBadge label={tradeBadge.label} tone={BADGE_TONE_OF_STATUS_COLOR[tradeBadge.color]} />
  );
}

function Platform({
  view: { sale },
  nameClassName,
}: ViewInputs & { readonly nameClassName?: string }) {
  return (
    <span className="flex min-w-0 items-center gap-1.5">
      <PlatformLogo platform={sale} isDecorative />
      <span className={cn('truncate', nameClassName)}>{sale.platformName}</span>
    </span>
  );
}

function Caution({ view: { cautionText } }: ViewInputs) {
  return (
    cautionText && (
      <span className="flex items-center gap-1 text-xs text-warning">
        <TriangleAlertIcon aria-hidden="true" className="size-3.5 shrink-0" />
        {cautionText}
      </span>
    )
  );
}

function Chevron({ isOpen, className }: { readonly isOpen: boolean; readonly className?: string }) {
  return (
    <ChevronDownIcon
      aria-hidden="true"
      className={cn(
        'size-4 shrink-0 transition-transform duration-200',
        isOpen && 'rotate-180',
        className,
      )}
    />
  );
}
