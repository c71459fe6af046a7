import { categoryOption } from '#screens/catalogue/categories/categoryPaths.ts';
import { shippingMethodOption } from '#screens/catalogue/listingFieldChoices/listingFieldOptionsDisplay.ts';
import { rememberingAnswers } from '#screens/catalogue/serverAnswers/rememberingAnswers.ts';
import type { ListingFieldOptionsPort } from '#screens/kit/listingFieldOptions/useListingFieldOptionsAnswer.ts';
import { listOf } from '#shared/serverClient/serverRecords.ts';
import { fieldAs, ScreenServerPort } from '../screenServerPort.ts';

/** The long lists that the server keeps for each marketplace. Each is read once. */
export class SelvioListingFieldOptionsServer
  extends ScreenServerPort
  implements ListingFieldOptionsPort
{
  readonly readCategoryOptions = rememberingAnswers((platformCode: string) =>
    this.ask({
      operationId: 'read_category_options',
      get: `api/bulk-operations/category-options/${encodeURIComponent(platformCode)}/`,
      readDoneBody: fieldAs('category_options', listOf(categoryOption)),
    }),
  );

  readonly readShippingMethodOptions = rememberingAnswers((platformCode: string) =>
    this.ask({
      operationId: 'read_shipping_method_options',
      get: `api/bulk-operations/shipping-method-options/${encodeURIComponent(platformCode)}/`,
      readDoneBody: fieldAs('shipping_method_options', listOf(shippingMethodOption)),
    }),
  );
}
