import { expect, test, vi } from 'vitest';
import { type SaveAnswer, SaveEnd, SaveRequest } from './savedField.ts';
import { SavingAccount } from './savingAccount.ts';
import { SavingAccounts } from './savingAccounts.ts';

/** A page that shows the price of a product, which is 1. Closing the page leaves the price. */
function openPage(
  accounts: SavingAccounts,
  {
    send = () => SaveEnd.SAVED,
    tellUnsaved = vi.fn(),
    isSavedByButton = false,
  }: {
    readonly send?: (value: number) => SaveAnswer | Promise<SaveAnswer>;
    readonly tellUnsaved?: () => void;
    readonly isSavedByButton?: boolean;
  } = {},
) {
  const product = accounts.recordOf('product:7', () => ({ kept: null, tellUnsaved }));
  const price = product.account.fieldOf<number>('price');
  const leave = () => {
    const text = isSavedByButton ? null : price.textAtLeaving();
    if (text === null) return;
    const read = { value: 1, readingNumber: 0 };
    const request = new SaveRequest(() => send(Number(text)));
    price.save({ value: Number(text), read, lane: 'price', textOf: String, request });
  };
  const closePage = accounts.open('product:7', product);
  const closeField = product.account.addOpenField('price', leave, isSavedByButton);
  return {
    ...product,
    price,
    close: () => {
      closePage();
      closeField();
    },
  };
}

test('what a closed page could not save stands there when it opens again', async () => {
  const accounts = new SavingAccounts();
  const tellUnsaved = vi.fn();
  const notice = { text: '', errorNumber: 'E-SCREEN-101' };
  const page = openPage(accounts, {
    send: () => ({ end: SaveEnd.NOT_REACHED, notice }),
    tellUnsaved,
  });
  page.price.enterText('2', '1');
  page.close();
  expect(await accounts.flush()).toBe(false);
  expect(tellUnsaved).toHaveBeenCalledExactlyOnceWith('price', notice);

  const reopened = openPage(accounts);
  expect(reopened.price.typedText()).toBe('2');
});

test('that something is not saved is taken back once all of it is', async () => {
  const takeBackUnsaved = vi.fn();
  const account = new SavingAccount({ tellUnsaved: () => {}, takeBackUnsaved });
  const save = (fieldId: string, end: SaveEnd) => {
    const read = { value: 1, readingNumber: 0 };
    const request = new SaveRequest(() => end);
    account.fieldOf<number>(fieldId).save({ value: 2, read, lane: '', textOf: String, request });
    return account.flush();
  };
  await save('price', SaveEnd.REFUSED);
  await save('name', SaveEnd.REFUSED);
  await save('price', SaveEnd.SAVED);
  expect(takeBackUnsaved).not.toHaveBeenCalled();
  await save('name', SaveEnd.SAVED);
  expect(takeBackUnsaved).toHaveBeenCalledOnce();
});

test('only a text that waits for its button goes with its page', async () => {
  const accounts = new SavingAccounts();
  const page = openPage(accounts, { isSavedByButton: true });
  // As the page of the next product does.
  accounts.hold(
    'product:7',
    accounts.recordOf('product:7', () => ({ kept: null, tellUnsaved: vi.fn() })),
  );
  page.price.enterText('2', '1');
  expect(page.account.hasTextAwaitingButton()).toBe(true);
  page.close();
  expect(await accounts.flush()).toBe(true);
  expect(openPage(accounts).price.typedText()).toBeNull();
});

test('once the login has ended nothing is sent or told', async () => {
  const accounts = new SavingAccounts();
  const tellUnsaved = vi.fn();
  const answer = Promise.withResolvers<SaveEnd>();
  const send = vi.fn(() => answer.promise);
  const page = openPage(accounts, { send, tellUnsaved });
  page.price.enterText('2', '1');
  void accounts.flush();
  page.price.enterText('3', '2');
  void accounts.flush();
  expect(accounts.endLogin()).toBe(true);
  expect(accounts.endLogin()).toBe(false);
  answer.resolve(SaveEnd.REFUSED);
  page.close();
  await page.account.flush();
  expect(send).toHaveBeenCalledExactlyOnceWith(2);
  expect(tellUnsaved).not.toHaveBeenCalled();
});

test('a listing waits for the photos, and gives way to a withdrawal meanwhile', async () => {
  const account = new SavingAccount({ tellUnsaved: () => {} });
  const photo = Promise.withResolvers<void>();
  const calls: string[] = [];
  const list = async () => calls.push('listed');
  void account.enqueue('photos', () => photo.promise.then(() => void calls.push('photo')));
  const overtaken = account.listing(list);
  account.tellWithdrawal();
  const lastPress = account.listing(list);
  photo.resolve();
  expect(await overtaken).toMatchObject({ isSent: false });
  expect(await lastPress).toMatchObject({ isSent: true });
  expect(calls).toEqual(['photo', 'listed']);
});

test('stocks that are listed as they are saved wait for all but each other', async () => {
  const account = new SavingAccount({ tellUnsaved: () => {} });
  const price = Promise.withResolvers<void>();
  const calls: string[] = [];
  void account.enqueue('content', () => price.promise);
  const listed = ['red', 'blue'].map((fieldId) =>
    account.enqueue(fieldId, () =>
      account.listing(async () => calls.push(fieldId), { fieldId, lane: fieldId }),
    ),
  );
  await Promise.resolve();
  expect(calls).toEqual([]);
  price.resolve();
  await Promise.all(listed);
  expect(calls).toEqual(['red', 'blue']);
});
