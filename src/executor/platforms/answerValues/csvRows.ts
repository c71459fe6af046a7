/** Null for a text that is no CSV. A carriage return alone is part of its value. */
export function csvRowsOf(csvText: string): readonly (readonly string[])[] | null {
  if (csvText === '') return null;
  const valueAndEnd = /("[^"]*(?:""[^"]*)*"|(?!")(?:[^,\r\n]|\r(?!\n))*)(,|\r\n|\n|$)/y;
  const rows: string[][] = [];
  let row: string[] = [];
  for (;;) {
    const match = valueAndEnd.exec(csvText);
    if (!match) return null;
    const [, value = '', end = ''] = match;
    row.push(value.startsWith('"') ? value.slice(1, -1).replaceAll('""', '"') : value);
    if (end === ',') continue;
    rows.push(row);
    row = [];
    if (valueAndEnd.lastIndex === csvText.length) return rows;
  }
}
