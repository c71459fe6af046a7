import { redactPersonalValuesInText } from '#executor/platformSessions/triage/personalValueRedaction.ts';
import {
  FULL_DATE,
  MONTH_HEADING,
  MonthTotalVerdict,
  ORDER_ID_LINE,
  type SalesResultsSection,
  SalesResultsSectionKind,
  SalesResultsUnreadCheck,
  type UnreadSalesResultsMonth,
} from './salesResultsMonthPage.ts';

const EXPLANATION_BY_CHECK: Readonly<Record<SalesResultsUnreadCheck, string>> = {
  [SalesResultsUnreadCheck.MONTH_HEADING]: '頁の見出しの月が、頼んだ月とちょうど 1 つ同じでない',
  [SalesResultsUnreadCheck.SECTION_SHAPE]: '知らない欄があるか、合計の欄が 2 つ以上ある',
  [SalesResultsUnreadCheck.MONTH_BALANCE]: '取引件数か金額の和が、月の合計と合わない',
};

const TEXT_BY_VERDICT: Readonly<Record<MonthTotalVerdict, string>> = {
  [MonthTotalVerdict.BALANCED]: '合う',
  [MonthTotalVerdict.UNBALANCED]: '合わない',
  [MonthTotalVerdict.LINE_ABSENT]: '行なし',
};

const LABELLED_KINDS = [
  [SalesResultsSectionKind.TRADE, '取引'],
  [SalesResultsSectionKind.SALES_TOTAL, '販売合計額'],
  [SalesResultsSectionKind.PAYMENT_TOTAL, 'ラクマへのお支払総額'],
  [SalesResultsSectionKind.PAYOUT, '売上金振込'],
  [null, '知らない'],
] as const;

const KNOWN_CLASS_NAMES: ReadonlySet<string> = new Set([
  'sales-results__list',
  'sales-results__date-heading',
  'sales-results__table',
  'sales-results__table-row',
  'sales-results__table-row--coupon',
  'sales-results__table-heading',
  'sales-results__table-heading--right',
  'sales-results__table-price',
  'sales-results__table-note',
]);

const KNOWN_LABELS: ReadonlySet<string> = new Set([
  ...['販売合計額', 'ラクマへのお支払総額', '税込総額', '商品代金', '販売手数料'],
  ...['かんたんラクマパック利用料', '振込手数料', '受取金額', '購入者クーポン利用額'],
  ...['※受取金額には影響ありません', '売上金振込', '振込金額'],
]);

const MASKS: readonly (readonly [RegExp, string])[] = [
  [/^-?¥[\d,]+$/, '<金額>'],
  [FULL_DATE, '<日付>'],
  [MONTH_HEADING, '<年月>'],
  [ORDER_ID_LINE, '<オーダーID>'],
  [/^販売手数料\([\d.]+%\)$/, '販売手数料(率)'],
  [/^かんたんラクマパック\(.*\)利用料$/, 'かんたんラクマパック(配送)利用料'],
  [/^合計\([\d.]+%消費税対象\)$/, '合計(消費税対象)'],
  [/^うち[\d.]+%消費税$/, 'うち消費税'],
];

const SHOWN_SECTION_COUNT = 3;
const SHOWN_TEXT_LENGTH = 450;
const SHOWN_CLASS_NAME_LENGTH = 60;

