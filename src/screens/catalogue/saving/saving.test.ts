import { expect, test, vi } from 'vitest';
import { type ReadingAnswer, RecordReading } from './recordReading.ts';
import { SaveEnd, SaveRequest } from './savedField.ts';
import { SavingAccount } from './savingAccount.ts';

type Prices = { readonly base: number; readonly platform: number };
type PriceName = keyof Prices;

const PRICE_NAMES = ['base', 'platform'] as const;

const isTextOf = (text: string, price: number) => text === String(price);

/** The same numbers for the same seed. */
function randomOf(seed: number): (limit: number) => number {
  let state = seed;
  return (limit) => {
    state = (Math.imul(state, 1_103_515_245) + 12_345) & 0x7fffffff;
    return Math.floor((state / 0x80000000) * limit);
  };
}

async function settle(): Promise<void> {
  for (let turn = 0; turn < 12; turn += 1) await Promise.resolve();
}

/** A seller at two prices of one record, over a server that answers when and how the seed says. */
async function sellerAtPrices(seed: number) {
  const random = randomOf(seed);
  const events: string[] = [];
  const underway: (() => void)[] = [];
  let stored: Prices = { base: 1, platform: 1 };
  let savingCount = 0;

  const reading = new RecordReading<Prices>(() => {
    const { promise, resolve } = Promise.withResolvers<ReadingAnswer<Prices>>();
    const record = stored;
    underway.push(() => resolve({ isRead: true, record }));
    return promise;
  });
  const account = new SavingAccount({ tellUnsaved: () => {} });
  account.listenForSaveEnd(reading.reread);
  const readOf = (name: PriceName) => {
    const { record, readingNumber } = reading.latest();
    return { value: record?.[name] ?? 1, readingNumber };
  };
  const shownTextOf = (name: PriceName) => {
    const field = account.fieldOf<number>(name);
    return field.typedText() ?? String(field.valueOver(readOf(name)));
  };
  const send = (name: PriceName, price: number) => {
    savingCount += 1;
    expect(savingCount, `seed ${seed}: one save at a time`).toBe(1);
    const { promise, resolve } = Promise.withResolvers<SaveEnd>();
    const end = [SaveEnd.REFUSED, SaveEnd.NOT_REACHED][random(6)] ?? SaveEnd.SAVED;
    underway.push(() => {
      savingCount -= 1;
      // What was saved may look lost: the answer got lost.
      const isStored = end === SaveEnd.SAVED || (end === SaveEnd.NOT_REACHED && random(2) === 0);
      if (isStored) stored = { ...stored, [name]: price };
      events.push(`${name} ${price} ${end}${isStored ? ', stored' : ''}`);
      resolve(end);
    });
    return promise;
  };
  const leave = (name: PriceName) => {
    const field = account.fieldOf<number>(name);
    const text = field.textAtClosing(readOf(name), isTextOf);
    // Nobody else saves here, so closing loses nothing to another device.
    expect(field.unsavedNotice(), `seed ${seed}`).toBeNull();
    if (text === null) return;
    field.save({
      value: Number(text),
      read: readOf(name),
      lane: 'content',
      textOf: String,
      request: new SaveRequest(() => send(name, Number(text))),
    });
  };

  const wanted: Record<PriceName, string> = { base: '1', platform: '1' };
  for (let step = 0; step < 14; step += 1) {
    const name = PRICE_NAMES[random(2)] ?? 'base';
    const act = random(5);
    if (act < 2) {
      const text = String(1 + random(3));
      // Who types what stands there already changes nothing.
      if (text !== shownTextOf(name)) wanted[name] = text;
      account.fieldOf<number>(name).enterText(text, shownTextOf(name), readOf(name));
      events.push(`types ${name} ${text}`);
    } else if (act === 2) leave(name);
    else if (act === 3) void reading.reread();
    else underway.splice(random(underway.length), 1)[0]?.();
    await settle();
    // Whatever has happened, the seller sees what the seller typed last.
    expect({ seed, events, base: shownTextOf('base'), platform: shownTextOf('platform') }).toEqual({
      seed,
      events,
      ...wanted,
    });
  }
  for (const name of PRICE_NAMES) leave(name);
  while (underway.length > 0) {
    underway.splice(random(underway.length), 1)[0]?.();
    await settle();
  }
  return { account, events, stored, wanted, shownTextOf };
}

test('what the seller typed last is saved, or stands there as unsaved', async () => {
  for (let seed = 1; seed <= 3000; seed += 1) {
    const { account, events, stored, wanted, shownTextOf } = await sellerAtPrices(seed);
    expect(account.isSaving()).toBe(false);
    for (const name of PRICE_NAMES) {
      const shown = shownTextOf(name);
      const isKept = account.fieldOf(name).hasUnsavedText() || String(stored[name]) === shown;
      expect({ seed, events, shown, isKept }).toEqual({
        seed,
        events,
        shown: wanted[name],
        isKept: true,
      });
    }
  }
});

