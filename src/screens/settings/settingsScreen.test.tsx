import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import { draw } from '#renderer/testing/draw.tsx';
import { AttentionKind } from '#screens/catalogue/attentions/attentionKinds.ts';
import { LoginReportedAccountQuestions } from '#screens/catalogue/platformLogins/loginReportedAccountQuestions.ts';
import { PlatformAccountState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { Attention } from '#screens/catalogue/product/productDetail.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import {
  confirmStoreSnapshot,
  settleConfirmation,
} from '#screens/kit/confirmDialog/confirmDialog.ts';
import { createScriptedScreenPort } from '#screens/kit/samples/scriptedScreenPort.ts';
import type { ProductListReadingPort } from '#screens/server/productList/productListServer.ts';
import { AccountRelinquishmentAction } from './otherOperations/AccountRelinquishmentAction.tsx';
import type { RelinquishmentAnswer } from './platforms/accountRelinquishment.ts';
import { SettingsScreenPage } from './SettingsScreenPage.tsx';
import { sampleSelectedPlatform, sampleSellerSettings } from './sampleSellerSettings.ts';
import { doneWith, SAMPLE_NOW, sampleSettingsPorts } from './sampleSettingsScreen.ts';
import type { SettingsScreenPorts } from './settingsScreenPorts.ts';

const DONE: ServerAnswer<null> = { kind: ServerAnswerKind.DONE, doneBody: null };
const NOT_REACHED = { kind: ServerAnswerKind.NOT_REACHED } as const;

async function openPage(
  readSellerSettings: () => Promise<ServerAnswer<SellerSettings>>,
  serverScript: Partial<SettingsScreenPorts['serverPort']>,
  ...lineNames: readonly RegExp[]
) {
  await page.viewport(1280, 800);
  draw(<SettingsScreenPage ports={sampleSettingsPorts(readSellerSettings, serverScript)} />);
  for (const name of lineNames) await page.getByRole('link', { name }).click();
}

test('a reading that fails takes away neither a typed greeting nor what was saved', async () => {
  const read = vi.fn(async (): Promise<ServerAnswer<SellerSettings>> => NOT_REACHED);
  read.mockResolvedValueOnce(doneWith(sampleSellerSettings()));
  const editSellerCommonSettings = vi.fn(async (): Promise<ServerAnswer<null>> => DONE);
  await openPage(read, { editSellerCommonSettings }, /出品の既定値/);
  const greeting = page.getByRole('textbox', { name: '購入のあいさつ' });
  await greeting.fill('ありがとうございます。');
  const warningSwitch = page.getByRole('switch', { name: /フリマの警告/ });
  await warningSwitch.click();
  await expect.element(page.getByRole('button', { name: '再読み込み' })).toBeVisible();
  await expect.element(warningSwitch).toBeChecked();
  await expect.element(greeting).toHaveValue('ありがとうございます。');

  const saveButton = page.getByRole('button', { name: '購入のあいさつを保存' });
  await saveButton.click();
  await expect.element(saveButton).toBeDisabled();
  expect(editSellerCommonSettings.mock.calls).toEqual([
    [{ shouldAcceptPlatformWarnings: true }, expect.anything()],
    [{ purchaseGreeting: 'ありがとうございます。' }, expect.anything()],
  ]);
});

test('after a lost answer the greeting from before can be saved', async () => {
  const { sellerCommonSettings, ...others } = sampleSellerSettings();
  const read = vi.fn(async (): Promise<ServerAnswer<SellerSettings>> => NOT_REACHED);
  read.mockResolvedValueOnce(
    doneWith({
      ...others,
      sellerCommonSettings: { ...sellerCommonSettings, purchaseGreeting: '前' },
    }),
  );
  const editSellerCommonSettings = vi.fn(async (): Promise<ServerAnswer<null>> => DONE);
  editSellerCommonSettings.mockResolvedValueOnce(NOT_REACHED);
  await openPage(read, { editSellerCommonSettings }, /出品の既定値/);
  const greeting = page.getByRole('textbox', { name: '購入のあいさつ' });
  for (const text of ['後', '前']) {
    await greeting.fill(text);
    await page.getByRole('button', { name: '購入のあいさつを保存' }).click();
  }
  await expect
    .poll(() => editSellerCommonSettings)
    .toHaveBeenLastCalledWith({ purchaseGreeting: '前' }, expect.anything());
});

test('what was changed by a request whose answer got lost shows by itself', async () => {
  const read = vi.fn(async () => doneWith(sampleSellerSettings({ isPlatformPriceEnabled: true })));
  read.mockResolvedValueOnce(doneWith(sampleSellerSettings()));
  await openPage(read, { switchPlatformPrice: async () => NOT_REACHED }, /^価格/);
  const platformPrices = page.getByRole('checkbox', { name: 'フリマ別価格を使う' });
  await platformPrices.click();
  await expect.element(platformPrices).toBeChecked();
});

