import { readSellingListToEnd } from '#executor/jobs/adapterPorts/sellingListReading.ts';
import { DEFAULT_UNIT_REST_MILLISECONDS } from '#executor/platformSessions/pacing/pacingSettings.ts';
import { mercariShopsAdapterOf } from '#executor/platforms/mercariShops/mercariShopsAdapter.ts';
import { ListingState, type SellerAccount } from '#local/marketplaces/marketplaceRecords.ts';
import { openMarketplaces } from '#local/marketplaces/openMarketplaces.ts';
import { durationOf, type Measurement, medianOf } from './measurement.ts';

const LISTINGS = 5000;
const RUNS = 7;

/** A seller's whole list, read as for an import. Only the rest between requests is reckoned, not waited. */
export async function benchReadingOwnListings(): Promise<readonly Measurement[]> {
  await using marketplaces = await openMarketplaces();
  const { state } = marketplaces;
  putListings(state.accountOf('MERCARI_SHOPS'), state.now());
  const { sellingListPageReading } = mercariShopsAdapterOf({
    session: marketplaces.sessionOf('MERCARI_SHOPS'),
    clock: { now: state.now },
  });
  using answers = timeAnswers();

  let restMilliseconds = 0;
  const runs: { readonly whole: number; readonly own: number }[] = [];
  for (let run = 0; run < RUNS; run++) {
    Object.assign(answers, { count: 0, milliseconds: 0 });
    const worked = await durationOf(async () => {
      const list = await readSellingListToEnd(sellingListPageReading);
      if (!list.isReadToEnd) throw new Error(`Not read: ${JSON.stringify(list)}`);
    });
    restMilliseconds = answers.count * DEFAULT_UNIT_REST_MILLISECONDS;
    runs.push({ whole: worked + restMilliseconds, own: worked - answers.milliseconds });
  }
  return [
    {
      name: 'own listings read, of 5,000',
      median: medianOf(runs.map(({ whole }) => LISTINGS / (whole / 60_000))),
      unit: 'a minute',
    },
    {
      name: 'the most that the pace between requests allows',
      median: LISTINGS / (restMilliseconds / 60_000),
      unit: 'a minute',
    },
    {
      name: "Selvio's own share of that time",
      median: medianOf(runs.map(({ own, whole }) => (own / whole) * 100)),
      unit: '%',
    },
  ];
}

/** How long the marketplace takes, which is not Selvio's time. */
function timeAnswers() {
  const { fetch } = globalThis;
  const answers = {
    count: 0,
    milliseconds: 0,
    [Symbol.dispose]: () => {
      globalThis.fetch = fetch;
    },
  };
  globalThis.fetch = async (...request) => {
    const startedAt = performance.now();
    try {
      return await fetch(...request);
    } finally {
      answers.count += 1;
      answers.milliseconds += performance.now() - startedAt;
    }
  };
  return answers;
}

function putListings(account: SellerAccount, now: Date): void {
  const listings = Array.from({ length: LISTINGS }, (_, place) => ({
    externalItemId: `product-${place}`,
    urlId: null,
    title: `ウール混 チェスターコート ネイビー ${place}`,
    variants: [{ externalVariantId: `variant-${place}`, name: null, price: 4800, quantity: 1 }],
    state: ListingState.OPEN,
    listedAt: now,
    updatedAt: now,
    endedAt: null,
    comments: [],
    content: CONTENT,
    submissionToken: null,
  }));
  account.records = { ...account.records, listings };
}

const CONTENT = {
  status: 'STATUS_OPENED',
  description: '数回着ました。',
  assetIds: ['asset-1'],
  categoryIds: ['1'],
  brandIds: [],
  condition: 'CONDITION_CLEAN',
  shippingFromStateId: 'jp13',
  shippingDurationType: 'DURATION_TYPE_ONE_TO_TWO_DAYS',
  shippingMethodType: '1',
  shippingPayerType: 'PAYER_TYPE_SELLER',
  contentByVariantId: {},
};
