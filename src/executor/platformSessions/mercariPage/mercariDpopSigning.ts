import { evaluateInMercariPage, type MercariPageBrowser } from './mercariPageEvaluation.ts';

type MercariPublicJwk = { readonly xCoordinate: string; readonly yCoordinate: string };

type ProofClaims = {
  readonly proofId: string;
  readonly issuedAt: Date;
  readonly method: string;
  readonly url: string;
};

/**
 * Proofs of possession (RFC 9449) with the key that the Mercari page made for its sign-in. They are
 * made inside the page: the private key never leaves it.
 */
export class MercariDpopSigning {
  readonly #browser: MercariPageBrowser;
  /** Where the page keeps the key; only the page reads it. */
  #keyPlace: unknown = null;

  constructor(browser: MercariPageBrowser) {
    this.#browser = browser;
  }

  /** Null while the page has no key yet, or cannot tell. */
  async readPublicJwk(): Promise<MercariPublicJwk | null> {
    try {
      const jwk = await evaluateInMercariPage(this.#browser, READ_PUBLIC_JWK);
      const { x, y }: Readonly<Record<string, unknown>> = Object(jwk);
      return typeof x === 'string' && typeof y === 'string'
        ? { xCoordinate: x, yCoordinate: y }
        : null;
    } catch {
      return null;
    }
  }

  /** Null when the page has no key. Fails when the page cannot be asked. */
  async signProof({ proofId, issuedAt, method, url }: ProofClaims): Promise<string | null> {
    const { origin, pathname } = new URL(url);
    const claims = {
      jti: proofId,
      iat: Math.floor(issuedAt.getTime() / 1000),
      htm: method,
      htu: `${origin}${pathname}`,
    };
    const { proof, place }: Readonly<Record<string, unknown>> = Object(
      await evaluateInMercariPage(this.#browser, SIGN_PROOF, {
        claims,
        lastPlace: this.#keyPlace,
      }),
    );
    this.#keyPlace = place ?? null;
    return typeof proof === 'string' ? proof : null;
  }
}

/**
 * Text of a function that gives the EC P-256 key pairs of the page's own storage, in its order and up to
 * the limit, each with its place. The page may store a lot, so records are read one by one, and the place
 * of the last time comes first.
 */
export const KEY_PAIRS_IN_PAGE = `
async (limit, lastPlace) => {
  const answerOf = (request) =>
    new Promise((resolve, reject) => {
      request.onsuccess = () => resolve(request.result);
      request.onerror = () => reject(request.error);
    });
  const isSigningKey = (value) =>
    value instanceof CryptoKey &&
    value.algorithm.name === 'ECDSA' &&
    value.algorithm.namedCurve === 'P-256';
  const keyPairsIn = (value, depth) => {
    if (typeof value !== 'object' || value === null || ArrayBuffer.isView(value)) return [];
    if (isSigningKey(value.privateKey) && isSigningKey(value.publicKey)) return [value];
    return depth === 0 ? [] : Object.values(value).flatMap((one) => keyPairsIn(one, depth - 1));
  };

  const found = [];
  const search = async (databaseName, isSearched, keySought) => {
    const database = await answerOf(indexedDB.open(databaseName));
    try {
      for (const storeName of [...database.objectStoreNames].filter(isSearched)) {
        const store = database.transaction(storeName).objectStore(storeName);
        const reading = store.openCursor(keySought);
        for (let record = await answerOf(reading); record; record = await answerOf(reading)) {
          const key = record.primaryKey;
          // Dates and bytes are keys as well, but would not come back as they are.
          const place = typeof key === 'object' ? null : { databaseName, storeName, key };
          found.push(...keyPairsIn(record.value, 4).map((keyPair) => ({ keyPair, place })));
          if (found.length >= limit) return;
          record.continue();
        }
      }
    } finally {
      database.close();
    }
  };
  const names = (await indexedDB.databases()).map(({ name }) => name);
  if (lastPlace && names.includes(lastPlace.databaseName)) {
    const { databaseName, storeName, key } = lastPlace;
    await search(databaseName, (name) => name === storeName, key);
  }
  for (const name of names) {
    if (found.length < limit) await search(name, () => true);
  }
  return found.slice(0, limit);
}`;

const READ_PUBLIC_JWK = `
async () => {
  const [found] = await (${KEY_PAIRS_IN_PAGE})(1);
  return found ? crypto.subtle.exportKey('jwk', found.keyPair.publicKey) : null;
}`;

const SIGN_PROOF = `
async ({ claims, lastPlace }) => {
  const [found] = await (${KEY_PAIRS_IN_PAGE})(1, lastPlace);
  if (!found) return null;
  const { keyPair, place } = found;

  const bytesOf = (text) => new TextEncoder().encode(text);
  const base64UrlOf = (bytes) =>
    btoa(String.fromCharCode(...bytes))
      .replaceAll('+', '-')
      .replaceAll('/', '_')
      .replaceAll('=', '');

  const { kty, crv, x, y } = await crypto.subtle.exportKey('jwk', keyPair.publicKey);
  const header = { typ: 'dpop+jwt', alg: 'ES256', jwk: { kty, crv, x, y } };
  const signedText = [header, claims]
    .map((part) => base64UrlOf(bytesOf(JSON.stringify(part))))
    .join('.');
  const signature = await crypto.subtle.sign(
    { name: 'ECDSA', hash: 'SHA-256' },
    keyPair.privateKey,
    bytesOf(signedText),
  );
  return { proof: signedText + '.' + base64UrlOf(new Uint8Array(signature)), place };
}`;
