import * as z from 'zod/mini';
import { CategoryAttributeListingFieldForm } from '#screens/catalogue/product/productAnswerEnums.ts';
import { CategoryAttributeMasterName } from '#screens/catalogue/settings/categoryAttributeMasterName.ts';
import type { SelvioServerClient } from '#shared/serverClient/selvioServerClient.ts';
import { listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';
import { bodyAs, type PortOf, ScreenServerPort } from '../screenServerPort.ts';

/** The further details that a marketplace asks for in a category. */
export class SelvioCategoryAttributeFieldsServer extends ScreenServerPort {
  readonly readCategoryAttributeFields = (platformCode: string, categoryId: string) =>
    this.ask({
      operationId: 'read_category_attribute_fields',
      get: `api/category-attribute-fields/${encodeURIComponent(platformCode)}/`,
      query: { category_id: categoryId },
      readDoneBody: bodyAs(fieldsOfCategory),
    });
}

/** Lists that many screens share, as the server sends them: the screen that shows one checks its form. */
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

export type CategoryAttributeFieldsPort = PortOf<SelvioCategoryAttributeFieldsServer>;

const categoryAttributeField = record({
  attributeId: z.string(),
  attributeName: z.string(),
  attributeUnit: z.nullable(z.string()),
  isMultipleChoice: z.boolean(),
  isRequired: z.boolean(),
  choices: listOf(record({ choiceId: z.string(), choiceName: z.string() })),
});
export type CategoryAttributeField = RecordOf<typeof categoryAttributeField>;

/** The further details that a marketplace asks for in a category. */
const fieldsOfCategory = record({
  /** Null when nothing can be chosen. */
  listingFieldForm: z.nullable(z.enum(CategoryAttributeListingFieldForm)),
  categoryAttributeFields: listOf(categoryAttributeField),
});
export type FieldsOfCategory = RecordOf<typeof fieldsOfCategory>;
