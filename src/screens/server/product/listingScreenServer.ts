import * as z from 'zod/mini';
import type { PlatformAccountQuestion } from '#screens/catalogue/attentions/attentionKinds.ts';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import { ListingSettingUsage } from '#screens/catalogue/product/listingStateEnums.ts';
import { platformAccount, productDetail } from '#screens/catalogue/product/productDetail.ts';
import type { ProductToCreate } from '#screens/catalogue/product/productEdits.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { UnmetExistenceCondition } from '#screens/catalogue/serverAnswers/unmetExistenceCondition.ts';
import type { ThisDevice } from '#screens/session/screenHost/screenHostKind.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type { FormPart } from '#shared/serverClient/httpSending.ts';
import { readNothing } from '#shared/serverClient/serverBodyReading.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import { listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';
import {
  bodyAs,
  fieldAs,
  type PortOf,
  ScreenServerPort,
  serverTimeTextOf,
} from '../screenServerPort.ts';
import { logUnknownWords } from './unknownWords.ts';

/** Reads and makes products, and says where they are to be listed. */
export class SelvioListingScreenServer extends ScreenServerPort {
  readonly createProduct = (creation: ProductCreation, screenOperation: ScreenOperationReference) =>
    this.ask({
      operationId: 'create_product',
      screenOperation,
      post: 'api/products/',
      formParts: productCreationPartsOf(creation),
      readDoneBody: bodyAs(record({ productId: z.int() })),
    });

  readonly readProduct = async (productId: number, screenOperation: ScreenOperationReference) => {
    const operationId = 'read_product_detail';
    const answer = await this.ask({
      operationId,
      screenOperation,
      get: `api/products/${productId}/`,
      readDoneBody: bodyAs(productDetail),
    });
    if (answer.kind === ServerAnswerKind.DONE) {
      logUnknownWords(operationId, answer.doneBody, this.parts.contractMismatches);
    }
    return answer;
  };

  readonly createListingSetting = (productId: number, platformCode: string) =>
    this.ask({
      operationId: 'create_listing_setting',
      post: 'api/listing-settings/',
      body: { product_id: productId, platform_code: platformCode },
      readDoneBody: readNothing,
    });

  readonly editListingFields = (
    listingSettingId: number,
    fieldValues: Readonly<Record<string, unknown>>,
  ) =>
    this.ask({
      operationId: 'edit_listing_fields',
      post: `api/listing-settings/${listingSettingId}/edit-listing-fields/`,
      body: { field_values: fieldValues },
      readDoneBody: readNothing,
    });

  readonly turnOnListingSwitch = (listingSwitchId: number) =>
    this.ask({
      operationId: 'turn_on_listing_switch',
      post: `api/listing-switches/${listingSwitchId}/turn-on/`,
      body: {},
      readDoneBody: bodyAs(
        record({
          listingTaskId: z.nullable(z.int()),
          unmetExistenceConditions: listOf(z.enum(UnmetExistenceCondition)),
        }),
      ),
    });

  readonly startProductListing = (
    productId: number,
    platformCodes: readonly string[],
    scheduledAt?: Date,
  ) =>
    this.ask(() => ({
      operationId: 'start_product_listing',
      post: `api/products/${productId}/start-listing/`,
      body: productListingStartBodyOf(platformCodes, scheduledAt),
      readDoneBody: bodyAs(listingStartAnswer),
    }));

  readonly removeListingSetting = (listingSettingId: number) =>
    this.ask({
      operationId: 'remove_listing_setting',
      post: `api/listing-settings/${listingSettingId}/remove/`,
      readDoneBody: readNothing,
      readRefusalDetails: bodyAs(
        record({ listingSettingUsages: listOf(z.enum(ListingSettingUsage)) }),
      ),
    });

  readonly switchPlatformOperatingDevice = (
    { deviceId, deviceName }: ThisDevice,
    shouldTakeOver: boolean,
    screenOperation: ScreenOperationReference,
  ) =>
    this.ask({
      operationId: 'switch_platform_operating_device',
      screenOperation,
      post: 'api/platform-operating-devices/',
      body: { device_id: deviceId, device_name: deviceName, should_take_over: shouldTakeOver },
      readDoneBody: readNothing,
    });

  readonly addSelectedPlatforms = (
    platformCodes: readonly string[],
    screenOperation: ScreenOperationReference,
  ) =>
    this.ask({
      operationId: 'add_selected_platforms',
      screenOperation,
      post: 'api/selected-platforms/add/',
      body: { platform_codes: platformCodes },
      readDoneBody: readNothing,
    });

