import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import { draw } from '#renderer/testing/draw.tsx';
import { LoginReportedAccountQuestions } from '#screens/catalogue/platformLogins/loginReportedAccountQuestions.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import {
  confirmStoreSnapshot,
  settleConfirmation,
} from '#screens/kit/confirmDialog/confirmDialog.ts';
import { DeclaredPlatformNamesProvider } from '#screens/navigation/declaredPlatformNames.tsx';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import {
  ProductCommentDeletionOutcomeKind,
  type ProductCommentReplyOutcome,
  ProductCommentReplyOutcomeKind,
  type ProductCommentReplyRequest,
  type ProductCommentsReading,
} from '../ports/productCommentOutcomes.ts';
import { ProductCommentsSection } from './ProductCommentsSection.tsx';

const PLATFORM = { platformCode: 'MERCARI', platformName: 'メルカリ', maxPublicCommentLength: 100 };
const productOn = (listingPageId: number, state = PageState.OPEN) =>
  ({
    productId: 7,
    listingSettings: [
      {
        platformCode: 'MERCARI',
        platformAccountId: 1,
        releaseCause: null,
        listingPages: [{ listingPageId, externalItemId: `m${listingPageId}`, state }],
      },
    ],
  }) as unknown as ProductDetail; // no more is read

const question = (body: string, postedAt = '2020-01-01T00:00:00Z'): ProductCommentsReading => ({
  isRead: true,
  comments: [
    {
      externalCommentId: '5',
      body,
      isWrittenBySeller: false,
      postedAt,
      writerName: null,
      isDeletedBySeller: false,
    },
  ],
});

const reply = page.getByRole('textbox', { name: 'コメントの返事' });
const sendButton = page.getByRole('button', { name: '送信' });

type CommentsPort = NonNullable<ListingScreenPorts['productCommentsPort']>;

type SectionInputs = Parameters<typeof ProductCommentsSection>[0];

const drawSection = (ports: SectionInputs['ports'], tellUnsaved = vi.fn()) =>
  draw(sectionOf({ ports, account: new SavingAccount({ tellUnsaved }) }));

const sectionOf = (inputs: Pick<SectionInputs, 'ports' | 'account'>, product = productOn(1)) => (
  <DeclaredPlatformNamesProvider declaredPlatforms={[PLATFORM]}>
    <ProductCommentsSection {...inputs} product={product} />
  </DeclaredPlatformNamesProvider>
);

async function answerConfirmation(isConfirmed: boolean) {
  await vi.waitFor(() => expect(confirmStoreSnapshot().open).toBe(true));
  settleConfirmation(isConfirmed);
}

const notStarted: ProductCommentReplyOutcome = {
  kind: ProductCommentReplyOutcomeKind.NOT_STARTED,
  notice: { text: 'つながりません', errorNumber: 'E-SCREEN-001' },
  exceededLimitLines: [],
  canSendAgain: true,
};

test('who has left hears that the reply was not sent', async () => {
  const outcome = Promise.withResolvers<ProductCommentReplyOutcome>();
  const sendReply = vi.fn(() => outcome.promise);
  const tellUnsaved = vi.fn();
  const productCommentsPort = {
    readPublicComments: async () => question('着丈は？'),
  } as unknown as CommentsPort; // no more is called
  const drawAnew = drawSection(
    { productCommentsPort, productCommentReplyPort: { sendReply } },
    tellUnsaved,
  );
  await reply.fill('68cm です');
  await sendButton.click();
  await answerConfirmation(true);
  await expect.poll(() => sendReply).toHaveBeenCalledOnce();
  drawAnew(null);
  outcome.resolve(notStarted);
  await expect.poll(() => tellUnsaved).toHaveBeenCalledExactlyOnceWith('', notStarted.notice);
});

test('a reply to a listing that was listed anew meanwhile is not sent under the new one', async () => {
  const sendReply = vi.fn(async () => notStarted);
  const tellUnsaved = vi.fn();
  const inputs = {
    ports: {
      productCommentsPort: {
        readPublicComments: async () => question('値下げは？'),
      } as unknown as CommentsPort, // no more is called
      productCommentReplyPort: { sendReply },
    },
    account: new SavingAccount({ tellUnsaved }),
  };
  const drawAnew = draw(sectionOf(inputs));
  const confirmReplyAfter = async (products: readonly ProductDetail[]) => {
    await reply.fill('2,400円まででしたら');
    await sendButton.click();
    await vi.waitFor(() => expect(confirmStoreSnapshot().open).toBe(true));
    for (const product of products) drawAnew(sectionOf(inputs, product));
    settleConfirmation(true);
  };
  await confirmReplyAfter([productOn(2)]);
  await expect.element(page.getByText(/返事は送っていません/)).toBeVisible();
  await confirmReplyAfter([productOn(2, PageState.ENDED), productOn(3)]);
  await expect.poll(() => tellUnsaved).toHaveBeenCalledOnce();
  expect(sendReply).not.toHaveBeenCalled();
});

