import {
  ListingFieldOptionsField,
  listingFieldOptionsDisplayOf,
} from '#screens/catalogue/listingFieldChoices/listingFieldOptionsDisplay.ts';
import {
  type ListingFieldOptionsPort,
  useListingFieldOptionsAnswer,
} from '#screens/kit/listingFieldOptions/useListingFieldOptionsAnswer.ts';
import type { ListingFieldOptionsDisplays } from './useListingFieldCandidates.ts';

/** Reads the lists that the server keeps for the marketplace. */
export function useListingFieldOptionsDisplays(
  optionsPort: ListingFieldOptionsPort,
  platformCode: string,
  platformName: string,
): ListingFieldOptionsDisplays {
  const categoryAnswer = useListingFieldOptionsAnswer(platformCode, (code) =>
    optionsPort.readCategoryOptions(code),
  );
  const shippingMethodAnswer = useListingFieldOptionsAnswer(platformCode, (code) =>
    optionsPort.readShippingMethodOptions(code),
  );
  const { CATEGORY, SHIPPING_METHOD } = ListingFieldOptionsField;
  return {
    category: listingFieldOptionsDisplayOf(CATEGORY, categoryAnswer, platformName),
    shippingMethod: listingFieldOptionsDisplayOf(
      SHIPPING_METHOD,
      shippingMethodAnswer,
      platformName,
    ),
  };
}
