import { redactPersonalValuesInText } from '#executor/platformSessions/triage/personalValueRedaction.ts';
import { shownTextOf } from '#executor/platforms/answerValues/htmlPage.ts';
import {
  isShown,
  MAX_SENTENCE_LENGTH,
  readablePageOf,
  SENTENCE_SEPARATOR,
} from './inputPageRefusal.ts';
import { readPageTitle } from './yahooAuctionHtmlReadingPolicy.ts';

const MAX_TITLE_LENGTH = 100;
const MAX_CLUE_LENGTH = 200;
const SENTENCE = 'p, div, span, li, dt, dd, td, th, strong, em, h1, h2, h3, h4, h5, h6';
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
  const candidates = [...readablePageOf(pageText).querySelectorAll(SENTENCE)].filter((element) => {
    const text = shownTextOf(element);
    return text.length <= MAX_SENTENCE_LENGTH && CAUTION_WORD.test(text) && isShown(element);
  });
  const innermostTexts = candidates
    .filter((candidate) => !candidates.some((one) => one !== candidate && candidate.contains(one)))
    .map(shownTextOf);
  const untoldTexts = [...new Set(innermostTexts)].filter(
    (text) => !platformMessage?.includes(text),
  );
  if (untoldTexts.length === 0) return null;
  const sentences = redactPersonalValuesInText(untoldTexts.join(SENTENCE_SEPARATOR));
  return `注意の文「${sentences.slice(0, MAX_CLUE_LENGTH)}」`;
}
