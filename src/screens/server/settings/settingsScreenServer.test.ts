import { afterEach, beforeEach, expect, test } from 'vitest';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { putProduct } from '#local/selvioServer/startContent/putProduct.ts';
import { portPartsOf } from '#local/selvioServer/testing/portPartsOf.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { AutoRelistChoice } from '#screens/catalogue/product/autoRelist.ts';
import { ShippingPayerSetting } from '#screens/catalogue/product/listingStateEnums.ts';
import { BusinessEntityKind } from '#screens/catalogue/settingValues/settingValues.ts';
import { PriceAdjustmentKind } from '#shared/priceChange/priceAdjustment.ts';
import { SelvioSettingsScreenServer } from './settingsScreenServer.ts';

const operation = ScreenOperation.OPEN_SETTINGS;

let server: SelvioServer;
let port: SelvioSettingsScreenServer;

beforeEach(async () => {
  server = await startSelvioServer();
  server.change((state) => putProduct(state, { listedOn: ['MERCARI', 'YAHOO_AUCTION'] }));
  port = new SelvioSettingsScreenServer(portPartsOf(server));
});

afterEach(() => server.close());

test('every setting that the seller changes is there at the next reading', async () => {
  const mercari = { platformCode: 'MERCARI' };
  const cheaper = { kind: PriceAdjustmentKind.PERCENT, adjustmentValue: '-5' };
  const answers = [
    await port.editSellerCommonSettings({ priceRoundingUnitYen: 100 }, operation),
    await port.editSellerCommonSettings({ purchaseGreeting: 'よろしく' }, operation),
    await port.editSellerPlatformPreference(
      { ...mercari, defaultListingFields: { ship_method: '14' } },
      operation,
    ),
    await port.editSellerPlatformShipping(
      { ...mercari, defaultShippingPayer: ShippingPayerSetting.SELLER },
      operation,
    ),
    await port.editSellerPlatformAutoRelist(
      { ...mercari, defaultAutoRelist: AutoRelistChoice.ENABLED },
      operation,
    ),
    await port.editSellerPlatformIndependentListing(
      { ...mercari, shouldListIndependentlyOnCrossListingTarget: true },
      operation,
    ),
    await port.editInitialPriceAdjustment('MERCARI', cheaper, operation),
    await port.editSellerTaxSetting({ businessEntityKind: BusinessEntityKind.CORPORATION }),
    await port.editAccountingInclusion(true),
    await port.switchPlatformPrice(true, operation),
    await port.switchPlatformOperatingDevice(
      { deviceId: 'pc-1', deviceName: 'Desk' },
      false,
      operation,
    ),
  ];
  expect(answers).toEqual(answers.map(() => ({ kind: 'DONE', doneBody: null })));

  expect(await port.readSellerSettings(operation)).toMatchObject({
    kind: 'DONE',
    doneBody: {
      sellerCommonSettings: { priceRoundingUnitYen: 100, purchaseGreeting: 'よろしく' },
      isPlatformPriceEnabled: true,
      selectedPlatforms: [
        {
          platformCode: 'MERCARI',
          sellerPlatformPreference: {
            defaultListingFields: { ship_method: '14' },
            defaultShippingPayer: 'SELLER',
            defaultAutoRelist: 'ENABLED',
            initialPriceAdjustment: cheaper,
          },
        },
        { platformCode: 'YAHOO_AUCTION', hasExpiry: true },
      ],
      platformAccounts: [{ accountState: 'IN_USE' }, {}],
      platformOperatingDevice: { deviceName: 'Desk', isStopped: false },
      businessEntityKind: 'CORPORATION',
      includesPayoutFeesInAccounting: true,
    },
  });
  expect(await port.readInitialPriceApplicationProducts('MERCARI', null)).toMatchObject({
    doneBody: [{ isFinalPriceChanged: expect.any(Boolean) }],
  });
});

test('a PC that does not take over is told which one stays the main PC', async () => {
  await port.switchPlatformOperatingDevice({ deviceId: '1', deviceName: 'Desk' }, false, operation);
  const laptop = { deviceId: '2', deviceName: 'Laptop' };
  expect(await port.switchPlatformOperatingDevice(laptop, false, operation)).toMatchObject({
    kind: 'REFUSED',
    operatingDeviceName: 'Desk',
  });
});

test('marketplaces and their accounts come and go', async () => {
  await port.addSelectedPlatforms(['RAKUMA'], operation);
  expect((await port.removeSelectedPlatform('RAKUMA')).kind).toBe('DONE');
  expect(await port.readSelectedPlatformsInSettings()).toMatchObject({
    doneBody: [{ platformCode: 'MERCARI', displayOrder: 1, platformState: 'LAUNCHED' }, {}],
  });
  const accounts = await port.readPlatformAccounts(operation);
  const accountId = accounts.kind === 'DONE' ? (accounts.doneBody[0]?.platformAccountId ?? 0) : 0;
  expect(await port.relinquishPlatformAccount(accountId, null)).toMatchObject({
    refusalReason: 'RELINQUISHMENT_NOT_CONFIRMED',
    unsentPurchaseGreetingCount: 0,
  });
  expect((await port.relinquishPlatformAccount(accountId, 0)).kind).toBe('DONE');
});
