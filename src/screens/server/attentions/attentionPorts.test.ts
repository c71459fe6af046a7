import { afterEach, beforeEach, expect, test } from 'vitest';
import { BundleListingObservedState } from '#executor/requests/bundleListingDetailsRequest.ts';
import { type ListingSetting, listingSettingRecord } from '#local/selvioServer/listings/listing.ts';
import { shownHashOf } from '#local/selvioServer/listings/listingAttentions.ts';
import {
  type BundleRequest,
  bundleRequestRecord,
  bundleRequestsOf,
} from '#local/selvioServer/messages/bundleRequests.ts';
import { notificationsOf } from '#local/selvioServer/notifications/notify.ts';
import type { Product } from '#local/selvioServer/products/product.ts';
import { detectSale } from '#local/selvioServer/sales/saleIntakes.ts';
import { sellerSettingsOf } from '#local/selvioServer/seller/sellerSettings.ts';
import { newId, sellerOf } from '#local/selvioServer/sellerState.ts';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { putProduct } from '#local/selvioServer/startContent/putProduct.ts';
import { doneBodyOf } from '#local/selvioServer/testing/doneBodyOf.ts';
import { portPartsOf } from '#local/selvioServer/testing/portPartsOf.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import {
  UncertainListingResolutionChoice,
  WarningAnswerChoice,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import { StockReturnChoice } from '#screens/catalogue/product/stockReturnQuestion.ts';
import type { ScreenServerPortParts } from '../screenServerPort.ts';
import {
  SelvioAttentionAnswerServer,
  SelvioWarningConsentServer,
} from './attentionAnswerServer.ts';
import { SelvioBundleRequestAnswerServer } from './bundleRequestAnswerServer.ts';
import { SelvioDoubleSaleAnswerServer } from './doubleSaleAnswerServer.ts';

const operation = ScreenOperation.OPEN_PRODUCT_SCREEN;

let server: SelvioServer;
let parts: ScreenServerPortParts;

beforeEach(async () => {
  server = await startSelvioServer();
  parts = portPartsOf(server);
});

afterEach(() => server.close());

function settingOf({ listingSettings }: Product): ListingSetting {
  const [setting] = listingSettings;
  if (!setting) throw new Error('The product is listed nowhere.');
  return setting;
}

function settingNow(): ListingSetting {
  const [product] = sellerOf(server.state).products;
  if (!product) throw new Error('There is no product.');
  return settingOf(product);
}

/** A coat that is to be listed on Mercari, and something stands in the way. */
function putTask(state: 'UNCERTAIN' | 'WARNING_HELD') {
  return server.change((all) => {
    const setting = settingOf(putProduct(all, { name: 'コート', listedOn: ['MERCARI'] }));
    const listingTaskId = newId(all);
    const listingSwitchId = setting.switches[0]?.listingSwitchId ?? 0;
    setting.pages = [];
    setting.tasks = listingSettingRecord.shape.tasks.parse([
      {
        listingTaskId,
        listingSwitchIds: [listingSwitchId],
        scheduledAt: '2026-04-01T00:00:00Z',
        state,
      },
    ]);
    return { listingSettingId: setting.listingSettingId, listingSwitchId, listingTaskId };
  });
}

test('a warning is answered once for all later ones, until the seller takes it back', async () => {
  const { listingSettingId, listingTaskId } = putTask('WARNING_HELD');
  const port = new SelvioAttentionAnswerServer(parts);
  const answer = { choice: WarningAnswerChoice.SEND_AS_IS, consentedWarningKindCode: 'BRAND' };
  doneBodyOf(await port.answerListingTaskWarning(listingTaskId, answer, operation));
  expect(settingNow().warningConsent?.warningKindCode).toBe('BRAND');
  doneBodyOf(await new SelvioWarningConsentServer(parts).withdrawWarningConsent(listingSettingId));
  expect(settingNow().warningConsent).toBeNull();
});

test('a listing that is withheld leaves no consent', async () => {
  const { listingTaskId } = putTask('WARNING_HELD');
  const port = new SelvioAttentionAnswerServer(parts);
  const answer = { choice: WarningAnswerChoice.WITHHOLD, consentedWarningKindCode: null };
  doneBodyOf(await port.answerListingTaskWarning(listingTaskId, answer, operation));
  expect(settingNow()).toMatchObject({ tasks: [], warningConsent: null });
});

test('a warning about the content of a page holds for that content', async () => {
  const { contentHash, listingPageId } = server.change((state) => {
    const product = putProduct(state, { listedOn: ['MERCARI'] });
    const [setting] = product.listingSettings;
    const [page] = setting?.pages ?? [];
    if (!setting || !page) throw new Error('The product is not on sale.');
    page.contentIssue = {
      state: 'AWAITING_REPLY',
      errorNumber: 'E-MERCARI-001',
      platformErrorCode: null,
      platformMessage: null,
      contentHash: shownHashOf(product, setting, page, sellerSettingsOf(sellerOf(state))),
    };
    return { ...page.contentIssue, listingPageId: page.listingPageId };
  });
  const port = new SelvioAttentionAnswerServer(parts);
  const choice = WarningAnswerChoice.SEND_AS_IS;
  expect(
    await port.answerPageContentWarning(listingPageId, { choice, contentHash: '' }, operation),
  ).toMatchObject({ refusalReason: 'CONTENT_ISSUE_REWRITTEN' });
  doneBodyOf(
    await port.answerPageContentWarning(listingPageId, { choice, contentHash }, operation),
  );
});

