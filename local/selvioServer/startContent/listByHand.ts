import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { PROJECT_FOLDER } from '#local/electron/localPaths.ts';
import { DEMO_ACCOUNT, NEW_SELLER_ACCOUNT } from '#local/marketplaces/demoAccount.ts';
import type { MarketplaceState } from '#local/marketplaces/marketplaceState.ts';
import { type PlatformCode, platformCode } from '../listings/listing.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { PhotoFiles } from '../photoFiles.ts';
import { DEMO_SELLER, serverStateRecord } from '../sellerState.ts';
import { digitsOf } from './idsOnMarketplace.ts';
import { listMoreOnMarketplaces } from './listOnMarketplaces.ts';
import { putProduct } from './putProduct.ts';

type ListedByHand = {
  readonly name: string;
  readonly basePrice: number;
  readonly photoName: 'camera' | 'coat' | 'mug' | 'shoes' | 'whiteShirt';
  readonly listedOn: readonly PlatformCode[];
  /** On Yahoo! Auctions, where the price is then that of who buys at once. */
  readonly lowestBid?: number;
  readonly variations?: readonly { readonly name: string; readonly stock: number }[];
};

const CATEGORY_IDS = { camera: '5', coat: '2', mug: '1', shoes: '6', whiteShirt: '2' };

/** Far from the ids of any server, since the marketplaces' ids are made of them. */
const FIRST_ID = 50_000_000;

/** Listings that the seller has made without Selvio, one for each marketplace. They can be imported. */
export function listByHand(marketplaces: MarketplaceState, listed: readonly ListedByHand[]): void {
  const photoFiles = new PhotoFiles(null);
  const notes = serverStateRecord.parse({ lastId: FIRST_ID, sellers: [DEMO_SELLER] });
  // An auction of an earlier day would have ended.
  const createdAt = marketplaces.now().toISOString();
  for (const { lowestBid: _, photoName, ...product } of listed) {
    const photo = join(PROJECT_FOLDER, `local/selvioServer/startContent/photos/${photoName}.jpg`);
    const { listingSettings } = putProduct(notes, {
      ...product,
      categoryId: CATEGORY_IDS[photoName],
      createdAt,
      photoPath: photoFiles.add(readFileSync(photo)),
    });
    for (const { pages, platformCode } of listingSettings) {
      if (!PLATFORMS[platformCode].hasVariants) continue;
      for (const variation of pages.flatMap(({ listedVariations }) => listedVariations)) {
        variation.externalVariantId = digitsOf(variation.listedVariationId, 12);
      }
    }
  }
  listMoreOnMarketplaces(marketplaces, notes, photoFiles);
  const auctions = marketplaces.accountOf('YAHOO_AUCTION');
  for (const { externalItemId, title, variants } of auctions.records.listings) {
    const { lowestBid } = listed.find(({ name }) => name === title) ?? {};
    if (lowestBid === undefined) continue;
    auctions.changeListing(externalItemId, {
      variants: variants.map((variant) => ({ ...variant, price: lowestBid })),
    });
  }
}

/** What the two sellers of the try-out have never told Selvio of. */
export function listTryOutByHand(marketplaces: MarketplaceState): void {
  listByHand(marketplaces, [
    {
      name: 'コンパクトカメラ 黒',
      basePrice: 7800,
      photoName: 'camera',
      listedOn: ['MERCARI', 'RAKUMA'],
    },
    {
      name: 'ダッフルコート 紺 L',
      basePrice: 9800,
      photoName: 'coat',
      listedOn: ['MERCARI'],
    },
    // Selvio has such a pair already.
    {
      name: 'ランニングシューズ 26.5cm',
      basePrice: 4500,
      photoName: 'shoes',
      listedOn: ['YAHOO_FURIMA'],
    },
    {
      name: 'コーヒーカップ',
      basePrice: 1800,
      photoName: 'mug',
      listedOn: ['MERCARI_SHOPS'],
      variations: [
        { name: '白', stock: 2 },
        { name: '茶', stock: 1 },
      ],
    },
    { name: 'コーヒーカップ', basePrice: 1900, photoName: 'mug', listedOn: ['RAKUMA'] },
    {
      name: '白いシャツ S',
      basePrice: 1500,
      lowestBid: 500,
      photoName: 'whiteShirt',
      listedOn: ['YAHOO_AUCTION'],
    },
  ]);
  const accounts = platformCode.options.map((code) => marketplaces.accountOf(code));
  for (const account of accounts) account.turnTo(NEW_SELLER_ACCOUNT);
  listByHand(marketplaces, [
    {
      name: 'トレンチコート 紺 M',
      basePrice: 8200,
      photoName: 'coat',
      listedOn: ['MERCARI', 'RAKUMA'],
    },
    {
      name: 'ペアのマグカップ',
      basePrice: 2400,
      photoName: 'mug',
      listedOn: ['MERCARI_SHOPS'],
      variations: [
        { name: '赤', stock: 3 },
        { name: '白', stock: 2 },
      ],
    },
    {
      name: '一眼レフカメラ',
      basePrice: 23000,
      photoName: 'camera',
      listedOn: ['YAHOO_AUCTION'],
    },
    // The same pair on two marketplaces, for two prices.
    { name: 'スニーカー 27cm', basePrice: 3900, photoName: 'shoes', listedOn: ['YAHOO_FURIMA'] },
    { name: 'スニーカー 27 cm', basePrice: 4200, photoName: 'shoes', listedOn: ['MERCARI'] },
  ]);
  for (const account of accounts) account.turnTo(DEMO_ACCOUNT);
}
