import type { ShippingMethodOption } from '#screens/catalogue/listingFieldChoices/listingFieldOptionsDisplay.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  type ListingFieldOptionsPort,
  useListingFieldOptionsAnswer,
} from '#screens/kit/listingFieldOptions/useListingFieldOptionsAnswer.ts';

export type ShippingMethodOptionsPort = Pick<ListingFieldOptionsPort, 'readShippingMethodOptions'>;

/** Null until the answer has come. Without a port there are no options. */
export function useShippingMethodOptionsAnswer(
  platformCode: string,
  port: ShippingMethodOptionsPort | undefined,
): ServerAnswer<readonly ShippingMethodOption[]> | null {
  return useListingFieldOptionsAnswer(platformCode, port?.readShippingMethodOptions ?? readNone);
}

const readNone: ShippingMethodOptionsPort['readShippingMethodOptions'] = async () => ({
  kind: ServerAnswerKind.DONE,
  doneBody: [],
});
