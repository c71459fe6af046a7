import { PackageOpenIcon } from 'lucide-react';
import { useMemo, useState } from 'react';
import { Link } from 'react-router';
import {
  CardTableBoxLook,
  CardTableDensity,
  CardTableItemLook,
  CardTablePlace,
  CardTableShownIn,
  CardTableSortDirection,
  CardTableSwitchWidth,
  CardTableYielding,
} from '#screens/catalogue/lists/cardTablePolicy.ts';
import {
  PLATFORM_MARK_LEGEND_LINES,
  platformMarkLookOf,
} from '#screens/catalogue/platforms/platformMarkLook.ts';
import { Checkbox } from '#screens/kit/basics/Checkbox.tsx';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { StatusBadge } from '#screens/kit/conditions/StatusBadge.tsx';
import { EmptyState } from '#screens/kit/layouts/EmptyState.tsx';
import { ListingPhoto } from '#screens/kit/photos/ListingPhoto.tsx';
import {
  PlatformMark,
  PlatformMarkList,
  PlatformMarkSize,
} from '#screens/kit/platforms/PlatformMark.tsx';
import { SAMPLE_PHOTOS } from '#screens/kit/samples/samplePhotos.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { CardTable } from './CardTable.tsx';
import type { CardTableColumn, CardTableSelection } from './cardTableInputs.ts';
import {
  Table,
  TableBody,
  TableCaption,
  TableCell,
  TableFooter,
  TableHead,
  TableHeader,
  TableRow,
} from './Table.tsx';

export const samples = declareScreenSamples('tables', '表とカードの表', [
  sampleScene(StandardSampleScene.EMPTY, '読み込み中と 0 件', () => (
    <div className="flex flex-col gap-8">
      <ProductList products={[]} isLoading />
      <ProductList products={[]} />
      <Settlements settlements={[]} isLoading />
    </div>
  )),
  sampleScene(StandardSampleScene.TYPICAL, '商品と売上', () => (
    <div className="flex flex-col gap-8">
      <ProductList products={PRODUCTS} />
      <Settlements settlements={SETTLEMENTS} />
      <PlainTable />
    </div>
  )),
  sampleScene(StandardSampleScene.EDGE, '長い名前・狭い箱・押せる行', () => (
    <div className="flex flex-col gap-8">
      <Settlements settlements={LONG_SETTLEMENTS} />
      <PressableSales />
      <Mismatches />
    </div>
  )),
]);

type Product = {
  readonly id: string;
  readonly name: string;
  readonly sku: string;
  readonly price: string;
  readonly stock: number;
  readonly photo: string | null;
  readonly note: string | null;
};

const PRODUCTS: readonly Product[] = [
  {
    id: '1',
    name: 'ウール混 チェスターコート ネイビー M',
    sku: 'COAT-012',
    price: '¥8,800',
    stock: 1,
    photo: SAMPLE_PHOTOS.coat,
    note: null,
  },
  {
    id: '2',
    name: 'コーデュロイ ワイドパンツ ベージュ 秋冬 ウエストゴム 一度だけ着用しました',
    sku: 'PANTS-204',
    price: '¥3,200',
    stock: 2,
    photo: SAMPLE_PHOTOS.shoes,
    note: 'ラクマで出品に失敗しました',
  },
  {
    id: '3',
    name: 'ハンドメイド 陶器のマグカップ',
    sku: 'MUG-7',
    price: '¥1,980',
    stock: 0,
    photo: null,
    note: null,
  },
];

const isCardOnly = { shownIn: CardTableShownIn.CARD_ONLY };
const isTableOnly = { shownIn: CardTableShownIn.TABLE_ONLY };

