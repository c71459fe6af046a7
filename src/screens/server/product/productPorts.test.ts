import { afterEach, beforeEach, expect, test } from 'vitest';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { putProduct, sellOn } from '#local/selvioServer/startContent/putProduct.ts';
import { doneBodyOf } from '#local/selvioServer/testing/doneBodyOf.ts';
import { portPartsOf } from '#local/selvioServer/testing/portPartsOf.ts';
import { PlatformAccountQuestion } from '#screens/catalogue/attentions/attentionKinds.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { AutoRelistChoice } from '#screens/catalogue/product/autoRelist.ts';
import {
  ProductCondition,
  ShippingPayerSetting,
} from '#screens/catalogue/product/listingStateEnums.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { SelvioAiGenerationServer, SelvioAiTitleShorteningServer } from './aiServers.ts';
import { SelvioContentTemplateServer } from './contentTemplateServer.ts';
import { photoFileNameOf, SelvioListingScreenServer } from './listingScreenServer.ts';
import { SelvioProductCopyServer } from './productCopyServer.ts';
import { SelvioProductDetailScreenServer } from './productDetailScreenServer.ts';

const operation = ScreenOperation.OPEN_PRODUCT_SCREEN;
const jpeg = new Blob([Uint8Array.of(0xff, 0xd8, 0xff)], { type: 'image/jpeg' });
const thisDevice = { deviceId: 'pc-1', deviceName: 'Desk' };

let server: SelvioServer;
let shop: ReturnType<typeof openShop>;

beforeEach(async () => {
  server = await startSelvioServer();
  shop = openShop(server);
});

afterEach(() => server.close());

/** A coat in two colours on two marketplaces, a cup that is listed nowhere, and a hat in the trash. */
function openShop(selvioServer: SelvioServer) {
  const ids = selvioServer.change((state) => {
    sellOn(state, 'RAKUMA');
    const coat = putProduct(state, {
      name: 'コート',
      variations: [
        { name: '紺', stock: 3 },
        { name: '白', stock: 0 },
      ],
      listedOn: ['MERCARI', 'MERCARI_SHOPS'],
    });
    const [mercari, shops] = coat.listingSettings;
    const [navy, white] = coat.variations;
    const cup = putProduct(state, { name: 'カップ' });
    const hat = putProduct(state, { name: '帽子', isTrashed: true });
    if (!mercari || !shops || !navy || !white) throw new Error('the coat is incomplete');
    return {
      coat: coat.productId,
      photo: coat.photos[0]?.productImageId ?? 0,
      navy: navy.variationId,
      white: white.variationId,
      mercari: mercari.listingSettingId,
      navyOnMercari: mercari.switches[0]?.listingSwitchId ?? 0,
      whiteOnMercari: mercari.switches[1]?.listingSwitchId ?? 0,
      navyOnShops: shops.switches[0]?.listingSwitchId ?? 0,
      cup: cup.productId,
      hat: hat.productId,
    };
  });
  const parts = portPartsOf(selvioServer);
  return {
    ...ids,
    listing: new SelvioListingScreenServer(parts),
    detail: new SelvioProductDetailScreenServer(parts),
    copying: new SelvioProductCopyServer(parts),
    writing: new SelvioAiGenerationServer(parts),
    shortening: new SelvioAiTitleShorteningServer(parts),
    templates: new SelvioContentTemplateServer(parts),
  };
}

type Call = (ports: typeof shop) => Promise<ServerAnswer>;

const template = {
  name: '古着',
  titleFormat: null,
  descriptionPrefix: '',
  descriptionSuffix: '返品できません。',
};
const sale = { stockBefore: 3, stockAfter: 2 };