test('once another PC has become the main one, this one can be chosen again', async () => {
  const mainPc = (deviceId: string) => ({
    platformOperatingDevice: {
      deviceId,
      deviceName: '店の PC',
      lastContactedAt: SAMPLE_NOW,
      isStopped: false,
    },
  });
  const read = vi.fn(async () => doneWith(sampleSellerSettings(mainPc('other'))));
  read.mockResolvedValueOnce(doneWith(sampleSellerSettings(mainPc('this-pc'))));
  const loggedInAccountPort = new LoginReportedAccountQuestions();
  const platformCode = 'RAKUMA';
  loggedInAccountPort.rememberLoginReport({ platformCode, loginStatus: LoginStatus.LOGGED_IN });
  await page.viewport(1280, 800);
  draw(<SettingsScreenPage ports={{ ...sampleSettingsPorts(read), loggedInAccountPort }} />);
  await page.getByRole('link', { name: /^メイン PC/ }).click();
  const choice = page.getByRole('button', { name: 'この PC をメイン PC にする' });
  await expect.element(choice).not.toBeInTheDocument();
  loggedInAccountPort.rememberLoginReport({ platformCode, loginStatus: null });
  await expect.element(choice).toBeVisible();
});

test('a phone tells of the logins that the server misses, and of no others', async () => {
  const settings = sampleSellerSettings({
    selectedPlatforms: [
      sampleSelectedPlatform('MERCARI', 'メルカリ', 1),
      sampleSelectedPlatform('RAKUMA', 'ラクマ', 2),
    ],
    platformAccounts: ['MERCARI', 'RAKUMA'].map((platformCode, platformAccountId) => ({
      platformAccountId,
      platformCode,
      accountState: PlatformAccountState.IN_USE,
      externalAccountId: 'shop',
      displayName: '本店',
    })),
  });
  const attention = { kind: AttentionKind.WAITING_FOR_LOGIN, platformAccountId: 1 } as Attention; // no more is read
  const productListPort = createScriptedScreenPort<ProductListReadingPort>({
    readProductList: async () =>
      doneWith({
        products: [],
        totalCount: 0,
        priceColumnPlatformCode: null,
        sellerAttentions: [attention],
      }),
  });
  const ports = { ...sampleSettingsPorts(async () => doneWith(settings)), productListPort };
  await page.viewport(1280, 800);
  draw(<SettingsScreenPage ports={ports} />);
  await page.getByRole('link', { name: /ラクマにログインが必要です/ }).click();
  await expect.element(page.getByRole('link', { name: /メルカリ 本店/ })).toBeVisible();
  await page.getByRole('link', { name: /ラクマ ログインが必要です/ }).click();
  await expect.element(page.getByText('ログインが必要です', { exact: true }).first()).toBeVisible();
  await expect.element(page.getByText('ログイン済み')).not.toBeInTheDocument();
});

test('a payer that the default shipping method can not take is saved without the method', async () => {
  const withDefaults = (defaultListingFields: Readonly<Record<string, unknown>>) =>
    doneWith(
      sampleSellerSettings({
        selectedPlatforms: [
          sampleSelectedPlatform('MERCARI', 'メルカリ', 1, { defaultListingFields }),
        ],
      }),
    );
  const editSellerPlatformShipping = vi.fn(async (): Promise<ServerAnswer<null>> => DONE);
  editSellerPlatformShipping.mockResolvedValueOnce({
    kind: ServerAnswerKind.REFUSED,
    refusalReason: 'SHIPPING_METHOD_NOT_USABLE_WITH_PAYER',
    errorNumber: 'E-1',
  });
  const read = vi.fn(async (): Promise<ServerAnswer<SellerSettings>> => NOT_REACHED);
  read.mockResolvedValueOnce(withDefaults({ ship_method: 'anonymous' }));
  // Another device has set the brand since.
  read.mockResolvedValueOnce(withDefaults({ ship_method: 'anonymous', brand: '5' }));
  await openPage(read, { editSellerPlatformShipping }, /^メルカリ/);
  await expect.element(page.getByRole('button', { name: '配送方法 匿名配送' })).toBeVisible();
  await page.getByRole('button', { name: /メルカリの送料の負担/ }).click();
  await page.getByRole('option', { name: /着払い/ }).click();
  await expect.element(page.getByRole('button', { name: '配送方法 決めていません' })).toBeVisible();
  await expect
    .element(page.getByText(/着払いにしたため、配送方法の選択を外しました/))
    .toBeVisible();
  const edit = { platformCode: 'MERCARI', defaultShippingPayer: 'BUYER' };
  expect(editSellerPlatformShipping.mock.calls).toEqual([
    [edit, expect.anything()],
    [{ ...edit, defaultListingFields: { brand: '5' } }, expect.anything()],
  ]);
});

