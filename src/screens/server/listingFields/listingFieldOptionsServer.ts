import type { CategoryOption } from '#screens/catalogue/categories/categoryPaths.ts';
import type { ShippingMethodOption } from '#screens/catalogue/listingFieldChoices/listingFieldOptionsDisplay.ts';
import { rememberingAnswers } from '#screens/catalogue/serverAnswers/rememberingAnswers.ts';
import type { ListingFieldOptionsPort } from '#screens/kit/listingFieldOptions/useListingFieldOptionsAnswer.ts';
import { objectsOf } from '#shared/serverClient/serverBodyReading.ts';
import { type BodyReader, ScreenServerPort } from '../screenServerPort.ts';

/** The long lists that the server keeps for each marketplace. Each is read once. */
export class SelvioListingFieldOptionsServer
  extends ScreenServerPort
  implements ListingFieldOptionsPort
{
  readonly readCategoryOptions = rememberingAnswers((platformCode: string) =>
    this.ask({
      operationId: 'read_category_options',
      get: `api/bulk-operations/category-options/${encodeURIComponent(platformCode)}/`,
      readDoneBody: (body, reading) =>
        objectsOf(reading, body, 'category_options').map((option) =>
          categoryOptionOf(option, reading),
        ),
    }),
  );

  readonly readShippingMethodOptions = rememberingAnswers((platformCode: string) =>
    this.ask({
      operationId: 'read_shipping_method_options',
      get: `api/bulk-operations/shipping-method-options/${encodeURIComponent(platformCode)}/`,
      readDoneBody: (body, reading) =>
        objectsOf(reading, body, 'shipping_method_options').map((option) =>
          shippingMethodOptionOf(option, reading),
        ),
    }),
  );
}

const categoryOptionOf: BodyReader<CategoryOption> = (option, reading) => ({
  categoryId: reading.textOf(option, 'category_id'),
  categoryPath: reading.textListOf(option, 'category_path'),
});

const shippingMethodOptionOf: BodyReader<ShippingMethodOption> = (option, reading) => ({
  shippingMethod: reading.textOf(option, 'shipping_method'),
  shippingMethodName: reading.textOf(option, 'shipping_method_name'),
  shippingPayers: reading.choiceListOf(option, 'shipping_payers', {
    SELLER: 'SELLER',
    BUYER: 'BUYER',
  }),
});
