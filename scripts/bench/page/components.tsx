import '#renderer/styles/application.css';
import { useMemo, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { MemoryRouter } from 'react-router';
import { SearchableChoicesStateKind } from '#screens/catalogue/choices/searchableChoices.ts';
import { CardTablePlace } from '#screens/catalogue/lists/cardTablePolicy.ts';
import {
  PlatformMarkState,
  platformMarkLookOf,
} from '#screens/catalogue/platforms/platformMarkLook.ts';
import { Input } from '#screens/kit/basics/Input.tsx';
import { SearchableChoiceField } from '#screens/kit/choicePickers/SearchableChoiceField.tsx';
import { StockField } from '#screens/kit/fields/StockField.tsx';
import { YenAmount } from '#screens/kit/fields/YenAmount.tsx';
import { PlatformMark } from '#screens/kit/platforms/PlatformMark.tsx';
import { CardTable } from '#screens/kit/tables/CardTable.tsx';
import type { CardTableColumn } from '#screens/kit/tables/cardTableInputs.ts';

type Product = { readonly id: string; readonly name: string; readonly price: number };

const PLATFORMS = ['MERCARI', 'MERCARI_SHOPS', 'RAKUMA', 'YAHOO_FURIMA', 'YAHOO_AUCTION'];
const ON_SALE = platformMarkLookOf({
  state: PlatformMarkState.ON_SALE,
  needsAttention: false,
  needsLogin: false,
  isListedElsewhere: false,
});

const PRODUCTS: readonly Product[] = Array.from({ length: 200 }, (_, place) => ({
  id: String(place),
  name: `ウール混 チェスターコート ネイビー ${place}`,
  price: 1000 + place,
}));

const COLUMNS: readonly CardTableColumn<Product>[] = [
  {
    columnName: 'name',
    heading: '商品名',
    place: CardTablePlace.TITLE,
    isSubjectHeading: true,
    valueOf: ({ name }) => name,
  },
  {
    columnName: 'platforms',
    heading: '出品先',
    place: CardTablePlace.BODY,
    valueOf: () => (
      <span className="flex gap-1">
        {PLATFORMS.map((platformCode) => (
          <PlatformMark
            key={platformCode}
            platform={{ platformCode, platformName: platformCode }}
            look={ON_SALE}
            stateText="販売中"
          />
        ))}
      </span>
    ),
  },
  {
    columnName: 'price',
    heading: '価格',
    place: CardTablePlace.BODY,
    valueOf: ({ price }) => <YenAmount amount={price} />,
  },
  {
    columnName: 'stock',
    heading: '在庫',
    place: CardTablePlace.BODY,
    valueOf: () => <StockField readStock={1} onStockChange={() => {}} />,
  },
];

const BRANDS = Array.from({ length: 5000 }, (_, place) => ({
  choiceValue: String(place),
  label: `ブランド ${place}`,
  supplementText: `ブランドノカナ・BRAND ${place}`,
  groupLabel: null,
}));

function ProductTable() {
  const [searchText, setSearchText] = useState('');
  const shown = useMemo(
    () => PRODUCTS.filter(({ name }) => name.includes(searchText)),
    [searchText],
  );
  return (
    <>
      <Input
        aria-label="商品を探す"
        value={searchText}
        onChange={({ target }) => setSearchText(target.value)}
      />
      <CardTable subjects={shown} subjectIdentityOf={({ id }) => id} columns={COLUMNS} />
    </>
  );
}

function BrandPicker() {
  const [chosenValue, setChosenValue] = useState<string | null>(null);
  return (
    <SearchableChoiceField
      label="ブランド"
      accessibleName="ブランド"
      fieldLabel="ブランド"
      chosenValue={chosenValue}
      choicesState={{ kind: SearchableChoicesStateKind.CHOOSABLE, choices: BRANDS }}
      onChoose={setChosenValue}
    />
  );
}

const root = document.getElementById('root');
if (root) {
  createRoot(root).render(
    <MemoryRouter>{location.hash === '#table' ? <ProductTable /> : <BrandPicker />}</MemoryRouter>,
  );
}