  readonly addPlatformAccount = (
    platformCode: string,
    {
      askedAccount,
      question,
    }: {
      readonly askedAccount: { readonly externalAccountId: string; readonly displayName: string };
      readonly question: PlatformAccountQuestion;
    },
    screenOperation: ScreenOperationReference,
  ) =>
    this.ask({
      operationId: 'add_platform_account',
      screenOperation,
      post: 'api/platform-accounts/add/',
      body: {
        platform_code: platformCode,
        external_account_id: askedAccount.externalAccountId,
        display_name: askedAccount.displayName,
        reported_external_account_id: askedAccount.externalAccountId,
        answered_question: question,
      },
      readDoneBody: readNothing,
    });

  readonly readSelectedPlatforms = () =>
    this.ask({
      operationId: 'read_selected_platforms',
      get: 'api/selected-platforms/',
      readDoneBody: fieldAs('selected_platforms', listOf(selectedPlatform)),
    });

  readonly readPlatformAccounts = (screenOperation: ScreenOperationReference) =>
    this.ask({
      operationId: 'read_platform_accounts',
      screenOperation,
      get: 'api/platform-accounts/',
      readDoneBody: fieldAs('platform_accounts', listOf(platformAccount)),
    });
}

/** Pasted and converted photos have no name of their own. */
export function photoFileNameOf(photo: Blob, index: number): string {
  if ('name' in photo && typeof photo.name === 'string' && photo.name !== '') return photo.name;
  return `photo-${index + 1}.${EXTENSION_BY_TYPE.get(photo.type) ?? 'jpg'}`;
}

const EXTENSION_BY_TYPE: ReadonlyMap<string, string> = new Map([
  ['image/jpeg', 'jpg'],
  ['image/png', 'png'],
  ['image/heic', 'heic'],
  ['image/heif', 'heif'],
  ['image/webp', 'webp'],
  ['image/gif', 'gif'],
]);

/** Without a time, the product is listed at once. */
function productListingStartBodyOf(platformCodes: readonly string[], scheduledAt?: Date): object {
  if (scheduledAt && Number.isNaN(scheduledAt.getTime())) {
    throw new CallerMistakeError(ServerPortErrorNumber.PRODUCT_LISTING_SCHEDULED_AT_NOT_TIME);
  }
  return {
    platform_codes: platformCodes,
    scheduled_at: scheduledAt ? serverTimeTextOf(scheduledAt) : null,
  };
}

type ProductCreation = {
  /** In the order in which the seller lined them up. */
  readonly photos: readonly Blob[];
  readonly productToCreate: ProductToCreate;
  readonly shouldGenerateWithAi?: boolean;
  /** A creation that is sent again under its id makes no second product. */
  readonly creatingRequestId: string;
  readonly contentTemplateId?: number | null;
};

function productCreationPartsOf({
  contentTemplateId = null,
  creatingRequestId,
  photos,
  productToCreate: { basePrice, condition, description, name, skuCode },
  shouldGenerateWithAi = false,
}: ProductCreation): readonly FormPart[] {
  const texts = {
    name,
    description,
    base_price: String(basePrice),
    condition,
    should_generate_with_ai: String(shouldGenerateWithAi),
    creating_request_id: creatingRequestId,
    ...(skuCode !== null && { sku_code: skuCode }),
    ...(contentTemplateId !== null && { content_template_id: String(contentTemplateId) }),
  };
  return [
    ...photos.map((photo, index) => ({
      fieldName: 'images',
      file: photo,
      fileName: photoFileNameOf(photo, index),
    })),
    ...Object.entries(texts).map(([fieldName, text]) => ({ fieldName, text })),
  ];
}

type Port = PortOf<SelvioListingScreenServer>;
type Dispensable = 'removeListingSetting' | 'addSelectedPlatforms' | 'readSelectedPlatforms';

/** Where a dispensable call is missing, the screen leaves out what needs it. */
export type ListingScreenServerPort = Omit<Port, Dispensable> & Partial<Pick<Port, Dispensable>>;

const selectedPlatform = record({
  platformCode: z.string(),
  platformName: z.string(),
  isLaunched: z.boolean(),
});
export type SelectedPlatform = RecordOf<typeof selectedPlatform>;

/** What became of the start on each marketplace. The reasons are the server's words. */
const listingStartAnswer = record({
  platformOutcomes: listOf(
    record({
      platformCode: z.string(),
      /** Null when the marketplace was accepted. */
      refusalReason: z.nullable(z.string()),
      errorNumber: z.nullable(z.string()),
      needsSettingReasons: listOf(z.string()),
      listingSwitchOutcomes: listOf(
        record({
          listingTaskId: z.nullable(z.int()),
          refusalReason: z.nullable(z.string()),
          errorNumber: z.nullable(z.string()),
          unmetExistenceConditions: listOf(z.string()),
        }),
      ),
    }),
  ),
});
export type ListingStartAnswer = RecordOf<typeof listingStartAnswer>;
