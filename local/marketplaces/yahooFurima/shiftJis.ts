/** Node.js reads Shift_JIS but writes none. What it lacks becomes a question mark. */
export function shiftJisBytesOf(text: string): Uint8Array {
  // The table is built on the first call and kept for later ones.
  bytesByCharacter ??= readAllCharacters();
  const questionMark = [0x3f];
  // Spreading goes by code point, so an emoji becomes one question mark, not two.
  return Uint8Array.from(
    [...text].flatMap((character) => bytesByCharacter?.get(character) ?? questionMark),
  );
}

let bytesByCharacter: ReadonlyMap<string, readonly number[]> | undefined;

/**
 * Inverts the decoder by trying single bytes and pairs with a lead byte.
 */
function readAllCharacters(): ReadonlyMap<string, readonly number[]> {
  const decoder = new TextDecoder('shift_jis');
  const found = new Map<string, readonly number[]>();
  const add = (...bytes: number[]) => {
    const text = decoder.decode(Uint8Array.from(bytes));
    // Broken sequences decode to U+FFFD or to several characters and are dropped. Where several
    // sequences give one character, the first found is kept.
    if ([...text].length === 1 && text !== '\uFFFD' && !found.has(text)) found.set(text, bytes);
  };
  for (let first = 0; first <= 0xff; first++) {
    add(first);
    const isLead = (first >= 0x81 && first <= 0x9f) || (first >= 0xe0 && first <= 0xfc);
    for (let second = 0x40; isLead && second <= 0xfc; second++) add(first, second);
  }
  return found;
}
