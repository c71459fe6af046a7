import { afterEach, expect, test } from 'vitest';
import {
  commentPostingOutcomeOf,
  RakumaTradeCommentPosting,
  RakumaTradeCommentPostingStep,
  tradeCommentPostingCodeOf,
} from './rakumaTradeCommentPosting.ts';

afterEach(() => {
  document.body.innerHTML = '';
});

const TIMINGS = { settleMilliseconds: 0, observationIntervalMilliseconds: 0, observationCount: 2 };
const FORM = '<textarea id="order-comment"></textarea><button id="comment-btn"></button>';
const COMMENT = '"発送</script>しました"\n\u2028`$`';

/** The page's own script: sends what it saw typed. */
function openTradePage(html: string, isSending: boolean): { readonly sentTexts: string[] } {
  const sentTexts: string[] = [];
  let typedText = '';
  document.body.innerHTML = `<p class="comment-row"></p>${html}`;
  document.querySelector('textarea')?.addEventListener('input', ({ target }) => {
    if (target instanceof HTMLTextAreaElement) typedText = target.value;
  });
  document.querySelector('button')?.addEventListener('click', () => {
    sentTexts.push(typedText);
    if (isSending) document.body.insertAdjacentHTML('beforeend', '<p class="comment-row"></p>');
  });
  return { sentTexts };
}

test.each<[string, string, boolean, RakumaTradeCommentPostingStep, number]>([
  ['sends', FORM, true, RakumaTradeCommentPostingStep.TRADE_MESSAGE_ADDED, 1],
  ['stays silent', FORM, false, RakumaTradeCommentPostingStep.NOT_OBSERVED, 1],
  [
    'hides its messages',
    '取引メッセージを非公開にしました。',
    true,
    RakumaTradeCommentPostingStep.MESSAGES_HIDDEN,
    0,
  ],
  ['has no form', '', true, RakumaTradeCommentPostingStep.FORM_ABSENT, 0],
])('posts once at most in a page that %s', async (_, html, isSending, postingStep, sentCount) => {
  const { sentTexts } = openTradePage(html, isSending);
  const run = new Function(`return ${tradeCommentPostingCodeOf(COMMENT, TIMINGS)}`);
  expect(JSON.parse(await run())).toEqual({ postingStep });
  expect(sentTexts).toEqual(Array(sentCount).fill(COMMENT));
});

test('an answer that names no step is no success', async () => {
  const postingAnswering = (value: unknown) =>
    new RakumaTradeCommentPosting({
      executePage: async () => ({ execution: { kind: 'EVALUATED', value }, httpStatus: 200 }),
    }).postTradeComment('abcdef0123456789', COMMENT);
  expect(await postingAnswering('{"postingStep":"SENT"}')).toMatchObject({
    triage: { errorNumber: 'E-ADAPTER-001', platformMessage: 'ANSWER_NOT_JSON' },
  });
  const { NOT_OBSERVED } = RakumaTradeCommentPostingStep;
  expect(await postingAnswering(JSON.stringify({ postingStep: NOT_OBSERVED }))).toEqual(
    commentPostingOutcomeOf(NOT_OBSERVED),
  );
  expect(commentPostingOutcomeOf(NOT_OBSERVED)).toMatchObject({
    isSucceeded: false,
    triage: { meaning: 'UNKNOWN', errorNumber: 'E-ADAPTER-355' },
  });
});
