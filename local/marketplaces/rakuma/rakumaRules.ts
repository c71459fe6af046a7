import { createHash, randomBytes } from 'node:crypto';
import { z } from 'zod';
import {
  type ListingOnMarketplace,
  ListingState,
  newDigits,
  type SellerRecords,
} from '../marketplaceRecords.ts';

/** What the marketplace answers to a form that it doesn't take. */
export class RakumaRefusal extends Error {
  readonly errorCode: string;

  constructor(errorCode: string, message: string) {
    super(message);
    this.errorCode = errorCode;
  }
}

/** A new form sends texts, an edit brings back the numbers that its page held. */
const code = z
  .union([z.int(), z.string().regex(/^\d+$/)])
  .transform(Number)
  .pipe(z.int().nonnegative());
const codeUpTo = (greatest: number) => code.pipe(z.int().min(1).max(greatest));
const textWithLetters = z.string().regex(/\S/);

const formFields = z.object({
  detail: z.string(),
  category: code,
  p_category: code,
  brand: code.nullable(),
  size: code,
  size_name: z.string(),
  status: codeUpTo(6),
  carriage: codeUpTo(2),
  delivery_method: code,
  delivery_date: codeUpTo(3),
  delivery_area: codeUpTo(47),
  request_required: code,
});

const content = formFields.extend({
  images: z
    .array(
      z.object({
        itemImageId: z.string(),
        /** Under which the photo came. */
        temporaryImageId: z.string(),
        placedAt: z.date(),
      }),
    )
    .min(1),
});

/** What a listing has beside what all marketplaces know of one. */
export type RakumaContent = z.infer<typeof content>;

export function contentOf(listing: ListingOnMarketplace): RakumaContent {
  return content.parse(listing.content);
}

const itemRequestBody = z.strictObject({
  item_id: z.int().nonnegative(),
  title: textWithLetters,
  sell_price: z.string().regex(/^[1-9]\d*$/),
  ...formFields.shape,
  belonging_hash_id: z.null(),
  belonging_type: z.null(),
  from_ichiba: z.literal(0),
});
const imagesBody = z.strictObject({
  item_img_ids: z.array(z.string()),
  delete_img_ids: z.array(z.string()),
  tmp_img_ids: z.array(z.string()).min(1),
});

const creationArgument = z.strictObject({
  itemRequestBody: itemRequestBody.extend({ item_id: z.literal(0) }),
  itemImgsFromTmpBody: imagesBody.extend({ create: z.literal('1') }),
  toDraft: z.literal(false),
});
const editArgument = z.strictObject({
  itemRequestBody,
  itemImgsFromTmpBody: imagesBody.extend({ create: z.literal('0') }),
  toDraft: z.literal(false),
});
const publishingArgument = z.strictObject({
  draftsBody: z.strictObject({
    item_id: z.int().positive(),
    draft_id: z.int().positive(),
    title: textWithLetters,
    sell_price: z.int().positive(),
    ...formFields.shape,
  }),
  draftsImgsFromTmpBody: imagesBody,
  toPublish: z.literal(true),
});

const uploadArgument = z.strictObject({ tempImgId: z.null(), formData: z.literal('$K1') });

type Moment = { readonly now: Date; readonly isKnownImage: (temporaryImageId: string) => boolean };

const DUPLICATE_WINDOW_MILLISECONDS = 120_000;

/** The photo that an upload form brings. */
export function uploadedImage(argument: unknown, form: FormData): File {
  readForm(uploadArgument, argument);
  const image = form.get('_1_image');
  if (!(image instanceof File) || image.size === 0) throw wrongField('image');
  return image;
}

export function createdListing(
  { listings }: SellerRecords,
  argument: unknown,
  moment: Moment,
): ListingOnMarketplace {
  const { itemRequestBody: sent, itemImgsFromTmpBody } = readForm(creationArgument, argument);
  const images = imagesAfter([], itemImgsFromTmpBody, moment);
  const { now } = moment;
  const submissionToken = itemImgsFromTmpBody.tmp_img_ids.join(',');
  const isRepeated = listings.some(
    (listing) =>
      listing.submissionToken === submissionToken &&
      now.getTime() - listing.listedAt.getTime() < DUPLICATE_WINDOW_MILLISECONDS,
  );
  if (isRepeated) throw new RakumaRefusal('E20004', 'すでに出品されています');
  const externalItemId = newDigits(9);
  const price = Number(sent.sell_price);
  return {
    externalItemId,
    urlId: randomBytes(16).toString('hex'),
    title: sent.title,
    variants: [{ externalVariantId: externalItemId, name: null, price, quantity: 1 }],
    state: ListingState.OPEN,
    listedAt: now,
    updatedAt: now,
    endedAt: null,
    comments: [],
    content: content.parse({ ...sent, images }),
    submissionToken,
  };
}

