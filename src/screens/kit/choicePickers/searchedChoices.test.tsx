import { useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import type { SearchedCandidate } from '#screens/catalogue/listingFieldChoices/candidateSearch.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { SearchedChoiceField } from './SearchedChoiceField.tsx';
import type { SearchCandidates } from './useChosenCandidateReading.ts';

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const BRANDS: readonly SearchedCandidate[] = [
  { listingFieldValue: '11', name: '青い帽子店', supplementText: 'アオイボウシテン' },
  { listingFieldValue: '12', name: '青山の靴', supplementText: null },
];

const answerOf = (candidates: readonly SearchedCandidate[], chosenValue: string | null = null) =>
  ({
    kind: ServerAnswerKind.DONE,
    doneBody: {
      candidates,
      matchingCount: candidates.length,
      chosenCandidate: BRANDS.find((one) => one.listingFieldValue === chosenValue) ?? null,
    },
  }) as const;

function Brand({
  firstValue,
  searchCandidates,
}: {
  readonly firstValue: string | null;
  readonly searchCandidates: SearchCandidates;
}) {
  const [chosenValue, setChosenValue] = useState(firstValue);
  const [isNoneChosen, setIsNoneChosen] = useState(false);
  return (
    <SearchedChoiceField
      label="ブランド"
      accessibleName="ブランド"
      fieldLabel="ブランド"
      chosenValue={chosenValue}
      isNoneChosen={isNoneChosen}
      searchCandidates={searchCandidates}
      onChoose={(value) => {
        setChosenValue(value);
        setIsNoneChosen(false);
      }}
      onChooseNone={() => setIsNoneChosen(true)}
    />
  );
}

const picker = page.getByRole('button', { name: /^ブランド：/ });
const searchField = page.getByRole('searchbox');

/** On a slow machine, a seller's keys would come as far apart as after a pause. */
function typeAtOnce(text: string): void {
  for (const letter of text) document.execCommand('insertText', false, letter);
}

test('only the last text is searched for, and only its answer is shown', async () => {
  const answers: ((answer: ReturnType<typeof answerOf>) => void)[] = [];
  const search = vi.fn<SearchCandidates>(() => new Promise((resolve) => answers.push(resolve)));
  draw(<Brand firstValue={null} searchCandidates={search} />);
  await picker.click();
  await searchField.fill('  ');
  vi.runAllTimers();
  typeAtOnce('青い');
  await expect.element(searchField).toHaveValue('  青い');
  vi.runAllTimers();
  typeAtOnce('x');
  await expect.element(searchField).toHaveValue('  青いx');
  vi.runAllTimers();
  expect(search.mock.calls).toEqual([
    ['青い', null],
    ['青いx', null],
  ]);
  answers[1]?.(answerOf([]));
  const noMatch = page.getByText(/^当てはまるブランドがありません/);
  await expect.element(noMatch).toBeInTheDocument();
  answers[0]?.(answerOf(BRANDS));
  await searchField.click();
  await expect.element(noMatch).toBeInTheDocument();
  await expect.element(page.getByRole('option')).toHaveAccessibleName('ブランドなし');
});

test('a picked candidate shows its name at once, and none can be chosen', async () => {
  const search = vi.fn<SearchCandidates>(async () => answerOf(BRANDS));
  draw(<Brand firstValue={null} searchCandidates={search} />);
  await picker.click();
  await searchField.fill('青'.repeat(150));
  vi.runAllTimers();
  await page.getByRole('option', { name: '青山の靴' }).click();
  await expect.element(picker).toHaveAccessibleName('ブランド：青山の靴');
  expect(search.mock.calls).toEqual([['青'.repeat(100), null]]);

  await picker.click();
  await page.getByRole('option', { name: 'ブランドなし' }).click();
  await expect.element(picker).toHaveAccessibleName('ブランド：ブランドなし');
});

test.each([
  ['11', 'ブランド：青い帽子店', undefined],
  ['99', 'ブランド：不明なブランド（ID 99）', '選択肢にありません。選び直してください。'],
])('the chosen value %s is read as 「%s」', async (chosenValue, name, hint) => {
  draw(
    <Brand
      firstValue={chosenValue}
      searchCandidates={async (_text, value) => answerOf([], value)}
    />,
  );
  await expect.element(picker).toHaveAccessibleName(name);
  if (hint) await expect.element(page.getByText(hint)).toBeInTheDocument();
});

test('a name that could not be read is told', async () => {
  const searchCandidates = async () => ({ kind: ServerAnswerKind.NOT_REACHED }) as const;
  draw(<Brand firstValue="11" searchCandidates={searchCandidates} />);
  await expect.element(picker).toHaveAccessibleName('ブランド：名前を読み込めませんでした');
  await expect.element(page.getByRole('alert')).toBeInTheDocument();
});
