import { afterEach, expect, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import {
  type PriceCommitOccasion,
  PriceRangeSide,
} from '#screens/catalogue/fields/priceFieldPolicy.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import type { FieldSaveAnswer } from '#screens/kit/saving/useSavedField.ts';
import { OperationWindow } from '#screens/kit/windows/OperationWindow.tsx';
import { ClearableMoneyField, MoneyField } from './MoneyField.tsx';
import { useClearablePriceEntering } from './usePriceEntering.ts';

const field = page.getByRole('textbox', { name: '価格' });
const next = page.getByRole('button', { name: '次へ' });

afterEach(() => {
  vi.restoreAllMocks();
});

function drawMoneyField(readPrice: number) {
  const commit = vi.fn<(price: number, occasion: PriceCommitOccasion) => FieldSaveAnswer>();
  const elementOf = (price: number, readRevision: number) => (
    <>
      <MoneyField
        aria-label="価格"
        readPrice={price}
        readRevision={readRevision}
        onCommit={commit}
      />
      <button type="button">次へ</button>
    </>
  );
  let revision = 0;
  const drawAnew = draw(elementOf(readPrice, revision));
  return {
    commit,
    commits: commit.mock.calls,
    read: (price: number) => {
      revision += 1;
      drawAnew(elementOf(price, revision));
    },
    remove: () => drawAnew(null),
  };
}

function ClearableField({
  readPrice,
  readRevision,
  onCommit,
}: {
  readonly readPrice: number | null;
  readonly readRevision?: number;
  readonly onCommit: (price: number | null) => FieldSaveAnswer;
}) {
  return (
    <>
      <ClearableMoneyField
        aria-label="価格"
        entering={useClearablePriceEntering(readPrice, onCommit, readRevision)}
        placeholder="2,000"
        commitsOnLeaving
      />
      <button type="button">次へ</button>
    </>
  );
}

test('what is typed after Tab replaces the price, and Enter saves it', async () => {
  const { commits } = drawMoneyField(1200);
  await next.click();
  await userEvent.tab({ shift: true });
  await expect.element(field).toHaveValue('1200');
  await userEvent.keyboard('1500{Enter}');
  expect(commits).toEqual([[1500, 'FIELD_LEFT']]);
  await expect.element(field).toHaveValue('1,500');
});

test('what is typed after a press replaces the price, also as the lost save of the last one is found', async () => {
  const { commit, commits, read } = drawMoneyField(2500);
  const answer = Promise.withResolvers<SaveEnd>();
  commit.mockReturnValueOnce(answer.promise);
  await field.click();
  await userEvent.keyboard('5635{Tab}');
  await field.click();
  answer.resolve(SaveEnd.NOT_REACHED);
  await new Promise((resolve) => setTimeout(resolve));
  read(5635); // the price had arrived
  await userEvent.keyboard('5642{Tab}');
  expect(commits.map(([price]) => price)).toEqual([5635, 5642]);
});

test('what is typed after a press beside a clearable price replaces it, and Enter saves it', async () => {
  const commit = vi.fn();
  draw(<ClearableField readPrice={500} onCommit={commit} />);
  await field.click();
  await userEvent.keyboard('300{Enter}');
  expect(commit.mock.calls).toEqual([[300]]);
});

test.each([
  ['an answer opens while a price is typed saves no half of it', false, [[6319]]],
  [
    'a press opens saves the price first, also where the press takes no focus',
    true,
    [[631], [6319]],
  ],
])('a window that %s', async (_name, isOpenedByPress, commits) => {
  const commit = vi.fn();
  const elementOf = (isWindowOpen: boolean) => (
    <>
      <ClearableField readPrice={null} onCommit={commit} />
      <OperationWindow isOpen={isWindowOpen} onClose={() => {}} title="確認" />
    </>
  );
  const drawAnew = draw(elementOf(false));
  await field.click();
  await userEvent.keyboard('631');
  if (isOpenedByPress) {
    next.element().dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  }
  drawAnew(elementOf(true));
  await expect.element(page.getByRole('heading', { name: '確認' })).toHaveFocus();
  expect(commit).toHaveBeenCalledTimes(commits.length - 1);
  drawAnew(elementOf(false));
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('{End}9');
  await next.click();
  expect(commit.mock.calls).toEqual(commits);
});

test('a price is committed when the seller leaves the field, not the window', async () => {
  const { commits } = drawMoneyField(1200);
  await field.fill('千円');
  const focus = vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  await next.click();
  expect(commits).toEqual([]);
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  focus.mockReturnValue(true);
  await field.click();
  await next.click();
  await expect.element(page.getByText('エラー番号 E-SCREEN-261')).toBeInTheDocument();
  await expect.element(field).toHaveValue('千円');
  await field.fill('￥１，５００');
  await next.click();
  expect(commits).toEqual([[1500, 'FIELD_LEFT']]);
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('a read waits until the seller has left the field', async () => {
  const { commits, read } = drawMoneyField(1200);
  await field.click();
  read(1800);
  await expect.element(field).toHaveValue('1200');
  await next.click();
  await expect.element(field).toHaveValue('1,800');
  expect(commits).toEqual([]);

  await field.fill('1500');
  await next.click();
  await field.click();
  await next.click();
  await expect.element(field).toHaveValue('1,500');
});

test('a committed price that was not saved gives way to the next read of the old one', async () => {
  const { read } = drawMoneyField(1200);
  await field.fill('90');
  await next.click();
  await expect.element(field).toHaveValue('90');
  read(1200);
  await expect.element(field).toHaveValue('1,200');
});

test.each([
  [SaveEnd.SAVED, '1,500', 1],
  [SaveEnd.DECLINED, '1,200', 1],
  [SaveEnd.REFUSED, '1,500', 1],
  [SaveEnd.NOT_REACHED, '1,500', 2],
])('a committed price that ends %s', async (end, shown, sentCount) => {
  const { commit } = drawMoneyField(1200);
  commit.mockResolvedValue(end);
  await field.fill('1500');
  await next.click();
  await expect.element(field).toHaveValue(shown);
  await field.click();
  await next.click();
  expect(commit).toHaveBeenCalledTimes(sentCount);
  await field.fill('1600');
  await next.click();
  expect(commit).toHaveBeenLastCalledWith(1600, 'FIELD_LEFT');
});

test.each([
  ['1500', [[1500, 'FIELD_REMOVED']]],
  ['1,200', []],
  ['千円', []],
])('a field that goes away with 「%s」', async (text, expected) => {
  const { commits, remove } = drawMoneyField(1200);
  await field.fill(text);
  remove();
  expect(commits).toEqual(expected);
});

test('a commit that makes the owner remove the field is told once', async () => {
  const commit = vi.fn(() => drawAnew(null));
  const drawAnew = draw(<MoneyField aria-label="価格" readPrice={1200} onCommit={commit} />);
  await field.fill('1500');
  await userEvent.tab();
  expect(commit).toHaveBeenCalledOnce();
});

test('a price is typed through an input method', async () => {
  const { commits, read } = drawMoneyField(1200);
  await field.fill('');
  for (const text of ['１', '１５', '１５００']) {
    const end = text.length;
    await cdp().send('Input.imeSetComposition', { text, selectionStart: end, selectionEnd: end });
    read(1300);
  }
  await next.click();
  expect(commits).toEqual([[1500, 'FIELD_LEFT']]);
});

test.each([
  [1200, '', [[null]], ''],
  [null, '', [], ''],
  [null, '1500', [[1500]], '1,500'],
  [1200, '１５００', [[1500]], '１５００'],
])('a clearable price of %s left with 「%s」', async (readPrice, text, expected, shown) => {
  const commit = vi.fn();
  draw(<ClearableField readPrice={readPrice} onCommit={commit} />);
  await field.fill(text);
  await next.click();
  expect(commit.mock.calls).toEqual(expected);
  await expect.element(field).toHaveValue(shown);
});

test('a clearable price follows the reads, but not while the seller is in the field', async () => {
  const commit = vi.fn();
  const elementOf = (price: number, readRevision: number) => (
    <ClearableField readPrice={price} readRevision={readRevision} onCommit={commit} />
  );
  const drawAnew = draw(elementOf(1200, 0));
  await field.click();
  drawAnew(elementOf(1800, 1));
  await expect.element(field).toHaveValue('1200');
  await next.click();
  await expect.element(field).toHaveValue('1,800');
  expect(commit).not.toHaveBeenCalled();

  await field.fill('1500');
  drawAnew(elementOf(1700, 2));
  await next.click();
  expect(commit).toHaveBeenCalledExactlyOnceWith(1500);
  drawAnew(elementOf(1700, 3)); // the 1,500 could not be saved
  await expect.element(field).toHaveValue('1,700');
  await field.fill('1200');
  await next.click();
  expect(commit).toHaveBeenLastCalledWith(1200);
});

test('a slip is put right while it is still being saved, and by closing the window', async () => {
  const answer = Promise.withResolvers<SaveEnd>();
  const commit = vi.fn(() => answer.promise);
  const drawAnew = draw(<ClearableField readPrice={12_000} onCommit={commit} />);
  await field.fill('1200');
  await next.click();
  await field.fill('12000');
  drawAnew(null);
  expect(commit.mock.calls).toEqual([[1200]]);
  answer.resolve(SaveEnd.SAVED);
  await expect.poll(() => commit.mock.calls).toEqual([[1200], [12_000]]);
});

test('a clearable price that is refused stays, with the reason, until it is mended', async () => {
  const commit = vi.fn();
  draw(<ClearableField readPrice={1200} onCommit={commit} />);
  await field.fill('99999999999999999999');
  await next.click();
  await expect.element(page.getByRole('alert')).toBeInTheDocument();
  await expect.element(field).toHaveValue('99999999999999999999');
  expect(commit).not.toHaveBeenCalled();
  await field.fill('1500');
  await next.click();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('a refused price that stands there when its field opens again says so', async () => {
  const place = {
    account: new SavingAccount({ tellUnsaved: vi.fn() }),
    fieldId: 'price',
    lane: 'price',
  };
  const element = (
    <MoneyField aria-label="価格" readPrice={1200} onCommit={vi.fn()} savingPlace={place} />
  );
  const drawAnew = draw(element);
  await field.fill('98O');
  drawAnew(null);
  drawAnew(element);
  await expect.element(field).toHaveValue('98O');
  await expect.element(page.getByRole('alert')).toBeVisible();
});

test('tells by how much a price lies outside what a marketplace takes', async () => {
  const problem = {
    platformCode: 'RAKUMA',
    platformName: 'ラクマ',
    finalPrice: 1250,
    differenceYen: 50,
  };
  draw(
    <MoneyField
      aria-label="価格"
      readPrice={1250}
      onCommit={() => {}}
      rangeProblems={[
        { ...problem, listingSwitchId: 1, side: PriceRangeSide.BELOW_MINIMUM },
        { ...problem, listingSwitchId: 2, side: PriceRangeSide.ABOVE_MAXIMUM },
      ]}
    />,
  );
  const lines = page.getByRole('listitem').elements();
  expect(lines.map((line) => line.textContent)).toEqual([
    'ラクマ: ¥1,250 は最低価格に ¥50 足りません',
    'ラクマ: ¥1,250 は上限を ¥50 超えています',
  ]);
});