test('the seller links the listing that came out of an uncertain try', async () => {
  const { listingSwitchId, listingTaskId } = putTask('UNCERTAIN');
  const resolution = {
    resolutionChoice: UncertainListingResolutionChoice.LINK_LISTING,
    isRelistConfirmed: false,
    listingToLink: {
      externalItemId: 'm99',
      urlId: null,
      listedVariations: [{ listingSwitchId, externalVariantId: null }],
    },
  };
  const port = new SelvioAttentionAnswerServer(parts);
  doneBodyOf(await port.resolveUncertainListing(listingTaskId, resolution, operation));
  expect(settingNow().pages).toMatchObject([{ externalItemId: 'm99' }]);
});

test('of two sales of one piece one is cancelled, and its stock goes back to the shop', async () => {
  const notificationId = server.change((state) => {
    const seller = sellerOf(state);
    const coat = putProduct(state, { name: 'コート', listedOn: ['MERCARI', 'RAKUMA'] });
    for (const { pages, platformAccountId } of coat.listingSettings) {
      const externalItemId = pages[0]?.externalItemId ?? '';
      const sale = { externalItemId, platformAccountId, urlId: null } as const;
      detectSale({ now: new Date(), seller, state }, { ...sale, detectedVia: 'RECONCILE' });
    }
    const { notifications } = notificationsOf(seller);
    return notifications.find(({ kind }) => kind === 'DOUBLE_SALE')?.notificationId ?? 0;
  });
  const port = new SelvioDoubleSaleAnswerServer(parts);
  const { competingSales } = doneBodyOf(await port.readCompetingSales(notificationId));
  expect(competingSales).toMatchObject([
    { platformCode: 'MERCARI', shortage: 0, tradeState: 'IN_PROGRESS' },
    { platformCode: 'RAKUMA', shortage: 1 },
  ]);
  const cancel = async (index: number) =>
    doneBodyOf(
      await port.registerCancelledTradeChoice(notificationId, competingSales[index]?.saleId ?? 0),
    );
  expect(await cancel(0)).toMatchObject({ questionToUser: 'NONE' });
  const { questionToUser, saleCancellationId } = await cancel(1);
  expect(questionToUser).toBe('ASK_WHETHER_TO_RETURN_STOCK');
  const answered = await new SelvioAttentionAnswerServer(parts).answerStockReturn(
    saleCancellationId,
    {
      stockReturnChoice: StockReturnChoice.RETURN_STOCK,
      returnDestinationVariationId: null,
      listingSwitchIdsToList: settingNow().switches.map((one) => one.listingSwitchId),
      componentReturnDestinations: [],
    },
  );
  expect(doneBodyOf(answered)).toMatchObject({ returnedQuantity: 1, excludedListingSwitches: [] });
});

test('a buyer asks for two listings, and gets them as one', async () => {
  const { componentVariationIds, request } = server.change((state) => {
    const wanted = ['コート', 'マフラー'].map((name) =>
      putProduct(state, { name, listedOn: ['MERCARI'] }),
    );
    const newRequest = (other: Partial<BundleRequest> = {}) => {
      const added = bundleRequestRecord.parse({
        bundleRequestId: newId(state),
        platformAccountId: wanted.map(settingOf)[0]?.platformAccountId,
        suggestedPrice: 1500,
        requestedExternalItemIds: wanted.map((one) => settingOf(one).pages[0]?.externalItemId),
        ...other,
      });
      bundleRequestsOf(sellerOf(state)).requests.push(added);
      return added.bundleRequestId;
    };
    return {
      componentVariationIds: wanted.map(({ variations }) => variations[0]?.variationId ?? 0),
      request: { first: newRequest(), second: newRequest() },
    };
  });
  const port = new SelvioBundleRequestAnswerServer(parts);
  doneBodyOf(await port.declineBundleRequest(request.second, operation));
  doneBodyOf(await port.acceptBundleRequest(request.first));
  expect(doneBodyOf(await port.readBundleRequestQuestion(request.first))).toMatchObject({
    suggestedPrice: 1500,
    requestOutcome: null,
    acceptTaskState: 'WAITING',
    requestedListings: [{ productName: 'コート' }, { productName: 'マフラー' }],
  });
  doneBodyOf(
    await port.confirmBundleListing(request.first, {
      externalItemId: 'm-bundle',
      componentVariationIds,
      bundleListing: {
        observedState: BundleListingObservedState.OPEN,
        title: 'まとめ売り',
        description: '2 点',
        price: 1500,
        condition: null,
        shipping: { payer: null, duration: null, originPrefecture: null },
      },
    }),
  );
  expect(doneBodyOf(await port.readBundleRequestQuestion(request.first)).requestOutcome).toBe(
    'BUNDLED',
  );
});
