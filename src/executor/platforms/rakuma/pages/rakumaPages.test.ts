import { expect, test } from 'vitest';
import type { PlatformPageExecution } from '#executor/platformSessions/pages/platformPageExecution.ts';
import { openPage } from '../../../../../local/marketplaces/pagesWithoutBrowser.ts';
import { RAKUMA_BOOTSTRAP } from './rakumaDetectionScript.ts';
import { RakumaDraftEditPageReading } from './rakumaDraftEditPageReading.ts';
import { RakumaEditPageReading } from './rakumaEditPageReading.ts';
import { RakumaListingEditFlightReading } from './rakumaPageFlightReading.ts';
import { RakumaServerActionSetupReading } from './rakumaServerActionSetupReading.ts';

const SESSION_ID = '5e'.repeat(20);
const UPLOAD_ID = 'a1'.repeat(20);
const CREATE_ID = 'b2'.repeat(21);
const DRAFT_ID = 'c3'.repeat(20);

const FORM_VALUES = {
  ...{ itemName: '赤い靴', detail: '$1f', category: 10, p_category: 1, brand: null, size: '5' },
  ...{ sizeName: '', status: 5, carriage: 1, deliveryMethod: 2, deliveryDate: 1 },
  ...{ deliveryArea: 13, requestRequired: 0, sellPrice: 1500 },
};
const PROPS = { itemId: 77, draftId: 8, itemImgs: [{ itemImgId: '0012', path: 'https://i/1' }] };
const DETAIL = '靴です。\n"新品"';
const DETAIL_BYTES = new TextEncoder().encode(DETAIL).length.toString(16);
const SESSION_ROWS = [
  '3:{"isSameUserSession":"$h4"}',
  `4:{"id":"${SESSION_ID}","bound":"$@5"}`,
  '5:["$@6"]',
  '6:"page-token"',
];
const PROPS_ROW = `7:["$","div",{"form":${JSON.stringify({ ...PROPS, itemFormValues: FORM_VALUES })}}]\n`;
const FLIGHT = `${SESSION_ROWS.join('\n')}\n1f:T${DETAIL_BYTES},${DETAIL}${PROPS_ROW}`;
const TREE = ['', { children: ['item', {}, null, 'refetch', 16] }];
const ACTIONS = `(e,t,r)=>{let u=(0,n.$)("${UPLOAD_ID}"),c=(0,n.$)("${CREATE_ID}"),d=(0,n.$)("${DRAFT_ID}");
  u({tempImgId:i,formData:f});c({itemRequestBody:b});d({draftsBody:b})}`;

type PageContent = {
  readonly flight?: string;
  readonly modules?: readonly string[];
  readonly scripts?: readonly { readonly src?: string; readonly textContent?: string }[];
};

/** Page scripts run here as they do in the marketplace's page. */
function pagesHolding({ flight = FLIGHT, modules = [ACTIONS], scripts = [] }: PageContent) {
  const execution: PlatformPageExecution = {
    executePage: async ({ code, url }) => {
      const { origin, pathname } = new URL(url);
      const page = openPage(fetch, origin, {
        location: { pathname },
        document: { querySelectorAll: () => scripts },
      });
      const table = JSON.stringify(modules);
      await page.evaluate(`self.__next_f = [[0], [1, ${JSON.stringify(flight)}]];
        self.webpackChunk_N_E = [];
        self.webpackChunk_N_E.push = ([, , run]) => run({ m: ${table} });
        undefined`);
      try {
        const value = await page.evaluate(code);
        return { execution: { kind: 'EVALUATED', value }, httpStatus: 200 };
      } catch (failure) {
        return {
          execution: { kind: 'FAILED_IN_PAGE', failureText: String(failure) },
          httpStatus: 200,
        };
      }
    },
  };
  const clock = { now: () => new Date(5) };
  return {
    setup: new RakumaServerActionSetupReading(execution, RAKUMA_BOOTSTRAP),
    editPage: new RakumaEditPageReading(execution, RAKUMA_BOOTSTRAP, clock),
    draftPage: new RakumaDraftEditPageReading(execution, RAKUMA_BOOTSTRAP),
    flights: new RakumaListingEditFlightReading(execution, RAKUMA_BOOTSTRAP, clock),
  };
}

const SETUP = {
  sessionActionId: SESSION_ID,
  boundArgument: 'page-token',
  promiseMarker: '$@',
  serverReferenceMarker: '$h',
  routerStateTree: null,
  deploymentId: null,
};

