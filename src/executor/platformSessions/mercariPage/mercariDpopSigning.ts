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
    const proof = await evaluateInMercariPage(this.#browser, SIGN_PROOF, {
      jti: proofId,
      iat: Math.floor(issuedAt.getTime() / 1000),
      htm: method,
      htu: `${origin}${pathname}`,
    });
    return typeof proof === 'string' ? proof : null;
  }
}

/** Text of a function that gives the EC P-256 key pairs of the page's own storage, in its order. */
export const KEY_PAIRS_IN_PAGE = `
async () => {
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

  const keyPairs = [];
  for (const { name } of await indexedDB.databases()) {
    const database = await answerOf(indexedDB.open(name));
    try {
      for (const storeName of database.objectStoreNames) {
        const store = database.transaction(storeName).objectStore(storeName);
        keyPairs.push(...keyPairsIn(await answerOf(store.getAll()), 4));
      }
    } finally {
      database.close();
    }
  }
  return keyPairs;
}`;

const READ_PUBLIC_JWK = `
async () => {
  const [keyPair] = await (${KEY_PAIRS_IN_PAGE})();
  return keyPair ? crypto.subtle.exportKey('jwk', keyPair.publicKey) : null;
}`;

const SIGN_PROOF = `
async (claims) => {
  const [keyPair] = await (${KEY_PAIRS_IN_PAGE})();
  if (!keyPair) return null;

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
  return signedText + '.' + base64UrlOf(new Uint8Array(signature));
}`;
