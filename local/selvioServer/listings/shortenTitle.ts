/**
 * Cuts a title to so many characters, behind a whole word where that leaves at least half of them. What it ends
 * with, such as a size, is kept, unless it takes up more than half itself.
 */
export function shortenTitle(title: string, maxLength: number, keptEnding = ''): string {
  const characters = [...title];
  if (characters.length <= maxLength) return title;
  const endingLength = [...keptEnding].length;
  if (keptEnding && title.endsWith(keptEnding) && endingLength * 2 <= maxLength) {
    const beginning = title.slice(0, -keptEnding.length);
    return shortenTitle(beginning, maxLength - endingLength) + keptEnding;
  }
  const start = characters.slice(0, maxLength).join('');
  const wholeWords = /\s/.test(characters[maxLength] ?? '') ? start : start.replace(/\s+\S*$/, '');
  return ([...wholeWords].length * 2 >= maxLength ? wholeWords : start).trimEnd();
}
