import { type MarketplaceAnswer, page } from './marketplaceRoutes.ts';

/** The form goes to the address that the page itself has, so that its query comes along. */
export function loginPage(title: string, hasFailed = false): MarketplaceAnswer {
  return page(
    `${title}にログイン`,
    `${hasFailed ? '<p role="alert">メールアドレスかパスワードが違います。</p>' : ''}
    <form method="post">
      <label>メールアドレス <input name="mailAddress" type="email" autocomplete="username"></label>
      <label>パスワード <input name="password" type="password" autocomplete="current-password"></label>
      <button>ログイン</button>
    </form>`,
    hasFailed ? 401 : 200,
  );
}
