import * as z from 'zod/mini';
import { listOf, type RecordOf, record, time } from '#shared/serverClient/serverRecords.ts';
import { StatusColor } from '../lists/statusColor.ts';
import { PLATFORM_FALLBACK_NAME } from '../platforms/platformNames.ts';
import type { CustomerNotice } from '../serverAnswers/failureNotice.ts';
import { type ServerAnswer, ServerAnswerKind } from '../serverAnswers/serverAnswer.ts';
import { japanDateTimeTextOf } from '../trades/soldSaleVocabulary.ts';
import { outcomeOfFailedAnswer, type ScreenOutcome } from './screenOutcome.ts';

export enum CompetingTradeState {
  IN_PROGRESS = 'IN_PROGRESS',
  COMPLETED = 'COMPLETED',
  /** The seller still has to choose whether its stock goes back. */
  CANCELLED_AWAITING_STOCK_RETURN = 'CANCELLED_AWAITING_STOCK_RETURN',
  UNKNOWN = 'UNKNOWN',
}

const competingSale = record({
  saleId: z.int(),
  platformCode: z.string(),
  platformName: z.string(),
  soldAt: time,
  quantity: z.int(),
  shortage: z.int(),
  tradeState: z.enum(CompetingTradeState),
});

/** The trades of a product that was sold more often than it was there. */
export const competingSales = record({
  isUnresolved: z.boolean(),
  /** How many sold items the stock still can't cover. */
  unresolvedShortage: z.int(),
  productId: z.int(),
  productName: z.string(),
  variationName: z.nullable(z.string()),
  competingSales: listOf(competingSale),
});

export type CompetingSales = RecordOf<typeof competingSales>;
export type CompetingSale = RecordOf<typeof competingSale>;

export type CompetingTradeView = {
  readonly saleId: number;
  readonly platformCode: string;
  readonly platformName: string;
  readonly soldAtText: string;
  readonly quantityText: string;
  readonly shortageText: string | null;
  readonly tradeStateLabel: string;
  readonly tradeStateColor: StatusColor;
  readonly isChoosable: boolean;
  readonly unchoosableGuide: string | null;
  readonly cancelFirstGuide: string | null;
  readonly confirmation: {
    readonly title: string;
    readonly description: string;
    readonly confirmLabel: string;
  };
};

export const DOUBLE_SALE_ANSWER_SHEET_TITLE = '二重に売れた商品の対応';
export const DOUBLE_SALE_ANSWER_SHEET_DESCRIPTION =
  'キャンセルした取引があれば、その取引を選んでください。';
export const CANCELLED_TRADE_CHOICE_LABEL = 'この取引をキャンセルした';
const UNRESOLVED_NOTICE_GUIDE =
  '同じ商品が複数のフリマで売れたため、在庫不足になっています。どれか 1 つの取引をフリマの画面でキャンセルしてから、その取引の「この取引をキャンセルした」を押してください。押すまで、この知らせは残ります。';
/** Keeps the seller from cancelling another trade as well, which would lose a sale for nothing. */
const RETURNABLE_STOCK_GUIDE =
  'キャンセルされた取引の要対応で「在庫を戻す」を選ぶと、在庫不足の取引に回ります。ほかの取引をキャンセルする必要はありません。';
/**
 * Another buyer has received the piece, or the seller heard of the sale from the marketplace first and took the
 * piece out of the stock.
 */
const SOLD_WITHOUT_STOCK_GUIDE =
  'Selvio の在庫が 0 のときに売れました。商品が手元にあれば発送できます。発送できない取引だけをフリマの画面でキャンセルし、その取引の「この取引をキャンセルした」を押してください。';
export const ALL_TRADES_VALID_LABEL = 'どの取引も有効';
export const ALL_TRADES_VALID_GUIDE =
  'どの取引も発送できるときは、この知らせだけを片付けられます（在庫の数は変わりません）。';

export function describeCompetingSales(sales: CompetingSales): {
  readonly headline: string;
  readonly tradeViews: readonly CompetingTradeView[];
  readonly emptyGuide: string | null;
  readonly unresolvedGuide: string | null;
} {
  const emptyGuide = emptyGuideOf(sales);
  return {
    headline: headlineOf(sales),
    tradeViews: sales.competingSales.map((sale) => competingTradeViewOf(sale, sales.isUnresolved)),
    emptyGuide,
    unresolvedGuide: emptyGuide === null ? unresolvedGuideOf(sales) : null,
  };
}

export function doubleSaleSubjectOf(sales: CompetingSales): {
  readonly name: string;
  readonly detail: string | null;
} {
  return {
    name: headlineOf(sales),
    detail: sales.isUnresolved ? shortageTextOf(sales.unresolvedShortage) : null,
  };
}

/** A cancelled trade competes no more, or waits for the choice about its stock. */
export function isTradeCancelled({ competingSales }: CompetingSales, saleId: number): boolean {
  const sale = competingSales.find((one) => one.saleId === saleId);
  return sale === undefined || !isChoosableTrade(sale);
}

