import { CategoryAttributeMasterName } from '#screens/catalogue/settings/categoryAttributeMasterName.ts';
import {
  type BodyObject,
  objectsOf,
  ServerBodyReading,
} from '#shared/serverClient/serverBodyReading.ts';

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
  try {
    const choices = CHOICES_OF_MASTER[masterName](
      master,
      new ServerBodyReading(`read_${masterName}`, 200),
    );
    return choices.length === 0 ? null : choices;
  } catch (failure) {
    console.error(`[settingsScreen] ${masterName} を読めなかった`, failure);
    return null;
  }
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

type MasterReader = (
  master: unknown,
  reading: ServerBodyReading,
) => readonly CategoryAttributeChoices[];

const mercariAttributesOf: MasterReader = (master, reading) =>
  objectsOf(reading, reading.objectOf(master, 'master'), 'attribute_names').map((named) => {
    const label = reading.textOf(named, 'attribute_name');
    const attributes = objectsOf(reading, named, 'attributes').map((attribute) => ({
      attributeId: reading.textOf(attribute, 'attribute_id'),
      isMultiple: reading.booleanOf(attribute, 'is_multiple_choice'),
    }));
    const attributeIds = attributes.map(({ attributeId }) => attributeId);
    const choices = objectsOf(reading, named, 'choices').map((choice) => ({
      choiceName: reading.textOf(choice, 'choice_name'),
      idByAttributeId: idByAttributeIdOf(choice, attributeIds, reading),
    }));
    return {
      attributeId: label,
      label,
      isMultiple: reading.booleanOf(named, 'is_multiple_choice'),
      valueChoices: choices.map(({ choiceName }) => ({
        valueId: choiceName,
        label: choiceName,
        choiceGroupLabel: null,
      })),
      genreLabel: reading.textOf(named, 'genre_name'),
      valueForm: CategoryAttributeValueForm.VALUE_TEXT_LIST,
      writtenAttributes: attributes.map((attribute) => ({
        ...attribute,
        valueIdOfChoice: new Map(
          choices.flatMap(({ choiceName, idByAttributeId }) => {
            const id = idByAttributeId.get(attribute.attributeId);
            return id === undefined ? [] : [[choiceName, id]];
          }),
        ),
      })),
    };
  });

function idByAttributeIdOf(
  choice: BodyObject,
  attributeIds: readonly string[],
  reading: ServerBodyReading,
): ReadonlyMap<string, string> {
  const fieldName = 'choice_ids_by_attribute_id';
  const ids = reading.objectOf(choice[fieldName], fieldName);
  const knownIds = Object.fromEntries(
    attributeIds.map((attributeId) => [attributeId, attributeId]),
  );
  return new Map(
    Object.keys(ids).map((attributeId) => [
      reading.choiceOf({ [fieldName]: attributeId }, fieldName, knownIds),
      reading.textOf(ids, attributeId),
    ]),
  );
}

/** What most categories have comes first. */
const yahooFurimaSpecsOf: MasterReader = (master, reading) =>
  Object.values(reading.objectOf(master, 'master'))
    .map((value) => {
      const spec = reading.objectOf(value, 'spec');
      const name = reading.textOf(spec, 'name');
      const unit = reading.optionalTextOf(spec, 'unit');
      return {
        categoryCount: reading.integerOf(spec, 'categoryCount'),
        choices: choicesOfOneAttribute(
          {
            attributeId: idTextOf(spec, reading),
            label: unit ? `${name}（${unit}）` : name,
            isMultiple: spec.selectionType === 'multiple',
            valueChoices: objectsOf(reading, spec, 'values').map((one) =>
              numberedChoiceOf(one, reading, null),
            ),
          },
          CategoryAttributeValueForm.VALUE_NUMBER_LIST,
        ),
      };
    })
    .sort((one, other) => other.categoryCount - one.categoryCount)
    .map(({ choices }) => choices);

const rakumaSizesOf: MasterReader = (master, reading) =>
  objectsOf(reading, { groups: master }, 'groups').flatMap((group) => {
    const choices = choicesOfOneAttribute(
      {
        attributeId: idTextOf(group, reading),
        label: reading.textOf(group, 'name'),
        isMultiple: false,
        valueChoices: objectsOf(reading, group, 'size_types').flatMap((sizeType) => {
          const typeName = reading.textOf(sizeType, 'name');
          return objectsOf(reading, sizeType, 'sizes').map((size) =>
            numberedChoiceOf(size, reading, typeName === '-' ? null : typeName),
          );
        }),
      },
      CategoryAttributeValueForm.VALUE_TEXT,
    );
    return reading.booleanOf(group, 'hidden') ? [] : [choices];
  });

const CHOICES_OF_MASTER: Readonly<Record<CategoryAttributeMasterName, MasterReader>> = {
  [CategoryAttributeMasterName.MERCARI_ATTRIBUTES]: mercariAttributesOf,
  [CategoryAttributeMasterName.YAHOO_FURIMA_SPECS]: yahooFurimaSpecsOf,
  [CategoryAttributeMasterName.RAKUMA_SIZES]: rakumaSizesOf,
};

function numberedChoiceOf(
  choice: BodyObject,
  reading: ServerBodyReading,
  choiceGroupLabel: string | null,
): CategoryAttributeValueChoice {
  return {
    valueId: idTextOf(choice, reading),
    label: reading.textOf(choice, 'name'),
    choiceGroupLabel,
  };
}

function idTextOf(object: BodyObject, reading: ServerBodyReading): string {
  return String(reading.integerOf(object, 'id'));
}
