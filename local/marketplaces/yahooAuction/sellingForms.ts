import { randomUUID } from 'node:crypto';
import type { ListingOnMarketplace, SellerAccount } from '../marketplaceRecords.ts';
import {
  json,
  type MarketplaceAnswer,
  type MarketplaceRequest,
  page,
} from '../marketplaceRoutes.ts';
import type { MarketplaceState } from '../marketplaceState.ts';
import { formPage, INPUT_PAGE_TITLE, refusedInputPage } from './yahooAuctionAnswers.ts';
import {
  auctionOfListingForm,
  type FormFields,
  findOpenAuction,
  InputPageRefusal,
  listedAuction,
  priceOfUpdateForm,
  refuseTitleOfLastListing,
  repricedAuction,
  updateFormFieldsOf,
  wrongRequest,
} from './yahooAuctionRules.ts';

type Photo = { isRegistered: boolean };
type FormTokens = { readonly crumb: string; readonly signature: string };
type Confirmation = { readonly fields: string; readonly carryOut: () => MarketplaceAnswer };

const PREVIEW_PATH = '/sell/jp/show/preview';
const SUBMIT_PATH = '/sell/jp/config/submit';
/** The marketplace scales every photo to it. */
const PHOTO_SIZE = { width: 1200, height: 900 };

/** Input page, confirmation page, completion page: each needs what the one before it held. */
export class SellingForms {
  readonly #state: MarketplaceState;
  readonly #account: SellerAccount;
  readonly #photoByUrl = new Map<string, Photo>();
  #photoCrumb = '';
  /** By auction id, the new listing's is empty. Only the page that was opened last is good. */
  readonly #tokensByAuctionId = new Map<string, FormTokens>();
  readonly #confirmationBySignature = new Map<string, Confirmation>();

  constructor(state: MarketplaceState, account: SellerAccount) {
    this.#state = state;
    this.#account = account;
  }

  async readPhoto({ address }: MarketplaceRequest): Promise<MarketplaceAnswer> {
    const file = this.#state.photos.get(address.pathname);
    if (!file) return { httpStatus: 404 };
    return { httpStatus: 200, headers: { 'content-type': file.type }, body: await file.bytes() };
  }

