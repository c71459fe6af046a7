import {
  contentIssueWarningOfPlatformResponse,
  contentIssueWarningTextsOf,
} from '#screens/attentions/platformWarningTexts.ts';
import type { Confirmation } from '#screens/catalogue/confirmations/confirmation.ts';
import { reasonTextOf } from '#screens/catalogue/notices/operationResultPolicy.ts';
import {
  type ListingFieldMismatchResolutionChoice,
  PriceMismatchResolutionChoice,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import type { ListingPage } from '#screens/catalogue/product/productDetail.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import { failureNoticeOf } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type FinalPriceOutsideRange,
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type {
  ListingFieldMismatchResolution,
  PriceMismatchRefusalDetails,
  PriceMismatchResolution,
} from '#screens/server/listingPages/mismatchResolutionServer.ts';
import {
  type ConfirmedSendingOutcome,
  outcomeOfAnswer,
} from '#screens/server/product/requestedConfirmationSending.ts';

export type PriceMismatch = NonNullable<ListingPage['priceMismatch']>;
export type ListingFieldMismatch = NonNullable<ListingPage['listingFieldMismatch']>;
export type PriceMismatchAnswer = ServerAnswer<null, PriceMismatchRefusalDetails>;

export enum PriceCopyDestination {
  /** The marketplace's own price. */
  PLATFORM_PRICE = 'PLATFORM_PRICE',
  /** The base price, which all marketplaces follow. */
  ORIGIN_PRICE = 'ORIGIN_PRICE',
}

export enum MismatchConfirmationKind {
  ORIGIN_PRICE_CHANGE = 'ORIGIN_PRICE_CHANGE',
  WARNED_CONTENT_SENDING = 'WARNED_CONTENT_SENDING',
}

export enum MismatchResolutionSendingEnd {
  ANSWERED = 'ANSWERED',
  DECLINED = 'DECLINED',
}

export type RequestedMismatchConfirmation = {
  readonly confirmationKind: MismatchConfirmationKind;
  readonly content: Confirmation;
};

export type PriceMismatchResolutionOutcome = ConfirmedSendingOutcome<null> & {
  readonly finalPricesOutsideRange: readonly FinalPriceOutsideRange[];
};

/** Tells the server what the seller saw, so that it can refuse when that has changed. */
export function priceMismatchResolutionOf(
  { variations, isPlatformPriceEnabled }: PriceMismatch,
  choice: PriceMismatchResolutionChoice,
): PriceMismatchResolution {
  const copyDestination = isPlatformPriceEnabled
    ? PriceCopyDestination.PLATFORM_PRICE
    : PriceCopyDestination.ORIGIN_PRICE;
  return {
    choice,
    observedPrices: variations.map(({ variationId, observedPrice }) => ({
      variationId,
      observedPrice,
    })),
    copyDestination:
      choice === PriceMismatchResolutionChoice.COPY_PLATFORM_PRICE ? copyDestination : null,
    isWarnedContentSendingConfirmed: false,
    isOriginPriceChangeConfirmed: false,
  };
}

export function listingFieldMismatchResolutionOf(
  { fields }: ListingFieldMismatch,
  choice: ListingFieldMismatchResolutionChoice,
): ListingFieldMismatchResolution {
  return {
    choice,
    observedFieldValues: Object.fromEntries(
      fields.map(({ fieldName, observedValue }) => [fieldName, observedValue]),
    ),
  };
}

/** What the server wants the seller to agree to first; null when it asks nothing. */
export function requestedMismatchConfirmationOf(
  answer: PriceMismatchAnswer,
  platformName: string,
): RequestedMismatchConfirmation | null {
  if (answer.kind !== ServerAnswerKind.REFUSED) return null;
  switch (answer.refusalReason) {
    case 'ORIGIN_PRICE_CHANGE_NOT_CONFIRMED':
      return {
        confirmationKind: MismatchConfirmationKind.ORIGIN_PRICE_CHANGE,
        content: {
          title: 'すべてのフリマの価格が変わります',
          description: `フリマ別価格を使っていないので、${platformName}の価格を基準価格に写します。出品中の ${answer.originPriceChangingPageCount} 件の価格が変わります。`,
          sections: [],
          confirmLabel: '写す',
          cancelLabel: 'やめる',
        },
      };
    case 'WARNED_CONTENT_SENDING_NOT_CONFIRMED':
      return {
        confirmationKind: MismatchConfirmationKind.WARNED_CONTENT_SENDING,
        content: {
          title: 'この出品は警告で止まっています',
          description: `Selvio の価格に戻すと、警告の出た内容も一緒に${platformName}に送ります。`,
          sections: warningSectionsOf(answer.warnedContentIssue, platformName),
          confirmLabel: 'そのまま反映する',
          cancelLabel: 'やめる',
        },
      };
    default:
      return null;
  }
}

export function confirmedPriceMismatchResolutionOf(
  resolution: PriceMismatchResolution,
  confirmationKind: MismatchConfirmationKind,
): PriceMismatchResolution {
  switch (confirmationKind) {
    case MismatchConfirmationKind.ORIGIN_PRICE_CHANGE:
      return { ...resolution, isOriginPriceChangeConfirmed: true };
    case MismatchConfirmationKind.WARNED_CONTENT_SENDING:
      return { ...resolution, isWarnedContentSendingConfirmed: true };
  }
}

/** Asks at most once. A second request for an agreement is shown as a refusal. */
export async function resolvePriceMismatchWithConfirmation(
  priceMismatch: PriceMismatch,
  choice: PriceMismatchResolutionChoice,
  {
    send,
    askUser,
    platformName,
  }: {
    readonly send: (resolution: PriceMismatchResolution) => Promise<PriceMismatchAnswer>;
    readonly askUser: (confirmation: Confirmation) => Promise<boolean>;
    readonly platformName: string;
  },
): Promise<{ readonly end: MismatchResolutionSendingEnd; readonly answer: PriceMismatchAnswer }> {
  const resolution = priceMismatchResolutionOf(priceMismatch, choice);
  const answer = await send(resolution);
  const requested = requestedMismatchConfirmationOf(answer, platformName);
  if (!requested) return { end: MismatchResolutionSendingEnd.ANSWERED, answer };
  if (!(await askUser(requested.content))) {
    return { end: MismatchResolutionSendingEnd.DECLINED, answer };
  }
  const confirmed = confirmedPriceMismatchResolutionOf(resolution, requested.confirmationKind);
  return { end: MismatchResolutionSendingEnd.ANSWERED, answer: await send(confirmed) };
}

export function priceMismatchResolutionOutcomeOf(
  answer: PriceMismatchAnswer,
  isDeclined: boolean,
): PriceMismatchResolutionOutcome {
  if (isDeclined) return { end: SaveEnd.DECLINED, notice: null, finalPricesOutsideRange: [] };
  return {
    ...listingFieldMismatchResolutionOutcomeOf(answer),
    finalPricesOutsideRange:
      answer.kind === ServerAnswerKind.REFUSED ? (answer.finalPricesOutsideRange ?? []) : [],
  };
}

export function listingFieldMismatchResolutionOutcomeOf(
  answer: ServerAnswer<null>,
): ConfirmedSendingOutcome<null> {
  const outcome = outcomeOfAnswer(answer);
  if (outcome.end === SaveEnd.SAVED || answer.kind !== ServerAnswerKind.REFUSED) return outcome;
  const text = reasonTextOf(TEXT_BY_REFUSAL_REASON, answer.refusalReason);
  return {
    ...outcome,
    notice: text === null ? failureNoticeOf(answer) : { text, errorNumber: answer.errorNumber },
  };
}

function warningSectionsOf(
  warnedContentIssue: PriceMismatchRefusalDetails['warnedContentIssue'],
  platformName: string,
): Confirmation['sections'] {
  if (!warnedContentIssue) return [];
  const warning = contentIssueWarningOfPlatformResponse(warnedContentIssue);
  const texts = contentIssueWarningTextsOf(warning);
  return [
    {
      heading: `${platformName}の警告`,
      lines: texts.length > 0 ? texts : [`${platformName}が出品の内容に警告を出しています。`],
      ...(warning.errorNumber !== null && { errorNumber: warning.errorNumber }),
    },
  ];
}

const TEXT_BY_REFUSAL_REASON: Readonly<Record<string, string>> = {
  LISTING_PAGE_ABSENT: '出品が見つかりません。',
  PRODUCT_NOT_ACTIVE: 'ゴミ箱にある商品は操作できません。',
  LISTING_PAGE_ENDED: 'この出品は終わっています。',
  PLATFORM_ACCOUNT_RELEASED: 'このフリマのアカウントは解除されています。',
  PRICE_MISMATCH_ABSENT: 'フリマの価格の食い違いは、もうありません。',
  OBSERVED_PRICE_CHANGED:
    'フリマの価格がまた変わりました。今の価格を出し直したので、再度選んでください。',
  COPY_DESTINATION_NOT_CURRENT_SETTING:
    '「フリマ別価格を使う」の設定が変わりました。読み直したので、再度選んでください。',
  CONTENT_REJECTED_BY_PLATFORM:
    'この出品はフリマに内容を断られているので、内容を直すまで Selvio の価格に戻せません。「フリマの価格を Selvio に写す」は選べます。',
  BASE_PRICE_NOT_SINGLE:
    '基準価格に従う種類のフリマの価格がそれぞれ違うので、基準価格に写せません。種類ごとの価格を入れてから写してください。',
  FINAL_PRICE_OUTSIDE_PLATFORM_RANGE: '写すと、フリマの価格の範囲の外になる出品があります。',
  LISTING_FIELD_MISMATCH_ABSENT: 'フリマの出品項目の食い違いは、もうありません。',
  OBSERVED_LISTING_FIELDS_CHANGED:
    'フリマの出品項目がまた変わりました。今の値を出し直したので、再度選んでください。',
  LISTING_FIELDS_NOT_SENDABLE_TO_PAGE:
    'この出品には出品中に出品項目を送れないので、フリマを Selvio に合わせられません。「Selvio に取り込む」を選んでください。',
};
