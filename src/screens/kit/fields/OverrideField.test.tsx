import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import { OverrideField, type OverrideFieldInputs } from './OverrideField.tsx';

const field = page.getByRole('textbox', { name: 'タイトル' });
const revert = page.getByRole('button', { name: '元に戻す' });
const next = page.getByRole('button', { name: '次へ' });

function drawOverrideField(
  savedOverrideText: string | null,
  inputs: Partial<OverrideFieldInputs> = {},
) {
  const answers: ((end: SaveEnd) => void)[] = [];
  const onSave = vi.fn<OverrideFieldInputs['onSave']>(
    () => new Promise((resolve) => answers.push(resolve)),
  );
  const elementOf = (saved: string | null) => (
    <>
      <OverrideField
        label="タイトル"
        savedOverrideText={saved}
        inheritedText="紺のコート"
        maximumLength={10}
        onSave={onSave}
        {...inputs}
      />
      <button type="button">次へ</button>
    </>
  );
  const drawAnew = draw(elementOf(savedOverrideText));
  return {
    saves: () =>
      onSave.mock.calls.map(([save]) => ('overrideText' in save ? save.overrideText : null)),
    answer: async (end: SaveEnd) => {
      answers.shift()?.(end);
      for (let turn = 0; turn < 9; turn += 1) await Promise.resolve();
    },
    takeSaved: async (saved: string | null) => {
      answers.shift()?.(SaveEnd.SAVED);
      for (let turn = 0; turn < 9; turn += 1) await Promise.resolve();
      drawAnew(elementOf(saved));
    },
    remove: () => drawAnew(null),
  };
}

const leaveWith = async (text: string) => {
  await field.fill(text);
  await next.click();
};

test('an override is saved and removed when the seller leaves the field', async () => {
  const { saves, takeSaved } = drawOverrideField(null);
  await leaveWith('');
  await leaveWith('ネイビーのコート');
  await takeSaved('ネイビーのコート');
  await leaveWith('ネイビーのコート');
  await expect.element(page.getByText('上書き中')).toBeInTheDocument();
  await leaveWith('　');
  await takeSaved(null);
  await expect.element(field).toHaveValue('');
  expect(saves()).toEqual(['ネイビーのコート', null]);
});

test('a text that is too long stays to be shortened', async () => {
  const { saves, takeSaved } = drawOverrideField(null);
  await leaveWith('コート');
  await leaveWith('とても暖かいネイビーのコート');
  await takeSaved('コート');
  await expect.element(page.getByText('エラー番号 E-SCREEN-265')).toBeInTheDocument();
  await expect.element(field).toHaveValue('とても暖かいネイビーのコート');
  await leaveWith('暖かいコート');
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  expect(saves()).toEqual(['コート', '暖かいコート']);
});

test('the answer of an earlier save leaves what the seller types', async () => {
  const { saves, takeSaved } = drawOverrideField(null);
  await leaveWith('紺');
  await field.click();
  await userEvent.keyboard('{End}の');
  await takeSaved('紺');
  await userEvent.keyboard('靴');
  await next.click();
  await leaveWith('紺の長靴');
  await takeSaved('紺の靴');
  await expect.element(field).toHaveValue('紺の長靴');
  await takeSaved('紺の長靴');
  await takeSaved('ほかの PC で変えた靴');
  await expect.element(field).toHaveValue('ほかの PC で変えた靴');
  expect(saves()).toEqual(['紺', '紺の靴', '紺の長靴']);
});

test.each([
  [SaveEnd.REFUSED, ['紺']],
  [SaveEnd.NOT_REACHED, ['紺', '紺']],
])('a text whose save ends %s stays, and does not look applied', async (end, savesInAll) => {
  const { saves, answer } = drawOverrideField(null);
  await leaveWith('紺');
  await expect.element(page.getByText('上書き中')).toBeInTheDocument();
  await answer(end);
  await expect.element(page.getByText('上書き中')).not.toBeInTheDocument();
  await expect.element(field).toHaveValue('紺');
  await field.click();
  await next.click();
  expect(saves()).toEqual(savesInAll);
});

test.each([
  ['紺の靴', ['紺の靴']],
  ['紺', []],
  ['とても暖かいネイビーのコート', []],
])('a field that goes away with 「%s」', async (text, expected) => {
  const { saves, remove } = drawOverrideField('紺');
  await field.fill(text);
  remove();
  expect(saves()).toEqual(expected);
});

test('restoring drops a text that was only typed, and undoes a save on its way', async () => {
  const { saves, takeSaved } = drawOverrideField(null);
  await field.fill('紺');
  await revert.click();
  await expect.element(field).toHaveValue('');
  expect(saves()).toEqual([]);

  await leaveWith('紺');
  await revert.click();
  await takeSaved('紺');
  await expect.element(field).toHaveValue('');
  expect(saves()).toEqual(['紺', null]);
});

test('restoring by keyboard hands the focus to the field', async () => {
  const { saves } = drawOverrideField('紺');
  await field.click();
  await userEvent.tab({ shift: true });
  await userEvent.keyboard('{Enter}');
  await expect.element(field).toHaveFocus();
  expect(saves()).toEqual([null]);
});

test('the owner holds the field while it works on the text', async () => {
  const work = Promise.withResolvers<void>();
  const { takeSaved } = drawOverrideField('紺', {
    renderBelowField: (shownText, { holdFieldWhile, overrideTextOnField }) => (
      <button
        type="button"
        onClick={() => holdFieldWhile(() => work.promise).catch(() => {})}
      >{`「${shownText}」を短く（${overrideTextOnField}）`}</button>
    ),
  });
  await field.fill('とても暖かいネイビーのコート');
  await page.getByRole('button', { name: '「とても暖かいネイビーのコート」を短く（紺）' }).click();
  await expect.element(field).toBeDisabled();
  await expect.element(revert).toBeDisabled();
  await takeSaved('暖かい紺のコート');
  work.reject(new Error('not reached'));
  await expect.element(field).toBeEnabled();
  await expect.element(field).toHaveValue('暖かい紺のコート');
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});
