import { expect, test } from 'vitest';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  candidateSearchOfAnswer,
  type SearchedCandidates,
  searchedChoicesStateOf,
  sendableSearchTextOf,
} from './candidateSearch.ts';
import {
  categoryFitCheckOf,
  chosenCandidatesAfterNameReading,
  readCategoryFit,
} from './categoryFit.ts';
import {
  type ChosenCandidateReading,
  ChosenCandidateReadingKind,
  chosenCandidateDisplayOf,
  chosenCandidateReadingOfAnswer,
  knownChosenCandidateReadingOf,
} from './chosenCandidate.ts';

const NOT_REACHED = { kind: ServerAnswerKind.NOT_REACHED } as const;
const GAP = { listingFieldValue: '7', name: 'GAP', supplementText: null };
const STILL_READING = { kind: ChosenCandidateReadingKind.READING } as const;

test('a search text is cut after 100 characters, never inside one', () => {
  expect(sendableSearchTextOf('𠮷'.repeat(120))).toBe('𠮷'.repeat(100));
});

test('an answered search offers its candidates, a failed one says why', () => {
  const candidates = [
    { ...GAP, pictureUrl: '' },
    { ...GAP, pictureUrl: 'https://example.com/7' },
  ];
  const choice = { choiceValue: '7', label: 'GAP', supplementText: null, groupLabel: null };
  expect(searchedChoicesStateOf(candidateSearchOfAnswer(answerOf({ candidates })))).toEqual({
    kind: 'CHOOSABLE',
    choices: [choice, { ...choice, pictureUrl: 'https://example.com/7' }],
  });
  expect(searchedChoicesStateOf(candidateSearchOfAnswer(NOT_REACHED))).toMatchObject({
    kind: 'NOT_CHOOSABLE',
    tone: 'danger',
  });
});

test.each<[string | null, ChosenCandidateReading, object]>([
  ['', STILL_READING, { chosenText: null }],
  ['7', STILL_READING, { chosenText: '選択肢を読んでいます…' }],
  ['8', readingOf(answerOf({ chosenCandidate: GAP })), { chosenText: '選択肢を読んでいます…' }],
  ['7', readingOf(answerOf({ chosenCandidate: GAP })), { chosenText: 'GAP', notice: null }],
  ['7', readingOf(answerOf({})), { chosenText: '不明なブランド（ID 7）', isChosenUnlisted: true }],
  [
    '7',
    readingOf(NOT_REACHED),
    { chosenText: '名前を読み込めませんでした', notice: { errorNumber: expect.any(String) } },
  ],
])('the chosen value %j (%#)', (chosenValue, reading, display) => {
  expect(chosenCandidateDisplayOf(reading, chosenValue, 'ブランド')).toMatchObject(display);
});

test('the name of a value just picked needs no reading', () => {
  const known = knownChosenCandidateReadingOf(STILL_READING, GAP, '7');
  expect(known).toMatchObject({ kind: 'READ', chosenCandidate: GAP });
  expect(knownChosenCandidateReadingOf(known, null, '7')).toBe(known);
  expect(knownChosenCandidateReadingOf(known, GAP, '8')).toEqual(STILL_READING);
});

test('a name that the server cannot find counts as not read', () => {
  expect(chosenCandidatesAfterNameReading('7', answerOf({}))).toMatchObject({
    doneBody: { chosenCandidate: { listingFieldValue: '7', name: '名前を読み込めませんでした' } },
  });
});

const FIELD = {
  fieldInput: { identifiedValueShape: { isNarrowedByCategory: true } },
  enteredText: '',
  sellerDefaultText: ' 7 ',
  isNoneChosen: false,
  categoryText: ' 12 ',
};

test.each([
  [{}, { identifier: '7', isSellerDefault: true, categoryId: '12' }],
  [{ enteredText: '8' }, { identifier: '8', isSellerDefault: false, categoryId: '12' }],
  [{ categoryText: ' ' }, null],
  [{ isNoneChosen: true }, null],
  [{ sellerDefaultText: null }, null],
  [{ fieldInput: {} }, null],
])('checks whether a value fits the category (%#)', (change, check) => {
  expect(categoryFitCheckOf({ ...FIELD, ...change })).toEqual(check);
});

test.each([
  ['missing only within the category', [GAP], { isNarrowedByCategory: true }, 'NOT_IN_CATEGORY'],
  [
    'found within the category',
    [GAP],
    { isNarrowedByCategory: true, candidates: [GAP] },
    'UNKNOWN',
  ],
  ['missing everywhere', [], { isNarrowedByCategory: true }, 'UNKNOWN'],
  ['not narrowed by the server', [GAP], {}, 'UNKNOWN'],
])('a value %s', async (_, candidates, bodyInCategory, fit) => {
  const port = {
    searchListingFieldCandidates: async (request: {
      chosenValue: string | null;
      categoryId: string | null;
    }) => {
      if (request.chosenValue) return answerOf({ chosenCandidate: GAP });
      return answerOf(request.categoryId === '12' ? bodyInCategory : { candidates });
    },
  };
  const check = { identifier: '7', isSellerDefault: false, categoryId: '12' };
  const field = { platformCode: 'YAHOO_FURIMA', fieldName: 'brand' };
  expect(await readCategoryFit(port, field, check)).toEqual({ fit, valueName: 'GAP' });
});

function answerOf(body: Partial<SearchedCandidates>): ServerAnswer<SearchedCandidates> {
  const doneBody = { matchingCount: 0, candidates: [], chosenCandidate: null, ...body };
  return { kind: ServerAnswerKind.DONE, doneBody };
}

function readingOf(answer: ServerAnswer<SearchedCandidates>): ChosenCandidateReading {
  return chosenCandidateReadingOfAnswer('7', answer);
}
