import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { ProofChecks } from './proofOfPossession.ts';

const address = new URL('https://api.example/users/get?id=1');
const claims = () => ({
  jti: randomUUID(),
  iat: Math.floor(Date.now() / 1000),
  htm: 'GET',
  htu: 'https://api.example/users/get',
});

async function signedProof(changes: { readonly header?: object; readonly claims?: object }) {
  const { publicKey, privateKey } = await crypto.subtle.generateKey(
    { name: 'ECDSA', namedCurve: 'P-256' },
    true,
    ['sign', 'verify'],
  );
  const { kty, crv, x, y } = await crypto.subtle.exportKey('jwk', publicKey);
  const header = { typ: 'dpop+jwt', alg: 'ES256', jwk: { kty, crv, x, y }, ...changes.header };
  const signedText = [header, { ...claims(), ...changes.claims }]
    .map((part) => Buffer.from(JSON.stringify(part)).toString('base64url'))
    .join('.');
  const signature = await crypto.subtle.sign(
    { name: 'ECDSA', hash: 'SHA-256' },
    privateKey,
    Buffer.from(signedText),
  );
  return `${signedText}.${Buffer.from(signature).toString('base64url')}`;
}

const check = (proof: string, checks = new ProofChecks()) =>
  checks.readKeyThumbprint({ method: 'GET', address, proof, accessToken: 'token' });

test('a proof is taken once', async () => {
  const proof = await signedProof({});
  const checks = new ProofChecks();
  expect(await check(proof, checks)).toMatch(/^[\w-]{43}$/);
  await expect(check(proof, checks)).rejects.toThrow('used before');
});

test.each([
  ['type', { header: { typ: 'JWT' } }],
  ['algorithm', { header: { alg: 'none' } }],
  ['method', { claims: { htm: 'POST' } }],
  ['address', { claims: { htu: address.href } }],
  ['time', { claims: { iat: Math.floor(Date.now() / 1000) - 600 } }],
  ['time', { claims: { iat: undefined } }],
  ['id', { claims: { jti: undefined } }],
  ['token', { claims: { ath: 'another' } }],
])('a proof is refused for its %s', async (fault, changes) => {
  await expect(check(await signedProof(changes))).rejects.toThrow(fault);
});

test('a proof is refused when its base64 is not that of addresses', async () => {
  const proof = await signedProof({});
  await expect(check(`${proof}=`)).rejects.toThrow('no signed JWT');
});

test('a proof is refused when another key signed it', async () => {
  const [header] = (await signedProof({})).split('.');
  const [, ...signedPart] = (await signedProof({})).split('.');
  await expect(check([header, ...signedPart].join('.'))).rejects.toThrow('signature');
});
