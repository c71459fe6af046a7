export const SERVER_MISTAKE_GUIDE_LAST_LINE =
  '解決しない場合は、エラー番号（〈番号〉）を添えてお問い合わせください。';

export const ERROR_NUMBER_PLACEHOLDER = '〈番号〉';

export function platformFailureInquiryLineOf(errorNumber: string): string {
  return inquiryLineOf(SERVER_MISTAKE_GUIDE_LAST_LINE, errorNumber);
}

export function inquiryLineOf(template: string, errorNumber: string): string {
  return template.replaceAll(ERROR_NUMBER_PLACEHOLDER, () => errorNumber);
}
