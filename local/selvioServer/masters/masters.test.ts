import { afterAll, beforeAll, expect, test } from 'vitest';
import { CATEGORY_ATTRIBUTES } from '#local/marketplaces/mercariShops/mercariShopsRules.ts';
import { SHIP_METHODS } from '#local/marketplaces/yahooAuction/listingFormFieldNames.ts';
import { platformCode } from '../listings/listing.ts';
import { type SelvioServer, startSelvioServer } from '../selvioServer.ts';
import { putProduct } from '../startContent/putProduct.ts';
import { requestsTo } from '../testing/requestsTo.ts';
import { categoryAttributesOf } from './categoryAttributes.ts';
import { SHIPPING_METHODS } from './shippingMethods.ts';

let server: SelvioServer;
let get: ReturnType<typeof requestsTo>['get'];
let post: ReturnType<typeof requestsTo>['post'];

beforeAll(async () => {
  server = await startSelvioServer();
  ({ get, post } = requestsTo(server));
});

afterAll(() => server.close());

type Choices = { readonly field_name: string; readonly choice_state: string };

test('what can be chosen follows what is chosen already, from the category to the brand', async () => {
  for (const code of platformCode.options) {
    const { body } = await get(`api/bulk-operations/category-options/${code}/`);
    expect(body.category_options).toContainEqual({
      category_id: '6',
      category_path: expect.arrayContaining([expect.any(String)]),
    });
  }
  const statesWith = async (query: string) => {
    const { body } = await get(`api/listing-field-choices/MERCARI/${query}`);
    return Object.fromEntries(
      body.listing_field_choices.map((one: Choices) => [one.field_name, one.choice_state]),
    );
  };
  expect(await statesWith('')).toEqual({
    ship_method: 'CHOOSABLE',
    ship_class: 'WAITING_FOR_FIELD',
    size: 'WAITING_FOR_FIELD',
    brand: 'SEARCHED',
  });
  expect(await statesWith('?category_id=5&ship_method=16')).toMatchObject({
    ship_class: 'CHOOSABLE',
    size: 'NOT_USED',
  });
  const brands = 'api/listing-field-choices/YAHOO_FURIMA/brand/candidates/?search_text=';
  expect((await get(`${brands}ｎａｍｉ&category_id=2`)).body).toMatchObject({
    matching_count: 1,
    candidates: [{ listing_field_value: '101', name: 'ナミノネ' }],
    is_narrowed_by_category: true,
  });
  expect((await get(`${brands}&chosen_value=104&category_id=2`)).body).toMatchObject({
    chosen_candidate: { name: 'アサギリ光学' },
  });
});

test('a brand and a size are found again on the other marketplaces, by name', async () => {
  const { listingSettings } = server.change((state) => {
    const coat = putProduct(state, { categoryId: '6', listedOn: ['MERCARI', 'RAKUMA'] });
    Object.assign(coat.listingSettings[0]?.listingFields ?? {}, { brand: '3', size: '202' });
    return coat;
  });
  const [source] = listingSettings;
  const reflectionOf = async (fieldName: string) => {
    const path = `api/listing-settings/${source?.listingSettingId}/field-reflections/${fieldName}/`;
    return (await get(path)).body;
  };
  expect(await reflectionOf('size')).toMatchObject({
    source_name: '26.5cm',
    target_reflections: [
      { outcome: 'REFLECTABLE', listing_field_value: '32', target_value_state: 'OTHER_VALUE' },
    ],
  });
  expect(await reflectionOf('brand')).toMatchObject({
    target_reflections: [{ outcome: 'AMBIGUOUS', matching_count: 2, target_value_state: 'EMPTY' }],
  });
});

test("the seller's defaults for all categories reach the fields of the chosen one", async () => {
  const productId = server.change(
    (state) =>
      putProduct(state, { categoryId: '2', listedOn: ['MERCARI', 'YAHOO_FURIMA'] }).productId,
  );
  const { body: names } = await get(
    'api/category-attribute-masters/mercari_attributes/attribute-names/',
  );
  const color = names.attribute_names.find(
    ({ attribute_name }: { attribute_name: string }) => attribute_name === 'カラー',
  );
  const category_attributes = Object.fromEntries(
    Object.entries(color.choices[0].choice_ids_by_attribute_id).map(([id, value]) => [id, [value]]),
  );
  const saveDefaults = (platform_code: string, default_listing_fields: object) =>
    post('api/seller-settings/edit/', {
      seller_platform_preferences: [{ platform_code, default_listing_fields }],
    });
  await saveDefaults('MERCARI', { category_attributes });
  await saveDefaults('YAHOO_FURIMA', { category_attributes: { 301: [3002], 302: [3011] } });
  const { body } = await get(`api/products/${productId}/`);
  const sent = body.product_view.listing_settings.map(
    (one: { listing_fields_to_send: readonly object[] }) => one.listing_fields_to_send,
  );
  expect(sent[0]).toContainEqual({
    field_name: 'attributes',
    effective_value: [{ id: 'clothes_color', values: ['c1'] }],
    source: 'SELLER_DEFAULT',
  });
  expect(sent[1]).toContainEqual({
    field_name: 'specs',
    effective_value: [{ id: 301, specRefs: [3002] }],
    source: 'SELLER_DEFAULT',
  });
});

test('the marketplaces take what is offered here', () => {
  const auctionMethods = SHIPPING_METHODS.YAHOO_AUCTION.map((one) => one.shippingMethod);
  expect(auctionMethods.toSorted()).toEqual(SHIP_METHODS.toSorted());
  const [color] = categoryAttributesOf('MERCARI_SHOPS', '1').attributes;
  const { attributeOptions = [], id } = CATEGORY_ATTRIBUTES[0] ?? {};
  expect(color).toMatchObject({
    attributeId: id,
    choices: Object.fromEntries(attributeOptions.map((one) => [one.id, one.title])),
  });
});
