import { afterEach, beforeEach, expect, test } from 'vitest';
import { listingSnapshotsOf } from '#local/selvioServer/imports/listingSnapshots.ts';
import { accountInUseOf } from '#local/selvioServer/seller/platformAccounts.ts';
import { newId, sellerOf } from '#local/selvioServer/sellerState.ts';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { putProduct, sellOn } from '#local/selvioServer/startContent/putProduct.ts';
import { doneBodyOf } from '#local/selvioServer/testing/doneBodyOf.ts';
import { portPartsAnswering } from '#local/selvioServer/testing/portPartsAnswering.ts';
import { portPartsOf } from '#local/selvioServer/testing/portPartsOf.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { SelvioListingPageRelinkingServer } from '../listingPages/listingPageRelinkingServer.ts';
import { singleImportItemOf } from './importItems.ts';
import { SelvioImportScreenServer } from './importScreenServer.ts';

const { FIND_ID_LINK_CANDIDATES, IMPORT_CHOSEN_LISTINGS, OPEN_IMPORT_SCREEN } = ScreenOperation;

let server: SelvioServer;
let port: SelvioImportScreenServer;

beforeEach(async () => {
  server = await startSelvioServer();
  port = new SelvioImportScreenServer(portPartsOf(server));
});

afterEach(() => server.close());

test('listings are imported from marketplaces and accounts that are in use', async () => {
  server.change((state) => {
    sellOn(state, 'RAKUMA');
    sellOn(state, 'MERCARI_SHOPS');
    const released = accountInUseOf(sellerOf(state), 'RAKUMA');
    if (released) released.releaseCause = 'RELINQUISHED';
  });
  expect(doneBodyOf(await port.readImportScreenSetup(OPEN_IMPORT_SCREEN))).toMatchObject({
    platforms: [{ platformCode: 'MERCARI_SHOPS' }, { platformName: 'ラクマ' }],
    platformAccounts: [{ platformCode: 'MERCARI_SHOPS', displayName: expect.any(String) }],
  });
  expect(doneBodyOf(await port.readPlatformTraits())).toEqual([
    { platformCode: 'MERCARI_SHOPS', hasVariants: true, hasQuantity: true },
    { platformCode: 'RAKUMA', hasVariants: false, hasQuantity: false },
  ]);
});

test('a listing is found, and imported once', async () => {
  const listing = server.change((state) => {
    sellOn(state, 'MERCARI');
    const seller = sellerOf(state);
    const platformAccountId = accountInUseOf(seller, 'MERCARI')?.platformAccountId ?? 0;
    const snapshot = {
      listingSnapshotId: newId(state),
      platformAccountId,
      externalItemId: 'm91',
      title: 'コート',
      price: 900,
      firstImageUrl: null,
      platformListedAt: null,
      listingState: 'OPEN',
    } as const;
    listingSnapshotsOf(seller).snapshots.push(snapshot);
    return snapshot;
  });
  doneBodyOf(await port.advanceSimilarCandidateCheck());
  expect(doneBodyOf(await port.readListingSnapshots('コート'))).toMatchObject({
    searchKind: 'TEXT',
    listingSnapshots: [{ externalItemId: 'm91', isImported: false }],
  });
  const { externalItemId, platformAccountId } = listing;
  const source = { externalItemId, platformAccountId };
  const titles = await port.previewBundledTitles({
    importRequests: [{ ...source, assignedExternalVariantId: null }],
    sourceListing: source,
    variationSourceVariations: [],
  });
  expect(doneBodyOf(titles)).toMatchObject([{ title: 'コート', isTitleShortened: false }]);

  const start = {
    creatingRequestId: 'import-1',
    importItems: [singleImportItemOf(listing, false)],
    deviceId: null,
  };
  const first = doneBodyOf(await port.startImport(start, IMPORT_CHOSEN_LISTINGS));
  expect(first.declinedItems).toEqual([]);
  expect(doneBodyOf(await port.startImport(start, IMPORT_CHOSEN_LISTINGS))).toEqual({
    ...first,
    isAlreadyStarted: true,
  });
  expect(doneBodyOf(await port.readBulkImportItems(first.bulkOperationId))).toMatchObject({
    importItems: [{ targetName: 'コート' }],
  });
  expect(doneBodyOf(await port.readAwaitingImportConfirmations())).toEqual([]);
});

test("a product can be linked to listings, and take over another product's", async () => {
  const [coat, other] = server.change((state) => [
    putProduct(state, { name: 'コート' }).productId,
    putProduct(state, { name: 'ダウンコート', listedOn: ['MERCARI'] }).productId,
  ]) as [number, number];
  const candidates = await port.readLinkCandidates(coat, '', FIND_ID_LINK_CANDIDATES);
  expect(doneBodyOf(candidates)).toMatchObject({ searchKind: 'EVERYTHING' });
  const relinking = new SelvioListingPageRelinkingServer(portPartsOf(server));
  const listings = await relinking.readOtherProductListings(coat, '', FIND_ID_LINK_CANDIDATES);
  expect(doneBodyOf(listings)).toMatchObject([
    { linkedProductId: other, listedVariations: [{ isRemoved: false }] },
  ]);
});

test('only the list that belongs to the question is read', async () => {
  const imported = { import_request_id: 1, target_name: 'コート', platform_code: 'MERCARI_SHOPS' };
  const { parts } = portPartsAnswering({
    awaiting_import_confirmations: [
      {
        ...imported,
        confirmation_kind: 'LINK_QUANTITY_MISMATCH',
        link_quantity_mismatches: [],
        zero_quantity_variations: 'malformed',
      },
    ],
  });
  const read = await new SelvioImportScreenServer(parts).readAwaitingImportConfirmations();
  expect(doneBodyOf(read)).toMatchObject([{ linkQuantityMismatches: [] }]);
});

test('an answer to a question says nothing of the other one', async () => {
  const { parts, sentBodies } = portPartsAnswering({ product_id: null });
  const answer = { linkQuantityAnswer: null, zeroQuantityAnswers: [] };
  const answering = new SelvioImportScreenServer(parts);
  await answering.answerImportConfirmation(1, answer, 'pc-1', IMPORT_CHOSEN_LISTINGS);
  expect(sentBodies).toEqual([{ device_id: 'pc-1' }]);
});

const listing = {
  listing_snapshot_id: 1,
  platform_account_id: 2,
  platform_code: 'MERCARI',
  external_item_id: 'm1',
  title: 'コート',
  price: 900,
  first_image_url: null,
  platform_listed_at: null,
  listing_state: 'OPEN',
  is_imported: false,
  similar_existing_products: [],
  similar_listing_snapshots: [
    { listing_snapshot_id: 3, similarity: 0.9, differing_attributes: ['COLOR'] },
  ],
};

test.each([
  [{}, 'DONE'],
  // A field that only comes together with another one.
  [{ is_import_in_progress: true }, 'SERVER_MISTAKE'],
])('what the server leaves out of a listing stays out: %j', async (more, kind) => {
  const check = {
    state: 'CHECKED',
    error_number: null,
    requested_revision: null,
    indexed_through_listing_snapshot_id: null,
  };
  const { parts } = portPartsAnswering({
    search_kind: 'EVERYTHING',
    listing_snapshots: [{ ...listing, ...more }],
    similar_candidate_check: check,
  });
  const answer = await new SelvioImportScreenServer(parts).readListingSnapshots('');
  expect(answer.kind).toBe(kind);
  if (answer.kind === 'DONE') {
    expect(answer.doneBody.listingSnapshots[0]).not.toHaveProperty('isImportInProgress');
  }
});
