import { useEffect, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { MemoryRouter, Route, Routes } from 'react-router';
import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import { SelvioAppFrameLayout } from '#screens/frame/appRoot/SelvioAppFrameLayout.tsx';
import { ClearableMoneyField, MoneyField } from '#screens/kit/fields/MoneyField.tsx';
import { useClearablePriceEntering } from '#screens/kit/fields/usePriceEntering.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import { useSavingAccounts } from '#screens/kit/saving/useSavingAccounts.ts';

export type Prices = { readonly basePrice: number; readonly platformPrice: number | null };

/** What the test places in the page. It keeps the prices. */
export type PriceKeeping = {
  readonly readPrices: () => Promise<Prices>;
  /** False stands for a save that didn't reach the server. */
  readonly savePrices: (prices: Partial<Prices>) => Promise<boolean>;
};

const { readPrices, savePrices } = globalThis as unknown as PriceKeeping; // placed by the test

/** The price fields of one product, in the frame of a logged-in seller. */
function PriceFields() {
  const accounts = useSavingAccounts();
  const [product] = useState(() =>
    accounts.recordOf('product:1', () => ({
      kept: new RecordReading(async () => ({ isRead: true, record: await readPrices() })),
      tellUnsaved: () => {},
    })),
  );
  useEffect(() => accounts.open('product:1', product), [accounts, product]);
  const { record, readingNumber } = useRecordReading(product.kept, product.account);
  const save = async (prices: Partial<Prices>) =>
    (await savePrices(prices)) ? SaveEnd.SAVED : SaveEnd.NOT_REACHED;
  const placeOf = (fieldId: string) => ({ account: product.account, fieldId, lane: 'price' });
  const platformPrice = useClearablePriceEntering(
    record?.platformPrice ?? null,
    (price) => save({ platformPrice: price }),
    readingNumber,
    placeOf('platform-price:1'),
  );
  if (!record) return null;
  return (
    <main className="flex max-w-sm flex-col gap-4 p-8">
      <MoneyField
        aria-label="基本価格"
        readPrice={record.basePrice}
        readRevision={readingNumber}
        onCommit={(basePrice) => save({ basePrice })}
        savingPlace={placeOf('base-price')}
      />
      <ClearableMoneyField aria-label="メルカリの価格" entering={platformPrice} commitsOnLeaving />
    </main>
  );
}

createRoot(document.body).render(
  <MemoryRouter>
    <Routes>
      <Route path="/" element={<SelvioAppFrameLayout />}>
        <Route index element={<PriceFields />} />
      </Route>
    </Routes>
  </MemoryRouter>,
);