const calls: Readonly<Record<string, readonly [Call, unknown]>> = {
  createProduct: [
    ({ listing }) =>
      listing.createProduct(
        {
          photos: [jpeg],
          productToCreate: {
            name: 'マグカップ',
            description: '',
            basePrice: 800,
            condition: ProductCondition.NEW,
            skuCode: 'MUG-1',
          },
          creatingRequestId: 'creation-1',
        },
        operation,
      ),
    { productId: expect.any(Number) },
  ],
  createListingSetting: [({ coat, listing }) => listing.createListingSetting(coat, 'RAKUMA'), null],
  editListingFields: [
    ({ listing, mercari }) => listing.editListingFields(mercari, { brand_id: null }),
    null,
  ],
  turnOnListingSwitch: [
    ({ listing, whiteOnMercari }) => listing.turnOnListingSwitch(whiteOnMercari),
    { listingTaskId: null, unmetExistenceConditions: expect.arrayContaining(['OUT_OF_STOCK']) },
  ],
  startProductListing: [
    ({ cup, listing }) => listing.startProductListing(cup, ['RAKUMA'], new Date('2030-01-01')),
    { platformOutcomes: [expect.objectContaining({ platformCode: 'RAKUMA' })] },
  ],
  switchPlatformOperatingDevice: [
    ({ listing }) => listing.switchPlatformOperatingDevice(thisDevice, false, operation),
    null,
  ],
  addSelectedPlatforms: [
    ({ listing }) => listing.addSelectedPlatforms(['YAHOO_AUCTION'], operation),
    null,
  ],
  addPlatformAccount: [
    async ({ listing }) => {
      await listing.addSelectedPlatforms(['YAHOO_FURIMA'], operation);
      const askedAccount = { externalAccountId: 'f-1', displayName: '古着の店' };
      const question = PlatformAccountQuestion.ADDITION;
      return listing.addPlatformAccount('YAHOO_FURIMA', { askedAccount, question }, operation);
    },
    null,
  ],
  readSelectedPlatforms: [
    ({ listing }) => listing.readSelectedPlatforms(),
    expect.arrayContaining([{ platformCode: 'RAKUMA', platformName: 'ラクマ', isLaunched: true }]),
  ],
  readPlatformAccounts: [
    ({ listing }) => listing.readPlatformAccounts(operation),
    expect.arrayContaining([expect.objectContaining({ platformCode: 'RAKUMA' })]),
  ],
  turnOffListingSwitch: [
    ({ detail, navyOnMercari }) => detail.turnOffListingSwitch(navyOnMercari, null),
    null,
  ],
  startProductRelisting: [
    ({ coat, detail }) =>
      detail.startProductRelisting(coat, {
        platformCode: 'MERCARI',
        creatingRequestId: 'relisting-1',
        isDrawbackConfirmed: true,
      }),
    { bulkOperationId: expect.any(Number), isAlreadyStarted: false },
  ],
  withdrawProduct: [
    ({ coat, detail }) =>
      detail.withdrawProduct(coat, { platformCodes: ['MERCARI'], listingSwitchIds: [] }, null),
    { excludedListingSwitches: [] },
  ],
  editProductContent: [
    ({ coat, detail, navy, navyOnMercari }) =>
      detail.editProductContent(
        coat,
        {
          productFields: { name: 'ダウンコート', shippingPayer: ShippingPayerSetting.SELLER },
          variations: [{ variationId: navy, skuCode: 'COAT-NAVY' }],
          basePrice: 12_000,
          variationPrices: [{ variationId: navy, price: null }],
          platformPrices: [{ listingSwitchId: navyOnMercari, price: 13_000 }],
        },
        true,
        operation,
      ),
    { removedPlatformPrices: [] },
  ],
  changeStock: [({ detail, navy }) => detail.changeStock(navy, sale, null, false), null],
  restoreStockFromZero: [
    ({ detail, white, whiteOnMercari }) =>
      detail.restoreStockFromZero(
        white,
        { stockBefore: 0, stockAfter: 1, listingSwitchIdsToList: [whiteOnMercari] },
        'pc-1',
        operation,
      ),
    { excludedListingSwitches: expect.any(Array) },
  ],
  changeApparentStock: [({ detail, navy }) => detail.changeApparentStock(navy, 1, false), null],
  saveDetailedAllocation: [
    ({ detail, navy, navyOnMercari }) =>
      detail.saveDetailedAllocation(
        navy,
        [{ listingSwitchId: navyOnMercari, enteredQuantity: 1 }],
        true,
      ),
    null,
  ],
  disableDetailedAllocation: [
    ({ detail, navy }) => detail.disableDetailedAllocation(navy, true),
    null,
  ],
  readAddedVariationSwitchInitialValues: [
    ({ coat, detail }) => detail.readAddedVariationSwitchInitialValues(coat),
    expect.arrayContaining([expect.objectContaining({ platformCode: 'MERCARI' })]),
  ],
  addVariation: [
    ({ coat, detail, mercari }) =>
      detail.addVariation(coat, {
        name: '赤',
        stock: 1,
        variationPrice: null,
        skuCode: null,
        janCode: null,
        chosenListingSwitches: [{ listingSettingId: mercari, isOn: false }],
        platformPrices: [],
      }),
    null,
  ],
  deleteVariation: [
    ({ detail, white }) => detail.deleteVariation(white, 0),
    { deletionMethod: expect.any(String) },
  ],
  trashProduct: [({ cup, detail }) => detail.trashProduct(cup, false), null],
  restoreProduct: [({ detail, hat }) => detail.restoreProduct(hat), null],
  deleteProduct: [({ detail, hat }) => detail.deleteProduct(hat, 0), { deletionMethod: 'PURGE' }],
  organizeProduct: [
    ({ coat, detail, navy, white }) =>
      detail.organizeProduct(
        coat,
        { memo: '倉庫の棚 3', isPinned: true, tagNames: ['冬'], variationOrder: [white, navy] },
        operation,
      ),
    null,
  ],
  issueMobilePhotoUploadQr: [
    ({ cup, detail }) => detail.issueMobilePhotoUploadQr(cup),
    { mobileLoginUrl: expect.any(String), expiresInSeconds: expect.any(Number) },
  ],
  issueMobileProductCreationQr: [
    ({ detail }) => detail.issueMobileProductCreationQr(),
    { mobileLoginUrl: expect.any(String), expiresInSeconds: expect.any(Number) },
  ],
  reorderProductImages: [
    ({ coat, detail, photo }) => detail.reorderProductImages(coat, [photo], operation),
    null,
  ],
  selectImagesForVariation: [
    ({ detail, navy, photo }) => detail.selectImagesForVariation(navy, [photo]),
    null,
  ],
  editListingSetting: [
    ({ detail, mercari }) =>
      detail.editListingSetting(
        mercari,
        { titleOverride: 'あったかコート', autoRelistChoice: AutoRelistChoice.ENABLED },
        operation,
      ),
    null,
  ],
  copyProduct: [
    ({ coat, copying }) => copying.copyProduct(coat, 'copy-1'),
    { copiedProductId: expect.any(Number) },
  ],
  generateProductContent: [
    ({ cup, writing }) =>
      writing.generateProductContent(cup, { contentTemplateId: null, instruction: '' }, operation),
    { generationOutcome: 'GENERATED', failureErrorNumber: null },
  ],
  shortenListingSettingTitleWithAi: [
    ({ mercari, shortening }) =>
      shortening.shortenListingSettingTitleWithAi(mercari, '長い '.repeat(40), null),
    { shorteningOutcome: 'SAVED', failureErrorNumber: null },
  ],
  shortenVariationTitleWithAi: [
    ({ navy, shortening }) =>
      shortening.shortenVariationTitleWithAi(navy, '長い '.repeat(40), null),
    { shorteningOutcome: 'SAVED', failureErrorNumber: null },
  ],
};

