import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import {
  type ListingOnMarketplace,
  ListingState,
  type SellerAccount,
} from '../marketplaceRecords.ts';
import {
  contentFields,
  contentOf,
  type MercariContent,
  MercariRefusal,
  newListing,
  notFound,
  read,
  refuseUsedToken,
  wrongField,
} from './mercariRules.ts';

type BundleRequest = NonNullable<MercariContent['bundleRequests']>[number];

const VALID_MILLISECONDS = 86_400_000;

/** What a buyer does who wants several items at one price. Gives the id of the request. */
export function askForBundle(
  { account, now }: { readonly account: SellerAccount; readonly now: Date },
  itemIds: readonly string[],
  suggestedPrice: number,
): string {
  const first = account.listingOf(itemIds[0] ?? '');
  if (!first) throw new Error('no listing to bundle');
  const bundleRequestId = randomUUID();
  const request = { bundleRequestId, suggestedPrice, requestedAt: now, itemIds: [...itemIds] };
  const before = contentOf(first);
  account.changeListing(first.externalItemId, {
    content: { ...before, bundleRequests: [...(before.bundleRequests ?? []), request] },
  });
  return bundleRequestId;
}

export function bundleRequestsOf({ records }: SellerAccount): readonly BundleRequest[] {
  return records.listings.flatMap((listing) => contentOf(listing).bundleRequests ?? []);
}

function findBundleRequest(account: SellerAccount, id: string): BundleRequest {
  const request = bundleRequestsOf(account).find(({ bundleRequestId }) => bundleRequestId === id);
  if (!request) throw notFound('まとめ買いの希望が見つかりません');
  return request;
}

export function bundlePurchaseOf(account: SellerAccount, id: string): object {
  const { bundleRequestId, itemIds, requestedAt, suggestedPrice } = findBundleRequest(account, id);
  return {
    name: bundleRequestId,
    suggestedPrice,
    createTime: requestedAt.toISOString(),
    expireTime: new Date(requestedAt.getTime() + VALID_MILLISECONDS).toISOString(),
    items: itemIds.map((itemId) => ({ itemId })),
  };
}

const acceptBody = z.strictObject({
  bundlePurchaseId: z.string().min(1),
  price: z
    .string()
    .regex(/^[1-9]\d*$/)
    .transform(Number),
  shippingPayerId: contentFields.payerId,
  shippingMethodId: contentFields.shippingMethodId,
  shippingFromAreaId: contentFields.areaId,
  shippingDurationId: contentFields.durationId,
  exhibitToken: z.string().regex(/^[0-9a-f]{32}$/),
  enableNonAnonymousShippingEkycValidation: z.literal(true),
});

/** The listing that the buyer of an accepted request then buys. */
export function bundleListing(
  account: SellerAccount,
  body: unknown,
  now: Date,
): ListingOnMarketplace {
  const sent = read(acceptBody, body);
  const { records } = account;
  const request = findBundleRequest(account, sent.bundlePurchaseId);
  refuseUsedToken(records, sent.exhibitToken, now);
  const sources = request.itemIds.map((itemId) => account.listingOf(itemId));
  const isOver =
    now.getTime() - request.requestedAt.getTime() >= VALID_MILLISECONDS ||
    sources.some((source) => source?.state !== ListingState.OPEN) ||
    records.listings.some(({ content }) => content.bundleRequestId === request.bundleRequestId);
  if (isOver) {
    throw new MercariRefusal(400, 'BundleNotAcceptable', 'この希望はもう受けられません');
  }
  if (sent.price !== request.suggestedPrice) throw wrongField('price');
  const contents = sources.flatMap((source) => (source ? [contentOf(source)] : []));
  const [first] = contents;
  if (!first) throw notFound('商品が見つかりません');
  const content: MercariContent = {
    ...first,
    description: contents.map(({ description }) => description).join('\n'),
    photoPaths: contents.flatMap(({ photoPaths }) => photoPaths),
    payerId: sent.shippingPayerId,
    durationId: sent.shippingDurationId,
    areaId: sent.shippingFromAreaId,
    shippingMethodId: sent.shippingMethodId,
    collection: null,
    lastEditToken: undefined,
    deletedCommentIds: undefined,
    bundleRequests: undefined,
    bundleRequestId: request.bundleRequestId,
  };
  const title = `まとめ売り ${sources.map((source) => source?.title).join('、')}`;
  return newListing(title, sent.price, content, sent.exhibitToken, now);
}

export function acceptedBundleOf(listing: ListingOnMarketplace): object {
  const { categoryId, conditionId, description, shippingMethodId } = contentOf(listing);
  return {
    name: `listings/${listing.externalItemId}`,
    item: {
      displayName: listing.title,
      description,
      price: { currencyCode: 'JPY', units: String(listing.variants[0]?.price) },
      conditionId,
      categoryId,
    },
    shipping: { methodId: shippingMethodId },
  };
}
