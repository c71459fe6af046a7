/** Cuts a title to so many characters, behind a whole word where that leaves at least half of them. */
export function shortenTitle(title: string, maxLength: number): string {
  const characters = [...title];
  if (characters.length <= maxLength) return title;
  const start = characters.slice(0, maxLength).join('');
  const wholeWords = /\s/.test(characters[maxLength] ?? '') ? start : start.replace(/\s+\S*$/, '');
  return ([...wholeWords].length * 2 >= maxLength ? wholeWords : start).trimEnd();
}