  /** Takes a photo, and with a second request the address that it got, which registers it. */
  async takePhoto(request: MarketplaceRequest): Promise<MarketplaceAnswer> {
    const form = await request.readForm().catch(() => new FormData());
    const [crumb, sent, ...others] = [...form];
    if (crumb?.[0] !== '.crumb' || crumb[1] !== this.#photoCrumb) throw wrongRequest('.crumb');
    if (!sent || others.length > 0) throw wrongRequest('files');
    const [name, value] = sent;
    if (name === 'files[0]' && value instanceof File) {
      const path = `/images/${randomUUID()}`;
      const url = this.#state.origins.yahooAuction + path;
      this.#state.photos.set(path, value);
      this.#photoByUrl.set(url, { isRegistered: false });
      return json({ images: [{ url, ...PHOTO_SIZE }] });
    }
    const photo = this.#photoByUrl.get(String(value));
    if (name !== 'path' || !photo) throw wrongRequest(name);
    photo.isRegistered = true;
    return json({});
  }

  openListingForm(): MarketplaceAnswer {
    this.#photoCrumb = randomUUID();
    return formPage(
      INPUT_PAGE_TITLE,
      PREVIEW_PATH,
      this.#newTokenFieldsOf(''),
      `<input type="hidden" id="img_crumb" value="${this.#photoCrumb}">`,
    );
  }

  openUpdateForm(listing: ListingOnMarketplace): MarketplaceAnswer {
    return formPage('Yahoo!オークション - 管理：オークションの編集', PREVIEW_PATH, [
      ...this.#newTokenFieldsOf(listing.externalItemId),
      ...updateFormFieldsOf(listing),
    ]);
  }

  async preview(request: MarketplaceRequest): Promise<MarketplaceAnswer> {
    const fields = await fieldsOf(request);
    const { '.crumb': crumb, aID = '', md5, mode } = Object.fromEntries(fields);
    const tokens = this.#tokensByAuctionId.get(aID);
    const isOfPage = crumb === tokens?.crumb && md5 === tokens?.signature;
    if (!isOfPage || !this.#isOfPresentPages(md5)) return STALE_FORM_PAGE;
    return answerOrInputPage(() =>
      mode === 'update' ? this.#previewUpdate(aID, fields) : this.#previewListing(fields),
    );
  }

  async submit(request: MarketplaceRequest): Promise<MarketplaceAnswer> {
    const fields = await fieldsOf(request);
    const { md5 = '' } = Object.fromEntries(fields);
    const confirmation = this.#confirmationBySignature.get(md5);
    const isOfPage = confirmation?.fields === JSON.stringify(fields);
    if (!isOfPage || !this.#isOfPresentPages(md5)) return STALE_FORM_PAGE;
    return answerOrInputPage(confirmation.carryOut);
  }

  #previewListing(fields: FormFields): MarketplaceAnswer {
    const auction = auctionOfListingForm(fields, {
      now: this.#state.now(),
      isKnownImage: (url, width, height) =>
        this.#photoByUrl.get(url)?.isRegistered === true &&
        width === String(PHOTO_SIZE.width) &&
        height === String(PHOTO_SIZE.height),
    });
    refuseTitleOfLastListing(this.#account.records, auction.title);
    return this.#confirm('Yahoo!オークション - 出品：入力内容の確認', fields, () => {
      refuseTitleOfLastListing(this.#account.records, auction.title);
      const listing = listedAuction(auction, this.#state.now());
      this.#account.addListing(listing);
      const path = `/jp/auction/${listing.externalItemId}`;
      return page('Yahoo!オークション - 出品：完了', `<a href="${path}">商品ページ</a>`);
    });
  }

  #previewUpdate(auctionId: string, fields: FormFields): MarketplaceAnswer {
    const listing = findOpenAuction(this.#account.records, auctionId);
    if (!listing) return STALE_FORM_PAGE;
    const price = priceOfUpdateForm(listing, fields);
    return this.#confirm('Yahoo!オークション - 管理：オークションの編集 - 確認', fields, () => {
      const current = findOpenAuction(this.#account.records, auctionId);
      if (!current) return STALE_FORM_PAGE;
      const repriced = repricedAuction(current, price, this.#state.now());
      this.#account.changeListing(auctionId, repriced);
      return page('Yahoo!オークション - 管理：オークションの編集 - 完了', '<p>変更しました</p>');
    });
  }

  /** The confirmation page stays good: sent again, it does again what it says. */
  #confirm(
    title: string,
    fields: FormFields,
    carryOut: Confirmation['carryOut'],
  ): MarketplaceAnswer {
    const signature = this.#newSignature();
    const confirmed = fields.map(
      ([name, value]) => [name, name === 'md5' ? signature : value] as const,
    );
    this.#confirmationBySignature.set(signature, { fields: JSON.stringify(confirmed), carryOut });
    return formPage(title, SUBMIT_PATH, confirmed);
  }

  #newSignature(): string {
    return `${this.#state.pageGeneration}-${randomUUID()}`;
  }

  #isOfPresentPages(signature = ''): boolean {
    return signature.startsWith(`${this.#state.pageGeneration}-`);
  }

  #newTokenFieldsOf(auctionId: string): FormFields {
    const tokens = { crumb: randomUUID(), signature: this.#newSignature() };
    this.#tokensByAuctionId.set(auctionId, tokens);
    return [
      ['md5', tokens.signature],
      ['.crumb', tokens.crumb],
    ];
  }
}

const STALE_FORM_PAGE = page(INPUT_PAGE_TITLE, '<p>正しい手順で出品がなされませんでした</p>');

async function fieldsOf(request: MarketplaceRequest): Promise<FormFields> {
  const form = await request.readForm().catch(() => new FormData());
  return [...form].map(([name, value]) => [name, String(value)]);
}

function answerOrInputPage(answer: () => MarketplaceAnswer): MarketplaceAnswer {
  try {
    return answer();
  } catch (refusal) {
    if (refusal instanceof InputPageRefusal) return refusedInputPage(refusal);
    throw refusal;
  }
}