test('who closes a window hears whether everything in it is saved, and later what was not', async () => {
  const toldUnsaved: string[] = [];
  const account = new SavingAccount({
    tellUnsaved: (fieldId) => toldUnsaved.push(fieldId),
  });
  const answers: ((end: SaveEnd) => void)[] = [];
  const showField = (fieldId: string) => {
    const field = account.fieldOf<number>(fieldId);
    return account.addOpenField(fieldId, () => {
      const text = field.textAtLeaving();
      if (text === null) return;
      field.save({
        value: Number(text),
        read: { value: 1, readingNumber: 0 },
        lane: fieldId,
        textOf: String,
        request: new SaveRequest(() => new Promise((resolve) => answers.push(resolve))),
      });
    });
  };
  const endShowing = showField('price');
  account.fieldOf('price').enterText('2', '1');

  const firstFlush = account.flush();
  answers.shift()?.(SaveEnd.NOT_REACHED);
  expect(await firstFlush).toBe(false);
  expect(toldUnsaved).toEqual([]);

  // The window closes all the same: the price is sent once more.
  endShowing();
  answers.shift()?.(SaveEnd.REFUSED);
  await settle();
  expect(toldUnsaved).toEqual(['price']);
  expect(account.fieldOf('price').typedText()).toBe('2');
});

test('an answer that gets lost when the seller has left is no failure', async () => {
  const tellUnsaved = vi.fn();
  const account = new SavingAccount({ tellUnsaved });
  const ends = [SaveEnd.NOT_REACHED, SaveEnd.SAVED];
  account.fieldOf<number>('price').save({
    value: 2,
    read: { value: 1, readingNumber: 0 },
    lane: 'price',
    textOf: String,
    request: new SaveRequest(() => ends.shift() ?? SaveEnd.REFUSED),
  });
  expect(await account.flush()).toBe(true);
  expect(tellUnsaved).not.toHaveBeenCalled();
});

test('a value that failed is not sent by closing over what another device has saved since', async () => {
  const tellUnsaved = vi.fn();
  const account = new SavingAccount({ tellUnsaved });
  const notice = { text: '', errorNumber: 'E-SCREEN-101' };
  const field = account.fieldOf<number>('price');
  const closeField = account.addOpenField('price', () => {});
  field.save({
    value: 2,
    read: { value: 1, readingNumber: 0 },
    lane: 'price',
    textOf: String,
    request: new SaveRequest(() => ({ end: SaveEnd.NOT_REACHED, notice })),
  });
  await account.flush();
  closeField();
  const readingNumber = account.nextReadingNumber();
  expect(field.textAtClosing({ value: 1, readingNumber }, isTextOf)).toBe('2');
  expect(tellUnsaved).not.toHaveBeenCalled();
  expect(field.textAtClosing({ value: 3, readingNumber }, isTextOf)).toBeNull();
  expect(tellUnsaved).toHaveBeenCalledExactlyOnceWith('price', notice);
  expect(field.textAtLeaving()).toBe('2');
});

test('a text that stands half typed is not sent by closing over what another device has saved since', () => {
  const account = new SavingAccount({ tellUnsaved: () => {} });
  const field = account.fieldOf<number>('price');
  field.enterText('2', '1', { value: 1, readingNumber: 1 });
  expect(field.textAtClosing({ value: 1, readingNumber: 2 }, isTextOf)).toBe('2');
  expect(field.textAtClosing({ value: 3, readingNumber: 3 }, isTextOf)).toBeNull();
  expect(field.textAtLeaving()).toBe('2');

  const savedElsewhere = account.fieldOf<number>('price that the other device has saved too');
  savedElsewhere.enterText('2', '1', { value: 1, readingNumber: 1 });
  expect(savedElsewhere.textAtClosing({ value: 2, readingNumber: 3 }, isTextOf)).toBeNull();
  expect(account.unsavedFieldIds()).toEqual(['price']);
});

test('a page hears when saving begins and when it ends', async () => {
  const account = new SavingAccount({ tellUnsaved: () => {} });
  const heard: boolean[] = [];
  account.listenForChange(() => heard.push(account.isSaving()));
  await account.enqueue('photos', () => {});
  await settle();
  expect(heard).toEqual([true, false]);
});

test('the reading that began last counts, and one that fails takes nothing away', async () => {
  const answers: ((answer: ReadingAnswer<string>) => void)[] = [];
  const reading = new RecordReading<string>(() => new Promise((resolve) => answers.push(resolve)));
  for (let count = 0; count < 3; count += 1) void reading.reread();
  const [answerFirst, answerSecond, answerThird] = answers;
  answerSecond?.({ isRead: true, record: 'new' });
  answerFirst?.({ isRead: true, record: 'old' });
  await settle();
  const { readingNumber } = reading.latest();
  expect(reading.latest()).toEqual({ record: 'new', readingNumber, notice: null });
  const notice = { text: '', errorNumber: 'E-SCREEN-101' };
  answerThird?.({ isRead: false, notice });
  await settle();
  expect(reading.latest()).toEqual({ record: 'new', readingNumber, notice });
});
