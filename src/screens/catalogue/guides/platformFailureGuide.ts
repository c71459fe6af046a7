import { customerGuideOfPlatformErrorNumber } from '#executor/platforms/platformErrorGuides.ts';
import { platformFailureInquiryLineOf } from './inquiryLine.ts';
import { withTextValues } from './textValues.ts';

export const PLATFORM_FAILURE_SECOND_LINE = '時間をおいてから、再度お試しください。';
export const PLATFORM_REJECTED_CONTENT_SECOND_LINE = '内容を確認してから、再度出品してください。';

export function commonPlatformFailureLinesOf(errorNumber: string): string {
  return `${PLATFORM_FAILURE_SECOND_LINE}\n${platformFailureInquiryLineOf(errorNumber)}`;
}

export function rejectedContentPlatformFailureLinesOf(errorNumber: string): string {
  return `${PLATFORM_REJECTED_CONTENT_SECOND_LINE}\n${platformFailureInquiryLineOf(errorNumber)}`;
}

/** The number's own guide, with all its lines; null when it has none. */
export function platformFailureGuideOf(
  errorNumber: string,
  platformName: string | null,
): string | null {
  const guide = customerGuideOfPlatformErrorNumber(errorNumber);
  return guide === null
    ? null
    : withTextValues(guide, platformName === null ? {} : { platformName });
}

/** What stands under a first line that tells which marketplace operation failed. */
export function platformFailureLinesAfterFirstOf(
  errorNumber: string,
  platformName: string | null,
): string {
  return (
    platformFailureGuideOf(errorNumber, platformName) ?? commonPlatformFailureLinesOf(errorNumber)
  );
}

export function rejectedContentLinesAfterFirstOf(
  errorNumber: string,
  platformName: string | null,
): string {
  return (
    platformFailureGuideOf(errorNumber, platformName) ??
    rejectedContentPlatformFailureLinesOf(errorNumber)
  );
}
