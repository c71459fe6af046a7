import { afterEach, expect, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { StockSaveOutcome } from '#screens/catalogue/fields/stockFieldPolicy.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import type { SavingPlace } from '#screens/kit/saving/useSavingPlace.ts';
import { StockField } from './StockField.tsx';
import type { StockSavingInputs } from './useStockSaving.ts';

const number = page.getByRole('textbox', { name: '在庫数' });
const increase = page.getByRole('button', { name: '在庫を 1 増やす' });

afterEach(() => {
  vi.restoreAllMocks();
});

type DrawnStockField = ReturnType<typeof drawStockField>;

/** A stock field whose pauses end and whose changes are answered when the test says so. */
function drawStockField(readStock: number, savingPlace?: SavingPlace) {
  const pauses = new Set<() => void>();
  const answers: ((outcome: StockSaveOutcome) => void)[] = [];
  const onStockChange = vi.fn<StockSavingInputs['onStockChange']>(() => {
    const { promise, resolve } = Promise.withResolvers<StockSaveOutcome>();
    answers.push(resolve);
    return promise;
  });
  const saveClock = {
    waitThen: (_milliseconds: number, action: () => void) => {
      pauses.add(action);
      return () => pauses.delete(action);
    },
  };
  const elementOf = (stock: number, readRevision: number) => (
    <>
      <StockField
        readStock={stock}
        readRevision={readRevision}
        onStockChange={onStockChange}
        saveClock={saveClock}
        savingPlace={savingPlace}
      />
      <button type="button">次へ</button>
    </>
  );
  let revision = 0;
  const drawAnew = draw(elementOf(readStock, revision));
  return {
    changes: () => onStockChange.mock.calls.map(([change]) => change),
    endPause: () => {
      for (const action of [...pauses]) {
        pauses.delete(action);
        action();
      }
    },
    answer: async (outcome: StockSaveOutcome) => {
      answers.shift()?.(outcome);
      await Promise.resolve();
      await Promise.resolve();
    },
    read: (stock: number) => {
      revision += 1;
      drawAnew(elementOf(stock, revision));
    },
    /** The answer to a read that began before the last change was answered. */
    readLate: (stock: number) => drawAnew(elementOf(stock, revision)),
    remove: () => drawAnew(null),
  };
}

test.each([1, 12])(
  'what is typed after a press beside a stock of %i replaces it',
  async (stock) => {
    const { changes, endPause } = drawStockField(stock);
    await number.click({ position: { x: 2, y: 10 } });
    await userEvent.keyboard('5');
    endPause();
    expect(changes()).toEqual([{ kind: 'CHANGE_STOCK', stockBefore: stock, stockAfter: 5 }]);
  },
);

test.each([
  ['a pause', async (field: DrawnStockField) => field.endPause()],
  ['Enter', () => userEvent.keyboard('{Enter}')],
  ['leaving the field', () => page.getByRole('button', { name: '次へ' }).click()],
  ['the removal of the field', async (field: DrawnStockField) => field.remove()],
])('a typed stock is saved once, at %s', async (_name, end) => {
  const field = drawStockField(5);
  await number.fill('');
  await userEvent.type(number, '12');
  expect(field.changes()).toEqual([]);
  await end(field);
  expect(field.changes()).toEqual([changeOf(5, 12)]);
  field.endPause();
  expect(field.changes()).toHaveLength(1);
});

test('quick presses are saved together, the first one of an empty stock at once', async () => {
  const field = drawStockField(5);
  await number.click();
  for (let press = 0; press < 3; press += 1) await increase.click();
  expect(field.changes()).toEqual([]);
  field.endPause();
  expect(field.changes()).toEqual([changeOf(5, 8)]);

  const emptyField = drawStockField(0);
  await increase.last().click();
  expect(emptyField.changes()).toEqual([{ kind: 'RESTORE_FROM_ZERO', stockAfter: 1 }]);
});

test('leaving for another application decides nothing, the pause goes on', async () => {
  const field = drawStockField(5);
  await number.fill('12');
  vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  input().blur();
  expect(field.changes()).toEqual([]);
  field.endPause();
  expect(field.changes()).toEqual([changeOf(5, 12)]);
});

test('Enter ends the typing, so that a phone puts its keyboard away', async () => {
  drawStockField(5);
  await number.fill('6');
  await userEvent.keyboard('{Enter}');
  await expect.element(number).not.toHaveFocus();
});

test('a refused stock keeps its text and its notice until it can be read', async () => {
  const field = drawStockField(5);
  await number.fill('5個');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('エラー番号 E-SCREEN-263')).toBeInTheDocument();
  field.read(9);
  expect(input().value).toBe('5個');
  await number.fill('5');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  expect(field.changes()).toEqual([]);
  await expect.element(number).toHaveValue('9');
});

