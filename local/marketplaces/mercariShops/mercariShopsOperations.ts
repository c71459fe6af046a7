import { z } from 'zod';
import { newDigits, type SellerAccount } from '../marketplaceRecords.ts';
import {
  orderOf,
  ordersOf,
  productOf,
  productsOf,
  updatedProductOf,
} from './mercariShopsAnswers.ts';
import { InquiryThread, inquiryListOf } from './mercariShopsInquiries.ts';
import {
  CATEGORY_ATTRIBUTES,
  checkDraft,
  createdListing,
  deletedListing,
  findListing,
  MercariShopsRefusal,
  readInput,
  updatedListing,
  wrongField,
} from './mercariShopsRules.ts';
import { type SalesReportPeriod, salesReportOf } from './mercariShopsSalesReport.ts';

type Shop = {
  readonly account: SellerAccount;
  readonly now: () => Date;
  readonly isKnownAsset: (assetId: string) => boolean;
  readonly assetUrlOf: (assetId: string) => string;
};

/** Answers with all the data that can be selected from. */
type Operation = (variables: unknown, listsShowUntil: Date) => object;

const BRANDS = [
  {
    id: 'brand-1',
    nameJa: 'ナミノネ',
    nameEn: 'Naminone',
    nameKana: 'ナミノネ',
    mercariBrandId: 1,
  },
  { id: 'brand-2', nameJa: 'トオリアメ', nameEn: '', nameKana: 'トオリアメ', mercariBrandId: 2 },
];

const id = z.string().min(1);
const first = z.int().positive().max(50);
const cursor = id.nullable();
const digitDay = z.string().regex(/^\d{8}$/);

const ordersVariables = z.strictObject({
  shopId: id,
  statuses: z.array(z.string().startsWith('STATUS_')).min(1),
  first,
  cursor,
  orderType: z.literal('ORDER_TYPE_UNSPECIFIED'),
});
const productsVariables = z.strictObject({
  shopId: id,
  cursor,
  first,
  productStockCondition: z.literal('ALL'),
  itemStatus: z.array(z.enum(['STATUS_OPENED', 'STATUS_UNOPENED'])).min(1),
});
const attributesVariables = z.strictObject({
  input: z.strictObject({
    categoryId: id,
    brandId: z.string(),
    preconditions: z.array(z.never()),
  }),
});
const writeVariables = z.strictObject({
  input: z.unknown(),
  idempotencyKeySeed: z.int().nonnegative(),
});
const inquiriesVariables = z.strictObject({
  shopId: id,
  first,
  filter: z.strictObject({ statuses: z.array(z.string().startsWith('STATUS_')).min(1) }),
  after: id.optional(),
});
const inquiryVariables = z.strictObject({
  input: z.strictObject({ id, enableStrongConsistency: z.literal(false) }),
});
const replyInput = z.strictObject({ inquiryId: id, body: z.string().regex(/\S/) });
const reportVariables = z.strictObject({
  businessId: id,
  shopIds: z.array(z.never()),
  fromDate: digitDay,
  toDate: digitDay,
});

const SEED_WINDOW_MILLISECONDS = 120_000;
const REPORT_KEPT_SECONDS = 86_400;

