/**
 * Runs in Rakuma's page: the action that proves the login, and its argument, out of the page's data
 * stream. What a failure tells reaches Selvio's server, so it shows the stream's shape only.
 */
export const RAKUMA_SESSION_ACTION_JS = String.raw`
const __RK_ACTION_ID = '[0-9a-f]{32,80}';
const __RK_REFERENCE = '\\$[^0-9a-f"][0-9a-f]+';
const __RK_ROW_HEAD_MAX = 24;
const __RK_SHAPE_ROW_HEADS_MAX = 4;
const __RK_SHAPE_FOLLOWING_CHARS = 60;
const __RK_SHAPE_TEXT_ROWS_MAX = 5;

function __rakumaFail(step, detail) {
  const failure = new Error(
    'ラクマ側のページ仕様が変わった可能性があります (検出段階: ' + step +
      (detail ? ' / ' + detail : '') + ')',
  );
  failure.rakumaDetectStep = step;
  throw failure;
}

function __rakumaSessionActionOf(flight, sessionRow) {
  const regular = __rakumaSessionActionByRegex(flight, sessionRow);
  if (!regular.failedStep) return regular;
  const byRows = __rakumaSessionActionByFlightRows(flight, sessionRow);
  if (!byRows.failedStep) return byRows;
  const { failedStep, failedRow } = regular;
  __rakumaFail(failedStep, failedRow + ' ' + __rakumaFlightShapeClue(flight, failedRow));
}

function __rakumaSessionActionByRegex(flight, sessionRow) {
  const rowOf = (rowNumber, body) => new RegExp('(?:^|\\n)' + rowNumber + ':' + body).exec(flight);
  const definition = rowOf(
    sessionRow,
    '\\{"id":"(' + __RK_ACTION_ID + ')","bound":"(' + __RK_REFERENCE + ')"\\}',
  );
  if (!definition) return { failedStep: 'session アクション定義行', failedRow: sessionRow };
  const [, actionId, boundReference] = definition;
  const boundRow = boundReference.slice(2);
  const bound = rowOf(boundRow, '\\["(' + __RK_REFERENCE + ')"\\]');
  if (!bound) return { failedStep: 'bound 引数行', failedRow: boundRow };
  const tokenRow = bound[1].slice(2);
  // A text with escapes is left to the reading by rows, which decodes it.
  const token = rowOf(tokenRow, '"([^"\\\\\\n]+)"');
  if (!token) return { failedStep: 'token 行', failedRow: tokenRow };
  return { actionId, boundReference, token: token[1], sessionActionReading: 'REGEX' };
}

function __rakumaSessionActionByFlightRows(flight, sessionRow) {
  const rows = __rakumaFlightRows(flight);
  const { id: actionId, bound: boundReference } = Object(__rakumaParsedRowOf(rows, sessionRow));
  const isActionId =
    typeof actionId === 'string' && new RegExp('^' + __RK_ACTION_ID + '$').test(actionId);
  if (!isActionId || !__rakumaIsReference(boundReference)) {
    return { failedStep: 'session アクション定義行', failedRow: sessionRow };
  }
  const boundRow = boundReference.slice(2);
  const tokenRow = __rakumaBoundTokenRowOf(rows, boundRow);
  if (!tokenRow) return { failedStep: 'bound 引数行', failedRow: boundRow };
  const token = __rakumaParsedRowOf(rows, tokenRow);
  if (typeof token !== 'string' || !token) return { failedStep: 'token 行', failedRow: tokenRow };
  return { actionId, boundReference, token, sessionActionReading: 'FLIGHT_LINES' };
}

function __rakumaIsReference(value) {
  return typeof value === 'string' && new RegExp('^' + __RK_REFERENCE + '$').test(value);
}

function __rakumaBoundTokenRowOf(rows, boundRow) {
  const bound = __rakumaParsedRowOf(rows, boundRow);
  const isOneReference =
    Array.isArray(bound) && bound.length === 1 && __rakumaIsReference(bound[0]);
  return isOneReference ? bound[0].slice(2) : null;
}

function __rakumaParsedRowOf(rows, rowNumber) {
  const found = rows.filter((row) => row.rowNumber === rowNumber && !row.isTextRow);
  if (found.length !== 1) return undefined;
  try {
    return JSON.parse(found[0].rowBody);
  } catch {
    return undefined;
  }
}

function __rakumaFlightRows(flight) {
  const rows = [];
  let position = 0;
  while (position < flight.length) {
    const head = /^([0-9a-f]+):/.exec(flight.slice(position, position + __RK_ROW_HEAD_MAX));
    if (!head) {
      position = __rakumaNextLineStart(flight, position);
      continue;
    }
    const rowNumber = head[1];
    const start = position + head[0].length;
    const textHead = /^T([0-9a-f]+),/.exec(flight.slice(start, start + __RK_ROW_HEAD_MAX));
    if (textHead) {
      const textStart = start + textHead[0].length;
      const byteLength = Number.parseInt(textHead[1], 16);
      const end = __rakumaTextRowEnd(flight, textStart, byteLength);
      if (end === null) return rows;
      rows.push({ rowNumber, rowBody: flight.slice(textStart, end), isTextRow: true, byteLength });
      position = end;
    } else {
      position = __rakumaNextLineStart(flight, start);
      const rowBody = flight.slice(start, position).replace(/\n$/, '');
      rows.push({ rowNumber, rowBody, isTextRow: false, byteLength: null });
    }
  }
  return rows;
}

function __rakumaNextLineStart(flight, position) {
  const lineFeed = flight.indexOf('\n', position);
  return lineFeed === -1 ? flight.length : lineFeed + 1;
}

function __rakumaTextRowEnd(flight, start, byteLength) {
  let position = start;
  let bytes = 0;
  while (bytes < byteLength && position < flight.length) {
    const codePoint = flight.codePointAt(position);
    bytes += codePoint < 0x80 ? 1 : codePoint < 0x800 ? 2 : codePoint < 0x10000 ? 3 : 4;
    position += codePoint > 0xffff ? 2 : 1;
  }
  return bytes === byteLength ? position : null;
}

function __rakumaMaskedShape(text) {
  return text
    .replace(/\n/g, '⏎')
    .replace(/\p{L}/gu, 'a')
    .replace(/\p{N}/gu, '9')
    .replace(/[^ -~⏎]/gu, '□');
}

function __rakumaRowHeadClue(flight, position, headLength) {
  const before = position === 0 ? '（先頭）' : __rakumaMaskedShape(flight[position - 1]);
  const start = position + headLength;
  const after = __rakumaMaskedShape(flight.slice(start, start + __RK_SHAPE_FOLLOWING_CHARS));
  return '直前 ' + before + ' 直後「' + after + '」';
}

function __rakumaFlightShapeClue(flight, rowNumber) {
  const references = [...flight.matchAll(/"isSameUserSession":"(\$[^0-9a-f"][0-9a-f]+)"/g)];
  const head = rowNumber + ':';
  const places = [];
  for (let at = flight.indexOf(head); at !== -1; at = flight.indexOf(head, at + 1)) places.push(at);
  const headClues = places
    .slice(0, __RK_SHAPE_ROW_HEADS_MAX)
    .map((place) => __rakumaRowHeadClue(flight, place, head.length));
  const rows = __rakumaFlightRows(flight);
  const textRows = rows.filter((row) => row.isTextRow);
  const lengths = textRows.slice(0, __RK_SHAPE_TEXT_ROWS_MAX).map((row) => row.byteLength);
  return (
    '〔フライトの形〕参照 ' + (references[0] ? references[0][1] : 'なし') +
    '（' + references.length + ' か所）' +
    '・行の頭「' + head + '」' + places.length + ' か所' +
    (headClues.length > 0 ? ': ' + headClues.join('／') : '') +
    '・T の行 ' + textRows.length +
    (lengths.length > 0 ? '（' + lengths.join('・') + ' バイト）' : '') +
    '・行 ' + rows.length
  );
}
`;
