import { expect, test } from 'vitest';
import {
  AttentionKind,
  AttentionSubjectKind,
} from '#screens/catalogue/attentions/attentionKinds.ts';
import { FailureRetryOperationKind } from '#screens/catalogue/notifications/notificationKinds.ts';
import {
  UncertainListingResolutionChoice,
  WarningAnswerChoice,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import type { Attention } from '#screens/catalogue/product/productDetail.ts';
import { StockReturnChoice } from '#screens/catalogue/product/stockReturnQuestion.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  attentionBandToneOf,
  attentionLineLooksOf,
} from '#screens/product/attentions/attentionLineLooks.ts';
import {
  failureRetryTargetOf,
  outcomeOfLineRetries,
} from '#screens/product/attentions/failureRetries.ts';
import { SendingFailureRetries } from '#screens/product/attentions/sendingFailureRetries.ts';
import { samplePlatformProductOf } from '#screens/product/platforms/samplePlatformProduct.ts';
import {
  answerOutcomeOf,
  listingTaskWarningAnswerOf,
  stockReturnResultTextsOf,
  uncertainListingResolutionOf,
} from './attentionAnswers.ts';
import { answerQuestionsByLineOf, attentionQuestionOf } from './attentionQuestions.ts';
import {
  contentIssueWarningOfPlatformResponse,
  contentIssueWarningTextsOf,
  listingWarningTextsOf,
} from './platformWarningTexts.ts';

const ATTENTION: Attention = {
  kind: AttentionKind.WARNING_REPLY_AWAITED,
  serverKindText: '',
  subjectKind: AttentionSubjectKind.LISTING_TASK,
  subjectId: 4,
  platformAccountId: 1,
  warningContentHash: null,
  isFailureRetryable: true,
};
const ACCOUNTS = [
  { platformAccountId: 1, platformCode: 'RAKUMA', platformName: 'ラクマ', externalAccountId: null },
];
const refused = (refusalReason: string): ServerAnswer<never> => ({
  kind: ServerAnswerKind.REFUSED,
  refusalReason,
  errorNumber: 'E-OTHER-001',
});
const NOT_REACHED = { kind: ServerAnswerKind.NOT_REACHED } as const;
const retried = (retriedCount: number) =>
  ({ kind: ServerAnswerKind.DONE, doneBody: { retriedCount } }) as const;

test.each<[Partial<Attention>, string | null]>([
  [{}, 'LISTING_TASK_WARNING:4'],
  [{ subjectKind: AttentionSubjectKind.LISTING_SWITCH }, null],
  [{ kind: null }, null],
  [{ subjectKind: AttentionSubjectKind.LISTING_PAGE }, null],
  [
    { subjectKind: AttentionSubjectKind.LISTING_PAGE, warningContentHash: 'h' },
    'PAGE_CONTENT_WARNING:4',
  ],
  [{ kind: AttentionKind.LISTING_RESULT_UNCERTAIN }, 'UNCERTAIN_LISTING:4'],
  [
    {
      kind: AttentionKind.SALE_CANCELLATION_REPLY_AWAITED,
      subjectKind: AttentionSubjectKind.SALE_CANCELLATION,
    },
    null,
  ],
])('%o asks %s', (facts, identity) => {
  const question = attentionQuestionOf({ ...ATTENTION, ...facts }, null);
  expect(question?.questionIdentity ?? null).toBe(identity);
});

test('the questions of one line stand together, and its first attention decides its look', () => {
  const second = { ...ATTENTION, subjectId: 5 };
  const failed = { ...ATTENTION, kind: AttentionKind.LISTING_FAILED };
  const attentions = [ATTENTION, failed, second];
  const questionsByLine = [...answerQuestionsByLineOf(attentions, ACCOUNTS).values()];
  expect(questionsByLine.map((line) => line.map(({ subjectId }) => subjectId))).toEqual([[4, 5]]);
  expect(attentionBandToneOf(attentions)).toBe('danger');
  const tones = [...attentionLineLooksOf(attentions, ACCOUNTS).values()].map(({ tone }) => tone);
  expect(tones).toEqual(['attention', 'danger']);
});

const structured = (pieces: object) => ({ message: JSON.stringify({ text: '本文', ...pieces }) });

test.each([
  [null, []],
  [{ errors: [{ message: '' }, { message: 'そのまま' }] }, ['そのまま']],
  [{ errors: [{ message: '{"code": 1}' }] }, ['{"code": 1}']],
  [
    {
      errors: [
        structured({ header: { text: '見出し' } }),
        structured({
          header: { text: '詳しい見出し' },
          guide_links: [
            { text: 'ガイド', link: 'https://example.com' },
            { text: '無い', link: '' },
          ],
          footer: { text: '末尾' },
        }),
      ],
    },
    ['詳しい見出し', '本文', 'ガイド: https://example.com', '末尾'],
  ],
])('a warning %o reads %j', (content, lines) => {
  expect(listingWarningTextsOf(content)).toEqual(lines);
});

test('a warning of a change is read like one before listing', () => {
  const warning = contentIssueWarningOfPlatformResponse({
    platform_message: structured({ header: { text: '見出し' } }).message,
  });
  expect(contentIssueWarningTextsOf(warning)).toEqual(['見出し', '本文']);
});

