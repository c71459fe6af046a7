import {
  consentableMercariWarningKindCodeOf,
  mercariWarningKindNameOf,
} from './mercari/listing/mercariWarning.ts';

/** Only Mercari has warnings that the seller may consent to in advance. */
export function consentableWarningKindCodeOf(
  platformCode: string,
  warningContent: unknown,
): string | null {
  return platformCode === 'MERCARI' ? consentableMercariWarningKindCodeOf(warningContent) : null;
}

export function warningKindNameOf(platformCode: string, warningKindCode: string): string | null {
  return platformCode === 'MERCARI' ? mercariWarningKindNameOf(warningKindCode) : null;
}