test.each([5, 0])(
  'a stock of %s stands there again when it could not be changed',
  async (stock) => {
    const field = drawStockField(stock);
    await number.fill('8');
    await userEvent.keyboard('{Enter}');
    await field.answer(StockSaveOutcome.NOT_SAVED);
    await expect.element(number).toHaveValue(String(stock));
  },
);

test('a stock that was restored is then changed, not restored again', async () => {
  const field = drawStockField(0);
  await increase.click();
  await field.answer(StockSaveOutcome.SAVED);
  await increase.click();
  field.endPause();
  expect(field.changes().slice(1)).toEqual([changeOf(1, 2)]);
});

test('a stock that is restored by mistake is taken back', async () => {
  const field = drawStockField(0);
  await increase.click();
  await number.fill('0');
  await userEvent.keyboard('{Enter}');
  expect(field.changes()).toHaveLength(1);
  await field.answer(StockSaveOutcome.SAVED);
  expect(field.changes().slice(1)).toEqual([changeOf(1, 0)]);
});

test.each([
  [StockSaveOutcome.SAVED, [{ kind: 'RESTORE_FROM_ZERO', stockAfter: 1 }], '1'],
  [StockSaveOutcome.NOT_SAVED, [], '5'],
])('a stock is restored only once it is 0 (%s)', async (outcome, sent, shown) => {
  const field = drawStockField(5);
  await number.fill('0');
  await userEvent.keyboard('{Enter}');
  await increase.click();
  expect(field.changes()).toEqual([changeOf(5, 0)]);
  await field.answer(outcome);
  expect(field.changes().slice(1)).toEqual(sent);
  await expect.element(number).toHaveValue(shown);
});

test.each([
  ['is sent after it was saved', StockSaveOutcome.SAVED, [changeOf(6, 7)], '7'],
  ['is dropped when it was not', StockSaveOutcome.NOT_SAVED, [], '5'],
])('a change decided while another one is on its way %s', async (_name, outcome, sent, shown) => {
  const field = drawStockField(5);
  for (const stock of ['6', '7']) {
    await number.fill(stock);
    field.endPause();
  }
  field.read(5); // this reading left before the change arrived
  await expect.element(number).toHaveValue('7');
  expect(field.changes()).toEqual([changeOf(5, 6)]);
  await field.answer(outcome);
  field.read(outcome === StockSaveOutcome.SAVED ? 6 : 5);
  expect(field.changes().slice(1)).toEqual(sent);
  await expect.element(number).toHaveValue(shown);
});

test('a late answer of an earlier read does not bring back the stock from before', async () => {
  const field = drawStockField(5);
  await number.fill('6');
  field.endPause();
  await field.answer(StockSaveOutcome.SAVED);
  field.readLate(4);
  await expect.element(number).toHaveValue('6');
  field.read(5);
  await expect.element(number).toHaveValue('5');
});

test.each([
  ['', 6],
  [', also where another device has added an item', 7],
])('a change whose answer got lost does not count again%s', async (_, stockThen) => {
  const field = drawStockField(5);
  await number.fill('6');
  field.endPause();
  await field.answer(StockSaveOutcome.NOT_REACHED);
  for (const stock of ['6', '8']) {
    await number.fill(stock);
    field.endPause();
  }
  expect(field.changes()).toEqual([changeOf(5, 6)]);
  field.read(stockThen); // the change had arrived
  expect(field.changes().slice(1)).toEqual([changeOf(6, 8)]);
});

