/** Node.js reads Shift_JIS but writes none. What it lacks becomes a question mark. */
export function shiftJisBytesOf(text: string): Uint8Array {
  const questionMark = [0x3f];
  return Uint8Array.from(
    [...text].flatMap((character) => knownCharacters().get(character) ?? questionMark),
  );
}

export function charactersOutsideShiftJis(text: string): readonly string[] {
  return [...new Set(text)].filter((character) => !knownCharacters().has(character));
}

/** Unicode has two of each, and Shift_JIS knows the other one. They stand in many titles. */
const WRITTEN_AS = { '〜': '～', '−': '－', '‖': '∥', '—': '―', '¥': '￥' } as const;

let bytesByCharacter: ReadonlyMap<string, readonly number[]> | undefined;

function knownCharacters(): ReadonlyMap<string, readonly number[]> {
  bytesByCharacter ??= readAllCharacters();
  return bytesByCharacter;
}

function readAllCharacters(): ReadonlyMap<string, readonly number[]> {
  const decoder = new TextDecoder('shift_jis');
  const found = new Map<string, readonly number[]>();
  const add = (...bytes: number[]) => {
    const text = decoder.decode(Uint8Array.from(bytes));
    if ([...text].length === 1 && text !== '\uFFFD' && !found.has(text)) found.set(text, bytes);
  };
  for (let first = 0; first <= 0xff; first++) {
    add(first);
    const isLead = (first >= 0x81 && first <= 0x9f) || (first >= 0xe0 && first <= 0xfc);
    for (let second = 0x40; isLead && second <= 0xfc; second++) add(first, second);
  }
  for (const [character, written] of Object.entries(WRITTEN_AS)) {
    const bytes = found.get(written);
    if (bytes) found.set(character, bytes);
  }
  return found;
}
