import { expect, test } from 'vitest';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import {
  csrfTokenOf,
  isDraftDeletionAccepted,
  isItemDeletionAccepted,
  sessionAccountOf,
} from './rakumaAccountPages.ts';
import {
  publicItemPageStateAfterEndingOf,
  publicItemPageStateOf,
  shippingReadFromPublicItemPage,
  unreadShippingClueOf,
} from './rakumaPublicItemPage.ts';

const BUYING = '<a class="btn btn_buy" href="/buy">購入に進む</a>';
const SOLD = '<span class="type-modal__contents--button--sold">SOLD OUT</span>';
const availability = (text: string) => `<meta content="${text}" property="product:availability">`;

test.each([
  ['a page on sale', `${availability('in stock')}${BUYING}`, 'OPEN', 'OPEN'],
  ['a sold page', `${availability('out of stock')}${SOLD}`, 'SOLD', 'SOLD'],
  ['both marks', `${availability('in stock')}${BUYING}${SOLD}`, 'UNCLEAR', 'UNCLEAR'],
  ['marks that disagree with the stock', `${availability('in stock')}${SOLD}`, 'SOLD', 'UNCLEAR'],
  ['a text that only mentions buying', '<p>購入に進む</p>', 'OPEN', 'UNCLEAR'],
  [
    'a sold page with the words of the button in its description',
    `${availability('out of stock')}${SOLD}<p>コメントなしで購入に進むでどうぞ</p>`,
    'SOLD',
    'SOLD',
  ],
  [
    'a page on sale with a comment about another one',
    `${availability('in stock')}${BUYING}<p>前のはSOLD OUTでした</p>`,
    'OPEN',
    'OPEN',
  ],
  ['another page', '<html></html>', 'UNCLEAR', 'UNCLEAR'],
])('the state of %s', (_, html, state, stateAfterEnding) => {
  expect(publicItemPageStateOf(html)).toBe(state);
  expect(publicItemPageStateAfterEndingOf(html)).toBe(stateAfterEnding);
});

test('reads the shipping that a page shows once, and names the rest', () => {
  const row = (heading: string, text: string) =>
    `<tr><th>${heading}</th><td><span>${text}</span></td></tr>`;
  const html = `<table class="item__details">${row('配送料の負担', '送料込')}
    ${row('発送日の目安', '支払い後、2～3日で発送')}${row('発送元の地域', '東京都')}</table>`;
  const shipping = { payer: 'SELLER', duration: 'WITHIN_2_3_DAYS', originPrefecture: 'TOKYO' };
  expect(shippingReadFromPublicItemPage(html)).toEqual(shipping);
  const twice = html.replace('</table>', `${row('発送元の地域', '大阪府')}</table>`);
  const read = shippingReadFromPublicItemPage(twice);
  expect(read).toEqual({ ...shipping, originPrefecture: null });
  expect(unreadShippingClueOf(read)).toMatch(/: 発送元（見出し「発送元の地域」）$/);
});

test('reads whose login it is and the token of a page', () => {
  const html = `<meta name="csrf-token" content="a+b&#x3D;="><div><div class="user-item">
    <img class="icon"><img class="img-user-icon" alt="花子 &amp; <太郎>"></div></div>
    <script>{"eventData": {"user_id": "123"}}</script>`;
  expect(csrfTokenOf(html)).toBe('a+b==');
  expect(sessionAccountOf(html)).toEqual({
    externalAccountId: '123',
    displayName: '花子 & <太郎>',
  });
  expect(sessionAccountOf(html.replace(/alt=".*?"/, ''))).toBeNull();
  expect(csrfTokenOf('<meta name="csrf-token" content="">')).toBeNull();
});

test.each([
  [302, '/sell', true, false],
  [302, '/sell?error=1', false, false],
  [200, '/sell', false, false],
  [302, `${marketplaceOrigins().rakumaWeb}/draft#after-selling`, false, true],
  [302, '/', false, false],
  [302, null, false, false],
])('a deletion answered %i %s', (status, location, isItemDeleted, isDraftDeleted) => {
  expect(isItemDeletionAccepted(status, location)).toBe(isItemDeleted);
  expect(isDraftDeletionAccepted(status, location)).toBe(isDraftDeleted);
});
