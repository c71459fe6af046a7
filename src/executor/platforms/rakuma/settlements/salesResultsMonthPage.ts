import { htmlPageOf } from '#executor/platforms/answerValues/htmlPage.ts';
import { textPiecesOf } from '#executor/platforms/rakuma/pages/rakumaHtmlText.ts';
import type { YearAndMonth } from '#shared/japanDay.ts';

export enum SalesResultsSectionKind {
  TRADE = 'TRADE',
  SALES_TOTAL = 'SALES_TOTAL',
  PAYMENT_TOTAL = 'PAYMENT_TOTAL',
  /** A transfer of sales money to the seller's bank. */
  PAYOUT = 'PAYOUT',
}

export enum SalesResultsUnreadCheck {
  MONTH_HEADING = 'MONTH_HEADING',
  SECTION_SHAPE = 'SECTION_SHAPE',
  MONTH_BALANCE = 'MONTH_BALANCE',
}

export enum MonthTotalVerdict {
  BALANCED = 'BALANCED',
  UNBALANCED = 'UNBALANCED',
  LINE_ABSENT = 'LINE_ABSENT',
}

export type SalesResultsSection = {
  /** Null for a shape that nobody knows. */
  readonly kind: SalesResultsSectionKind | null;
  readonly textPieces: readonly string[];
  readonly classNames: readonly string[];
};

/** The page's own texts by their column names. */
type SourceTexts = Readonly<Record<string, string>>;
type LabelledVerdict = readonly [label: string, verdict: MonthTotalVerdict];

export type UnreadSalesResultsMonth = {
  readonly requestedMonthText: string;
  readonly failedCheck: SalesResultsUnreadCheck;
  readonly hasSalesResultsPageMark: boolean;
  readonly monthHeadings: readonly string[];
  readonly shownTradeCount: number | null;
  readonly sections: readonly SalesResultsSection[];
  readonly monthTotalVerdicts: readonly LabelledVerdict[];
};

export type SalesResultsMonthReading =
  | {
      readonly isRead: true;
      readonly settlements: readonly SourceTexts[];
      readonly payouts: readonly SourceTexts[];
    }
  | { readonly isRead: false; readonly unreadMonth: UnreadSalesResultsMonth };

const { PAYMENT_TOTAL, PAYOUT, SALES_TOTAL, TRADE } = SalesResultsSectionKind;

const AMOUNT = '-?¥[\\d,]+';
const SECTION = 'li[class*="sales-results__list"]';
export const ORDER_ID_LINE = /^オーダーID\s*[:：]\s*(\d+)$/;
export const FULL_DATE = /^\d{4}年\d{1,2}月\d{1,2}日$/;
export const MONTH_HEADING = /^\d{4}年\d{1,2}月$/;
const PAYOUT_PIECES =
  /^\d{4}年\d{1,2}月\d{1,2}日\n売上金振込\n振込金額\n¥[\d,]+(?:\n振込手数料\n-¥[\d,]+)?$/;

const PACK_COLUMN = 'かんたんラクマパック利用料';

/** What the trades of a month have to add up to. */
const BALANCE_COLUMNS = [
  { column: '商品代金', totalKind: SALES_TOTAL, line: '販売合計額', label: '販売合計額' },
  { column: '販売手数料', totalKind: PAYMENT_TOTAL, line: '販売手数料', label: '販売手数料' },
  {
    column: PACK_COLUMN,
    totalKind: PAYMENT_TOTAL,
    line: 'かんたんラクマパック',
    label: PACK_COLUMN,
  },
] as const;

/** A month counts as read only when its trades add up to the totals on the same page. */
export function readSalesResultsMonthPage(
  html: string,
  { month, year }: YearAndMonth,
): SalesResultsMonthReading {
  const page = htmlPageOf(html);
  const sections = [...page.querySelectorAll(SECTION)].map(sectionOf);
  const sectionsOf = (kind: SalesResultsSectionKind) =>
    sections.filter((section) => section.kind === kind);
  const settlements = sectionsOf(TRADE).map(settlementOf);
  const requestedMonthText = `${year}年${month}月`;
  const monthHeadings = monthHeadingsOf(page);
  const shownTradeCount = shownTradeCountOf(page);
  const unread = (
    failedCheck: SalesResultsUnreadCheck,
    monthTotalVerdicts: readonly LabelledVerdict[],
  ): SalesResultsMonthReading => ({
    isRead: false,
    unreadMonth: {
      requestedMonthText,
      failedCheck,
      hasSalesResultsPageMark: page.querySelector('#sales_results') !== null,
      monthHeadings,
      shownTradeCount,
      sections,
      monthTotalVerdicts,
    },
  });

  if (monthHeadings.length !== 1 || monthHeadings[0] !== requestedMonthText) {
    return unread(SalesResultsUnreadCheck.MONTH_HEADING, []);
  }
  const isEachTotalOnce = [SALES_TOTAL, PAYMENT_TOTAL].every(
    (kind) => sectionsOf(kind).length <= 1,
  );
  const verdicts = isEachTotalOnce ? verdictsOf(settlements, sections, shownTradeCount) : [];
  if (!isEachTotalOnce || sections.some(({ kind }) => kind === null)) {
    return unread(SalesResultsUnreadCheck.SECTION_SHAPE, verdicts);
  }
  if (verdicts.some(([, verdict]) => verdict !== MonthTotalVerdict.BALANCED)) {
    return unread(SalesResultsUnreadCheck.MONTH_BALANCE, verdicts);
  }
  return { isRead: true, settlements, payouts: sectionsOf(PAYOUT).map(payoutOf) };
}

