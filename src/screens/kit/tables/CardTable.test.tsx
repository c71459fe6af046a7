import { useState } from 'react';
import { createPortal } from 'react-dom';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import {
  CardTableDensity,
  CardTablePlace,
  CardTableShownIn,
  CardTableYielding,
} from '#screens/catalogue/lists/cardTablePolicy.ts';
import { Checkbox } from '#screens/kit/basics/Checkbox.tsx';
import { CardTable } from './CardTable.tsx';
import type { CardTableColumn, CardTableInputs } from './cardTableInputs.ts';

type Product = { readonly id: string; readonly name: string };

const products: readonly Product[] = [
  { id: '1', name: 'コート' },
  { id: '2', name: 'マグカップ' },
];

const columns: readonly CardTableColumn<Product>[] = [
  {
    columnName: 'name',
    heading: '商品',
    place: CardTablePlace.HEADING,
    valueOf: (one) => one.name,
  },
  {
    columnName: 'sku',
    heading: 'SKU',
    cardLabel: 'SKU',
    place: CardTablePlace.DETAIL,
    valueOf: ({ id }) => `SKU-${id}`,
  },
];

function List({
  width,
  ...inputs
}: Partial<CardTableInputs<Product>> & { readonly width: number }) {
  return (
    <div style={{ width }}>
      <CardTable
        subjects={products}
        subjectIdentityOf={({ id }) => id}
        columns={columns}
        {...inputs}
      />
    </div>
  );
}

beforeEach(async () => {
  await page.viewport(1280, 800);
});

test('takes its form from its own width, and keeps what the seller expanded', async () => {
  const tellForm = vi.fn();
  const drawAnew = draw(<List width={767.5} onFormChange={tellForm} />);
  // Both before anything is shown.
  expect(tellForm.mock.calls).toEqual([['TABLE'], ['CARD']]);
  const details = page.getByText('SKU-1');
  await expect.element(details).not.toBeVisible();
  await page.getByRole('button', { name: '詳しく見る' }).first().click();
  await expect.element(details).toBeVisible();
  await expect.element(page.getByText('SKU-2')).not.toBeVisible();

  drawAnew(<List width={768} onFormChange={tellForm} />);
  await expect.poll(() => tellForm.mock.lastCall).toEqual(['TABLE']);
  await expect.element(page.getByRole('button', { name: '閉じる' })).not.toBeInTheDocument();
  drawAnew(<List width={400} onFormChange={tellForm} />);
  await expect.element(page.getByRole('button', { name: '閉じる' })).toBeVisible();
  await expect.element(details).toBeVisible();
});

test('a detail in which the seller types stays open when the table becomes cards', async () => {
  const typedColumns = columns.map((column) =>
    column.columnName === 'sku'
      ? { ...column, valueOf: ({ id }: Product) => <input aria-label={`SKU ${id}`} /> }
      : column,
  );
  const drawAnew = draw(<List width={800} columns={typedColumns} />);
  const field = page.getByRole('textbox', { name: 'SKU 2' });
  await field.fill('MUG');
  drawAnew(<List width={400} columns={typedColumns} />);
  await expect.element(page.getByRole('button', { name: '閉じる' })).toBeVisible();
  await expect.element(field).toHaveFocus();
  await expect.element(page.getByRole('textbox', { name: 'SKU 1' })).not.toBeInTheDocument();
});

test('a detail that only the table shows needs no toggle', async () => {
  const tableColumns = columns.map((column) =>
    column.columnName === 'sku' ? { ...column, shownIn: CardTableShownIn.TABLE_ONLY } : column,
  );
  draw(<List width={400} columns={tableColumns} />);
  await expect.element(page.getByText('マグカップ')).toBeVisible();
  await expect.element(page.getByRole('button')).not.toBeInTheDocument();
});