const PRODUCT_COLUMNS: readonly CardTableColumn<Product>[] = [
  {
    columnName: 'image',
    heading: '画像',
    place: CardTablePlace.HEADING,
    ...isTableOnly,
    valueOf: (product) => <ListingPhoto imageUrl={product.photo} sizeClass="size-10" />,
  },
  {
    columnName: 'name',
    heading: '商品名',
    place: CardTablePlace.HEADING,
    ...isTableOnly,
    isSubjectHeading: true,
    cellClassName: 'w-full min-w-48 whitespace-normal',
    valueOf: (product) => (
      <>
        <ProductLink product={product} />
        <Note product={product} />
      </>
    ),
  },
  {
    columnName: 'marks',
    heading: 'フリマ',
    place: CardTablePlace.BODY,
    ...isTableOnly,
    valueOf: () => <Marks />,
  },
  {
    columnName: 'price',
    heading: '価格',
    place: CardTablePlace.BODY,
    ...isTableOnly,
    headClassName: 'text-right',
    cellClassName: 'text-right tabular-nums',
    valueOf: (product) => product.price,
  },
  {
    columnName: 'stock',
    heading: '在庫',
    place: CardTablePlace.BODY,
    ...isTableOnly,
    headClassName: 'text-right',
    cellClassName: 'text-right tabular-nums',
    valueOf: (product) => product.stock,
  },
  {
    columnName: 'sku',
    heading: 'SKU',
    place: CardTablePlace.DETAIL,
    ...isTableOnly,
    yielding: CardTableYielding.FIRST,
    cellClassName: 'text-ink-faint',
    valueOf: (product) => product.sku,
  },
  {
    columnName: 'reactions',
    heading: '反応',
    place: CardTablePlace.DETAIL,
    ...isTableOnly,
    yielding: CardTableYielding.SECOND,
    cellClassName: 'text-ink-faint',
    valueOf: ({ stock }) => `いいね ${stock * 12} / 閲覧 ${stock * 120} / コメント ${stock}`,
  },
  {
    columnName: 'state',
    heading: '状態',
    place: CardTablePlace.BODY,
    ...isTableOnly,
    valueOf: (product) => <State product={product} />,
  },
  {
    columnName: 'cardPhoto',
    heading: '写真',
    place: CardTablePlace.PHOTO,
    ...isCardOnly,
    valueOf: (product) => <ListingPhoto imageUrl={product.photo} sizeClass="size-20" />,
  },
  {
    columnName: 'cardTitle',
    heading: '商品名',
    place: CardTablePlace.TITLE,
    ...isCardOnly,
    valueOf: (product) => <ProductLink product={product} coversCard />,
  },
  {
    columnName: 'cardFigures',
    heading: '価格と在庫',
    place: CardTablePlace.FIGURES,
    ...isCardOnly,
    valueOf: (product) => (
      <span className="flex items-center gap-3 tabular-nums">
        <b>{product.price}</b>在庫 {product.stock}
        <span className="ml-auto">
          <State product={product} />
        </span>
      </span>
    ),
  },
  {
    columnName: 'cardMarks',
    heading: 'フリマ',
    place: CardTablePlace.MARKS,
    ...isCardOnly,
    valueOf: () => <Marks />,
  },
  {
    columnName: 'cardNote',
    heading: '手を打つこと',
    place: CardTablePlace.NOTE,
    ...isCardOnly,
    valueOf: (product) => product.note && <Note product={product} />,
  },
];

const PLATFORMS = [
  { platformCode: 'MERCARI', platformName: 'メルカリ' },
  { platformCode: 'MERCARI_SHOPS', platformName: 'メルカリShops' },
  { platformCode: 'RAKUMA', platformName: 'ラクマ' },
  { platformCode: 'YAHOO_FURIMA', platformName: 'Yahoo!フリマ' },
  { platformCode: 'YAHOO_AUCTION', platformName: 'Yahoo!オークション' },
];

function Marks() {
  return (
    <PlatformMarkList listLabel="フリマごとの出品の状態">
      {PLATFORMS.map((platform, position) => {
        const line = PLATFORM_MARK_LEGEND_LINES[position];
        return (
          line && (
            <PlatformMark
              key={platform.platformCode}
              platform={platform}
              look={platformMarkLookOf(line.sampleFacts)}
              stateText={line.title}
              size={PlatformMarkSize.ROW}
            />
          )
        );
      })}
    </PlatformMarkList>
  );
}

function ProductLink({
  product,
  coversCard = false,
}: {
  readonly product: Product;
  readonly coversCard?: boolean;
}) {
  return (
    <Link
      to={`/screens/listing/${product.id}`}
      className={`line-clamp-2 font-medium ${coversCard ? 'after:absolute after:inset-0' : 'hover:underline'}`}
    >
      {product.name}
    </Link>
  );
}

function Note({ product }: { readonly product: Product }) {
  return product.note && <span className="text-xs text-danger">{product.note}</span>;
}

function State({ product }: { readonly product: Product }) {
  return product.stock > 0 ? (
    <StatusBadge label="出品中" tone="success" />
  ) : (
    <StatusBadge label="売り切れ" tone="neutral" />
  );
}

