import {
  defaultShippingMethodNameOf,
  type NamedShippingMethod,
  shippingMethodOptionsOfListingFieldChoices,
} from '#screens/catalogue/listingFieldChoices/shippingMethods.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useListingFieldOptionsAnswer } from '#screens/kit/listingFieldOptions/useListingFieldOptionsAnswer.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';

type ShippingMethodsAnswer = ServerAnswer<readonly NamedShippingMethod[]>;

type NamingPorts = Pick<ListingScreenPorts, 'listingFieldOptionsPort' | 'listingFieldChoicesPort'>;

const NOT_REACHED: ShippingMethodsAnswer = { kind: ServerAnswerKind.NOT_REACHED };

/** The marketplace's shipping methods with their names; null while they are being read. */
export function useShippingMethodNamingAnswer(
  platformCode: string,
  { listingFieldOptionsPort, listingFieldChoicesPort }: NamingPorts,
  isMethodChosenOnProduct: boolean,
): ShippingMethodsAnswer | null {
  const optionsAnswer = useListingFieldOptionsAnswer<NamedShippingMethod>(
    platformCode,
    async (code) => listingFieldOptionsPort?.readShippingMethodOptions(code) ?? NOT_REACHED,
  );
  // A marketplace without options offers its methods among the fields of a listing.
  const isWithoutOptions =
    optionsAnswer?.kind === ServerAnswerKind.DONE && optionsAnswer.doneBody.length === 0;
  const shouldReadChoices = isMethodChosenOnProduct && isWithoutOptions;
  const choicesAnswer = useListingFieldOptionsAnswer<NamedShippingMethod>(
    shouldReadChoices ? platformCode : NO_PLATFORM,
    async (code) =>
      code === NO_PLATFORM ? NOT_REACHED : readMethodsAmongChoices(code, listingFieldChoicesPort),
  );
  return shouldReadChoices ? choicesAnswer : optionsAnswer;
}

/** Null when nobody knows it; texts then do without. */
export function useDefaultShippingMethodName(
  {
    platformCode,
    listingFieldsToSend,
    shouldChooseShippingMethodOnProduct,
  }: Pick<
    ListingSetting,
    'platformCode' | 'listingFieldsToSend' | 'shouldChooseShippingMethodOnProduct'
  >,
  ports: NamingPorts,
): string | null {
  const answer = useShippingMethodNamingAnswer(
    platformCode,
    ports,
    shouldChooseShippingMethodOnProduct === true,
  );
  return defaultShippingMethodNameOf(
    listingFieldsToSend,
    answer?.kind === ServerAnswerKind.DONE ? answer.doneBody : null,
  );
}

const NO_PLATFORM = '';

async function readMethodsAmongChoices(
  platformCode: string,
  port: NamingPorts['listingFieldChoicesPort'],
): Promise<ShippingMethodsAnswer> {
  if (!port) return NOT_REACHED;
  const answer = await port.readListingFieldChoices(platformCode, {});
  return answer.kind === ServerAnswerKind.DONE
    ? { ...answer, doneBody: shippingMethodOptionsOfListingFieldChoices(answer.doneBody) }
    : answer;
}
