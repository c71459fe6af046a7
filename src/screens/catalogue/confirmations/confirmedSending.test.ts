import { expect, test } from 'vitest';
import {
  ConfirmedSendingEnd,
  sendWithConfirmation,
  sendWithCountConfirmation,
} from './confirmedSending.ts';
import {
  CountConfirmationStage,
  EndingPageHandling,
  RequestedConfirmationKind,
} from './requestedConfirmation.ts';

const { ANSWERED, DECLINED } = ConfirmedSendingEnd;

/** Answers with the given texts in turn and notes what happened. */
function serverAnswering(...answers: string[]) {
  const events: string[] = [];
  const send = async (confirmed: boolean | number | null) => {
    events.push(`send ${confirmed}`);
    return answers.shift() ?? 'no more answers';
  };
  return { events, send };
}

test.each([
  ['done', true, ANSWERED, 'done', ['send false']],
  ['refused without pages', true, ANSWERED, 'refused without pages', ['send false']],
  ['refused', false, DECLINED, 'refused', ['send false', 'ask']],
  // The confirmed sending is final, even when it is refused once more.
  ['refused', true, ANSWERED, 'refused', ['send false', 'ask', 'send true']],
])('a change answered "%s", agreed to: %s', async (first, isAgreed, end, answer, expected) => {
  const { events, send } = serverAnswering(first, 'refused');
  const page = {
    listingPageId: 1,
    listingSwitchId: 1,
    platformCode: 'RAKUMA',
    handling: EndingPageHandling.END,
  };
  const outcome = await sendWithConfirmation({
    send,
    requestedConfirmationOf: (one) =>
      one.startsWith('refused')
        ? {
            kind: RequestedConfirmationKind.PAGE_ENDING,
            endingPages: one === 'refused' ? [page] : [],
          }
        : null,
    askUser: async () => events.push('ask') > 0 && isAgreed,
    platformNames: [],
  });
  expect(outcome).toEqual({ end, answer });
  expect(events).toEqual(expected);
});

test.each([
  [
    ['3', '4', '5'],
    [true, true],
    ANSWERED,
    '5',
    ['send null', 'ask 3', 'send 3', 'ask 4', 'send 4'],
  ],
  [['3', '4'], [true, false], DECLINED, '4', ['send null', 'ask 3', 'send 3', 'ask 4']],
  [['0', 'done'], [], ANSWERED, 'done', ['send null', 'send 0']],
])('a change whose pages are counted as %s', async (answers, replies, end, answer, expected) => {
  const { events, send } = serverAnswering(...answers);
  const remainingReplies = [...replies];
  const outcome = await sendWithCountConfirmation({
    send,
    requestedCountConfirmationOf: (one) =>
      one === 'done' ? null : { stage: CountConfirmationStage.NOT_CONFIRMED, count: Number(one) },
    confirmationContentOf: ({ count }) =>
      count === 0 ? null : { title: `${count}`, description: '', sections: [], confirmLabel: '' },
    askUser: async ({ title }) => {
      events.push(`ask ${title}`);
      return remainingReplies.shift() ?? false;
    },
  });
  expect(outcome).toEqual({ end, answer });
  expect(events).toEqual(expected);
});
