import { createHash, type JsonWebKey, type webcrypto } from 'node:crypto';

const { subtle } = crypto;

const LONGEST_AGE_SECONDS = 60;

export type ProvenRequest = {
  readonly method: string;
  readonly address: URL;
  readonly proof: string | readonly string[] | undefined;
  /** With which the proof is sent, if any. */
  readonly accessToken: string | null;
  /** Where a test has moved the clock. */
  readonly now?: Date;
};

export class ProofFault extends Error {}

/** Checks proofs as RFC 9449, section 4.3, has a server do it. */
export class ProofChecks {
  readonly #usedProofIds = new Set<unknown>();

  /** The thumbprint of the key that signed. Fails with a `ProofFault`. */
  async readKeyThumbprint(request: ProvenRequest): Promise<string> {
    const { proof, method, address, accessToken, now = new Date() } = request;
    require(typeof proof === 'string', 'there is not exactly one proof');
    // Node.js reads other forms of base64 as well, which no marketplace does.
    require(/^[\w-]+\.[\w-]+\.[\w-]+$/.test(proof), 'the proof is no signed JWT');
    const [headerText = '', claimsText = '', signatureText = ''] = proof.split('.');
    const { typ, alg, jwk } = recordIn(headerText);
    require(typ === 'dpop+jwt', 'the type is not "dpop+jwt"');
    require(alg === 'ES256', 'the algorithm is not "ES256"');
    const key = publicKeyOf(jwk);
    const isSigned = await subtle.verify(
      { name: 'ECDSA', hash: 'SHA-256' },
      await subtle.importKey('jwk', key, { name: 'ECDSA', namedCurve: 'P-256' }, false, ['verify']),
      Buffer.from(signatureText, 'base64url'),
      Buffer.from(`${headerText}.${claimsText}`),
    );
    require(isSigned, 'the signature is wrong');

    const { jti, htm, htu, iat, ath } = recordIn(claimsText);
    require(htm === method, 'the method is another one');
    require(htu === `${address.origin}${address.pathname}`, 'the address is another one');
    const age = typeof iat === 'number' ? Math.abs(now.getTime() / 1000 - iat) : Number.NaN;
    require(age <= LONGEST_AGE_SECONDS, 'the time is not now');
    // The marketplace's own page leaves the token's digest out.
    require(ath === undefined || ath === digestOf(accessToken ?? ''), 'the token is another one');
    require(typeof jti === 'string' && jti !== '', 'the proof has no id');
    require(!this.#usedProofIds.has(jti), 'the proof was used before');
    this.#usedProofIds.add(jti);
    const { crv, kty, x, y } = key;
    return digestOf(JSON.stringify({ crv, kty, x, y }));
  }
}

function require(isRight: boolean, fault: string): asserts isRight {
  if (!isRight) throw new ProofFault(fault);
}

function recordIn(base64Text: string): Record<string, unknown> {
  try {
    return Object(JSON.parse(Buffer.from(base64Text, 'base64url').toString()));
  } catch {
    throw new ProofFault('the proof holds no JSON');
  }
}

function publicKeyOf(jwk: unknown): webcrypto.JsonWebKey {
  const { kty, crv, x, y, d }: JsonWebKey = Object(jwk);
  require(kty === 'EC' && crv === 'P-256', 'the key is no P-256 key');
  require(typeof x === 'string' && typeof y === 'string', 'the key is not whole');
  require(d === undefined, 'the private key left the page');
  return { kty, crv, x, y };
}

function digestOf(text: string): string {
  return createHash('sha256').update(text).digest('base64url');
}