/** By name. */
export function mercariShopsOperations(shop: Shop): Readonly<Record<string, Operation>> {
  const { account, assetUrlOf, isKnownAsset, now } = shop;
  const shopId = () => account.accountId;
  const businessId = () => `business-${shopId()}`;
  const draftIds = new Set<string>();
  const usedAtBySeed = new Map<string, number>();
  const reports = new Map<string, { readonly period: SalesReportPeriod; isReady: boolean }>();

  const moment = () => ({
    now: now(),
    shopId: shopId(),
    isKnownAsset,
    isKnownDraft: (draftId: string) => draftIds.has(draftId),
  });
  const checkShop = (sent: { readonly shopId: string }) => {
    if (sent.shopId !== shopId()) throw wrongField('shopId');
  };
  /** A write whose seed was used lately is the same one once more, and is refused. */
  const writing =
    (name: string, write: (input: unknown, seed: number) => object): Operation =>
    (variables) => {
      const { idempotencyKeySeed, input } = readInput(writeVariables, variables);
      const seed = `${name} ${idempotencyKeySeed}`;
      const usedAt = usedAtBySeed.get(seed) ?? Number.NEGATIVE_INFINITY;
      if (now().getTime() - usedAt < SEED_WINDOW_MILLISECONDS) {
        throw new MercariShopsRefusal('ALREADY_EXISTS: idempotency key is in use');
      }
      const answer = write(input, idempotencyKeySeed);
      usedAtBySeed.set(seed, now().getTime());
      return answer;
    };

  return {
    OwnShops: (variables) => {
      readInput(z.strictObject({}), variables);
      const ownShop = {
        id: shopId(),
        shopStatus: 'STATUS_OPENED',
        businessKind: 'BUSINESS_KIND_SOLE_PROPRIETOR',
        applicationComprehensiveStatus: 'STATUS_APPROVED',
        isSellingRestricted: false,
        permissions: ['PERMISSION_OWNER'],
        name: account.displayName,
        business: { id: businessId() },
      };
      return { ownShops: [ownShop] };
    },
    Brands: () => ({ productBrands: BRANDS }),
    ProductCategoryAttributes: (variables) => {
      readInput(attributesVariables, variables);
      return { categoryAttributes: CATEGORY_ATTRIBUTES };
    },

    ShopOrdersPage: (variables) => {
      const sent = readInput(ordersVariables, variables);
      checkShop(sent);
      const position = { after: sent.cursor, first: sent.first };
      return { orders: ordersOf(account.records, position, sent.statuses) };
    },
    ShopOrderPage: (variables) => {
      const sent = readInput(z.strictObject({ id }), variables);
      const { records } = account;
      const trade = records.trades.find(({ externalSaleId }) => externalSaleId === sent.id);
      if (!trade) throw new MercariShopsRefusal('NOT_FOUND: order not found');
      return { order: orderOf(trade, records, assetUrlOf) };
    },

    SellerShopProductsPage: (variables, until) => {
      const sent = readInput(productsVariables, variables);
      checkShop(sent);
      const position = { after: sent.cursor, first: sent.first };
      const shown = { statuses: sent.itemStatus, until, assetUrlOf };
      return { shopProducts: productsOf(account.records, position, shown) };
    },
    EditProductPage: (variables) => {
      const sent = readInput(z.strictObject({ id }), variables);
      const listing = findListing(account.records, sent.id);
      return { shopProduct: productOf(listing, account.records, { shopId: shopId(), assetUrlOf }) };
    },
    CreateProductDraft: writing('CreateProductDraft', (input) => {
      checkDraft(input, moment());
      const draftId = newDigits(12);
      draftIds.add(draftId);
      return { createProductDraft: { id: draftId } };
    }),
    CreateProduct: writing('CreateProduct', (input, seed) => {
      const listing = createdListing(account.records, input, String(seed), moment());
      account.addListing(listing);
      return { createProduct: { id: listing.externalItemId } };
    }),
    UpdateProductV2: writing('UpdateProductV2', (input) => {
      const listing = updatedListing(account.records, input, moment());
      account.changeListing(listing.externalItemId, listing);
      return { updateProductV2: updatedProductOf(listing, account.records) };
    }),
    UpdateProductStatus: writing('UpdateProductStatus', (input) => {
      const listing = deletedListing(account.records, input, moment());
      account.changeListing(listing.externalItemId, listing);
      return { updateProductStatus: true };
    }),

    ListShopInquiries: (variables) => {
      const sent = readInput(inquiriesVariables, variables);
      checkShop(sent);
      const position = { after: sent.after ?? null, first: sent.first };
      return { listShopInquiries: inquiryListOf(account.records, position, assetUrlOf) };
    },
    InquiryMessages: (variables) => {
      const schema = z.strictObject({ inquiryId: id, after: id.optional() });
      const { after = null, inquiryId } = readInput(schema, variables);
      const thread = new InquiryThread(account, inquiryId, assetUrlOf);
      return { inquiryMessages: thread.page({ after, first: 20 }) };
    },
    ShopInquiryPage: (variables) => {
      const { input } = readInput(inquiryVariables, variables);
      return { inquiry: new InquiryThread(account, input.id, assetUrlOf).about() };
    },
    CreateInquiryMessage: writing('CreateInquiryMessage', (input) => {
      const { body, inquiryId } = readInput(replyInput, input);
      const thread = new InquiryThread(account, inquiryId, assetUrlOf);
      return { createInquiryMessage: thread.reply(account, body, now()) };
    }),

    CreateBusinessSalesReport: (variables) => {
      const { fromDate, toDate, ...sent } = readInput(reportVariables, variables);
      if (sent.businessId !== businessId()) throw wrongField('businessId');
      if (fromDate > toDate) throw wrongField('fromDate');
      const reportId = newDigits(12);
      reports.set(reportId, { period: { fromDate, toDate }, isReady: false });
      const report = {
        id: reportId,
        expiredAt: Math.floor(now().getTime() / 1000) + REPORT_KEPT_SECONDS,
        status: 'SALES_REPORT_STATUS_CREATING',
        fromDate,
        toDate,
      };
      return { createBusinessSalesReport: report };
    },
    EncodedSalesreport: (variables) => {
      const schema = z.strictObject({ id, encoding: z.literal('ENCODING_SJIS') });
      const report = reports.get(readInput(schema, variables).id);
      if (!report) throw new MercariShopsRefusal('NOT_FOUND: sales report not found');
      if (!report.isReady) {
        // The report is ready when somebody asks again.
        report.isReady = true;
        const message = 'FAILED_PRECONDITION: GetSalesReportUrl failed to detect encoding';
        throw new MercariShopsRefusal(message);
      }
      const bytes = salesReportOf(account.records, report.period);
      return { encodedSalesreport: Buffer.from(bytes).toString('base64') };
    },
  };
}