test('the same words are a new reply once a buyer has asked since, and only then', async () => {
  const sentIds: string[] = [];
  const readPublicComments = vi.fn(async () => question('着丈は？'));
  drawSection({
    productCommentsPort: { readPublicComments } as unknown as CommentsPort, // no more is called
    productCommentReplyPort: {
      sendReply: async ({ creatingRequestId }) => {
        sentIds.push(creatingRequestId);
        return notStarted;
      },
    },
  });
  const unread: ProductCommentsReading = { isRead: false, failureNotice: notStarted.notice };
  const [known, asked] = [question('着丈は？'), question('着丈は？', '2999-01-01T00:00:00Z')];
  for (const reading of [known, unread, known, asked]) {
    readPublicComments.mockResolvedValue(reading);
    await page.getByRole('button', { name: '再読み込み' }).click();
    await reply.fill('');
    await reply.fill('68cm です');
    const sentBefore = sentIds.length;
    await sendButton.click();
    await answerConfirmation(true);
    await vi.waitFor(() => expect(sentIds).toHaveLength(sentBefore + 1));
  }
  const [first, ...later] = sentIds;
  expect(later).toEqual([first, first, expect.not.stringMatching(`^${first}$`)]);
});

test('a reply that may not have arrived is sent again under its id, the same words typed anew are not', async () => {
  onTestFinished(() => void vi.restoreAllMocks());
  const sent: ProductCommentReplyRequest[] = [];
  drawSection({
    productCommentsPort: {
      readPublicComments: async () => question('着丈は？'),
    } as unknown as CommentsPort, // no more is called
    productCommentReplyPort: {
      sendReply: async (request) => {
        sent.push(request);
        return sent.length < 3 ? notStarted : { kind: ProductCommentReplyOutcomeKind.SENT };
      },
    },
  });
  for (const isTypedAnew of [true, false, true]) {
    if (isTypedAnew) {
      await reply.fill('');
      await reply.fill('68cm です');
    }
    const sentBefore = sent.length;
    await sendButton.click();
    await answerConfirmation(true);
    await vi.waitFor(() => expect(sent).toHaveLength(sentBefore + 1));
    const anHourLater = Date.now() + 3_600_000;
    vi.spyOn(Date, 'now').mockReturnValue(anHourLater);
  }
  await expect.element(page.getByText('コメントを送信しました。')).toBeVisible();
  await expect.element(reply).toHaveValue('');
  const [first, second, third] = sent.map(({ creatingRequestId }) => creatingRequestId);
  expect(second).toBe(first);
  expect(third).not.toBe(first);
});

test('the answers of an earlier reading come too late', async () => {
  const answers: ((reading: ProductCommentsReading) => void)[] = [];
  const deletePublicComment = vi.fn(
    async () => ({ kind: ProductCommentDeletionOutcomeKind.DELETED }) as const,
  );
  drawSection({
    productCommentsPort: {
      readPublicComments: () => new Promise((resolve) => answers.push(resolve)),
      deletePublicComment,
    },
  });
  await vi.waitFor(() => expect(answers).toHaveLength(1));
  answers[0]?.(question('着丈は？'));
  const deleteButton = page.getByRole('button', { name: 'コメントを削除' });
  await deleteButton.click();
  await answerConfirmation(false);
  await expect.element(deleteButton).toBeEnabled();
  expect(deletePublicComment).not.toHaveBeenCalled();

  await deleteButton.click();
  await answerConfirmation(true);
  await vi.waitFor(() => expect(answers).toHaveLength(2));
  await page.getByRole('button', { name: '再読み込み' }).click();
  await vi.waitFor(() => expect(answers).toHaveLength(3));
  answers[2]?.({ isRead: true, comments: [] });
  answers[1]?.(question('着丈は？'));
  await expect.element(page.getByText('コメントはありません')).toBeVisible();
  await expect.element(page.getByText('コメントを削除しました。')).toBeVisible();
});

test('comments that nobody could read yet come with the login', async () => {
  const notice = { text: 'まだ読めません', errorNumber: 'E-ASSEMBLY-102' };
  const readPublicComments = vi.fn(async () => question('着丈は？'));
  readPublicComments.mockResolvedValueOnce({ isRead: false, failureNotice: notice });
  const loggedInAccountPort = new LoginReportedAccountQuestions();
  const productCommentsPort = { readPublicComments } as unknown as CommentsPort; // no more is called
  drawSection({ loggedInAccountPort, productCommentsPort });
  await expect.element(page.getByText(/まだ読めません/)).toBeVisible();
  const loginStatus = LoginStatus.LOGGED_IN;
  loggedInAccountPort.rememberLoginReport({ platformCode: 'MERCARI', loginStatus });
  await expect.element(page.getByText('着丈は？')).toBeVisible();
});

test('without an executor the section says where comments can be read', async () => {
  drawSection({});
  await expect
    .element(page.getByText('コメントは、メイン PC の Selvio の商品の画面で読めます。'))
    .toBeVisible();
});
