import * as z from 'zod/mini';
import { CategoryAttributeMasterName } from '#screens/catalogue/settings/categoryAttributeMasterName.ts';
import { listOf, type Read, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';

/** How a marketplace's default listing fields hold what was chosen. */
export enum CategoryAttributeValueForm {
  VALUE_NUMBER_LIST = 'VALUE_NUMBER_LIST',
  VALUE_TEXT = 'VALUE_TEXT',
  VALUE_TEXT_LIST = 'VALUE_TEXT_LIST',
}

/** One attribute as the seller sees it, whatever the category. */
export type CategoryAttributeChoices = AttributeToChoose & {
  /** Null where the marketplace has no genres. */
  readonly genreLabel: string | null;
  readonly valueForm: CategoryAttributeValueForm;
  /** Several categories may each have an attribute of their own behind the one that is shown. */
  readonly writtenAttributes: readonly WrittenCategoryAttribute[];
};

export type CategoryAttributeValueChoice = {
  readonly valueId: string;
  readonly label: string;
  readonly choiceGroupLabel: string | null;
};

/** An attribute of the marketplace that a choice is written to. */
export type WrittenCategoryAttribute = {
  readonly attributeId: string;
  readonly isMultiple: boolean;
  /** What is written for a value, by `valueId`. A value without an entry is none of this attribute. */
  readonly valueIdOfChoice: ReadonlyMap<string, string>;
};

type AttributeToChoose = {
  readonly attributeId: string;
  readonly label: string;
  readonly isMultiple: boolean;
  readonly valueChoices: readonly CategoryAttributeValueChoice[];
};

/** Null when the master can't be read, or has nothing to choose. */
export function categoryAttributeChoicesOfMaster(
  masterName: CategoryAttributeMasterName,
  master: unknown,
): readonly CategoryAttributeChoices[] | null {
  const read = CHOICES_OF_MASTER[masterName].safeParse(master);
  if (!read.success) console.error(`[settingsScreen] ${masterName} を読めなかった`, read.error);
  return read.success && read.data.length > 0 ? read.data : null;
}

/** For an attribute that stands for itself. */
export function choicesOfOneAttribute(
  attribute: AttributeToChoose,
  valueForm: CategoryAttributeValueForm,
): CategoryAttributeChoices {
  const { attributeId, isMultiple, valueChoices } = attribute;
  return {
    ...attribute,
    genreLabel: null,
    valueForm,
    writtenAttributes: [
      {
        attributeId,
        isMultiple,
        valueIdOfChoice: new Map(valueChoices.map(({ valueId }) => [valueId, valueId])),
      },
    ],
  };
}

const numberId = z.pipe(z.int(), z.transform(String));
const numberedChoice = record({ id: numberId, name: z.string() });

const mercariAttribute = record({
  attributeName: z.string(),
  genreName: z.string(),
  isMultipleChoice: z.boolean(),
  attributes: listOf(record({ attributeId: z.string(), isMultipleChoice: z.boolean() })),
  choices: listOf(
    record({ choiceName: z.string(), choiceIdsByAttributeId: z.record(z.string(), z.string()) }),
  ),
}).check(
  z.refine(({ attributes, choices }) => {
    const attributeIds = new Set(attributes.map(({ attributeId }) => attributeId));
    return choices.every(({ choiceIdsByAttributeId }) =>
      Object.keys(choiceIdsByAttributeId).every((attributeId) => attributeIds.has(attributeId)),
    );
  }),
);

const mercariAttributes = z.pipe(
  record({ attributeNames: listOf(mercariAttribute) }),
  z.transform(({ attributeNames }) =>
    attributeNames.map(({ attributeName, attributes, choices, genreName, isMultipleChoice }) => ({
      attributeId: attributeName,
      label: attributeName,
      isMultiple: isMultipleChoice,
      valueChoices: choices.map(({ choiceName }) => ({
        valueId: choiceName,
        label: choiceName,
        choiceGroupLabel: null,
      })),
      genreLabel: genreName,
      valueForm: CategoryAttributeValueForm.VALUE_TEXT_LIST,
      writtenAttributes: attributes.map((attribute) => ({
        attributeId: attribute.attributeId,
        isMultiple: attribute.isMultipleChoice,
        valueIdOfChoice: new Map(
          choices.flatMap(({ choiceIdsByAttributeId, choiceName }) => {
            const id = choiceIdsByAttributeId[attribute.attributeId];
            return id === undefined ? [] : [[choiceName, id]];
          }),
        ),
      })),
    })),
  ),
);

const yahooFurimaSpec = z.object({
  id: numberId,
  name: z.string(),
  unit: z.optional(z.string()),
  categoryCount: z.int(),
  selectionType: z.optional(z.unknown()),
  values: listOf(numberedChoice),
});

/** What most categories have comes first. */
const yahooFurimaSpecs = z.pipe(
  z.record(z.string(), yahooFurimaSpec),
  z.transform((specs) =>
    Object.values(specs)
      .sort((one, other) => other.categoryCount - one.categoryCount)
      .map(({ id, name, selectionType, unit, values }) =>
        choicesOfOneAttribute(
          {
            attributeId: id,
            label: unit ? `${name}（${unit}）` : name,
            isMultiple: selectionType === 'multiple',
            valueChoices: values.map((value) => valueChoiceOf(value, null)),
          },
          CategoryAttributeValueForm.VALUE_NUMBER_LIST,
        ),
      ),
  ),
);

const rakumaSizeGroup = record({
  id: numberId,
  name: z.string(),
  hidden: z.boolean(),
  sizeTypes: listOf(record({ name: z.string(), sizes: listOf(numberedChoice) })),
});

const rakumaSizes = z.pipe(
  listOf(rakumaSizeGroup),
  z.transform((groups) =>
    groups
      .filter(({ hidden }) => !hidden)
      .map(({ id, name, sizeTypes }) =>
        choicesOfOneAttribute(
          {
            attributeId: id,
            label: name,
            isMultiple: false,
            valueChoices: sizeTypes.flatMap((type) =>
              type.sizes.map((size) => valueChoiceOf(size, type.name === '-' ? null : type.name)),
            ),
          },
          CategoryAttributeValueForm.VALUE_TEXT,
        ),
      ),
  ),
);

const CHOICES_OF_MASTER: Readonly<
  Record<CategoryAttributeMasterName, Read<readonly CategoryAttributeChoices[]>>
> = {
  [CategoryAttributeMasterName.MERCARI_ATTRIBUTES]: mercariAttributes,
  [CategoryAttributeMasterName.YAHOO_FURIMA_SPECS]: yahooFurimaSpecs,
  [CategoryAttributeMasterName.RAKUMA_SIZES]: rakumaSizes,
};

function valueChoiceOf(
  { id, name }: RecordOf<typeof numberedChoice>,
  choiceGroupLabel: string | null,
): CategoryAttributeValueChoice {
  return { valueId: id, label: name, choiceGroupLabel };
}
