import { redactPersonalValuesInText } from '#executor/platformSessions/triage/personalValueRedaction.ts';
import {
  isHiddenInPlace,
  MAX_SENTENCE_LENGTH,
  SENTENCE_SEPARATOR,
  shownMarkupOf,
  tagsInside,
} from './inputPageRefusal.ts';
import { type PageTag, pageTagTextOf, scanPageTags } from './pageTagScanner.ts';
import { readPageTitle } from './yahooAuctionHtmlReadingPolicy.ts';

const MAX_TITLE_LENGTH = 100;
const MAX_CLUE_LENGTH = 200;
const SENTENCE_TAG = /^(?:p|div|span|li|dt|dd|td|th|strong|em|h[1-6])$/;
const CAUTION_WORD = /上限|できません|できない|制限|停止|違反|エラー|失敗|不正|誤り|期限|再度|超え/;

/** Tells developers what a page said whose reading failed. The platform message comes redacted. */
export function unreadPageClueOf(pageText: string, platformMessage: string | null): string | null {
  const pageTitle = redactPersonalValuesInText(readPageTitle(pageText));
  const clues = [
    pageTitle && `頁の題「${pageTitle.slice(0, MAX_TITLE_LENGTH)}」`,
    platformMessage && `断りの文「${platformMessage.slice(0, MAX_CLUE_LENGTH)}」`,
    cautionSentencesClueOf(pageText, platformMessage),
  ].filter((clue) => clue);
  return clues.length > 0 ? clues.join('・') : null;
}

export function cautionSentencesClueOf(
  pageText: string,
  platformMessage: string | null,
): string | null {
  const markup = shownMarkupOf(pageText);
  const textByCandidate = new Map<PageTag, string>();
  for (const pageTag of scanPageTags(markup)) {
    if (!SENTENCE_TAG.test(pageTag.tagName) || isHiddenInPlace(pageTag)) continue;
    const text = pageTagTextOf(markup, pageTag);
    if (text.length <= MAX_SENTENCE_LENGTH && CAUTION_WORD.test(text)) {
      textByCandidate.set(pageTag, text);
    }
  }
  const innermostTexts = [...textByCandidate]
    .filter(([candidate]) => !tagsInside(candidate).some((tag) => textByCandidate.has(tag)))
    .map(([, text]) => text);
  const untoldTexts = [...new Set(innermostTexts)].filter(
    (text) => !platformMessage?.includes(text),
  );
  if (untoldTexts.length === 0) return null;
  const sentences = redactPersonalValuesInText(untoldTexts.join(SENTENCE_SEPARATOR));
  return `注意の文「${sentences.slice(0, MAX_CLUE_LENGTH)}」`;
}
