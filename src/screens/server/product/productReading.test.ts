import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { putProduct } from '#local/selvioServer/startContent/putProduct.ts';
import { portPartsAnswering } from '#local/selvioServer/testing/portPartsAnswering.ts';
import { portPartsOf } from '#local/selvioServer/testing/portPartsOf.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { SelvioListingScreenServer } from './listingScreenServer.ts';

let server: SelvioServer;
let answerText: string;

beforeAll(async () => {
  server = await startSelvioServer();
  const { productId } = server.change((state) =>
    putProduct(state, {
      variations: [{ name: '紺' }, { name: '白' }],
      listedOn: ['MERCARI', 'MERCARI_SHOPS'],
    }),
  );
  const path = `api/products/${productId}/`;
  const exchange = await portPartsOf(server).serverClient.send('GET', path, null);
  answerText = JSON.stringify(exchange.isReached && exchange.answerBody);
});

afterAll(() => server.close());

/** Reads the server's answer after a change to it. */
async function readProductAfter(change: (answer: ReturnType<typeof JSON.parse>) => void) {
  const answer = JSON.parse(answerText);
  change(answer);
  const { mismatches, parts } = portPartsAnswering(answer);
  const port = new SelvioListingScreenServer(parts);
  const { kind, ...read } = await port.readProduct(1, ScreenOperation.OPEN_PRODUCT_SCREEN);
  const logged = mismatches.map(({ errorNumber, messageValues }) => [
    errorNumber,
    messageValues.serverKindText ?? messageValues.serverText,
  ]);
  return { kind, product: 'doneBody' in read ? read.doneBody : null, logged };
}

test('what follows from a product is found by its ids, in whatever order it stands', async () => {
  const unchanged = await readProductAfter(() => undefined);
  const reversed = await readProductAfter(({ product_view: view }) => {
    for (const { listing_pages, listing_switches } of view.listing_settings) {
      listing_pages.reverse();
      listing_switches.reverse();
    }
    view.listing_settings.reverse();
    view.variations.reverse();
  });
  expect(unchanged.product?.listingSettings).toHaveLength(2);
  expect(reversed).toEqual(unchanged);
});

test('stock is given out in the order of the positions, however the server lists them', async () => {
  const { product } = await readProductAfter(({ product_view: { variations } }) => {
    variations[0].priority_order = [3, 1, 2].map((position) => ({
      priority_position: position,
      listing_switch_id: position * 10,
      entered_quantity: 1,
    }));
  });
  const { priorityOrder = [] } = product?.variations[0]?.detailedAllocation ?? {};
  expect(priorityOrder.map(({ listingSwitchId }) => listingSwitchId)).toEqual([10, 20, 30]);
});

test('what the server leaves out is not known, and a deleted variation is not shown', async () => {
  const { product } = await readProductAfter((answer) => {
    answer.variations[1] = { state: 'DELETED' };
    delete answer.shipping_payer;
    delete answer.product_view.variations;
    const [listingSwitch] = answer.product_view.listing_settings[0].listing_switches;
    listingSwitch.is_listing_candidate = null;
    delete listingSwitch.is_title_shortened;
  });
  const { listingSettings = [], productShippingSettings, variations = [] } = product ?? {};
  expect(variations.map(({ name }) => name)).toEqual(['紺']);
  expect([
    productShippingSettings,
    variations[0]?.detailedAllocation,
    listingSettings[0]?.listingSwitches[0]?.switchListingState,
    listingSettings[0]?.listingSwitches[0]?.titleToSend,
  ]).toEqual(Array(4).fill(undefined));
});

test.each<[string, Parameters<typeof readProductAfter>[0]]>([
  ['a view', ({ product_view: view }) => view.listing_settings[0].listing_switches.pop()],
  ['a known state', ({ variations }) => Object.assign(variations[0], { state: 'NEW_STATE' })],
  [
    'a value',
    ({ product_view: { listing_settings: settings } }) => {
      settings[0].listing_fields_to_send = [{ field_name: 'size', source: 'INDIVIDUAL' }];
    },
  ],
])('an answer that lacks %s is not as agreed', async (_, change) => {
  expect(await readProductAfter(change)).toMatchObject({ kind: 'SERVER_MISTAKE' });
});

test('words that this version does not know are kept as null, and logged once', async () => {
  const failed = {
    kind: 'LISTING_FAILED',
    subject_id: 1,
    subject_kind: 'LISTING_TASK',
    platform_account_id: null,
    warning_content_hash: null,
    is_failure_retryable: true,
  };
  const unknown = { ...failed, kind: 'NEW_KIND', subject_kind: 'NEW_SUBJECT' };
  const question = { question: 'NEW_QUESTION', sold_variation: 'malformed' };
  const setting = {
    kind: 'PAGE_CONTENT_NOT_SENDABLE',
    reasons: ['NEW_REASON', 'DESCRIPTION_EMPTY'],
    subject_kind: 'LISTING_PAGE',
    subject_id: 1,
  };
  const { logged, product } = await readProductAfter(({ product_view: view }) => {
    view.attentions = [unknown, { ...failed, cancellation_question: question }, unknown];
    view.needs_settings = [setting, { ...setting, kind: 'NEW_SETTING' }];
  });
  expect(product).toMatchObject({
    attentions: [
      { kind: null, serverKindText: 'NEW_KIND', subjectKind: null, contentIssueWarning: undefined },
      { kind: 'LISTING_FAILED', subjectKind: 'LISTING_TASK', cancellationQuestion: undefined },
      { kind: null },
    ],
    needsSettings: [{ reasons: [null, 'DESCRIPTION_EMPTY'] }, { kind: null }],
  });
  expect(logged).toEqual([
    ['E-SERVERPORT-801', 'NEW_KIND'],
    ['E-SERVERPORT-802', 'NEW_REASON'],
    ['E-SERVERPORT-802', 'NEW_SETTING'],
  ]);
});
