/** Marketplaces may change the line ends and blanks of what was sent. */
export function hasSameWords(text: string, otherText: string): boolean {
  return wordsOf(text) === wordsOf(otherText);
}

const wordsOf = (text: string): string => text.trim().split(/\s+/).join(' ');