test('a field that is drawn anew knows the change that is on its way', async () => {
  const account = new SavingAccount({ tellUnsaved: () => {} });
  const field = drawStockField(5, { account, fieldId: 'stock', lane: 'stock' });
  await number.fill('12');
  field.remove();
  field.readLate(5);
  await expect.element(number).toHaveValue('12');
  await number.fill('13');
  field.endPause();
  await field.answer(StockSaveOutcome.SAVED);
  expect(field.changes()).toEqual([changeOf(5, 12), changeOf(12, 13)]);
});

test('a change that waits is sent even if the field is gone by then', async () => {
  const field = drawStockField(5);
  await number.fill('6');
  field.endPause();
  await number.fill('7');
  field.remove();
  expect(field.changes()).toHaveLength(1);
  await field.answer(StockSaveOutcome.SAVED);
  expect(field.changes()).toEqual([changeOf(5, 6), changeOf(6, 7)]);
});

test.each([
  [StockSaveOutcome.SAVED, 6, 6],
  [StockSaveOutcome.NOT_SAVED, 5, 5],
  // Refused since another window has added one. The seller typed over the 5.
  [StockSaveOutcome.NOT_SAVED, 6, 5],
])(
  'the answer %s leaves a half-typed number to the seller, also before a stock of %i',
  async (outcome, stockThen, stockBefore) => {
    const field = drawStockField(5);
    await number.fill('6');
    field.endPause();
    await number.fill('2');
    field.endPause(); // decided, and held back
    await number.fill('');
    await userEvent.keyboard('2');
    await field.answer(outcome);
    field.read(stockThen);
    await userEvent.keyboard('0');
    expect(field.changes()).toHaveLength(1);
    field.endPause();
    expect(field.changes().slice(1)).toEqual([changeOf(stockBefore, 20)]);
  },
);

test.each([
  ['12', StockSaveOutcome.SAVED, true],
  ['12', StockSaveOutcome.NOT_SAVED, false],
  ['5個', null, false],
])('who closes Selvio hears whether 「%s」 is saved (%s)', async (text, outcome, isSaved) => {
  const account = new SavingAccount({ tellUnsaved: () => {} });
  const field = drawStockField(5, { account, fieldId: 'stock', lane: 'stock' });
  await number.fill(text);
  const flushing = account.flush();
  if (outcome) await field.answer(outcome);
  expect(await flushing).toBe(isSaved);
});

test('a text that can not be read is told when it goes with its field', async () => {
  const tellUnsaved = vi.fn();
  const account = new SavingAccount({ tellUnsaved });
  const field = drawStockField(5, { account, fieldId: 'stock:1', lane: 'stock:1' });
  await number.fill('x3');
  await page.getByRole('button', { name: '次へ' }).click();
  expect(tellUnsaved).not.toHaveBeenCalled();
  field.remove();
  expect(tellUnsaved).toHaveBeenCalledExactlyOnceWith('stock:1', null);
});

test('nothing is saved or redrawn while an input method composes', async () => {
  const field = drawStockField(5);
  await number.fill('');
  await userEvent.keyboard('1');
  await compose('２');
  field.endPause();
  field.read(9);
  await compose('２０');
  field.endPause();
  expect(field.changes()).toEqual([]);
  expect(input().value).toBe('1２０');
  await cdp().send('Input.insertText', { text: '20' });
  expect(field.changes()).toEqual([]);
  field.endPause();
  expect(field.changes()).toEqual([changeOf(5, 120)]);
});

function input(): HTMLInputElement {
  return number.element() as HTMLInputElement; // the field's own input
}

function changeOf(stockBefore: number, stockAfter: number) {
  return { kind: 'CHANGE_STOCK', stockBefore, stockAfter };
}

function compose(text: string) {
  return cdp().send('Input.imeSetComposition', {
    text,
    selectionStart: text.length,
    selectionEnd: text.length,
  });
}
