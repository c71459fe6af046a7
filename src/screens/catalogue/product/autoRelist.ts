import * as z from 'zod/mini';
import {
  SettingValueOrigin,
  settingValueTextOf,
} from '#screens/catalogue/choices/settingValueText.ts';
import { type RecordOf, record } from '#shared/serverClient/serverRecords.ts';

export enum AutoRelistChoice {
  ENABLED = 'ENABLED',
  DISABLED = 'DISABLED',
  /** Follows the seller's default for the marketplace. */
  INHERIT = 'INHERIT',
}

/** A seller's default is decided: it has no level above that it could follow. */
const { INHERIT: _, ...DECIDED_AUTO_RELIST } = AutoRelistChoice;

export { DECIDED_AUTO_RELIST };

export const autoRelist = record({
  choice: z.enum(AutoRelistChoice),
  effectiveChoice: z.enum(AutoRelistChoice),
  /** Missing when the seller has no default for the marketplace. */
  choiceBySellerDefault: z.optional(z.enum(DECIDED_AUTO_RELIST)),
});
type AutoRelist = RecordOf<typeof autoRelist>;

export function autoRelistChoiceOffersOf(
  autoRelist: AutoRelist,
): readonly { readonly choice: AutoRelistChoice; readonly label: string }[] {
  return [
    { choice: AutoRelistChoice.INHERIT, label: sellerDefaultLabelOf(autoRelist) },
    { choice: AutoRelistChoice.ENABLED, label: LABEL_BY_CHOICE.ENABLED },
    { choice: AutoRelistChoice.DISABLED, label: LABEL_BY_CHOICE.DISABLED },
  ];
}

const LABEL_BY_CHOICE = { ENABLED: 'する', DISABLED: 'しない', INHERIT: null } as const;

function sellerDefaultLabelOf({
  choice,
  effectiveChoice,
  choiceBySellerDefault,
}: AutoRelist): string {
  const inherited =
    choiceBySellerDefault ?? (choice === AutoRelistChoice.INHERIT ? effectiveChoice : null);
  return settingValueTextOf({
    valueText: inherited && LABEL_BY_CHOICE[inherited],
    origin: SettingValueOrigin.SELLER_DEFAULTS,
  });
}
