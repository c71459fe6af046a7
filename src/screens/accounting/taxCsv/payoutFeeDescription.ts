import { PAYOUT_READING_PLATFORM_CODES } from '#executor/platforms/requiredListingFields.ts';
import { templatePartsOf } from '#screens/catalogue/fields/templateFieldPolicy.ts';
import { textLengthOf } from '#screens/catalogue/fields/textLength.ts';
import { type NamedPlatform, platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';

/** A marketplace whose payouts, and so their fees, Selvio reads. */
export type PayoutPlatform = Pick<NamedPlatform, 'platformCode' | 'platformName'>;

export function payoutPlatformsOf(
  selectedPlatforms: readonly NamedPlatform[],
): readonly PayoutPlatform[] {
  return PAYOUT_READING_PLATFORM_CODES.map((platformCode) => ({
    platformCode,
    platformName: platformNameOf(platformCode, selectedPlatforms),
  }));
}

/**
 * Gives the description as the server writes it. Only the marketplace's name is filled in: a payout belongs
 * to no single sale.
 */
export function payoutFeeDescriptionOf(descriptionTemplate: string, platformName: string): string {
  return templatePartsOf(descriptionTemplate)
    .map((part) => {
      if (part.kind === 'TEXT') return withoutCsvMarks(part.text);
      return part.fieldCode === 'platform_name' ? withoutCsvMarks(platformName).trim() : '';
    })
    .join('')
    .trim();
}

export function longestPayoutFeeDescriptionLengthOf(
  descriptionTemplate: string,
  payoutPlatforms: readonly PayoutPlatform[],
): number {
  const platformNames = payoutPlatforms.map((platform) => platform.platformName);
  return Math.max(
    ...(platformNames.length > 0 ? platformNames : ['']).map((platformName) =>
      textLengthOf(payoutFeeDescriptionOf(descriptionTemplate, platformName)),
    ),
  );
}

function withoutCsvMarks(text: string): string {
  return text.replace(/[,"\r\n]/g, '');
}
