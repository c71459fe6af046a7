import { DEMO_ACCOUNT, MARKETPLACE_OWNERS } from './demoAccount.ts';
import { type MarketplaceAnswer, page } from './marketplaceRoutes.ts';

/** The form goes to the address that the page itself has, so that its query comes along. */
export function loginPage(title: string, hasFailed = false): MarketplaceAnswer {
  const { mailAddress, password } = DEMO_ACCOUNT;
  return page(
    `${title}にログイン`,
    `<h1>${title}にログイン</h1>
    ${hasFailed ? '<p role="alert">メールアドレスかパスワードが違います。</p>' : ''}
    <form method="post">
      <p><label>メールアドレス<br>
        <input name="mailAddress" type="email" autocomplete="username" value="${mailAddress}"></label>
      <p><label>パスワード<br>
        <input name="password" type="password" autocomplete="current-password" value="${password}"></label>
      <p><button>ログイン</button>
      <p>または:
      ${MARKETPLACE_OWNERS.map(ownerButton).join('')}
    </form>`,
    hasFailed ? 401 : 200,
  );
}

/** Fills the login in and sends it. */
const ownerButton = (owner: (typeof MARKETPLACE_OWNERS)[number]): string =>
  `<p><button onclick="form.mailAddress.value = '${owner.mailAddress}'; form.password.value = '${owner.password}'">
    ${owner.displayName}（${owner.mailAddress}）でログイン</button>`;
