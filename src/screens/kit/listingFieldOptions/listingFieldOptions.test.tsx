import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { CategorySuggestionDisplayKind } from '#screens/catalogue/categories/categorySuggestion.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { CategoryPickerFieldOfPlatform } from './CategoryPickerField.tsx';
import { CategoryTreeChoice } from './CategoryTreeChoice.tsx';
import type { ListingFieldOptionsPort } from './useListingFieldOptionsAnswer.ts';

const categoryOptions = [
  { categoryId: '1', categoryPath: ['靴', 'メンズ', 'ブーツ'] },
  { categoryId: '2', categoryPath: ['靴', 'メンズ', 'サンダル'] },
  { categoryId: '3', categoryPath: ['靴', '靴ひも'] },
];

function drawTree(inputs: { categoryId: string | null; isDisabled?: boolean }) {
  const choose = vi.fn();
  draw(
    <CategoryTreeChoice
      accessibleName="ラクマのカテゴリ"
      categoryOptions={categoryOptions}
      categorySuggestion={{ kind: CategorySuggestionDisplayKind.HIDDEN }}
      categoryInferenceKind={null}
      isDisabled={false}
      onChoose={choose}
      // Screens pass a function that gives a promise. React must not take that for an effect's clean-up.
      onCategoryTreeOpened={async () => {}}
      {...inputs}
    />,
  );
  return choose;
}

const line = (name: string) => page.getByRole('button', { name, exact: true });

test('the keyboard walks the tree level by level', async () => {
  const choose = drawTree({ categoryId: '2' });
  await expect.element(line('サンダル')).toHaveAttribute('aria-pressed', 'true');
  await line('戻る').click();
  await expect.element(line('メンズ')).toHaveFocus();
  await userEvent.keyboard('{ArrowLeft}');
  await expect.element(line('靴')).toHaveFocus();
  await userEvent.keyboard('{ArrowLeft}{Enter}{Enter}{Enter}');
  expect(choose.mock.calls).toEqual([['1']]);
});

test('a double press opens one level and chooses nothing in it', async () => {
  const choose = drawTree({ categoryId: '3' });
  await line('メンズ').dblClick();
  await expect.element(line('ブーツ')).toBeVisible();
  expect(choose).not.toHaveBeenCalled();
});

test('a disabled chooser can still be looked through', async () => {
  const choose = drawTree({ categoryId: null, isDisabled: true });
  await line('靴').click();
  await expect.element(line('靴ひも')).toBeDisabled();
  await userEvent.keyboard('{Enter}');
  await expect.element(line('戻る')).toHaveFocus();
  await page.getByRole('searchbox').fill('靴　ブーツ');
  await page.getByRole('option', { name: 'ブーツ（靴 › メンズ）' }).click({ force: true });
  expect(choose).not.toHaveBeenCalled();
});

test('a late answer for the marketplace before is dropped, and a failed reading is told', async () => {
  type Answer = ServerAnswer<typeof categoryOptions>;
  const answering = new Map<string, PromiseWithResolvers<Answer>>();
  const optionsPort: Pick<ListingFieldOptionsPort, 'readCategoryOptions'> = {
    readCategoryOptions: (code) => {
      const answer = Promise.withResolvers<Answer>();
      answering.set(code, answer);
      return answer.promise;
    },
  };
  const fieldOf = (platformCode: string) => (
    <CategoryPickerFieldOfPlatform
      optionsPort={optionsPort}
      platformCode={platformCode}
      platformName={platformCode}
      label="カテゴリ"
      categoryId="3"
      onChoose={() => {}}
    />
  );
  const done: Answer = { kind: ServerAnswerKind.DONE, doneBody: categoryOptions };
  const drawAnew = draw(fieldOf('A'));
  drawAnew(fieldOf('B'));
  await expect.poll(() => answering.has('B')).toBe(true);
  await expect
    .element(page.getByRole('button', { name: 'Bのカテゴリ：選択肢を読んでいます…' }))
    .toBeDisabled();
  answering.get('B')?.resolve(done);
  const picker = page.getByRole('button', { name: 'Bのカテゴリ：靴 › 靴ひも' });
  await picker.click();
  answering.get('A')?.resolve(done);
  await userEvent.keyboard('{Escape}');
  await expect.element(picker).toHaveFocus();

  drawAnew(fieldOf('C'));
  await expect.poll(() => answering.has('C')).toBe(true);
  answering.get('C')?.resolve({ kind: ServerAnswerKind.NOT_REACHED });
  await expect.element(page.getByRole('alert')).toMatchTextContent('E-SCREEN-101');
});
