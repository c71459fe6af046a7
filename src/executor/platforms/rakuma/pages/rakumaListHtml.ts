const CARD_BEGINNING = /class=\\?['"]media deal-item/;

/** One piece a card of a list answer, which is script text with HTML inside. */
export function cardPiecesOfListAnswer(answerText: string): readonly string[] {
  return answerText.split(CARD_BEGINNING).slice(1);
}

/** Undoes the script's own escaping, then the entities. */
export function textOfEscapedListHtml(escapedText: string): string {
  return escapedText
    .replace(/\\([\s\S])/g, (_escape, character: string) => (character === 'n' ? '\n' : character))
    .replaceAll('&quot;', '"')
    .replaceAll('&#39;', "'")
    .replaceAll('&#x27;', "'")
    .replaceAll('&lt;', '<')
    .replaceAll('&gt;', '>')
    .replaceAll('&amp;', '&');
}
