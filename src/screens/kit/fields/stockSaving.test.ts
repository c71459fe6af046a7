import { expect, test } from 'vitest';
import { numberFieldOf } from '#screens/catalogue/fields/numberFieldPolicy.ts';
import {
  StockChangeKind,
  StockFieldEditKind,
  StockSaveOutcome,
} from '#screens/catalogue/fields/stockFieldPolicy.ts';
import { stockSavingOf } from './stockSaving.ts';

/**
 * A seller who types, pauses, leaves the page and comes back, while answers and reads come late and in any
 * order. Of ten changes four fail, one of them after it was saved.
 */
test('the stock is what the seller typed last, or the seller was told', async () => {
  const wrongSeeds: number[] = [];
  for (let seed = 1; seed <= 3000; seed += 1) {
    const { shown, stored, typed, isTold } = await stockAfterDay(randomOf(seed));
    if (shown !== stored || (!isTold && stored !== typed)) wrongSeeds.push(seed);
  }
  expect(wrongSeeds).toEqual([]);
});

async function stockAfterDay(random: (limit: number) => number) {
  let stored = random(6);
  let typed = stored;
  let isTold = false;
  let isShown = true;
  let pauseEnd: (() => void) | null = null;
  const saving = stockSavingOf(numberFieldOf(stored));

  let startedReads = 0;
  let lastRead = { number: 0, stock: stored };
  const reads: { readonly number: number; stock: number | null }[] = [];
  const beginRead = () => {
    startedReads += 1;
    reads.push({ number: startedReads, stock: null });
  };
  const endRead = (position: number) => {
    const [read] = reads.splice(position, 1);
    if (!read || read.number < lastRead.number) return;
    lastRead = { number: read.number, stock: read.stock ?? stored };
    if (isShown) saving.takeRead(lastRead.stock, lastRead.number);
  };

  const changes: { readonly arrive: () => void; readonly answer: () => void }[] = [];
  saving.takeOperations(() => ({
    saveClock: {
      waitThen: (_milliseconds, action) => {
        pauseEnd = action;
        return () => {
          pauseEnd = null;
        };
      },
    },
    onRefusedInput: () => {},
    isShown: () => isShown,
    onTextDropped: () => {
      isTold = true;
    },
    onStockChange: (change) => {
      const { promise, resolve } = Promise.withResolvers<StockSaveOutcome>();
      const isAnswered = random(10) < 6;
      const isArriving = isAnswered || random(4) === 0;
      let isOnItsWay = isArriving;
      const arrive = () => {
        const before = change.kind === StockChangeKind.CHANGE_STOCK ? change.stockBefore : 0;
        if (isOnItsWay) stored += change.stockAfter - before;
        isOnItsWay = false;
      };
      const answer = () => {
        arrive();
        // A failure is taken back once the stock turns out to be changed.
        if (!isArriving) isTold = true;
        saving.ignoreReadsBefore(startedReads + 1);
        resolve(isAnswered ? StockSaveOutcome.SAVED : StockSaveOutcome.NOT_REACHED);
        beginRead();
      };
      changes.push({ arrive, answer });
      return promise;
    },
  }));

  const type = () => {
    typed = random(9);
    isTold = false;
    const field = { ...saving.field(), enteredText: String(typed) };
    saving.editField(field, StockFieldEditKind.TYPING);
  };
  const endPause = () => {
    const action = pauseEnd;
    pauseEnd = null;
    action?.();
  };
  const leaveOrReturn = () => {
    isShown = !isShown;
    if (isShown) {
      saving.takeRead(lastRead.stock, lastRead.number);
      return;
    }
    saving.saveAtClosing();
    saving.dropUnsendableText();
  };
  const steps = [
    () => isShown && type(),
    endPause,
    () => changes[0]?.arrive(),
    () => changes.shift()?.answer(),
    beginRead,
    () => {
      const read = reads[random(reads.length)];
      if (read) read.stock ??= stored;
    },
    () => endRead(random(reads.length)),
    () => random(5) < 2 && leaveOrReturn(),
  ];
  const settle = () => new Promise((resolve) => setImmediate(resolve));
  for (let step = 0; step < 60; step += 1) {
    steps[random(steps.length)]?.();
    await settle();
  }
  if (!isShown) leaveOrReturn();
  for (let round = 0; round < 6; round += 1) {
    endPause();
    changes.shift()?.answer();
    await settle();
    while (reads.length > 0) endRead(0);
    await settle();
  }
  return { shown: Number(saving.field().enteredText), stored, typed, isTold };
}

/** The same numbers for the same seed. */
function randomOf(seed: number): (limit: number) => number {
  let state = seed;
  return (limit) => {
    state = (Math.imul(state, 1_103_515_245) + 12_345) & 0x7fffffff;
    return Math.floor((state / 0x80000000) * limit);
  };
}