function ProductList({
  products,
  isLoading,
}: {
  readonly products: readonly Product[];
  readonly isLoading?: boolean;
}) {
  const [selectedIds, setSelectedIds] = useState<ReadonlySet<string>>(new Set(['2']));
  const selection = useMemo<CardTableSelection<Product>>(() => {
    const isSubjectSelected = ({ id }: Product) => selectedIds.has(id);
    return {
      headCell: (
        <Checkbox
          aria-label="このページを全部選ぶ"
          checked={selectedIds.size === products.length && 'indeterminate'}
          onCheckedChange={(isChecked) =>
            setSelectedIds(new Set(isChecked ? products.map(({ id }) => id) : []))
          }
        />
      ),
      cardLabel: 'このページを全部選ぶ',
      isSubjectSelected,
      rowCellOf: (product) => (
        <Checkbox
          aria-label={`${product.name}を選ぶ`}
          checked={isSubjectSelected(product)}
          onCheckedChange={(isChecked) =>
            setSelectedIds((ids) => {
              const changed = new Set(ids);
              if (isChecked) changed.add(product.id);
              else changed.delete(product.id);
              return changed;
            })
          }
        />
      ),
    };
  }, [products, selectedIds]);
  return (
    <CardTable
      subjects={products}
      subjectIdentityOf={({ id }) => id}
      columns={PRODUCT_COLUMNS}
      selection={selection}
      itemLook={CardTableItemLook.LINED_WITH_PHOTO}
      density={CardTableDensity.COMPACT}
      box={{ look: CardTableBoxLook.FRAMED, scrollHeight: 300 }}
      headClassName="sticky top-0 z-band bg-white"
      isLoading={isLoading}
      emptyContent={
        <EmptyState
          icon={<PackageOpenIcon />}
          title="商品はまだありません"
          description="写真から商品を作るか、フリマの出品を取り込むと、ここに並びます。"
        />
      }
    />
  );
}

type Settlement = {
  readonly id: string;
  readonly date: string;
  readonly platform: string;
  readonly name: string;
  readonly kind: string;
  readonly amounts: readonly [sales: string, fee: string, shipping: string, profit: string];
};

const SETTLEMENTS: readonly Settlement[] = [
  {
    id: '1',
    date: '10/3',
    platform: 'メルカリ',
    name: 'ウール混 チェスターコート',
    kind: '売上',
    amounts: ['¥8,800', '¥880', '¥850', '¥7,070'],
  },
  {
    id: '2',
    date: '10/1',
    platform: 'Yahoo!オークション',
    name: '陶器のマグカップ',
    kind: '取消',
    amounts: ['−¥1,980', '−¥198', '¥0', '−¥1,782'],
  },
];

const LONG_SETTLEMENTS: readonly Settlement[] = [
  {
    id: '1',
    date: '2026/10/03',
    platform: 'とても名前の長いフリマのショップ',
    name: 'https://example.com/a-name-without-any-break/0123456789012345678901234567890123456789',
    kind: '売上',
    amounts: ['¥1,234,567,890', '¥123,456,789', '¥0', '¥1,111,111,101'],
  },
];

function Settlements({
  settlements,
  isLoading,
}: {
  readonly settlements: readonly Settlement[];
  readonly isLoading?: boolean;
}) {
  const [direction, setDirection] = useState(CardTableSortDirection.DESCENDING);
  const columns = useMemo<readonly CardTableColumn<Settlement>[]>(() => {
    const amount = (position: 0 | 1 | 2 | 3, heading: string, place: CardTablePlace) => ({
      columnName: heading,
      heading,
      cardLabel: heading,
      place,
      headClassName: 'text-right',
      cellClassName: 'text-right tabular-nums',
      valueOf: (settlement: Settlement) => settlement.amounts[position],
    });
    return [
      {
        columnName: 'date',
        heading: '日付',
        place: CardTablePlace.HEADING,
        sort: {
          direction,
          onSort: () =>
            setDirection(
              direction === CardTableSortDirection.ASCENDING
                ? CardTableSortDirection.DESCENDING
                : CardTableSortDirection.ASCENDING,
            ),
        },
        valueOf: ({ date }) => date,
      },
      {
        columnName: 'platform',
        heading: 'フリマ',
        place: CardTablePlace.HEADING,
        sort: { direction: null, onSort: () => {} },
        valueOf: ({ platform }) => platform,
      },
      {
        columnName: 'kind',
        heading: '種別',
        cardLabel: '種別',
        place: CardTablePlace.BODY,
        valueOf: ({ kind }) => kind,
      },
      {
        columnName: 'name',
        heading: '商品名',
        place: CardTablePlace.HEADING,
        isSubjectHeading: true,
        cellClassName: 'max-w-72 min-w-40 whitespace-normal wrap-anywhere',
        valueOf: ({ name }) => name,
      },
      amount(0, '売上', CardTablePlace.BODY),
      amount(1, '販売手数料', CardTablePlace.DETAIL),
      amount(2, '送料', CardTablePlace.DETAIL),
      amount(3, '販売利益', CardTablePlace.BODY),
    ];
  }, [direction]);
  return (
    <CardTable
      subjects={settlements}
      subjectIdentityOf={({ id }) => id}
      columns={columns}
      box={{ look: CardTableBoxLook.FRAMED }}
      isLoading={isLoading}
    />
  );
}