test.each(Object.entries(calls))('%s does what it says', async (_, [call, doneBody]) => {
  expect(await call(shop)).toEqual({ kind: 'DONE', doneBody });
});

test('a product is read as the product screen needs it', async () => {
  const { coat, listing, mercari, navy, navyOnMercari } = shop;
  expect(await listing.readProduct(coat, operation)).toMatchObject({
    kind: 'DONE',
    doneBody: {
      name: 'コート',
      variations: [{ variationId: navy, name: '紺', variationPrice: null }, { name: '白' }],
      listingSettings: [
        {
          listingSettingId: mercari,
          releaseCause: null,
          listingSwitches: [{ listingSwitchId: navyOnMercari, platformPrice: null }, {}],
          listingPages: [{ state: 'OPEN', listedVariations: [{ isRemoved: false }] }, {}],
        },
        { platformCode: 'MERCARI_SHOPS' },
      ],
      detailPlatforms: expect.arrayContaining([
        expect.objectContaining({ platformCode: 'MERCARI', isSelected: true }),
      ]),
    },
  });
});

test('what would delete pages is refused until the seller has confirmed how many', async () => {
  const { coat, detail } = shop;
  const onShops = { platformCodes: ['MERCARI_SHOPS'], listingSwitchIds: [] };
  expect(await detail.withdrawProduct(coat, onShops, null)).toMatchObject({
    kind: 'REFUSED',
    requestedCountConfirmation: { stage: 'NOT_CONFIRMED', count: 1 },
  });
  expect(await detail.withdrawProduct(coat, onShops, 2)).toMatchObject({
    requestedCountConfirmation: { stage: 'COUNT_CHANGED', count: 1 },
  });
  expect((await detail.withdrawProduct(coat, onShops, 1)).kind).toBe('DONE');
  expect(await detail.deleteProduct(coat, null)).toMatchObject({
    refusalReason: 'PRODUCT_NOT_IN_TRASH',
    requestedCountConfirmation: null,
  });
});