test('a default that another device has set since survives a choice, though its page has gone', async () => {
  const withDefaults = (defaultListingFields: Readonly<Record<string, unknown>>) =>
    doneWith(
      sampleSellerSettings({
        selectedPlatforms: [
          sampleSelectedPlatform('YAHOO_AUCTION', 'ヤフオク', 1, { defaultListingFields }),
        ],
      }),
    );
  const readingAfterChoice = Promise.withResolvers<ServerAnswer<SellerSettings>>();
  const read = vi.fn(() => readingAfterChoice.promise);
  read.mockResolvedValueOnce(withDefaults({}));
  const editSellerPlatformPreference = vi.fn(async (): Promise<ServerAnswer<null>> => DONE);
  await openPage(read, { editSellerPlatformPreference }, /^ヤフオク/);
  const returns = page.getByRole('checkbox', { name: '返品を受け付ける' });
  await returns.click();
  await page.getByRole('link', { name: /^メイン PC/ }).click();
  await expect.element(returns).not.toBeInTheDocument();
  readingAfterChoice.resolve(withDefaults({ period_days: '3' }));
  await expect
    .poll(() => editSellerPlatformPreference)
    .toHaveBeenCalledExactlyOnceWith(
      {
        platformCode: 'YAHOO_AUCTION',
        defaultListingFields: { period_days: '3', return_policy: true },
      },
      expect.anything(),
    );
});

test('no default is changed while nobody can tell what another device has set beside it', async () => {
  const selectedPlatforms = [sampleSelectedPlatform('YAHOO_AUCTION', 'ヤフオク', 1)];
  const read = vi.fn(async (): Promise<ServerAnswer<SellerSettings>> => NOT_REACHED);
  read.mockResolvedValueOnce(doneWith(sampleSellerSettings({ selectedPlatforms })));
  const editSellerPlatformPreference = vi.fn(async (): Promise<ServerAnswer<null>> => DONE);
  await openPage(read, { editSellerPlatformPreference }, /^ヤフオク/);
  const returns = page.getByRole('checkbox', { name: '返品を受け付ける' });
  await returns.click();
  const section = page.getByRole('region', { name: 'ヤフオク' });
  await expect.element(section.getByText(/接続できませんでした/)).toBeVisible();
  await expect.element(returns).not.toBeChecked();
  expect(editSellerPlatformPreference).not.toHaveBeenCalled();
});

test('a typed default stays in its window until it is saved', async () => {
  const settings = sampleSellerSettings({
    selectedPlatforms: [sampleSelectedPlatform('YAHOO_AUCTION', 'ヤフオク', 1)],
  });
  const editSellerPlatformPreference = vi.fn(async (): Promise<ServerAnswer<null>> => DONE);
  editSellerPlatformPreference.mockResolvedValueOnce(NOT_REACHED);
  const read = async () => doneWith(settings);
  await openPage(read, { editSellerPlatformPreference }, /^ヤフオク/);
  await page.getByRole('button', { name: /配送方法の名前/ }).click();
  const text = page.getByRole('textbox');
  await text.fill('宅配便');
  const save = page.getByRole('dialog').getByRole('button', { name: '保存' });
  await save.click();
  await expect.element(page.getByRole('dialog').getByRole('alert')).toBeVisible();
  await expect.element(text).toHaveValue('宅配便');
  await save.click();
  await expect.element(text).not.toBeInTheDocument();
});

test('an account is given up with the number of greetings that the seller has confirmed', async () => {
  const refusal = (refusalReason: string, unsentPurchaseGreetingCount: number) =>
    ({
      kind: ServerAnswerKind.REFUSED,
      refusalReason,
      errorNumber: 'E-1',
      unsentPurchaseGreetingCount,
    }) as const;
  const relinquishPlatformAccount = vi.fn(
    async (): Promise<RelinquishmentAnswer> => ({ kind: ServerAnswerKind.DONE, doneBody: null }),
  );
  relinquishPlatformAccount
    .mockResolvedValueOnce(refusal('RELINQUISHMENT_NOT_CONFIRMED', 0))
    .mockResolvedValueOnce(refusal('UNSENT_PURCHASE_GREETING_COUNT_CHANGED', 3));
  const onChanged = vi.fn();
  draw(
    <ul>
      <AccountRelinquishmentAction
        serverPort={{ relinquishPlatformAccount }}
        target={{
          platformAccountId: 7,
          relinquishedAccount: { platformName: 'メルカリ', accountText: '本店' },
        }}
        description=""
        onChanged={onChanged}
      />
    </ul>,
  );
  await page.getByRole('button').click();
  const question = () => JSON.stringify(confirmStoreSnapshot());
  await expect.poll(question).toContain('出品はフリマに残ります');
  expect(question()).not.toContain('件あります');
  settleConfirmation(true);
  await expect.poll(question).toContain('購入のあいさつが 3 件あります');
  settleConfirmation(true);
  await expect.poll(() => onChanged).toHaveBeenCalledOnce();
  expect(relinquishPlatformAccount.mock.calls).toEqual([
    [7, null],
    [7, 0],
    [7, 3],
  ]);
});
