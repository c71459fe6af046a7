import { useEffect } from 'react';
import { Toaster } from 'sonner';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { SavingAccounts } from '#screens/catalogue/saving/savingAccounts.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { MoneyField } from '#screens/kit/fields/MoneyField.tsx';
import { SavingAccountsProvider } from '#screens/kit/saving/useSavingAccounts.ts';
import { sampleLinkedProductWith } from '#screens/listingLinks/sampleLinkedProduct.ts';
import { SELLER_ID_STORAGE_NAME } from '#screens/session/selvioLogin/selvioLogin.ts';
import {
  ProductContentSaveQueuesProvider,
  useProductRecord,
} from './ProductContentSaveQueuesProvider.tsx';
import { productSavingPlacesOf } from './productSavingPlaces.ts';

const onCommit = vi.fn();

function PriceOfProduct() {
  const product = { ...sampleLinkedProductWith({}), name: 'キャップ' };
  const { account, reading } = useProductRecord(5, {
    readProduct: async () => ({ kind: ServerAnswerKind.DONE, doneBody: product }),
  });
  useEffect(() => void reading.reread(), [reading]);
  const savingPlace = productSavingPlacesOf(account).basePrice;
  return (
    <MoneyField aria-label="価格" readPrice={1800} onCommit={onCommit} savingPlace={savingPlace} />
  );
}

const Screens = ({ children }: { readonly children?: React.ReactNode }) => (
  <SavingAccountsProvider value={new SavingAccounts()}>
    <ProductContentSaveQueuesProvider>{children}</ProductContentSaveQueuesProvider>
  </SavingAccountsProvider>
);

test('a price that a phone is put away with is told as unsaved, also when its page was dropped', async () => {
  localStorage.setItem(SELLER_ID_STORAGE_NAME, '1');
  onTestFinished(() => localStorage.removeItem(SELLER_ID_STORAGE_NAME));
  const touchScreen = { ...matchMedia('all'), matches: true, addEventListener: () => {} };
  vi.spyOn(window, 'matchMedia').mockReturnValue(touchScreen);
  const visibility = vi.spyOn(document, 'visibilityState', 'get');
  const turn = (state: DocumentVisibilityState) => {
    visibility.mockReturnValue(state);
    document.dispatchEvent(new Event('visibilitychange'));
  };
  draw(<Toaster />);
  draw(
    <Screens>
      <PriceOfProduct />
    </Screens>,
  );
  const reminder = page.getByText('入力中の内容は、まだ保存していません');

  await page.getByLabelText('価格').fill('1500');
  turn('hidden');
  turn('visible');
  await expect.element(reminder).toBeVisible();
  expect(onCommit).not.toHaveBeenCalled();

  turn('hidden');
  draw(<Screens />);
  await expect.element(page.getByText('「キャップ」の変更を保存できませんでした')).toBeVisible();

  turn('visible');
  await page.getByLabelText('価格').click();
  (document.activeElement as HTMLElement).blur();
  await expect.poll(() => onCommit.mock.calls).toEqual([[1500, 'FIELD_LEFT']]);
  turn('hidden');
  turn('visible');
  await expect.element(reminder).not.toBeInTheDocument();
  visibility.mockRestore();
});
