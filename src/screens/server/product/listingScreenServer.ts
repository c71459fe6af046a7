import * as z from 'zod/mini';
import { ListingSettingUsage } from '#screens/catalogue/product/listingStateEnums.ts';
import { platformAccount, productDetail } from '#screens/catalogue/product/productDetail.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { UnmetExistenceCondition } from '#screens/catalogue/serverAnswers/unmetExistenceCondition.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type { FormPart } from '#shared/serverClient/httpSending.ts';
import { readNothing } from '#shared/serverClient/serverBodyReading.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import { listOf, record } from '#shared/serverClient/serverRecords.ts';
import { bodyAs, fieldAs, ScreenServerPort, serverTimeTextOf } from '../screenServerPort.ts';
import {
  type ListingScreenServerPort,
  listingStartAnswer,
  selectedPlatform,
} from './productServerPorts.ts';
import { logUnknownWords } from './unknownWords.ts';

type Port = Required<ListingScreenServerPort>;

/** Reads and makes products, and says where they are to be listed. */
export class SelvioListingScreenServer extends ScreenServerPort implements ListingScreenServerPort {
  readonly createProduct: Port['createProduct'] = (creation, screenOperation) =>
    this.ask({
      operationId: 'create_product',
      screenOperation,
      post: 'api/products/',
      formParts: productCreationPartsOf(creation),
      readDoneBody: bodyAs(record({ productId: z.int() })),
    });

  readonly readProduct: Port['readProduct'] = async (productId, screenOperation) => {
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

  readonly createListingSetting: Port['createListingSetting'] = (productId, platformCode) =>
    this.ask({
      operationId: 'create_listing_setting',
      post: 'api/listing-settings/',
      body: { product_id: productId, platform_code: platformCode },
      readDoneBody: readNothing,
    });

  readonly editListingFields: Port['editListingFields'] = (listingSettingId, fieldValues) =>
    this.ask({
      operationId: 'edit_listing_fields',
      post: `api/listing-settings/${listingSettingId}/edit-listing-fields/`,
      body: { field_values: fieldValues },
      readDoneBody: readNothing,
    });

  readonly turnOnListingSwitch: Port['turnOnListingSwitch'] = (listingSwitchId) =>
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

  readonly startProductListing: Port['startProductListing'] = (
    productId,
    platformCodes,
    scheduledAt,
  ) =>
    this.ask(() => ({
      operationId: 'start_product_listing',
      post: `api/products/${productId}/start-listing/`,
      body: productListingStartBodyOf(platformCodes, scheduledAt),
      readDoneBody: bodyAs(listingStartAnswer),
    }));

  readonly removeListingSetting: Port['removeListingSetting'] = (listingSettingId) =>
    this.ask({
      operationId: 'remove_listing_setting',
      post: `api/listing-settings/${listingSettingId}/remove/`,
      readDoneBody: readNothing,
      readRefusalDetails: bodyAs(
        record({ listingSettingUsages: listOf(z.enum(ListingSettingUsage)) }),
      ),
    });

  readonly switchPlatformOperatingDevice: Port['switchPlatformOperatingDevice'] = (
    { deviceId, deviceName },
    shouldTakeOver,
    screenOperation,
  ) =>
    this.ask({
      operationId: 'switch_platform_operating_device',
      screenOperation,
      post: 'api/platform-operating-devices/',
      body: { device_id: deviceId, device_name: deviceName, should_take_over: shouldTakeOver },
      readDoneBody: readNothing,
    });

  readonly addSelectedPlatforms: Port['addSelectedPlatforms'] = (platformCodes, screenOperation) =>
    this.ask({
      operationId: 'add_selected_platforms',
      screenOperation,
      post: 'api/selected-platforms/add/',
      body: { platform_codes: platformCodes },
      readDoneBody: readNothing,
    });

  readonly addPlatformAccount: Port['addPlatformAccount'] = (
    platformCode,
    { askedAccount, question },
    screenOperation,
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

  readonly readSelectedPlatforms: Port['readSelectedPlatforms'] = () =>
    this.ask({
      operationId: 'read_selected_platforms',
      get: 'api/selected-platforms/',
      readDoneBody: fieldAs('selected_platforms', listOf(selectedPlatform)),
    });

  readonly readPlatformAccounts: Port['readPlatformAccounts'] = (screenOperation) =>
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

function productCreationPartsOf({
  contentTemplateId = null,
  creatingRequestId,
  photos,
  productToCreate: { basePrice, condition, description, name, skuCode },
  shouldGenerateWithAi = false,
}: Parameters<Port['createProduct']>[0]): readonly FormPart[] {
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
