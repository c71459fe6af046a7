import { expect, test } from 'vitest';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { BulkTargetSelectionKind } from '#screens/catalogue/productList/productListEnums.ts';
import type { ProductListQuery } from '#screens/catalogue/productList/productListQuery.ts';
import type { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { previewCommentSending } from './commentSendingStarting.ts';

const plan = {
  items: [],
  products_waiting_in_other_bulk_operation: [],
  exceeded_comment_limits: [
    { platform_code: 'MERCARI', max_comment_length: 1000, comment_body_length: 1001 },
  ],
  applicable_item_count: 0,
  target_page_count: 0,
  target_platform_codes: [],
};

function refusal(refusal_reason: string, comment_sending_plan: object | null) {
  const body = { refusal_reason, error_number: 'E-COMMENT-102', comment_sending_plan };
  return { httpStatus: 409, answerBody: { answer: 'REFUSED', ...body } };
}

async function preview(answer: { httpStatus: number; answerBody: object }) {
  const mismatches: CallerMistakeError[] = [];
  const send = async () => ({ isReached: true, ...answer }) as const;
  const parts = {
    serverClient: { send, sendForm: send },
    contractMismatches: { logContractMismatch: (one: CallerMistakeError) => mismatches.push(one) },
  };
  const targets = {
    commentBody: 'a',
    productListQuery: { conditions: {}, sort: {} } as ProductListQuery, // nobody reads it here
    targetProducts: { kind: BulkTargetSelectionKind.SELECTED, productIds: [1] },
  } as const;
  const result = await previewCommentSending(parts, targets, 'id', ScreenOperation.SEND_COMMENT);
  return { result, mismatches };
}

test.each([
  ['IRREVOCABILITY_NOT_CONFIRMED', null],
  [
    'COMMENT_BODY_TOO_LONG',
    { refusalReason: 'COMMENT_BODY_TOO_LONG', errorNumber: 'E-COMMENT-102' },
  ],
])('a start refused with %s and a plan is the preview', async (reason, blockingRefusal) => {
  expect((await preview(refusal(reason, plan))).result).toMatchObject({
    kind: 'DONE',
    doneBody: {
      commentSendingPlan: { exceededCommentLimits: [{ maxCommentLength: 1000 }] },
      blockingRefusal,
    },
  });
});

test('without a plan there is nothing to preview', async () => {
  expect((await preview(refusal('NO_TARGET_PRODUCTS', null))).result).toEqual({
    kind: 'REFUSED',
    refusalReason: 'NO_TARGET_PRODUCTS',
    errorNumber: 'E-COMMENT-102',
    operationId: 'start_comment_sending',
    screenOperation: ScreenOperation.SEND_COMMENT,
  });
});

test.each([
  ['gives a reason that nobody knows', refusal('NEWER', plan)],
  [
    'has sent the comments unasked',
    {
      httpStatus: 201,
      answerBody: { bulk_operation_id: 1, is_already_started: false, comment_sending_plan: null },
    },
  ],
])('a server that %s breaks the contract', async (_name, answer) => {
  const { mismatches, result } = await preview(answer);
  expect(result).toEqual({ kind: 'SERVER_MISTAKE', errorNumber: 'E-SERVERPORT-101' });
  expect(mismatches).toHaveLength(1);
});
