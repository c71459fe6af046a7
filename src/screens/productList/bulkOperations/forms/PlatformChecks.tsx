import { platformsInSellerOrder } from '#screens/catalogue/platforms/platformNames.ts';
import { PlatformChoiceChips } from '#screens/kit/platforms/PlatformChoiceChips.tsx';
import {
  allPlatformCodesOf,
  filteredPlatformCodesOf,
  togglePlatformChoice,
} from '../bulkPlatformChoice.ts';
import { PLATFORM_CHOICE_GROUP_LABELS } from '../texts/bulkOperationTexts.ts';
import type { BulkFieldsInputs } from './bulkFields.tsx';

export type PlatformsForm = { readonly platformCodes: readonly string[] };

/** The marketplaces that an operation acts on. */
export function PlatformChecks<Form extends PlatformsForm>({
  choice,
  context: { productListQuery, selectedPlatforms },
  form,
  isDisabled,
  onChange,
}: BulkFieldsInputs<Form> & { readonly choice: keyof typeof PLATFORM_CHOICE_GROUP_LABELS }) {
  const { platformConditions } = productListQuery.conditions;
  const filteredCodes = filteredPlatformCodesOf(choice, platformConditions, selectedPlatforms);
  const choose = (platformCodes: readonly string[]) => onChange({ ...form, platformCodes });
  return (
    <PlatformChoiceChips
      groupLabel={PLATFORM_CHOICE_GROUP_LABELS[choice]}
      choices={platformsInSellerOrder(selectedPlatforms).map((platform) => ({
        platform,
        isChosen: form.platformCodes.includes(platform.platformCode),
      }))}
      choicePresets={[
        ...(filteredCodes.length > 0
          ? [{ label: '絞り込んだフリマ', onApply: () => choose(filteredCodes) }]
          : []),
        { label: 'すべて', onApply: () => choose(allPlatformCodesOf(selectedPlatforms)) },
      ]}
      isDisabled={isDisabled}
      onChosenChange={(platformCode) =>
        choose(togglePlatformChoice(form.platformCodes, platformCode, selectedPlatforms))
      }
    />
  );
}