function PressableSales() {
  const [openedId, setOpenedId] = useState<string | null>(null);
  const columns = useMemo<readonly CardTableColumn<Settlement>[]>(
    () => [
      {
        columnName: 'name',
        heading: '商品',
        place: CardTablePlace.TITLE,
        cellClassName: 'w-full',
        valueOf: ({ id, name }) => (
          <>
            {name}
            {id === openedId && <p className="text-xs text-ink-faint">発送まで 2 日です。</p>}
          </>
        ),
      },
      {
        columnName: 'price',
        heading: '売れた価格',
        place: CardTablePlace.FIGURES,
        valueOf: ({ amounts }) => amounts[0],
      },
    ],
    [openedId],
  );
  const toggle = ({ id }: Settlement) => setOpenedId(id === openedId ? null : id);
  return (
    <CardTable
      subjects={SETTLEMENTS}
      subjectIdentityOf={({ id }) => id}
      columns={columns}
      itemLook={CardTableItemLook.LINED_WITH_PHOTO}
      box={{ look: CardTableBoxLook.FRAMED }}
      rowPressInTableForm={{ rowNameOf: ({ name }) => `${name}の詳しく`, onPress: toggle }}
      onSubjectPress={toggle}
    />
  );
}

const MISMATCHES = [
  { label: '価格', selvio: '¥8,800', platform: '¥8,500' },
  { label: '商品の状態', selvio: '目立った傷や汚れなし', platform: 'やや傷や汚れあり' },
];

function Mismatches() {
  return (
    <div className="max-w-100">
      <CardTable
        box={{ look: CardTableBoxLook.FRAMED }}
        subjects={MISMATCHES}
        subjectIdentityOf={({ label }) => label}
        columns={[
          {
            columnName: 'label',
            heading: '',
            cardLabel: '項目',
            place: CardTablePlace.HEADING,
            valueOf: ({ label }) => label,
          },
          {
            columnName: 'selvio',
            heading: 'Selvio',
            cardLabel: 'Selvio',
            place: CardTablePlace.BODY,
            valueOf: ({ selvio }) => selvio,
          },
          {
            columnName: 'platform',
            heading: 'メルカリ',
            cardLabel: 'メルカリ',
            place: CardTablePlace.BODY,
            valueOf: ({ platform }) => platform,
          },
        ]}
        switchWidth={CardTableSwitchWidth.NARROW}
        hasItemLines={false}
      />
    </div>
  );
}

function PlainTable() {
  return (
    <div className={cn(surfaceClass, 'overflow-clip')}>
      <Table>
        <TableCaption>9 月の集計</TableCaption>
        <TableHeader>
          <TableRow>
            <TableHead>フリマ</TableHead>
            <TableHead className="text-right">件数</TableHead>
            <TableHead className="text-right">売上</TableHead>
          </TableRow>
        </TableHeader>
        <TableBody>
          <TableRow>
            <TableCell>メルカリ</TableCell>
            <TableCell className="text-right tabular-nums">12</TableCell>
            <TableCell className="text-right tabular-nums">¥48,200</TableCell>
          </TableRow>
          <TableRow data-state="selected">
            <TableCell>Yahoo!オークション</TableCell>
            <TableCell className="text-right tabular-nums">3</TableCell>
            <TableCell className="text-right tabular-nums">¥9,100</TableCell>
          </TableRow>
        </TableBody>
        <TableFooter>
          <TableRow>
            <TableCell>合計</TableCell>
            <TableCell className="text-right tabular-nums">15</TableCell>
            <TableCell className="text-right tabular-nums">¥57,300</TableCell>
          </TableRow>
        </TableFooter>
      </Table>
    </div>
  );
}
