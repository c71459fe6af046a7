import { categoryAttributeValueToSend } from '#executor/jobs/listingTasks/listingFieldChoice.ts';
import type { FormField } from '#executor/platformSessions/requests/platformRequest.ts';
import type { MercariContentEdit } from './mercariContentEdit.ts';
import { shippingFromAreaOfOriginAddress } from './mercariListingCodes.ts';
import type { AttributeSelection, MercariListingDetail } from './mercariListingDetail.ts';
import { EXHIBIT_TOKEN_FIELD_NAME } from './mercariSubmissionToken.ts';
import {
  grossPriceOfTanomeruListing,
  type TanomeruShippingToSend,
  tanomeruFormFieldsOf,
  tanomeruSalesFeeOf,
} from './mercariTanomeruShipping.ts';
import { formFieldsOf, NONE_CHOSEN_ON_MERCARI, photoFormFieldsOf } from './mercariValuesToSend.ts';

export type TanomeruEdit = {
  readonly listedShippingFee: number | null;
  readonly tanomeruShipping: TanomeruShippingToSend | null;
};

export type MercariEditToSend = {
  readonly contentEdit: MercariContentEdit;
  readonly listingDetail: MercariListingDetail;
  /** Null keeps the listed photos. */
  readonly uploadedPhotoPaths: readonly string[] | null;
  readonly tanomeruEdit: TanomeruEdit | null;
  readonly externalItemId: string;
  /** A new one for each request: a used one would be refused. */
  readonly editRequestToken: string;
  readonly isSentAcceptingWarning: boolean;
};

/** An edit replaces the whole listing, so what isn't sent goes back as it is listed. */
export function mercariListingEditFormFields({
  contentEdit,
  editRequestToken,
  externalItemId,
  isSentAcceptingWarning,
  listingDetail,
  tanomeruEdit,
  uploadedPhotoPaths,
}: MercariEditToSend): readonly FormField[] {
  const tanomeruShipping = tanomeruEdit?.tanomeruShipping ?? null;
  const price =
    contentEdit.price ??
    grossPriceOfTanomeruListing(listingDetail.price, tanomeruEdit?.listedShippingFee ?? 0);
  const shippingCodes = contentEdit.shippingCodes ?? listingDetail.shippingCodes;
  const listingFields = mergedListingFieldsOf(contentEdit, listingDetail);
  const photoPaths = uploadedPhotoPaths?.length ? uploadedPhotoPaths : listingDetail.photoPaths;
  return [
    ...formFieldsOf([
      ['id', externalItemId],
      ['name', contentEdit.title ?? listingDetail.itemName],
      ['description', contentEdit.description ?? listingDetail.itemDescription],
      ['price', price],
      ['category_id', listingFields.categoryId],
      ['item_condition', contentEdit.itemConditionCode ?? listingDetail.itemConditionCode],
      ['shipping_payer', shippingCodes.payerCode],
      ['shipping_method', listingFields.shippingMethod],
      [
        'shipping_from_area',
        shippingFromAreaOfOriginAddress(tanomeruShipping?.originAddress ?? null) ??
          shippingCodes.fromAreaCode,
      ],
      ['shipping_duration', shippingCodes.durationCode],
    ]),
    ...(tanomeruShipping ? tanomeruFormFieldsOf(tanomeruShipping) : []),
    ...formFieldsOf([
      ['brand_name', listingFields.brandName],
      ['uploaded_by_photo_service', 'true'],
      ['size', listingFields.size],
      ['sales_fee', tanomeruSalesFeeOf(price, tanomeruShipping?.shippingFee ?? 0)],
      ['attributes', attributePairsOf(listingFields.attributeSelections)],
    ]),
    ...photoFormFieldsOf(photoPaths),
    ...formFieldsOf([
      [EXHIBIT_TOKEN_FIELD_NAME, editRequestToken],
      ['_ignore_warning', isSentAcceptingWarning ? 'true' : null],
    ]),
  ];
}

function mergedListingFieldsOf(
  { listingFields: sent }: MercariContentEdit,
  { listingFields: listed }: MercariListingDetail,
): MercariListingDetail['listingFields'] {
  if (!sent) return listed;
  const isCategoryChanged = sent.categoryId !== listed.categoryId;
  return {
    categoryId: sent.categoryId,
    shippingMethod: sent.shippingMethod,
    brandName: sent.brandName ?? listed.brandName,
    size:
      categoryAttributeValueToSend({
        valueToSend: sent.size,
        noneValue: NONE_CHOSEN_ON_MERCARI,
        isCategoryChanged,
      }) ?? listed.size,
    attributeSelections:
      categoryAttributeValueToSend<readonly AttributeSelection[], readonly AttributeSelection[]>({
        valueToSend: sent.attributeSelections,
        noneValue: [],
        isCategoryChanged,
      }) ?? listed.attributeSelections,
  };
}

/** All options of a component in one pair; a creation writes one pair for each. */
function attributePairsOf(attributeSelections: readonly AttributeSelection[]): string {
  return attributeSelections
    .filter(({ optionIds }) => optionIds.length > 0)
    .map(
      ({ componentId, optionIds }) =>
        `${encodeURIComponent(componentId)}=${encodeURIComponent(optionIds.join(','))}`,
    )
    .join('&');
}
