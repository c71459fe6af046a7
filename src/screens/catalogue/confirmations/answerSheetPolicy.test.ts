import { expect, test } from 'vitest';
import { questionCardPositionOf } from './answerSheetPolicy.ts';

test.each([
  [[], [], null, 0],
  [['a', 'b', 'c'], ['b', 'x'], 'a', 1],
  [['a', 'b', 'c'], ['a', 'b'], 'c', 3],
  [['a', 'b'], ['a', 'b'], null, 2],
])('of %j with %j answered, asks %s at %i', (questionIds, answered, currentQuestionId, ordinal) => {
  expect(
    questionCardPositionOf({ questionIds, answeredQuestionIds: new Set<string>(answered) }),
  ).toEqual({
    currentQuestionId,
    ordinal,
    totalCount: questionIds.length,
    isAllAnswered: currentQuestionId === null,
  });
});
