import { expect, test } from 'vitest';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { newPagedReading } from './pagedReading.ts';

test('a page that has gone gives way to the last one, and one that fails to the one shown', async () => {
  let totalCount = 120;
  let isReached = true;
  const { reading, stepTo } = newPagedReading<{ readonly totalCount: number }>({
    pageSize: 50,
    totalCountOf: (content) => content.totalCount,
    read: async () =>
      isReached
        ? { kind: ServerAnswerKind.DONE, doneBody: { totalCount } }
        : { kind: ServerAnswerKind.NOT_REACHED },
  });
  const shownOffset = () => reading.latest().record?.place.offset;
  await stepTo(100);
  expect(shownOffset()).toBe(100);
  totalCount = 80;
  await reading.reread();
  expect(shownOffset()).toBe(30);

  isReached = false;
  await stepTo(0);
  expect(reading.latest().notice).not.toBeNull();
  isReached = true;
  await reading.reread();
  expect(shownOffset()).toBe(30);
});