export function outcomeOfDoubleSaleAcknowledgement(answer: ServerAnswer): ScreenOutcome {
  return answer.kind === ServerAnswerKind.DONE
    ? { isDone: true, text: '確認しました。', shouldReread: true }
    : outcomeOfFailedAnswer(answer, REFUSAL_TEXTS);
}

const TRADE_STATE_LABELS: Readonly<Record<CompetingTradeState, string>> = {
  [CompetingTradeState.IN_PROGRESS]: '取引中',
  [CompetingTradeState.COMPLETED]: '取引完了',
  [CompetingTradeState.CANCELLED_AWAITING_STOCK_RETURN]:
    'キャンセルされた（在庫を戻すかの選択待ち）',
  [CompetingTradeState.UNKNOWN]: '取引の状態が分からない',
};

const TRADES_CHANGED_TEXT =
  '取引が変わりました。読み直した内容をご確認のうえ、再度選んでください。';

/** Another window has answered, or a trade has ended: what the seller chose may be wrong by now. */
export function tradesChangedNoticeOf({ isUnresolved }: CompetingSales): CustomerNotice {
  const text = isUnresolved
    ? TRADES_CHANGED_TEXT
    : '先に対応が済んでいたため、選んだ取引は記録していません。';
  return { text, errorNumber: '' };
}

const REFUSAL_TEXTS = {
  byReason: new Map([
    ['NOTIFICATION_ABSENT', '通知が見つかりません。'],
    ['NOT_DOUBLE_SALE_NOTICE', '二重売れの通知ではありません。'],
    ['DOUBLE_SALE_NOTICE_RESOLVED', 'この二重売れはもう確認済みです。'],
    ['UNRESOLVED_SHORTAGE_CHANGED', TRADES_CHANGED_TEXT],
  ]),
  otherwise: '確認できませんでした。',
};

function headlineOf({ productName, variationName }: CompetingSales): string {
  return variationName ? `${productName}（${variationName}）` : productName;
}

function emptyGuideOf({
  isUnresolved,
  unresolvedShortage,
  competingSales,
}: CompetingSales): string | null {
  if (!isUnresolved) return 'この二重売却は対応済みです。';
  return unresolvedShortage === 0 || competingSales.length === 0
    ? '並べる取引はありません。「どの取引も有効」で知らせを片付けられます。'
    : null;
}

function unresolvedGuideOf({ competingSales, unresolvedShortage }: CompetingSales): string {
  const returnableQuantity = competingSales
    .filter((sale) => !isChoosableTrade(sale))
    .reduce((total, { quantity, shortage }) => total + quantity - shortage, 0);
  if (returnableQuantity >= unresolvedShortage) return RETURNABLE_STOCK_GUIDE;
  return competingSales.every(({ quantity, shortage }) => shortage === quantity)
    ? SOLD_WITHOUT_STOCK_GUIDE
    : UNRESOLVED_NOTICE_GUIDE;
}

function shortageTextOf(shortage: number): string | null {
  return shortage > 0 ? `${shortage} 個が在庫不足` : null;
}

function isChoosableTrade({ tradeState }: CompetingSale): boolean {
  return tradeState !== CompetingTradeState.CANCELLED_AWAITING_STOCK_RETURN;
}

/** Once nothing is missing any more, the trade that is left is the one that has the piece. */
function competingTradeViewOf(sale: CompetingSale, isUnresolved: boolean): CompetingTradeView {
  const nameInSentence =
    sale.platformName.trim() === '' ? PLATFORM_FALLBACK_NAME : sale.platformName;
  const isCancelled = !isChoosableTrade(sale);
  const isChoosable = isUnresolved && !isCancelled;
  return {
    saleId: sale.saleId,
    platformCode: sale.platformCode,
    platformName: sale.platformName,
    soldAtText: japanDateTimeTextOf(sale.soldAt),
    quantityText: `${sale.quantity} 個`,
    shortageText: shortageTextOf(sale.shortage),
    tradeStateLabel: TRADE_STATE_LABELS[sale.tradeState],
    tradeStateColor: isCancelled ? StatusColor.AMBER : StatusColor.GRAY,
    isChoosable,
    unchoosableGuide: isCancelled
      ? '在庫を戻すかは、取引のキャンセルの要対応から選んでください。'
      : null,
    cancelFirstGuide: isChoosable
      ? `先に${nameInSentence}で取引をキャンセルしてから選んでください。`
      : null,
    confirmation: {
      title: `${nameInSentence}の取引をキャンセルとして記録しますか？`,
      description:
        '記録すると、キャンセルした取引の商品を、在庫不足のほかの取引に回します（余れば在庫に戻します）。この記録は元に戻せません。',
      confirmLabel: 'キャンセルとして記録する',
    },
  };
}
