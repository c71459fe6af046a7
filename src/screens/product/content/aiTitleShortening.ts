import { textLengthOf } from '#screens/catalogue/fields/textLength.ts';
import { failureGuideOf } from '#screens/catalogue/guides/customerGuide.ts';
import type { TextValues } from '#screens/catalogue/guides/textValues.ts';
import { AiTitleShorteningOutcome } from '#screens/catalogue/product/productAnswerEnums.ts';
import type { DetailPlatform, ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import {
  type CustomerNotice,
  failureNoticeOf,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';

export type AiTitleShorteningAnswer = ServerAnswer<{
  readonly shorteningOutcome: AiTitleShorteningOutcome;
  readonly failureErrorNumber: string | null;
}>;

type TitlePlatform = Pick<DetailPlatform, 'platformCode' | 'maxTitleLength'>;

export const AI_TITLE_SHORTENING_RUNNING_LABEL = 'AI で短縮しています…';

export function aiTitleShorteningButtonLabelOf(targetLength: number): string {
  return `AI で${targetLength}文字以内に短縮`;
}

/** The length to shorten a title to. Null when it fits, or no marketplace tells its limit. */
export function aiTitleShorteningTargetOf(
  shownTitle: string,
  maxTitleLengths: readonly number[],
): number | null {
  const smallest = Math.min(...maxTitleLengths);
  return textLengthOf(shownTitle.trim()) > smallest ? smallest : null;
}

export function listingSettingTitleLengthsOf(
  platformCode: string,
  detailPlatforms: readonly TitlePlatform[],
): readonly number[] {
  return detailPlatforms.flatMap((platform) =>
    platform.platformCode === platformCode && platform.maxTitleLength !== undefined
      ? [platform.maxTitleLength]
      : [],
  );
}

/** Of every marketplace where the variation's title is used. */
export function variationTitleLengthsOf(
  listingSettings: readonly Pick<ListingSetting, 'platformCode' | 'releaseCause'>[],
  detailPlatforms: readonly TitlePlatform[],
): readonly number[] {
  return listingSettings
    .filter(({ releaseCause }) => releaseCause === null)
    .flatMap(({ platformCode }) => listingSettingTitleLengthsOf(platformCode, detailPlatforms));
}

/** Null when the server has saved the shortened title. */
export function aiTitleShorteningNoticeOf(
  answer: AiTitleShorteningAnswer,
  textValues: TextValues = {},
): CustomerNotice | null {
  if (answer.kind !== ServerAnswerKind.DONE) return failureNoticeOf(answer, textValues);
  const { shorteningOutcome, failureErrorNumber: errorNumber } = answer.doneBody;
  return shorteningOutcome === AiTitleShorteningOutcome.SAVED || errorNumber === null
    ? null
    : { text: failureGuideOf({ errorNumber, textValues }), errorNumber };
}
