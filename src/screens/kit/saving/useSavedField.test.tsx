import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { ToastHost } from '#screens/kit/notices/ToastHost.tsx';
import { type SavedFieldInputs, useSavedField } from './useSavedField.ts';

const name = page.getByRole('textbox', { name: '商品名' });

function NameField(
  inputs: Pick<SavedFieldInputs<string>, 'save'> & Partial<SavedFieldInputs<string>>,
) {
  const { text, value, enterText, leave, choose } = useSavedField<string>({
    read: { value: '靴', readingNumber: 0 },
    textOf: (one) => one,
    readText: (enteredText) => ({ value: enteredText }),
    ...inputs,
  });
  return (
    <>
      <input
        aria-label="商品名"
        value={text}
        onFocus={() => enterText(text)}
        onChange={(event) => enterText(event.target.value)}
        onBlur={inputs.isSavedByButton ? undefined : leave}
      />
      <button type="button" onClick={leave}>
        保存
      </button>
      <button type="button" onClick={() => choose('帽子')}>
        帽子にする
      </button>
      <output>{value}</output>
    </>
  );
}

test('what a closed field could not save stands there when it opens again', async () => {
  const save = vi.fn(async () => SaveEnd.NOT_REACHED);
  const tellUnsaved = vi.fn();
  const place = { account: new SavingAccount({ tellUnsaved }), fieldId: 'name', lane: 'content' };
  const drawAnew = draw(<NameField save={save} place={place} />);
  await name.fill('長靴');
  drawAnew(null);
  await expect.poll(() => tellUnsaved).toHaveBeenCalledExactlyOnceWith('name', null);
  expect(save.mock.calls).toEqual([
    ['長靴', 'BY_CLOSING'],
    ['長靴', 'BY_CLOSING'],
  ]);
  drawAnew(<NameField save={save} place={place} />);
  await expect.element(name).toHaveValue('長靴');
  await expect.element(page.getByRole('status')).toHaveTextContent('靴');
});

test('a text whose answer got lost is not sent again over what another window has saved since', async () => {
  const onFoundSaved = vi.fn();
  const save = vi.fn(async () => ({ end: SaveEnd.NOT_REACHED, notice: null, onFoundSaved }));
  const drawRead = draw(<NameField save={save} />);
  await name.fill('長靴');
  await userEvent.tab();
  for (const [readingNumber, value] of ['長靴', '革靴'].entries()) {
    drawRead(<NameField save={save} read={{ value, readingNumber: readingNumber + 1 }} />);
    await expect.element(page.getByRole('status')).toHaveTextContent(value);
    await expect.element(name).toHaveValue(value);
  }
  drawRead(null);
  expect(save).toHaveBeenCalledOnce();
  expect(onFoundSaved).toHaveBeenCalledOnce();
});

test('a text that can not be read as its field closes is told', async () => {
  const tellUnsaved = vi.fn();
  const place = { account: new SavingAccount({ tellUnsaved }), fieldId: 'name', lane: 'content' };
  const drawAnew = draw(<NameField save={vi.fn()} readText={() => null} place={place} />);
  await name.fill('長靴');
  drawAnew(null);
  await expect.poll(() => tellUnsaved).toHaveBeenCalledExactlyOnceWith('name', null);
});

test('a field with a button is saved by nothing else, and the press is answered', async () => {
  const save = vi.fn();
  const drawAnew = draw(
    <>
      <NameField save={save} isSavedByButton />
      <ToastHost />
    </>,
  );
  await name.fill('長靴');
  await page.getByRole('button', { name: '保存' }).click();
  await expect.element(page.getByText('保存しました')).toBeVisible();
  await name.fill('革靴');
  drawAnew(null);
  expect(save.mock.calls).toEqual([['長靴', 'BY_SELLER']]);
});

test('a text that was typed back waits for no button', async () => {
  const account = new SavingAccount({ tellUnsaved: vi.fn() });
  const place = { account, fieldId: 'name', lane: 'content' };
  draw(<NameField save={vi.fn()} isSavedByButton place={place} />);
  await name.fill('長靴');
  expect(account.hasTextAwaitingButton()).toBe(true);
  await name.fill('靴');
  await expect.poll(account.hasTextAwaitingButton).toBe(false);
});

test('a chosen value shows at once, and goes back when it is declined', async () => {
  const answer = Promise.withResolvers<SaveEnd>();
  draw(<NameField save={() => answer.promise} />);
  await page.getByRole('button', { name: '帽子にする' }).click();
  await expect.element(name).toHaveValue('帽子');
  answer.resolve(SaveEnd.DECLINED);
  await expect.element(name).toHaveValue('靴');
});

test('typing in one field draws no other one anew', async () => {
  const account = new SavingAccount({ tellUnsaved: vi.fn() });
  const textOf = vi.fn((text: string) => text);
  draw(
    <>
      <NameField save={vi.fn()} place={{ account, fieldId: 'name', lane: 'content' }} />
      <NameField
        save={vi.fn()}
        place={{ account, fieldId: 'memo', lane: 'memo' }}
        textOf={textOf}
      />
    </>,
  );
  await expect.element(name.last()).toBeVisible();
  textOf.mockClear();
  await name.first().fill('長靴');
  await expect.element(name.first()).toHaveValue('長靴');
  expect(textOf).not.toHaveBeenCalled();
});
