import {
  addStockInBulk,
  changePricesInBulk,
  listInBulk,
  relistInBulk,
  rescheduleInBulk,
  stopBulkOperation,
  withdrawInBulk,
} from './bulkDeeds.ts';
import { buy, buyTogether, cancelOrder, completeOrder } from './buyerDeeds.ts';
import type { Deed } from './deed.ts';
import {
  changePriceByHand,
  endByHand,
  letAuctionEnd,
  listAnewByHand,
  resumeByHand,
  stopByHand,
} from './deedsByHand.ts';
import { linkByHand, linkWrongly } from './linkDeeds.ts';
import { relist, startListing, turnSwitch, withdraw } from './listingDeeds.ts';
import { changeMainPc, closeLaptop, giveAccountUp } from './pcDeeds.ts';
import { changePlatformPrice, changePrice, rename, trashOrRestore } from './productDeeds.ts';
import {
  changeCrossListing,
  changeInitialPrice,
  changeRelisting,
  switchPlatformPrices,
} from './settingsDeeds.ts';
import { addSize, deleteSize, renameSize } from './sizeDeeds.ts';
import { allocate, changeApparentStock, changeStock, takeBackReturn } from './stockDeeds.ts';

const OFTEN: readonly Deed[] = [buy, buy, buy, buy, cancelOrder, changeStock, startListing];

const NOW_AND_THEN: readonly Deed[] = [
  addSize,
  addStockInBulk,
  allocate,
  buyTogether,
  buyTogether,
  changeApparentStock,
  changeCrossListing,
  changeInitialPrice,
  changeMainPc,
  changePlatformPrice,
  changePrice,
  changePriceByHand,
  changePricesInBulk,
  changeRelisting,
  closeLaptop,
  completeOrder,
  deleteSize,
  endByHand,
  giveAccountUp,
  letAuctionEnd,
  linkByHand,
  linkByHand,
  linkWrongly,
  linkWrongly,
  listAnewByHand,
  listAnewByHand,
  listInBulk,
  relist,
  relistInBulk,
  rename,
  renameSize,
  rescheduleInBulk,
  resumeByHand,
  stopBulkOperation,
  stopByHand,
  switchPlatformPrices,
  takeBackReturn,
  trashOrRestore,
  turnSwitch,
  withdraw,
  withdrawInBulk,
];

export const DEEDS: readonly Deed[] = [...OFTEN, ...OFTEN, ...OFTEN, ...NOW_AND_THEN];
