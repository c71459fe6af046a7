import { textOfEscapedListHtml } from '#executor/platforms/rakuma/pages/rakumaListHtml.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';

const QUOTE = '(?:\\\\?"|&quot;)';
const ITEM_ID = new RegExp(`${QUOTE}item_id${QUOTE}\\s*:\\s*${QUOTE}(\\d+)${QUOTE}`);
const PRICE = new RegExp(`${QUOTE}price${QUOTE}\\s*:\\s*(\\d+)`);
const ITEM_NAME = new RegExp(`${QUOTE}item_name${QUOTE}\\s*:\\s*${QUOTE}`);
/** Of all control characters, JSON texts lack only those before the blank. */
const JSON_TEXT = /^((?:[ !#-[\]-\u{10ffff}]|\\(?:["\\/bfnrt]|u[0-9a-fA-F]{4}))*)"/u;

export function urlIdOfCard(piece: string): string | null {
  const itemPageHost = new URL(marketplaceOrigins().rakumaItemPage).host;
  for (const beginning of ['/transaction?item_id=', `${itemPageHost}/`, '/item/']) {
    for (const rest of piece.split(beginning).slice(1)) {
      const urlId = /^[0-9a-f]{16,}/.exec(rest)?.[0];
      if (urlId) return urlId;
    }
  }
  return null;
}

export function itemIdOfCard(piece: string): string | null {
  return ITEM_ID.exec(piece)?.[1] ?? null;
}

export function priceOfCard(piece: string): number | null {
  const price = PRICE.exec(piece)?.[1];
  return price === undefined ? null : Number(price);
}

export function firstImageOfCard(
  piece: string,
): { readonly url: string; readonly externalItemId: string } | null {
  const images = `${marketplaceOrigins().rakumaImage}/img/`;
  for (const [, url = ''] of piece.matchAll(/src=\\?"([^"\\]*)/g)) {
    const itemId = url.startsWith(images) && /^(\d+)\//.exec(url.slice(images.length))?.[1];
    if (itemId) return { url, externalItemId: itemId };
  }
  return null;
}

export function itemNameOfCard(piece: string): string | null {
  const key = ITEM_NAME.exec(piece);
  if (!key) return null;
  const text = textOfEscapedListHtml(piece.slice(key.index + key[0].length));
  const name = JSON_TEXT.exec(text)?.[1];
  return name === undefined ? null : JSON.parse(`"${name}"`);
}

export function draftOfCard(
  piece: string,
): { readonly draftUrlId: string; readonly title: string } | null {
  const draftUrlId = /\/drafts\/([0-9a-f]{16,})\/edit/.exec(piece)?.[1];
  const heading =
    /class=\\?["'][^"'>]*deal-item__heading\\?["'][^>]*>([\s\S]*?)<\\?\/h4/.exec(piece)?.[1] ?? '';
  return draftUrlId ? { draftUrlId, title: textOfEscapedListHtml(heading).trim() } : null;
}
