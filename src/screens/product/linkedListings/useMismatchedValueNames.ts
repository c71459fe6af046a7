import {
  CATEGORY_FIELD_NAME,
  categoryPathSentenceOf,
} from '#screens/catalogue/categories/categoryPaths.ts';
import { choiceReadingValuesOf } from '#screens/catalogue/listingFieldChoices/listingFieldChoices.ts';
import { SHIPPING_METHOD_FIELD_NAMES } from '#screens/catalogue/listingFieldChoices/listingFieldInputs.ts';
import { listingFieldTextsOf } from '#screens/catalogue/product/listingFieldValues.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useListingFieldOptionsAnswer } from '#screens/kit/listingFieldOptions/useListingFieldOptionsAnswer.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import type { ListingFieldMismatch } from './mismatchResolution.ts';

/** The value of a listing field, often an identifier of the marketplace, and the name that it stands for. */
export type NamedFieldValue = {
  readonly fieldName: string;
  readonly value: string;
  readonly name: string;
};

export type ValueNamePorts = Pick<
  ListingScreenPorts,
  'listingFieldOptionsPort' | 'listingFieldChoicesPort'
>;

type NamesAnswer = ServerAnswer<readonly NamedFieldValue[]>;

/** How the values that differ are called; null while that is being read. */
export function useMismatchedValueNames(
  platformCode: string,
  { fields }: ListingFieldMismatch,
  listingFields: ListingSetting['listingFields'],
  ports: ValueNamePorts,
): NamesAnswer | null {
  // Some choices, such as the sizes, depend on the category of their side.
  const [selvioTexts, platformTexts] = [
    fields.map(({ fieldName, selvioValue }) => [fieldName, selvioValue] as const),
    fields.map(({ fieldName, observedValue }) => [fieldName, observedValue] as const),
  ].map((values) =>
    choiceReadingValuesOf(
      listingFieldTextsOf(platformCode, { ...listingFields, ...Object.fromEntries(values) }),
    ),
  );
  return useListingFieldOptionsAnswer(
    JSON.stringify([platformCode, selvioTexts, platformTexts]),
    async () => {
      const answers = await Promise.all([
        readOptionNames(platformCode, fields, ports),
        readChoiceNames(platformCode, selvioTexts ?? {}, ports),
        readChoiceNames(platformCode, platformTexts ?? {}, ports),
      ]);
      const failure = answers.find(({ kind }) => kind !== ServerAnswerKind.DONE);
      return failure ?? doneWith(answers.flatMap(namesIn));
    },
  );
}

async function readOptionNames(
  platformCode: string,
  fields: ListingFieldMismatch['fields'],
  { listingFieldOptionsPort: port }: ValueNamePorts,
): Promise<NamesAnswer> {
  const isMismatched = (names: readonly string[]) =>
    fields.some(({ fieldName }) => names.includes(fieldName));
  if (!port) return doneWith([]);
  const categories = isMismatched([CATEGORY_FIELD_NAME])
    ? await port.readCategoryOptions(platformCode)
    : doneWith([]);
  const methods = isMismatched(SHIPPING_METHOD_FIELD_NAMES)
    ? await port.readShippingMethodOptions(platformCode)
    : doneWith([]);
  if (categories.kind !== ServerAnswerKind.DONE) return categories;
  if (methods.kind !== ServerAnswerKind.DONE) return methods;
  return doneWith([
    ...categories.doneBody.map(({ categoryId, categoryPath }) => ({
      fieldName: CATEGORY_FIELD_NAME,
      value: categoryId,
      name: categoryPathSentenceOf(categoryPath),
    })),
    ...methods.doneBody.flatMap(({ shippingMethod, shippingMethodName }) =>
      SHIPPING_METHOD_FIELD_NAMES.map((fieldName) => ({
        fieldName,
        value: shippingMethod,
        name: shippingMethodName,
      })),
    ),
  ]);
}

async function readChoiceNames(
  platformCode: string,
  values: Readonly<Record<string, string>>,
  { listingFieldChoicesPort: port }: ValueNamePorts,
): Promise<NamesAnswer> {
  const answer = await port?.readListingFieldChoices(platformCode, values);
  if (!answer) return doneWith([]);
  if (answer.kind !== ServerAnswerKind.DONE) return answer;
  return doneWith(
    answer.doneBody.flatMap(({ fieldName, choices, platformAppOnlyChoices }) =>
      [...choices, ...platformAppOnlyChoices].map(({ listingFieldValue, name }) => ({
        fieldName,
        value: listingFieldValue,
        name,
      })),
    ),
  );
}

function doneWith<Name>(names: readonly Name[]) {
  return { kind: ServerAnswerKind.DONE, doneBody: names } as const;
}

function namesIn(answer: NamesAnswer): readonly NamedFieldValue[] {
  return answer.kind === ServerAnswerKind.DONE ? answer.doneBody : [];
}
