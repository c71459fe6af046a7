const REDACTED = '[REDACTED]';

// The first look back keeps a long text from being searched again from each of its characters.
const MAIL_ADDRESS = /(?<![\w.+-])[\w.+-]+@[\w-]+(?:\.[\w-]+)+/g;
const PHONE_NUMBER = /(?<!\d)(?:\+81[- ]?|0)\d{1,4}[- ]?\d{1,4}[- ]?\d{3,4}(?!\d)/g;
const POSTAL_CODE = /(?<!\d)\d{3}-\d{4}(?!\d)/g;

/** Removes mail addresses, Japanese phone numbers and postal codes. */
export function redactPersonalValuesInText(text: string): string {
  return text
    .replace(MAIL_ADDRESS, REDACTED)
    .replace(PHONE_NUMBER, (found) => (isPhoneNumber(found) ? REDACTED : found))
    .replace(POSTAL_CODE, REDACTED);
}

function isPhoneNumber(found: string): boolean {
  const digits = found.replace(/\D/g, '');
  // "+81" stands for the leading 0, which some people write all the same.
  const domesticDigits = found.startsWith('+') ? digits.replace(/^810?/, '0') : digits;
  return domesticDigits.length === 10 || domesticDigits.length === 11;
}