/** Tells developers what a page looked like, without the amounts and names of what is known. */
export function salesResultsReadingClueOf(month: UnreadSalesResultsMonth): string {
  const { failedCheck, monthHeadings, monthTotalVerdicts, sections, shownTradeCount } = month;
  const counts = LABELLED_KINDS.map(
    ([kind, label]) => `${label} ${sections.filter((section) => section.kind === kind).length}`,
  );
  const verdicts = monthTotalVerdicts.map(
    ([label, verdict]) => `${label} ${TEXT_BY_VERDICT[verdict]}`,
  );
  return [
    'ラクマの販売実績の月を読めなかった手がかり（Selvio が書いた文。知らない欄は頁の文字のまま書き、知っている欄の金額・商品名・オーダーID は書かない）',
    `頼んだ月: ${month.requestedMonthText}`,
    `落ちた確かめ: ${failedCheck}（${EXPLANATION_BY_CHECK[failedCheck]}）`,
    `販売実績の頁の印: ${month.hasSalesResultsPageMark ? 'あり' : 'なし'}`,
    `見出しの月: ${monthHeadings.join('・') || 'なし'}`,
    `取引件数の表示: ${shownTradeCount ?? 'なし'}`,
    `欄の数: ${counts.join('・')}`,
    ...(verdicts.length > 0 ? [`合計の照合: ${verdicts.join('・')}`] : []),
    ...notableSectionLinesOf(sections),
  ].join('\n');
}

function notableSectionLinesOf(sections: readonly SalesResultsSection[]): readonly string[] {
  const notable = sections.flatMap((section, index) => {
    const text =
      section.kind === null ? unknownSectionTextOf(section) : knownSectionTextOf(section);
    return text === null ? [] : [{ kind: section.kind, position: index + 1, text }];
  });
  const shown = [
    ...notable.filter(({ kind }) => kind === null),
    ...notable.filter(({ kind }) => kind !== null),
  ].slice(0, SHOWN_SECTION_COUNT);
  const lines = shown
    .toSorted((one, other) => one.position - other.position)
    .map(({ kind, position, text }) => {
      const label = LABELLED_KINDS.find(([labelled]) => labelled === kind)?.[1];
      return `目立つ欄 ${position} 番目（${label}）: ${text}`;
    });
  const leftOutCount = notable.length - shown.length;
  return leftOutCount > 0 ? [...lines, `目立つ欄はほかに ${leftOutCount}`] : lines;
}

function unknownClassNamesOf({ classNames }: SalesResultsSection): readonly string[] {
  return [...new Set(classNames.filter((name) => !KNOWN_CLASS_NAMES.has(name)))];
}

function unknownSectionTextOf(section: SalesResultsSection): string {
  const names = unknownClassNamesOf(section);
  const prefix = names.length > 0 ? `知らない class: ${names.join(' ')} ／ ` : '';
  // Redacted before the cut: half a telephone number would no longer be known as one.
  const text = redactPersonalValuesInText(`${prefix}${section.textPieces.join(' | ')}`);
  const characters = [...text];
  const leftOutCount = characters.length - SHOWN_TEXT_LENGTH;
  return leftOutCount > 0
    ? `${characters.slice(0, SHOWN_TEXT_LENGTH).join('')}…（ほか ${leftOutCount} 字は省いた）`
    : characters.join('');
}

/** Null for a section that looks as always. */
function knownSectionTextOf(section: SalesResultsSection): string | null {
  const masked = maskedPiecesOf(section.textPieces);
  const names = unknownClassNamesOf(section)
    .map((name) => name.replace(/[\d０-９]/g, '#').slice(0, SHOWN_CLASS_NAME_LENGTH))
    .filter((name) => /^[A-Za-z_#-]+$/.test(name));
  if (names.length === 0 && !masked.some((piece) => piece.startsWith('<文字'))) return null;
  const suffix = names.length > 0 ? ` ／ 知らない class: ${[...new Set(names)].join(' ')}` : '';
  return `${masked.join(' | ')}${suffix}`;
}

function maskedPiecesOf(textPieces: readonly string[]): readonly string[] {
  return textPieces.map((piece, index) => {
    const isItemName = ORDER_ID_LINE.test(textPieces[index + 1] ?? '');
    const unknown = isItemName ? '<商品名>' : `<文字 ${[...piece].length}字>`;
    return KNOWN_LABELS.has(piece)
      ? piece
      : (MASKS.find(([pattern]) => pattern.test(piece))?.[1] ?? unknown);
  });
}