test('finds how the page for new items lists', async () => {
  const pages = pagesHolding({
    flight: `0:${JSON.stringify({ P: null, f: [[TREE]] })}\n${FLIGHT}`,
    modules: [
      'broken',
      ACTIONS,
      'if(s instanceof FormData){var p=t+(e=c++)+"_";return"$Q"+e.toString(16)}',
    ],
    scripts: [{ src: 'https://rakuma.example/_next/a.js?dpl=dpl_1&x=2' }],
  });
  const routerStateTree = encodeURIComponent(
    JSON.stringify(['', { children: ['item', {}, null, null, 16] }, null, null, 0]),
  );
  expect(await pages.setup.readServerActionSetup()).toEqual({
    isSucceeded: true,
    succeededValue: {
      ...SETUP,
      ...{ imageUploadActionId: UPLOAD_ID, listingCreationActionId: CREATE_ID },
      ...{
        multipartFormMarker: '$Q',
        formFieldPrefix: '_',
        routerStateTree,
        deploymentId: 'dpl_1',
      },
    },
  });
});

test('reads what a listing and a draft hold', async () => {
  const { draftPage, editPage, flights } = pagesHolding({});
  const currentListing = {
    itemId: 77,
    sellPrice: 1500,
    itemImageIds: ['0012'],
    currentFields: expect.objectContaining({ title: '赤い靴', detail: DETAIL, brand: null }),
  };
  expect(await editPage.readEditPage('ab')).toEqual({
    isSucceeded: true,
    succeededValue: {
      pagePath: '/item/ab/edit',
      listingEditSetup: { ...SETUP, listingEditActionId: CREATE_ID },
      currentListing,
      observedListingFields: {
        ...{ category_id: '10', size: '5', delivery_method: '2', request_required: '0' },
        brand: { kind: 'NONE' },
      },
    },
  });
  expect(await draftPage.readDraftPublishingPage('cd')).toMatchObject({
    succeededValue: {
      pagePath: '/drafts/cd/edit',
      draftPublishingSetup: { draftPublishingActionId: DRAFT_ID },
      currentListing,
      draftId: 8,
    },
  });
  expect(await draftPage.readDraftEditPage('cd')).toMatchObject({
    succeededValue: { itemId: '77', itemName: '赤い靴', firstImageUrl: 'https://i/1' },
  });
  expect(await flights.readListingEditFlight('ab')).toMatchObject({ succeededValue: FLIGHT });
});

test.each<[string, PageContent]>([
  ['rows that follow a text directly', { flight: FLIGHT.replace('\n4:', '\n2:T3,あ4:') }],
  ['keys in another order', { flight: FLIGHT.replace(/("id":"\w+"),("bound":"\$@5")/, '$2,$1') }],
  ['escapes in the token', { flight: FLIGHT.replace('page-token', 'page\\u002dtoken') }],
  [
    'scripts that still hold the data',
    {
      flight: '',
      scripts: [
        { textContent: `self.__next_f.push([1,${JSON.stringify(FLIGHT.slice(0, 40))}])` },
        { textContent: `;nowhere();__next_f.push([1,${JSON.stringify(FLIGHT.slice(40))}])` },
      ],
    },
  ],
])('finds the login of a page with %s', async (_, content) => {
  const outcome = await pagesHolding(content).editPage.readEditPage('ab');
  expect(outcome).toMatchObject({ succeededValue: { listingEditSetup: SETUP } });
});

test('tells where a changed page stopped the reading, and nothing that it says', async () => {
  const { draftPage, editPage, setup } = pagesHolding({ flight: FLIGHT.replace('6:"', '6:7,"') });
  const read = await editPage.readEditPage('ab');
  const message = (!read.isSucceeded && read.triage.platformMessage) || '';
  expect(message).toMatch(
    /^DETECTION_FAILED token 行 〔フライトの形〕参照 \$h4（1 か所）・行の頭「6:」/,
  );
  expect(message).not.toMatch(/page|token-|靴/);
  expect(await setup.readServerActionSetup()).toMatchObject({
    triage: { errorNumber: 'E-ADAPTER-001', platformMessage: 'DETECTION_FAILED' },
  });
  expect(await draftPage.readDraftPublishingPage('cd')).toMatchObject({
    triage: { errorNumber: 'E-ADAPTER-001', platformMessage: null },
  });
});

test.each<[string, string | null, string, string | null]>([
  ['no JSON', 'x', 'E-ADAPTER-001', 'ANSWER_NOT_JSON'],
  ['no setup', '{"flight":""}', 'E-ADAPTER-001', 'SETUP_NOT_DETECTED'],
  [
    'half a setup',
    '{"setup":{"createActionId":"a","sessionActionId":"b","promiseMarker":"$@"}}',
    'E-ADAPTER-001',
    'SETUP_FIELDS_MISSING token・refMarker',
  ],
  ['a script that failed', null, 'E-PLATFORM-002', null],
])('an edit page that answers %s is unread', async (_, value, errorNumber, platformMessage) => {
  const execution: PlatformPageExecution = {
    executePage: async () => ({
      execution:
        value === null
          ? { kind: 'FAILED_IN_PAGE', failureText: 'webpack require' }
          : { kind: 'EVALUATED', value },
      httpStatus: 200,
    }),
  };
  const reading = new RakumaEditPageReading(execution, '', { now: () => new Date(5) });
  expect(await reading.readEditPage('ab')).toMatchObject({
    isSucceeded: false,
    triage: { errorNumber, platformMessage },
  });
});