test.each([
  [{ kind: ServerAnswerKind.DONE, doneBody: null } as const, true, true],
  [refused('LISTING_TASK_NOT_UNCERTAIN'), true, true],
  [refused('CONTENT_ISSUE_REWRITTEN'), false, true],
  [refused('SOMETHING_ELSE'), false, false],
  [NOT_REACHED, false, false],
])('the answer %o settles: %s, rereads: %s', (answer, isAnswered, shouldReread) => {
  const outcome = answerOutcomeOf(answer);
  expect(outcome).toMatchObject({ isAnswered, shouldReread });
  expect(outcome.notice === null).toBe(answer.kind === ServerAnswerKind.DONE);
});

test('only what the seller chose and confirmed is sent', () => {
  const question = { consentableWarningKindCode: 'W1' };
  expect(
    [WarningAnswerChoice.SEND_AS_IS, WarningAnswerChoice.WITHHOLD].map(
      (choice) => listingTaskWarningAnswerOf(question, choice).consentedWarningKindCode,
    ),
  ).toEqual(['W1', null]);
  const target = { externalItemId: 'm1', urlId: null, listingSwitchId: 3 };
  const { RELIST, LINK_LISTING, WITHDRAW } = UncertainListingResolutionChoice;
  expect(uncertainListingResolutionOf(RELIST, target)).toMatchObject({
    isRelistConfirmed: false,
    listingToLink: null,
  });
  expect(uncertainListingResolutionOf(WITHDRAW, null, true).isRelistConfirmed).toBe(false);
  expect(uncertainListingResolutionOf(LINK_LISTING, target).listingToLink).toEqual({
    externalItemId: 'm1',
    urlId: null,
    listedVariations: [{ listingSwitchId: 3, externalVariantId: null }],
  });
});

/** A product imported from an auction for bids alone, which has brought no price. */
const RETURNED = {
  ...samplePlatformProductOf({
    MERCARI: {
      listingFields: { category_id: '1', ship_method: 'easy' },
      listingSwitches: [{ platformPrice: 900 }],
    },
    YAHOO_AUCTION: { listingFields: { category_id: '1' } },
  }),
  basePrice: 0,
};

test('what became of a stock return is told for each marketplace', () => {
  const excluded = (listingSwitchId: number, exclusionReason: string) => ({
    listingSwitchId,
    exclusionReason,
    unmetExistenceConditions: ['OUT_OF_STOCK', 'SWITCH_OFF'],
  });
  const texts = stockReturnResultTextsOf(
    { stockReturnChoice: StockReturnChoice.RETURN_STOCK },
    {
      returnedQuantity: 2,
      relistedListingSwitches: [{ listingSwitchId: 11 }, { listingSwitchId: 21 }],
      resumedListingSwitches: [{}],
      excludedListingSwitches: [
        excluded(8, 'ALREADY_ON_SALE'),
        excluded(9, 'LISTING_TASK_CANNOT_EXIST'),
      ],
    },
    [
      { listingSwitchId: 9, label: 'ラクマ（M）' },
      { listingSwitchId: 21, label: 'Yahoo!オークション' },
    ],
    RETURNED,
  );
  expect(texts).toEqual([
    '在庫を 2 戻しました。',
    '出品の予定を作りました（1 件）。',
    'Yahoo!オークション: 商品の画面で「配送方法」「価格」を入力すると、出品が始まります。',
    'キャンセルで止まった出品を再開します（1 件）。',
    'フリマ: すでに出品中です。',
    'ラクマ（M）: 在庫が 0 です。出品スイッチが OFF です。',
  ]);
});

test.each([
  [StockReturnChoice.RETURN_STOCK, [/在庫不足だった取引に回る/]],
  [StockReturnChoice.KEEP_STOCK, []],
  [null, []],
])('a stock that stays the same after %s', (stockReturnChoice, told) => {
  const answered = {
    returnedQuantity: 0,
    relistedListingSwitches: [],
    resumedListingSwitches: [],
    excludedListingSwitches: [],
  };
  const texts = stockReturnResultTextsOf({ stockReturnChoice }, answered, [], RETURNED);
  expect(texts).toEqual(told.map((text) => expect.stringMatching(text)));
});

test.each([
  { answers: [retried(0), retried(1)], told: { isDone: true, text: '「行」を再試行します。' } },
  {
    answers: [retried(0)],
    told: { isDone: true, text: '「行」: 再試行するものはありませんでした。', shouldReread: true },
  },
  {
    answers: [retried(1), refused('RETRY_TARGET_NOT_IN_FAILED_STATE')],
    told: {
      isDone: false,
      notice: { text: '「行」: もう失敗の状態ではありません。', errorNumber: 'E-OTHER-001' },
      shouldReread: true,
    },
  },
  { answers: [NOT_REACHED], told: { isDone: false, shouldReread: true } },
])('retries are told as $told', ({ answers, told }) => {
  expect(outcomeOfLineRetries('行', answers)).toMatchObject(told);
});

test('a failure is retried by one place of the screen at a time', () => {
  const failed = { ...ATTENTION, kind: AttentionKind.LISTING_FAILED };
  expect(failureRetryTargetOf({ ...failed, isFailureRetryable: false })).toBeNull();
  const target = { operationKind: FailureRetryOperationKind.LISTING_TASK, retryTargetId: 4 };
  expect(failureRetryTargetOf(failed)).toEqual(target);
  const other = { ...target, retryTargetId: 5 };
  const retries = new SendingFailureRetries();
  expect(retries.startSending([target])).toBe(true);
  expect(retries.startSending([other, { ...target }])).toBe(false);
  expect(retries.isSendingAny([other])).toBe(false);
  retries.finishSending([target]);
  expect(retries.startSending([other, target])).toBe(true);
});
