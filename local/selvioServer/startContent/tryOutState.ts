import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { PROJECT_FOLDER } from '#local/electron/localPaths.ts';
import { addListingSetting } from '../listings/addListingSetting.ts';
import type { PlatformCode } from '../listings/listing.ts';
import { startListing } from '../listings/startListing.ts';
import type { PhotoFiles } from '../photoFiles.ts';
import type { Product } from '../products/product.ts';
import { recordSale } from '../sales/recordSale.ts';
import { DEMO_SELLER, type ServerState, sellerOf, serverStateRecord } from '../sellerState.ts';
import { putProduct, USUAL_LISTING_FIELDS } from './putProduct.ts';
import { putPlatformAccounts, putSellerSettings } from './putSellerSettings.ts';
import { putSettlements, putStoppedPriceChange } from './putShopBooks.ts';
import { putShopEvents } from './putShopEvents.ts';

const HOUR_MILLISECONDS = 3_600_000;
const PHOTO_FOLDER = join(PROJECT_FOLDER, 'local/selvioServer/startContent/photos');

/** Has nothing yet, and so sees what Selvio shows first. */
export const NEW_SELLER = {
  userId: 2,
  username: 'new@selvio.example',
  password: 'selvio-local',
} as const;

/** What `npm start` shows at its first start: a shop in full swing, and a seller who has just come. */
export function newTryOutState(photoFiles: PhotoFiles, now = new Date()): ServerState {
  const state = serverStateRecord.parse({ sellers: [DEMO_SELLER, NEW_SELLER] });
  const before = (hours: number) => new Date(now.getTime() - hours * HOUR_MILLISECONDS);
  const daysAgo = (days: number) => ({ createdAt: before(days * 24).toISOString() });
  putPlatformAccounts(state);
  const photoOf = (name: string) => photoFiles.add(readFileSync(join(PHOTO_FOLDER, `${name}.jpg`)));

  const coat = putProduct(state, {
    ...daysAgo(12),
    name: 'ウールのピーコート 紺 M',
    description: '昨シーズンに数回着ました。目立つ傷や汚れはありません。',
    condition: 'NO_VISIBLE_DAMAGE',
    basePrice: 6800,
    photoPath: photoOf('coat'),
    categoryId: '2',
    tagNames: ['冬物'],
    isPinned: true,
    listedOn: ['MERCARI', 'RAKUMA', 'YAHOO_FURIMA'],
  });
  const camera = putProduct(state, {
    ...daysAgo(3),
    name: 'フィルムカメラ 50mm レンズ付き',
    description: 'シャッターと露出計は動きます。試し撮りの写真もお見せできます。',
    condition: 'SLIGHT_DAMAGE',
    basePrice: 14500,
    photoPath: photoOf('camera'),
    categoryId: '5',
    memo: '付属のケースは別の箱',
    listedOn: ['MERCARI', 'YAHOO_AUCTION'],
  });
  const mug = putProduct(state, {
    ...daysAgo(20),
    name: '手作りのマグカップ',
    description: '食洗機でも使えます。一つずつ色合いが異なります。',
    condition: 'NEW',
    basePrice: 2200,
    photoPath: photoOf('mug'),
    variations: [
      { name: '赤茶', stock: 8, skuCode: 'MUG-BR' },
      { name: '白', stock: 3, skuCode: 'MUG-WH' },
    ],
    listedOn: ['MERCARI_SHOPS'],
  });
  const shoes = putProduct(state, {
    ...daysAgo(2),
    name: 'ランニングシューズ 26.5cm',
    condition: 'LIKE_NEW',
    basePrice: 4300,
    photoPath: photoOf('shoes'),
  });
  // The same pair once more: Selvio asks whether it is.
  putProduct(state, {
    ...daysAgo(6),
    name: 'ランニングシューズ 26.5 cm',
    condition: 'LIKE_NEW',
    basePrice: 4300,
    photoPath: photoOf('shoes'),
    categoryId: '6',
    listedOn: ['RAKUMA'],
  });
  const shirt = putProduct(state, {
    ...daysAgo(8),
    name: '白い T シャツ M',
    description: '一度だけ着ました。洗濯してお送りします。',
    basePrice: 1200,
    photoPath: photoOf('whiteShirt'),
    categoryId: '2',
    listedOn: ['MERCARI', 'YAHOO_FURIMA'],
  });
  putProduct(state, {
    ...daysAgo(30),
    name: '白い T シャツ L',
    basePrice: 900,
    photoPath: photoOf('whiteShirt'),
    isTrashed: true,
  });
  putFailedListing(state, shoes, 'MERCARI', before(26));
  recordSale(state, camera, { on: 'MERCARI', at: before(3) });
  putShopEvents(state, { failed: shoes, mug, sold: camera, soldTwice: shirt }, before);
  putQuestion(coat, 'MERCARI', before(2));
  putSettlements(state, now);
  putStoppedPriceChange(state, [shoes, coat, mug], before(1));
  putSellerSettings(state);
  // The newest product: `npm start` has a buyer take it soon after the login.
  putProduct(state, {
    ...daysAgo(1),
    name: '推理小説の文庫本 10 冊セット',
    description: 'カバーに少しスレがあります。書き込みはありません。',
    condition: 'SLIGHT_DAMAGE',
    basePrice: 1980,
    photoPath: photoOf('books'),
    categoryId: '4',
    listedOn: ['MERCARI', 'RAKUMA', 'YAHOO_FURIMA', 'YAHOO_AUCTION', 'MERCARI_SHOPS'],
  });
  return state;
}

/** A buyer's, under the listing, where nobody has answered it yet. */
function putQuestion({ listingSettings }: Product, code: PlatformCode, askedAt: Date): void {
  const page = listingSettings.find(({ platformCode }) => platformCode === code)?.pages[0];
  if (!page) return;
  page.reactions = { likeCount: 0, viewCount: 0, commentCount: 1 };
  page.observedAt = askedAt.toISOString();
}

/** The seller finds it among what needs attention, and can try again. */
function putFailedListing(
  state: ServerState,
  product: Product,
  code: PlatformCode,
  now: Date,
): void {
  const seller = sellerOf(state);
  const setting = addListingSetting({ seller, state }, product, code);
  setting.listingFields = { ...USUAL_LISTING_FIELDS[code], category_id: '6' };
  startListing({ now, seller, state }, product, code, null);
  for (const task of setting.tasks) {
    task.state = 'FAILED';
    task.failure = { errorNumber: 'E-PLATFORM-001', platformMessage: null };
  }
}
