import { CategoryAttributeListingFieldForm } from '#screens/catalogue/product/productAnswerEnums.ts';
import { CategoryAttributeMasterName } from '#screens/catalogue/settings/categoryAttributeMasterName.ts';
import type { SelvioServerClient } from '#shared/serverClient/selvioServerClient.ts';
import { objectsOf } from '#shared/serverClient/serverBodyReading.ts';
import type {
  CategoryAttributeField,
  CategoryAttributeFieldsPort,
} from '../product/listingFieldServerPorts.ts';
import { type BodyReader, ScreenServerPort } from '../screenServerPort.ts';

/** The further details that a marketplace asks for in a category. */
export class SelvioCategoryAttributeFieldsServer
  extends ScreenServerPort
  implements CategoryAttributeFieldsPort
{
  readonly readCategoryAttributeFields: CategoryAttributeFieldsPort['readCategoryAttributeFields'] =
    (platformCode, categoryId) =>
      this.ask({
        operationId: 'read_category_attribute_fields',
        get: `api/category-attribute-fields/${encodeURIComponent(platformCode)}/`,
        query: { category_id: categoryId },
        readDoneBody: (body, reading) => ({
          listingFieldForm: reading.nullableChoiceOf(
            body,
            'listing_field_form',
            CategoryAttributeListingFieldForm,
          ),
          categoryAttributeFields: objectsOf(reading, body, 'category_attribute_fields').map(
            (field) => attributeFieldOf(field, reading),
          ),
        }),
      });
}

/** Lists that many screens share. Whoever shows one reads its shape. */
export class SelvioCategoryAttributeMasterServer {
  readonly #serverClient: Pick<SelvioServerClient, 'send'>;

  constructor(serverClient: Pick<SelvioServerClient, 'send'>) {
    this.#serverClient = serverClient;
  }

  readonly readCategoryAttributeMaster = async (
    masterName: CategoryAttributeMasterName,
  ): Promise<{ readonly isRead: true; readonly master: unknown } | NotRead> => {
    const reading = await this.#read(PATH_BY_MASTER_NAME[masterName]);
    return reading.isRead ? { isRead: true, master: reading.body } : reading;
  };

  /** What the server says of each marketplace. */
  readonly readPlatformDeclarations = async (): Promise<
    { readonly isRead: true; readonly declarations: unknown } | NotRead
  > => {
    const reading = await this.#read('api/platforms/');
    return reading.isRead ? { isRead: true, declarations: reading.body } : reading;
  };

  async #read(
    apiPath: string,
  ): Promise<{ readonly isRead: true; readonly body: unknown } | NotRead> {
    const exchange = await this.#serverClient.send('GET', apiPath, null);
    return exchange.isReached && exchange.httpStatus === 200
      ? { isRead: true, body: exchange.answerBody }
      : { isRead: false };
  }
}

type NotRead = { readonly isRead: false };

const PATH_BY_MASTER_NAME: Readonly<Record<CategoryAttributeMasterName, string>> = {
  [CategoryAttributeMasterName.MERCARI_ATTRIBUTES]:
    'api/category-attribute-masters/mercari_attributes/attribute-names/',
  [CategoryAttributeMasterName.YAHOO_FURIMA_SPECS]: 'api-auth/masters/yahoo_furima_spec_catalog/',
  [CategoryAttributeMasterName.RAKUMA_SIZES]: 'api-auth/masters/rakuma_sizes/',
};

const attributeFieldOf: BodyReader<CategoryAttributeField> = (field, reading) => ({
  attributeId: reading.textOf(field, 'attribute_id'),
  attributeName: reading.textOf(field, 'attribute_name'),
  attributeUnit: reading.nullableTextOf(field, 'attribute_unit'),
  isMultipleChoice: reading.booleanOf(field, 'is_multiple_choice'),
  isRequired: reading.booleanOf(field, 'is_required'),
  choices: objectsOf(reading, field, 'choices').map((choice) => ({
    choiceId: reading.textOf(choice, 'choice_id'),
    choiceName: reading.textOf(choice, 'choice_name'),
  })),
  standardChoiceIds: reading.textListOf(field, 'standard_choice_ids'),
});
