import { DEMO_ACCOUNT } from '#local/marketplaces/demoAccount.ts';
import { platformCode } from '../listings/listing.ts';
import { contentTemplatesOf } from '../seller/contentTemplates.ts';
import { addPlatformAccount } from '../seller/platformAccounts.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { newId, type ServerState, sellerOf } from '../sellerState.ts';

/** The shop's accounts are those of the marketplaces on this machine. */
export function putPlatformAccounts(state: ServerState): void {
  const seller = sellerOf(state);
  const { accountId: externalAccountId, displayName } = DEMO_ACCOUNT;
  for (const code of platformCode.options) {
    addPlatformAccount({ seller, state }, { platformCode: code, externalAccountId, displayName });
  }
}

/** What the shop has settled once and for all. */
export function putSellerSettings(state: ServerState): void {
  const seller = sellerOf(state);
  sellerSettingsOf(seller).purchaseGreeting =
    'ご購入ありがとうございます。2〜3日で発送いたします。';
  contentTemplatesOf(seller).templates.push({
    contentTemplateId: newId(state),
    name: '古着用',
    titleFormat: '【古着】{商品名}',
    descriptionPrefix: 'ご覧いただきありがとうございます。',
    descriptionSuffix: '自宅保管の品です。気になる点はご質問ください。',
    isDefault: true,
  });
}