test('a column that yields leaves a narrow table, but not a card', async () => {
  const yieldingColumns = columns.map((column) =>
    column.columnName === 'sku' ? { ...column, yielding: CardTableYielding.FIRST } : column,
  );
  const drawAnew = draw(<List width={1100} columns={yieldingColumns} />);
  const sku = page.getByText('SKU-1');
  await expect.element(sku).toBeVisible();
  drawAnew(<List width={800} columns={yieldingColumns} />);
  await expect.element(sku).not.toBeVisible();
  drawAnew(<List width={400} columns={yieldingColumns} />);
  await page.getByRole('button', { name: '詳しく見る' }).first().click();
  await expect.element(sku).toBeVisible();
});

test.each([
  ['table row', 800, 'Enter'],
  ['table row', 800, ' '],
  ['card', 400, 'Enter'],
] as const)('a %s at %i px answers a click and the key "%s"', async (_name, width, key) => {
  const press = vi.fn();
  draw(
    <List
      width={width}
      rowPressInTableForm={{ rowNameOf: ({ name }) => `${name}の詳しく`, onPress: press }}
      onSubjectPress={press}
    />,
  );
  await page.getByText('マグカップ').click();
  await userEvent.keyboard(key === ' ' ? '[Space]' : `{${key}}`);
  expect(press.mock.calls).toEqual([[products[1]], [products[1]]]);
});

function ProductCheck({ name }: Pick<Product, 'name'>) {
  const [isChecked, setIsChecked] = useState(false);
  return (
    <Checkbox aria-label={`${name}を選ぶ`} checked={isChecked} onCheckedChange={setIsChecked} />
  );
}

test('what stands in a row, or opens from it, does not press the row', async () => {
  const press = vi.fn();
  const controls: CardTableColumn<Product> = {
    columnName: 'controls',
    heading: '操作',
    place: CardTablePlace.BODY,
    valueOf: ({ name }) => (
      <>
        <ProductCheck name={name} />
        {createPortal(<p>{name}の窓</p>, document.body)}
      </>
    ),
  };
  draw(<List width={800} columns={[...columns, controls]} onSubjectPress={press} />);
  const checkbox = page.getByRole('checkbox', { name: 'コートを選ぶ' });
  await checkbox.click();
  await expect.element(checkbox).toBeChecked();
  await userEvent.keyboard('{Enter}');
  await page.getByText('コートの窓').click();
  expect(press).not.toHaveBeenCalled();
});

test('a compact table ticks the check box wherever its cell is pressed', async () => {
  draw(
    <List
      width={800}
      density={CardTableDensity.COMPACT}
      selection={{
        headCell: '',
        rowCellOf: ({ name }) => <ProductCheck name={name} />,
      }}
    />,
  );
  const cell = page.getByRole('cell', { name: 'マグカップを選ぶ' });
  await cell.click({ position: { x: 1, y: 1 } });
  await expect.element(cell.getByRole('checkbox')).toBeChecked();
});

test('a change draws only what it concerns', async () => {
  const drawValue = vi.fn((product: Product) => product.name);
  const drawSelection = vi.fn((product: Product) => <span>{product.id}</span>);
  const countedColumns = columns.map((column) => ({ ...column, valueOf: drawValue }));
  const listWithSelected = (selectedId: string) => (
    <List
      width={800}
      columns={countedColumns}
      selection={{
        headCell: '',
        rowCellOf: drawSelection,
        isSubjectSelected: ({ id }) => id === selectedId,
      }}
      onSubjectPress={() => {}}
    />
  );
  const drawAnew = draw(listWithSelected('1'));
  drawValue.mockClear();
  drawSelection.mockClear();
  drawAnew(listWithSelected('2'));
  const selectedRow = page.getByRole('row', { selected: true });
  await expect.element(selectedRow.getByText('2')).toBeVisible();
  expect(drawValue).not.toHaveBeenCalled();
  expect(drawSelection).not.toHaveBeenCalled();
});