function monthHeadingsOf(page: Document): readonly string[] {
  return [...page.querySelectorAll('h2[class*="sales-results__heading"]')]
    .map((heading) => textPiecesOf(heading).join(''))
    .filter((heading) => MONTH_HEADING.test(heading));
}

/** Sellers may write the same words in the name of an item. */
function shownTradeCountOf(page: Document): number | null {
  const rest = page.cloneNode(true) as Document; // a copy of one
  for (const section of rest.querySelectorAll(SECTION)) section.remove();
  const text = textPiecesOf(rest).join(' ');
  const count = /取引件数\s*[:：]?\s*([\d,]+)\s*件/.exec(text)?.[1];
  return count === undefined ? null : yenOf(count);
}

function sectionOf(section: Element): SalesResultsSection {
  const textPieces = textPiecesOf(section);
  const classNames = [section, ...section.querySelectorAll('*')].flatMap((element) => [
    ...element.classList,
  ]);
  return { kind: sectionKindOf(textPieces), textPieces, classNames };
}

function sectionKindOf(textPieces: readonly string[]): SalesResultsSectionKind | null {
  const orderCount = textPieces.filter((piece) => ORDER_ID_LINE.test(piece)).length;
  if (orderCount > 0) return orderCount === 1 ? TRADE : null;
  if (PAYOUT_PIECES.test(textPieces.join('\n'))) return PAYOUT;
  if (textPieces[0] === '販売合計額') return SALES_TOTAL;
  return textPieces[0] === 'ラクマへのお支払総額' ? PAYMENT_TOTAL : null;
}

function settlementOf({ textPieces }: SalesResultsSection): SourceTexts {
  const orderAt = textPieces.findIndex((piece) => ORDER_ID_LINE.test(piece));
  const before = textPieces.slice(0, orderAt);
  const lines = textPieces.slice(orderAt + 1).join(' ');
  const itemName = before.at(-1);
  const texts = {
    取引日: before.find((piece) => FULL_DATE.test(piece)),
    商品名: itemName && !FULL_DATE.test(itemName) ? itemName : undefined,
    オーダーID: ORDER_ID_LINE.exec(textPieces[orderAt] ?? '')?.[1],
    商品代金: amountIn(lines, '商品代金\\s*'),
    販売手数料: amountIn(lines, '販売手数料[^¥]*?'),
    [PACK_COLUMN]: amountIn(lines, 'かんたんラクマパック[^¥]*?') ?? '¥0',
    受取金額: amountIn(lines, '受取金額\\s*'),
  };
  return Object.fromEntries(
    Object.entries(texts).flatMap(([column, text]) => (text === undefined ? [] : [[column, text]])),
  );
}

function amountIn(text: string, beginning: string): string | undefined {
  return new RegExp(`${beginning}(${AMOUNT})`).exec(text)?.[1];
}

function payoutOf({ textPieces }: SalesResultsSection): SourceTexts {
  const [date = '', , , amount = '', , fee] = textPieces;
  return { 振込の日付: date, 振込金額: amount, ...(fee !== undefined && { 振込手数料: fee }) };
}

function verdictsOf(
  settlements: readonly SourceTexts[],
  sections: readonly SalesResultsSection[],
  shownTradeCount: number | null,
): readonly LabelledVerdict[] {
  const { BALANCED, LINE_ABSENT, UNBALANCED } = MonthTotalVerdict;
  const columnVerdicts = BALANCE_COLUMNS.map(
    ({ column, label, line, totalKind }): LabelledVerdict => {
      const sum = settlements.reduce((total, texts) => total + yenOf(texts[column] ?? ''), 0);
      const totalTexts = sections.find(({ kind }) => kind === totalKind)?.textPieces ?? [];
      const total = amountIn(totalTexts.join(' '), `${line}[^¥]*?`);
      if (total !== undefined) return [label, yenOf(total) === sum ? BALANCED : UNBALANCED];
      const needsNoTotal = settlements.length === 0 || (column === PACK_COLUMN && sum === 0);
      return [label, needsNoTotal ? BALANCED : LINE_ABSENT];
    },
  );
  const isCountEqual = shownTradeCount === settlements.length;
  return [['取引件数', isCountEqual ? BALANCED : UNBALANCED], ...columnVerdicts];
}

/** Without its sign: charges are shown negative in one place and not in the other. */
function yenOf(amount: string): number {
  return Number(amount.replace(/\D/g, ''));
}
