import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import type { PhotoFiles } from '#local/selvioServer/photoFiles.ts';
import { DEMO_SELLER, sellerOf, serverStateRecord } from '#local/selvioServer/sellerState.ts';
import { startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { putProduct } from '#local/selvioServer/startContent/putProduct.ts';
import { durationOf, type Measurement, medianOf } from './measurement.ts';

const PHOTO_FILE = resolve(
  import.meta.dirname,
  '../../local/selvioServer/startContent/photos/coat.jpg',
);
const PRODUCTS = 10_000;
const RUNS = 31;

/** The server on this machine, for a seller with many products. */
export async function benchSelvioServer(): Promise<readonly Measurement[]> {
  await using cleanUp = new AsyncDisposableStack();
  const server = cleanUp.adopt(
    await startSelvioServer({ newState: stateWithManyProducts }),
    (started) => started.close(),
  );
  const { access } = await answerTo(`${server.address}/api/token/`, {
    username: DEMO_SELLER.username,
    password: DEMO_SELLER.password,
  });
  const headers = { authorization: `Bearer ${access}` };
  const listPath = 'api/product-list/?tab=ALL&sort_field=CREATED_AT&is_descending=true';
  const { products } = sellerOf(server.state);
  let run = 0;
  const changeProduct = () => {
    run += 1;
    const productId = products[run * 300]?.productId;
    return answerTo(
      `${server.address}/api/products/${productId}/edit-content/`,
      { base_price: 2000 + run, is_code_clearing_confirmed: false },
      headers,
    );
  };
  const readPage = () =>
    answerTo(`${server.address}/${listPath}&offset=0&limit=100`, null, headers);
  await readPage();

  const changes: number[] = [];
  const pages: number[] = [];
  while (run < RUNS) {
    changes.push(await durationOf(changeProduct));
    // The server works out here what the change has made stale.
    pages.push(await durationOf(readPage));
  }
  return [
    { name: 'server: a page of its 10,000 products', median: medianOf(pages), unit: 'ms' },
    { name: 'server: a change of one of them', median: medianOf(changes), unit: 'ms' },
  ];
}

export function stateWithManyProducts(photoFiles: PhotoFiles) {
  const photoPath = photoFiles.add(readFileSync(PHOTO_FILE));
  const state = serverStateRecord.parse({ sellers: [DEMO_SELLER] });
  for (let number = 1; number <= PRODUCTS; number += 1) {
    const createdAt = new Date(Date.UTC(2026, 0, 1, 0, number)).toISOString();
    putProduct(state, {
      name: `ウール混 チェスターコート ネイビー ${number}`,
      createdAt,
      photoPath,
      listedOn: ['MERCARI', 'RAKUMA', 'YAHOO_FURIMA'],
    });
  }
  return state;
}

async function answerTo(
  address: string,
  body: object | null,
  headers: Readonly<Record<string, string>> = {},
) {
  const answer = await fetch(address, {
    method: body ? 'POST' : 'GET',
    headers: { 'content-type': 'application/json', ...headers },
    body: body && JSON.stringify(body),
  });
  if (!answer.ok) throw new Error(`${address}: ${answer.status} ${await answer.text()}`);
  return answer.json();
}
