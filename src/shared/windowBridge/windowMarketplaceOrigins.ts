import { marketplaceOriginsOf } from '#shared/marketplaceOrigins.ts';
import { windowBridge } from './windowBridge.ts';

/** The marketplaces' addresses in this window, which hold for as long as it is open. */
export const WINDOW_MARKETPLACE_ORIGINS = marketplaceOriginsOf(windowBridge().marketplaceOrigins);
