import { describe, expect, test } from 'vitest';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { failureNoticeOf, noticeOfFailedAnswer } from './failureNotice.ts';
import { type FailedServerAnswer, ServerAnswerKind } from './serverAnswer.ts';

const errorNumber = 'E-SAMPLE-001';
const named = { errorNumber, screenOperation: ScreenOperation.SAVE_MEMO };
const memoNotSaved = `メモの内容を保存できませんでした。
時間をおいてから、再度「メモを保存」を押してください。
解決しない場合は、エラー番号（E-SAMPLE-001）を添えてお問い合わせください。`;
const notNamed = `処理を完了できませんでした。
時間をおいてから、再度お試しください。
解決しない場合は、エラー番号（E-SAMPLE-001）を添えてお問い合わせください。`;

describe('a failed answer of each kind becomes its notice', () => {
  test.each<[FailedServerAnswer, string, string]>([
    [
      { kind: ServerAnswerKind.REFUSED, refusalReason: 'LISTING_IN_PROGRESS', ...named },
      errorNumber,
      '出品の処理中です。終わるまでお待ちください。',
    ],
    // Another window was first: nothing failed, and nothing is to be tried again.
    [
      { kind: ServerAnswerKind.REFUSED, refusalReason: 'LAST_VARIATION', ...named },
      '',
      '残りの種類がこれだけのため、削除できません。',
    ],
    // A name that every object inherits is no reason that the screens know.
    [
      { kind: ServerAnswerKind.REFUSED, refusalReason: 'constructor', ...named },
      errorNumber,
      memoNotSaved,
    ],
    [{ kind: ServerAnswerKind.ABSENT, ...named }, errorNumber, memoNotSaved],
    [
      { kind: ServerAnswerKind.MALFORMED, malformedParameters: ['memo'], ...named },
      errorNumber,
      memoNotSaved,
    ],
    [{ kind: ServerAnswerKind.NOT_AUTHENTICATED, ...named }, errorNumber, memoNotSaved],
    [{ kind: ServerAnswerKind.SELLER_NOT_REGISTERED, ...named }, errorNumber, memoNotSaved],
    [{ kind: ServerAnswerKind.SERVER_MISTAKE, errorNumber }, errorNumber, notNamed],
    [
      { kind: ServerAnswerKind.NOT_REACHED },
      'E-SCREEN-101',
      `サーバに接続できませんでした。
通信状態を確かめてから、再度お試しください。
解決しない場合は、エラー番号（E-SCREEN-101）を添えてお問い合わせください。`,
    ],
    [
      { kind: ServerAnswerKind.REQUEST_TOO_LARGE },
      'E-SCREEN-102',
      `写真のサイズが大きすぎるため、送信できませんでした。
写真を小さくするか枚数を減らしてから、再度お試しください。
解決しない場合は、エラー番号（E-SCREEN-102）を添えてお問い合わせください。`,
    ],
    [
      { kind: ServerAnswerKind.TOO_MANY_REQUESTS },
      'E-SCREEN-104',
      `短い間に操作が続いたため、一時的に受け付けられませんでした。
少し時間をおいてから、再度お試しください。
解決しない場合は、エラー番号（E-SCREEN-104）を添えてお問い合わせください。`,
    ],
  ])('%o', (answer, number, text) => {
    expect(noticeOfFailedAnswer(answer)).toMatchObject({ text, errorNumber: number });
  });
});

test('a screen with refusal texts of its own gets the guide of the operation', () => {
  const answer = {
    kind: ServerAnswerKind.REFUSED,
    refusalReason: 'LISTING_IN_PROGRESS',
    ...named,
  } as const;
  expect(failureNoticeOf(answer)).toEqual({ text: memoNotSaved, errorNumber });
});