test('a listing setting in use stays, and the seller is told what uses it', async () => {
  const { cup, listing, mercari } = shop;
  await listing.createListingSetting(cup, 'RAKUMA');
  const product = doneBodyOf(await listing.readProduct(cup, operation));
  const unusedId = product.listingSettings[0]?.listingSettingId ?? 0;
  expect((await listing.removeListingSetting(unusedId)).kind).toBe('DONE');
  expect(await listing.removeListingSetting(mercari)).toMatchObject({
    kind: 'REFUSED',
    listingSettingUsages: expect.arrayContaining(['LISTING_PAGE']),
  });
});

test('a photo is added, read and deleted', async () => {
  const { coat, detail } = shop;
  const added = await detail.addProductImage(coat, jpeg);
  const { productImageId } = added.kind === 'DONE' ? added.doneBody : { productImageId: 0 };
  expect(await detail.readProductImageFile(productImageId)).toMatchObject({
    doneBody: { contentType: 'image/jpeg', contentBase64: '/9j/' },
  });
  expect((await detail.deleteProductImage(productImageId)).kind).toBe('DONE');
});

test('a marketplace joins the order in which stock is given out', async () => {
  const { detail, navy, navyOnMercari, navyOnShops } = shop;
  const order = [{ listingSwitchId: navyOnMercari, enteredQuantity: 1 }];
  await detail.saveDetailedAllocation(navy, order, true);
  expect((await detail.appendListingSwitchToPriorityOrder(navyOnShops, true)).kind).toBe('DONE');
});

test('templates are made, changed, marked as default and deleted', async () => {
  const { templates } = shop;
  const made = await templates.createContentTemplate(template, false);
  const id = made.kind === 'DONE' ? made.doneBody.contentTemplateId : 0;
  await templates.editContentTemplate(id, { ...template, titleFormat: '{商品名} 古着' });
  await templates.setDefaultContentTemplate(id);
  expect(await templates.readContentTemplates()).toMatchObject({
    doneBody: expect.arrayContaining([
      { ...template, titleFormat: '{商品名} 古着', contentTemplateId: id, isDefault: true },
    ]),
  });
  expect((await templates.deleteContentTemplate(id)).kind).toBe('DONE');
});

test('a time that is none is our own fault, and nothing is sent', async () => {
  const { cup, listing } = shop;
  const answer = await listing.startProductListing(cup, ['RAKUMA'], new Date('soon'));
  expect(answer).toEqual({ kind: 'NOT_REACHED' });
  expect(server.receivedRequests).toEqual([]);
});

test.each([
  [new File([], 'coat.jpeg', { type: 'image/png' }), 0, 'coat.jpeg'],
  [new File([], '', { type: 'image/png' }), 2, 'photo-3.png'],
  [new Blob([], { type: 'image/tiff' }), 0, 'photo-1.jpg'],
])('a photo without a name gets one', (photo, index, fileName) => {
  expect(photoFileNameOf(photo, index)).toBe(fileName);
});
