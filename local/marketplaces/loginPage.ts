import { MARKETPLACE_OWNERS } from './demoAccount.ts';
import { type MarketplaceAnswer, page } from './marketplaceRoutes.ts';

/** The form goes to the address that the page itself has, so that its query comes along. */
export function loginPage(title: string, hasFailed = false): MarketplaceAnswer {
  return page(
    `${title}にログイン`,
    `<h1>${title}にログイン</h1>
    ${hasFailed ? '<p role="alert">メールアドレスかパスワードが違います。</p>' : ''}
    <form method="post">
      ${MARKETPLACE_OWNERS.map(ownerButton).join('')}
      <p>または:
      <p><label>メールアドレス<br>
        <input name="mailAddress" type="email" autocomplete="username" required></label>
      <p><label>パスワード<br>
        <input name="password" type="password" autocomplete="current-password" required></label>
      <p><button>ログイン</button>
    </form>`,
    hasFailed ? 401 : 200,
  );
}

/** Fills the login in and sends it. */
const ownerButton = (owner: (typeof MARKETPLACE_OWNERS)[number]): string =>
  `<p><button type="button" onclick="form.mailAddress.value = '${owner.mailAddress}';
      form.password.value = '${owner.password}'; form.submit()">
    ${owner.displayName}（${owner.mailAddress}）でログイン</button>`;
