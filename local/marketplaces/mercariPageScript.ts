/**
 * What Mercari's pages keep in the browser: the mark of a login, an access token, and the key pair
 * that the token is bound to. Text, because it runs in the page; `isLoggedIn` is set before it.
 */
export const MERCARI_PAGE_SCRIPT = `
const answerOf = (request) =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
const base64UrlOf = (bytes) =>
  btoa(String.fromCharCode(...new Uint8Array(bytes)))
    .replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '');

async function readOrMakeKeyPair() {
  const opening = indexedDB.open('auth', 1);
  opening.onupgradeneeded = () => opening.result.createObjectStore('keys');
  const database = await answerOf(opening);
  const kept = await answerOf(database.transaction('keys').objectStore('keys').get('dpop'));
  if (kept) return kept;
  const made = await crypto.subtle.generateKey(
    { name: 'ECDSA', namedCurve: 'P-256' }, false, ['sign', 'verify'],
  );
  const store = database.transaction('keys', 'readwrite').objectStore('keys');
  await answerOf(store.put(made, 'dpop'));
  return made;
}

async function requestAccessToken() {
  const { publicKey, privateKey } = await readOrMakeKeyPair();
  const { kty, crv, x, y } = await crypto.subtle.exportKey('jwk', publicKey);
  const parts = [
    { typ: 'dpop+jwt', alg: 'ES256', jwk: { kty, crv, x, y } },
    {
      jti: crypto.randomUUID(),
      iat: Math.floor(Date.now() / 1000),
      htm: 'POST',
      htu: location.origin + '/token',
    },
  ];
  const signedText = parts
    .map((part) => base64UrlOf(new TextEncoder().encode(JSON.stringify(part))))
    .join('.');
  const signature = await crypto.subtle.sign(
    { name: 'ECDSA', hash: 'SHA-256' }, privateKey, new TextEncoder().encode(signedText),
  );
  const dpop = signedText + '.' + base64UrlOf(signature);
  const answer = await fetch('/token', { method: 'POST', headers: { dpop } });
  if (!answer.ok) throw new Error(await answer.text());
  return answer.json();
}

if (!isLoggedIn) {
  localStorage.removeItem('signIn');
  localStorage.removeItem('authTokenData');
} else {
  localStorage.setItem('signIn', 'true');
  if (location.pathname === '/mypage' || !localStorage.getItem('authTokenData')) {
    localStorage.setItem('authTokenData', JSON.stringify(await requestAccessToken()));
  }
}
`;
