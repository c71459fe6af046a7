import { isDevelopmentBundle } from '#shared/developmentBundle.ts';

export enum DevelopmentOnlyPagePath {
  SCREEN_SAMPLES = '/screen-samples',
  MERCARI_SHOPS_DEBUG = '/mercari-shops-debug',
  YAHOO_AUCTION_DEBUG = '/yahoo-auction-debug',
  MERCARI_ATTRIBUTES_CRAWL = '/mercari-attributes-crawl',
  MERCARI_SHOPS_CATEGORY_CRAWL = '/mercari-shops-category-crawl',
  LISTING_SCREEN_SLICE = '/listing-screen',
}

export function isPageOpenableInBundle(
  pagePath: string,
  environmentName: string | undefined,
): boolean {
  return isDevelopmentBundle(environmentName) || !isDevelopmentOnly(pagePath);
}

function isDevelopmentOnly(pagePath: string): boolean {
  return Object.values(DevelopmentOnlyPagePath).some(
    (path) => pagePath === path || pagePath.startsWith(`${path}/`),
  );
}
