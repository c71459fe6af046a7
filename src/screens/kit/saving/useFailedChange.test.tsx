import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { ListingTaskState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  samplePlatformProductOf,
  sampleTaskOf,
} from '#screens/product/platforms/samplePlatformProduct.ts';
import { useFailedChange } from './useFailedChange.ts';

type Tagged = Pick<ProductDetail, 'listingSettings'> & { readonly tag: string };

const NOTICE = { text: 'タグを変更できませんでした', errorNumber: '' };
const tagged = (tag: string): Tagged => ({ tag, listingSettings: [] });
const isDoneOn = ({ tag }: Tagged) => tag === '冬物';

function TagButton({
  record,
  account,
  answer,
}: {
  readonly record: Tagged;
  readonly account: SavingAccount;
  readonly answer: Promise<{ readonly isLost: boolean; readonly notice?: CustomerNotice }>;
}) {
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const { tell } = useFailedChange({ record, account, showNotice: setNotice });
  const change = async () => {
    const { isLost, notice: toldNotice = NOTICE } = await answer;
    tell({ notice: toldNotice, isDoneOn: isLost ? isDoneOn : undefined });
  };
  return (
    <button type="button" onClick={() => void change()}>
      {notice?.text ?? record.tag}
    </button>
  );
}

test.each([
  { isLost: true, shownText: '冬物' },
  { isLost: false, shownText: NOTICE.text },
])('a later reading takes back a lost answer only: $isLost', async ({ isLost, shownText }) => {
  const inputs = {
    account: new SavingAccount({ tellUnsaved: () => {} }),
    answer: Promise.resolve({ isLost }),
  };
  const drawAnew = draw(<TagButton {...inputs} record={tagged('夏物')} />);
  const button = page.getByRole('button');
  await button.click();
  await expect.element(button).toHaveTextContent(NOTICE.text);
  drawAnew(<TagButton {...inputs} record={tagged('冬物')} />);
  await expect.element(button).toHaveTextContent(shownText);
});

test.each([
  { begins: 'before', isSeenListed: true },
  // The listing waits until the page whose place it takes has ended.
  { begins: 'after', isSeenListed: false },
])('a refusal goes with the listing that begins $begins it', async ({ isSeenListed }) => {
  const notice = {
    text: '出品の処理中です',
    errorNumber: '',
    isAboutListingInProgress: true,
  } as const;
  const inputs = {
    account: new SavingAccount({ tellUnsaved: () => {} }),
    answer: Promise.resolve({ isLost: false, notice }),
  };
  const beingListed = () => {
    const listingTask = sampleTaskOf(ListingTaskState.IN_FLIGHT);
    const { listingSettings } = samplePlatformProductOf({
      RAKUMA: { listingSwitches: [{ listingTask }] },
    });
    return { ...tagged('夏物'), listingSettings };
  };
  const seenFirst = () => (isSeenListed ? beingListed() : tagged('夏物'));
  const drawAnew = draw(<TagButton {...inputs} record={seenFirst()} />);
  const button = page.getByRole('button');
  await button.click();
  await expect.element(button).toHaveTextContent(notice.text);
  drawAnew(<TagButton {...inputs} record={seenFirst()} />);
  await expect.element(button).toHaveTextContent(notice.text);
  drawAnew(<TagButton {...inputs} record={beingListed()} />);
  await expect.element(button).toHaveTextContent(notice.text);
  drawAnew(<TagButton {...inputs} record={tagged('夏物')} />);
  await expect.element(button).toHaveTextContent('夏物');
});

test('a failure is told elsewhere when its view has gone', async () => {
  const tellUnsaved = vi.fn();
  const answer = Promise.withResolvers<{ readonly isLost: boolean }>();
  const account = new SavingAccount({ tellUnsaved });
  const drawAnew = draw(
    <TagButton account={account} answer={answer.promise} record={tagged('夏物')} />,
  );
  await page.getByRole('button').click();
  drawAnew(null);
  answer.resolve({ isLost: false });
  await expect.poll(() => tellUnsaved.mock.calls).toEqual([['', NOTICE]]);
});

test.each([
  { isLost: true, isRereadBefore: true, tellings: [['', NOTICE]] },
  // Another window was first, and the next reading takes the view away.
  { isLost: false, isRereadBefore: false, tellings: [['', NOTICE]] },
  { isLost: false, isRereadBefore: true, tellings: [] },
])(
  'a failure that the seller can’t have taken in is told once more: $isLost, $isRereadBefore',
  async ({ isLost, isRereadBefore, tellings }) => {
    const tellUnsaved = vi.fn();
    const inputs = {
      account: new SavingAccount({ tellUnsaved }),
      answer: Promise.resolve({ isLost }),
    };
    const drawAnew = draw(<TagButton {...inputs} record={tagged('夏物')} />);
    await page.getByRole('button').click();
    await expect.element(page.getByRole('button')).toHaveTextContent(NOTICE.text);
    if (isRereadBefore) drawAnew(<TagButton {...inputs} record={tagged('夏物')} />);
    expect(tellUnsaved).not.toHaveBeenCalled();
    drawAnew(null);
    await expect.poll(() => tellUnsaved.mock.calls).toEqual(tellings);
  },
);