export function editedListing(
  listing: ListingOnMarketplace,
  argument: unknown,
  moment: Moment,
): ListingOnMarketplace {
  const { itemRequestBody: sent, itemImgsFromTmpBody } = readForm(editArgument, argument);
  if (String(sent.item_id) !== listing.externalItemId) throw wrongField('item_id');
  const images = imagesAfter(contentOf(listing).images, itemImgsFromTmpBody, moment);
  return withForm(listing, { ...sent, images }, Number(sent.sell_price), moment.now);
}

/** Puts a listing that its seller took off on sale again. */
export function publishedListing(
  listing: ListingOnMarketplace,
  argument: unknown,
  moment: Moment,
): ListingOnMarketplace {
  const { draftsBody: sent, draftsImgsFromTmpBody } = readForm(publishingArgument, argument);
  if (String(sent.item_id) !== listing.externalItemId) throw wrongField('item_id');
  if (sent.draft_id !== draftOf(listing).draftId) throw wrongField('draft_id');
  const images = imagesAfter(contentOf(listing).images, draftsImgsFromTmpBody, moment);
  const published = withForm(listing, { ...sent, images }, sent.sell_price, moment.now);
  return { ...published, state: ListingState.OPEN };
}

/** For good, from the lists and from the drafts. */
export function deletedListing(listing: ListingOnMarketplace, now: Date): ListingOnMarketplace {
  return { ...listing, state: ListingState.ENDED, updatedAt: now, endedAt: now };
}

/** What is sold, ended or in the drafts has no form of its own any more. */
export function openListingOf(
  { listings }: SellerRecords,
  urlId: string | undefined,
): ListingOnMarketplace | undefined {
  return listings.find((listing) => listing.urlId === urlId && listing.state === ListingState.OPEN);
}

/** A listing that its seller took off lives on as a draft with ids of its own. */
export function draftOf({ externalItemId }: ListingOnMarketplace): {
  readonly draftId: number;
  readonly draftUrlId: string;
} {
  const digest = createHash('sha256').update(`draft ${externalItemId}`).digest('hex');
  return { draftId: Number.parseInt(digest.slice(0, 8), 16) + 1, draftUrlId: digest.slice(0, 32) };
}

export function listingOfDraft(
  { listings }: SellerRecords,
  draftUrlId: string | undefined,
): ListingOnMarketplace | undefined {
  return listings.find(
    (listing) =>
      listing.state === ListingState.STOPPED && draftOf(listing).draftUrlId === draftUrlId,
  );
}

function withForm(
  listing: ListingOnMarketplace,
  sent: { readonly title: string; readonly images: RakumaContent['images'] },
  price: number,
  now: Date,
): ListingOnMarketplace {
  return {
    ...listing,
    title: sent.title,
    variants: listing.variants.map((variant) => ({ ...variant, price })),
    updatedAt: now,
    content: content.parse(sent),
  };
}

/** Each place holds a photo that stays or a new one, and every other photo has to be deleted. */
function imagesAfter(
  before: RakumaContent['images'],
  { delete_img_ids, item_img_ids, tmp_img_ids }: z.infer<typeof imagesBody>,
  { isKnownImage, now }: Moment,
): RakumaContent['images'] {
  if (item_img_ids.length !== tmp_img_ids.length) throw wrongField('item_img_ids');
  const after = item_img_ids.map((itemImageId, index) => {
    const temporaryImageId = tmp_img_ids[index] ?? '';
    if (itemImageId === '') {
      if (!isKnownImage(temporaryImageId)) throw wrongField('tmp_img_ids');
      return { itemImageId: newDigits(10), temporaryImageId, placedAt: now };
    }
    const kept = before.find((image) => image.itemImageId === itemImageId);
    if (!kept || temporaryImageId !== '') throw wrongField('item_img_ids');
    return kept;
  });
  const gone = before.filter((image) => !after.includes(image));
  const isEachDeleted =
    gone.length === delete_img_ids.length &&
    gone.every(({ itemImageId }) => delete_img_ids.includes(itemImageId));
  if (!isEachDeleted) throw wrongField('delete_img_ids');
  return after;
}

export function readForm<Form>(schema: z.ZodType<Form>, sent: unknown): Form {
  const { data, error, success } = schema.safeParse(sent);
  if (success) return data;
  throw wrongField((error.issues[0]?.path ?? []).join('.'));
}

function wrongField(name: string): RakumaRefusal {
  return new RakumaRefusal('E10001', `入力内容が不正です: ${name}`);
}
