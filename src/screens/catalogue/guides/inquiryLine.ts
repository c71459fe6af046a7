export const SERVER_MISTAKE_GUIDE_LAST_LINE =
  '解決しない場合は、エラー番号（〈番号〉）を添えてお問い合わせください。';

export const ERROR_NUMBER_PLACEHOLDER = '〈番号〉';

export function platformFailureInquiryLineOf(errorNumber: string): string {
  return inquiryLineOf(SERVER_MISTAKE_GUIDE_LAST_LINE, errorNumber);
}

export function inquiryLineOf(template: string, errorNumber: string): string {
  return template.replaceAll(ERROR_NUMBER_PLACEHOLDER, () => errorNumber);
}

/** For a place that tells of many failures, or asks to contact Selvio once for all of them. */
export function withoutInquiryLine({
  errorNumber,
  text,
}: {
  readonly errorNumber: string;
  readonly text: string;
}): string {
  const inquiryLine = platformFailureInquiryLineOf(errorNumber);
  return text
    .split('\n')
    .filter((line) => line !== inquiryLine)
    .join('\n');
}
