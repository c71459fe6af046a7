import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { putProduct } from '#local/selvioServer/startContent/putProduct.ts';
import { doneBodyOf } from '#local/selvioServer/testing/doneBodyOf.ts';
import { portPartsOf } from '#local/selvioServer/testing/portPartsOf.ts';
import { CategoryAttributeMasterName } from '#screens/catalogue/settings/categoryAttributeMasterName.ts';
import type { ScreenServerPortParts } from '../screenServerPort.ts';
import {
  SelvioCategoryAttributeFieldsServer,
  SelvioCategoryAttributeMasterServer,
} from './categoryAttributeServers.ts';
import {
  SelvioListingFieldCandidatesServer,
  SelvioListingFieldChoicesServer,
} from './listingFieldChoicesServer.ts';
import { SelvioListingFieldOptionsServer } from './listingFieldOptionsServer.ts';
import { SelvioListingFieldReflectionServer } from './listingFieldReflectionServer.ts';

let server: SelvioServer;
let parts: ScreenServerPortParts;

beforeAll(async () => {
  server = await startSelvioServer();
  parts = portPartsOf(server);
});

afterAll(() => server.close());

test('what can be chosen depends on what is entered', async () => {
  const port = new SelvioListingFieldChoicesServer(parts);
  const entered = { ship_method: '16', category_id: '5' };
  expect(doneBodyOf(await port.readListingFieldChoices('MERCARI', entered))).toEqual(
    expect.arrayContaining([
      expect.objectContaining({ fieldName: 'ship_class', choiceState: 'CHOOSABLE' }),
      expect.objectContaining({ fieldName: 'size', choiceState: 'NOT_USED' }),
    ]),
  );
  expect(doneBodyOf(await port.readListingFieldChoices('MERCARI', {}))).toContainEqual(
    expect.objectContaining({ fieldName: 'size', dependsOnFieldName: 'category_id' }),
  );
});

test('a brand is found by its name, and named by its id', async () => {
  const port = new SelvioListingFieldCandidatesServer(parts);
  const search = async (searchText: string, chosenValue: string | null) =>
    doneBodyOf(
      await port.searchListingFieldCandidates({
        platformCode: 'YAHOO_FURIMA',
        fieldName: 'brand',
        searchText,
        chosenValue,
        categoryId: '2',
      }),
    );
  expect(await search('ｎａｍｉ', null)).toMatchObject({
    matchingCount: 1,
    candidates: [{ listingFieldValue: '101', name: 'ナミノネ' }],
    chosenCandidate: null,
    isNarrowedByCategory: true,
  });
  expect((await search('', '104')).chosenCandidate?.name).toBe('アサギリ光学');
});

test('a long list is read once, and again after a failure', async () => {
  const port = new SelvioListingFieldOptionsServer(parts);
  const path = 'GET api/bulk-operations/category-options/RAKUMA/';
  const read = () => port.readCategoryOptions('RAKUMA');
  server.switches.isUnderMaintenance = true;
  await Promise.all([read(), read()]);
  server.switches.isUnderMaintenance = false;
  const [options] = await Promise.all([read(), read()]);
  expect(doneBodyOf(options)).toContainEqual({
    categoryId: '6',
    categoryPath: expect.arrayContaining([expect.any(String)]),
  });
  await read();
  expect(server.receivedRequests.filter((request) => request === path)).toHaveLength(2);
  expect(doneBodyOf(await port.readShippingMethodOptions('RAKUMA'))[0]).toMatchObject({
    shippingMethodName: expect.any(String),
    shippingPayers: expect.arrayContaining(['SELLER']),
  });
});

test('a size is found again on the other marketplaces', async () => {
  const listingSettingId = server.change((state) => {
    const coat = putProduct(state, { categoryId: '6', listedOn: ['MERCARI', 'RAKUMA'] });
    const [source] = coat.listingSettings;
    if (source) source.listingFields.size = '202';
    return source?.listingSettingId ?? 0;
  });
  const port = new SelvioListingFieldReflectionServer(parts);
  expect(doneBodyOf(await port.readFieldReflection(listingSettingId, 'size'))).toMatchObject({
    sourceName: '26.5cm',
    targetReflections: [
      { platformCode: 'RAKUMA', outcome: 'REFLECTABLE', targetValueState: 'OTHER_VALUE' },
    ],
  });
});

test('a category has details of its own', async () => {
  const port = new SelvioCategoryAttributeFieldsServer(parts);
  expect(doneBodyOf(await port.readCategoryAttributeFields('MERCARI', '2'))).toMatchObject({
    listingFieldForm: 'ATTRIBUTE_SELECTIONS',
    categoryAttributeFields: expect.arrayContaining([
      expect.objectContaining({ choices: expect.arrayContaining([expect.anything()]) }),
    ]),
  });
});

test('the shared lists are read as they are, or not at all', async () => {
  const port = new SelvioCategoryAttributeMasterServer(parts.serverClient);
  for (const masterName of Object.values(CategoryAttributeMasterName)) {
    expect(await port.readCategoryAttributeMaster(masterName)).toMatchObject({ isRead: true });
  }
  expect(await port.readPlatformDeclarations()).toMatchObject({
    isRead: true,
    declarations: expect.anything(),
  });
  server.switches.isUnderMaintenance = true;
  expect(await port.readPlatformDeclarations()).toEqual({ isRead: false });
  server.switches.isUnderMaintenance = false;
});
